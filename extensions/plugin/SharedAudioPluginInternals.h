#pragma once

#include "audio/plugin/AudioPluginConfig.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/AudioPluginInternals.h"
#include "core/system/MTEventProvider.h"

#include <memory>
#include <string>

namespace Brisk::Audio::Plugin {

// The files of a plug-in without a module of its own. They lie in a tree "Plugins" above the folder of the
// running program, under the plug-in's name or else under the package's. What users made lies in their own
// folders, which are created.
class CAudioPluginDummyFilePaths : public CAudioPluginFilePathsBase {
public:
    // The package information may be null.
    CAudioPluginDummyFilePaths(const std::string& name, const IPackageInfo* packageInfo);

private:
    void SetInstalledFiles(const std::string& root, const std::string& name, const std::string& productName);
};

// The settings that all plug-ins of one name share, for as long as there are any. Any thread.
class CAudioPluginConfigHolder {
public:
    CAudioPluginConfigHolder(const char* name, const IPackageInfo* packageInfo);
    CAudioPluginConfigHolder(const CAudioPluginConfigHolder&) = delete;
    CAudioPluginConfigHolder& operator=(const CAudioPluginConfigHolder&) = delete;
    ~CAudioPluginConfigHolder() { shared_->usersChanged.Notify(); }

    IStaticSettings& GetConfig() const { return shared_->config; }
    // When a plug-in begins or ceases to share them, on its thread.
    Core::IEventProvider& GetUsersChangedEvent() const { return shared_->usersChanged; }

private:
    struct CShared {
        CShared(const std::string& name, const IPackageInfo* packageInfo) : config(name, packageInfo) {}

        TAudioPluginConfig<CAudioPluginDummyFilePaths> config;
        System::CMTEventProvider usersChanged;
    };

    std::shared_ptr<CShared> shared_;
};

// An instance with such settings.
class CSharedAudioPluginInternals : public CAudioPluginConfigHolder, public CAudioPluginInternalsBase {
public:
    CSharedAudioPluginInternals(const char* name, const CAudioPluginCreationInfo& info)
        : CAudioPluginConfigHolder(name, info.packageInfo), CAudioPluginInternalsBase(info, GetConfig()) {}
};

} // namespace Brisk::Audio::Plugin
