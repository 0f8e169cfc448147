#pragma once

#include "audio/plugin/AudioPluginCreationInfo.h"

#include <cstdint>

// What the format wrappers ask of the product that they are linked with, so that they contain nothing of it
// themselves. None of these fails. Infos live as long as the module.
namespace Brisk::Audio::Plugin {

// Before each instance.
bool CanCreatePlugin();
// New objects, which the caller owns. The editor knows the product's own actions.
DSP::IFilter* CreatePluginFilter();
IPluginGUI* CreatePluginGUI();
// All that makes one instance: both of them, and what the functions below say.
CAudioPluginCreationInfo GetPluginCreationInfo();

const DSP::IConstFilterProductInfo& GetPluginPackageInfo();
const IPackageInfo& GetPluginFormatPackageInfo();
// Publications of the outputs per second, unless the user sets another rate.
double GetDefaultOutputRefreshRate();
CAudioPluginOptions GetPluginOptions();
// Whether a wrapper lists a mono layout beside the filter's own.
bool GetPluginLayoutFlag();

// Four characters each, the first in the highest byte.
uint32_t GetPluginUniqueId();
uint32_t GetPluginManufacturerId();
const char* GetPluginBundleIdPrefix();

// The view that Audio Unit hosts load from the module's resources.
const char* GetCocoaViewFactoryClassName();
const char* GetCocoaViewBundleName();

} // namespace Brisk::Audio::Plugin
