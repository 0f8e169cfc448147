#pragma once

#include "audio/plugin/AudioPluginDefaultSettings.h"

#include <mutex>

namespace Brisk::Audio::Plugin {

class IAudioPluginDataPath;
class IPackageInfo;

// What all instances of a module share.
class IStaticSettings {
public:
    using IParamsInfo = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;

    virtual ~IStaticSettings() = default;
    // The first call describes the parameters and loads the user's settings; further ones do nothing.
    virtual void Init(const IParamsInfo& inputs, const IParamsInfo& outputs) = 0;
    virtual IAudioPluginDefaultSettings& GetDefaultSettings() = 0;
    virtual IAudioPluginDataPath& GetDataPath() = 0;
};

// Paths is a class of IAudioPluginDataPath, made from the arguments.
template <class Paths>
class TAudioPluginConfig : public virtual IStaticSettings {
public:
    template <class... Arguments>
    explicit TAudioPluginConfig(const Arguments&... arguments) : paths_(arguments...) {}

    void Init(const IParamsInfo& inputs, const IParamsInfo& outputs) override {
        std::call_once(initialized_, [&] {
            settings_.SetParamsInfo(inputs, outputs);
            settings_.Load();
        });
    }
    IAudioPluginDefaultSettings& GetDefaultSettings() override { return settings_; }
    IAudioPluginDataPath& GetDataPath() override { return paths_; }

private:
    std::once_flag initialized_;
    Paths paths_;
    CAudioPluginDefaultSettings settings_{paths_};
};

// The settings of this module. The first call makes them, with the names of the package, which may be null.
IStaticSettings& GetPluginConfig(const IPackageInfo* packageInfo);

} // namespace Brisk::Audio::Plugin
