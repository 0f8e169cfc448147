/*
 * Switches on the save item and the factory files for Windows.
 */
#include "plugin-gui/PlatformMenus.h"

const bool Brisk::Audio::Plugin::HasSaveItem = true;
const bool Brisk::Audio::Plugin::HasFactoryFiles = true;
