/*
 * Sets the Windows value of a constant that the header declares.
 */
#include "wrappers/vst/EditorView.h"

const bool BriskExt::VSTPlugin::EditorIsView = false;
