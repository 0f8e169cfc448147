#pragma once

#include "audio/plugin/AudioPluginCreationInfo.h"

#include <cstdint>

namespace Morra {

constexpr const char* ProductVersion = "3.0.1";
constexpr const char* ProductCopyright = "Copyright Stellwerk. All rights reserved.";

} // namespace Morra

// What the format wrappers ask of the product that they are linked with, so that they contain nothing of it
// themselves. None of these fails. Infos live as long as the module.
namespace Brisk::Audio::Plugin {

// Before each instance.
bool CanCreatePlugin();
// A new object, which the caller owns.
DSP::IFilter* CreatePluginFilter();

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
