#pragma once

#include "audio/plugin/AudioPluginCreationInfo.h"

// The parts of the product put together, for the format wrappers.
namespace Brisk::Audio::Plugin {

// A new editor that knows the product's own actions. The caller owns it.
IPluginGUI* CreatePluginGUI();

// All that makes one instance: a new filter and a new GUI, and what ProductDefinition.h says.
CAudioPluginCreationInfo GetPluginCreationInfo();

} // namespace Brisk::Audio::Plugin
