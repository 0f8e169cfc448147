/*
 * Keeps the module's configuration in a function-local static, so package information passed after
 * the first call has no effect.
 */
#include "audio/plugin/AudioPluginConfig.h"

#include "audio/plugin/AudioPluginFilePaths.h"

namespace Brisk::Audio::Plugin {

IStaticSettings& GetPluginConfig(const IPackageInfo* packageInfo) {
    static TAudioPluginConfig<CAudioPluginDllFilePaths> config(packageInfo);
    return config;
}

} // namespace Brisk::Audio::Plugin
