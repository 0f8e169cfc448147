/*
 * Fixes two switches at build time, both off on macOS.
 */
#include "plugin-gui/PlatformMenus.h"

const bool Brisk::Audio::Plugin::HasSaveItem = false;
const bool Brisk::Audio::Plugin::HasFactoryFiles = false;
