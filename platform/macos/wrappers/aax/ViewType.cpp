/*
 * Names NSView as the kind of native view for AAX.
 */
#include "wrappers/aax/AAXPluginGUI.h"

const AAX_EViewType BriskExt::AAXPlugin::NativeViewType = AAX_NSView;
