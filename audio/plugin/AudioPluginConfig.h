#pragma once

#include "core/containers/Vector.h"
#include "datamodel/ParamInfo.h"

namespace Brisk::Audio::Plugin {

class IAudioPluginDataPath;
class IAudioPluginDefaultSettings;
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

// The settings of this module. The first call makes them, with the names of the package, which may be null.
IStaticSettings& GetPluginConfig(const IPackageInfo* packageInfo);

} // namespace Brisk::Audio::Plugin
