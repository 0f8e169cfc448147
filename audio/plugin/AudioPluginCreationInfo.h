#pragma once

#include "audio/Filter.h"
#include "audio/plugin/PackageInfo.h"

namespace Brisk::Audio::Plugin {

class IPluginGUI;

struct CAudioPluginOptions {
    // False keeps the plug-in from storing anything.
    bool saveState = true;
    // The most states of the undo history: -1 for all, 0 for none.
    int32_t historySize = 128;
    // For the wrapper of one format, which alone knows what they mean.
    bool formatOptions[4] = {false, true, false, false};
    // Leave it to the GUI thread to free custom properties, and to change programs.
    bool guiThreadCustomProperties = false;
    bool guiThreadProgramChanges = false;
};

// What a format wrapper gives to make a plug-in instance.
struct CAudioPluginCreationInfo {
    // Becomes the instance's.
    DSP::IFilter* filter = nullptr;
    // Becomes the instance's, too. Null for a product without a GUI.
    IPluginGUI* gui = nullptr;
    double defaultOutputRefreshRate = 50.0;
    // Null leaves it to the filter.
    const DSP::IConstFilterProductInfo* productInfo = nullptr;
    const IPackageInfo* packageInfo = nullptr;
    CAudioPluginOptions options;
};

} // namespace Brisk::Audio::Plugin
