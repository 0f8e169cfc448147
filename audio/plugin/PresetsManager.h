#pragma once

#include "core/EventProvider.h"
#include "core/containers/Folder.h"

namespace Brisk::Audio::Plugin {

class CAudioPluginInternalsBase;
class IAudioPluginDataPath;

// An entry of a preset list.
class IPreset {
public:
    virtual ~IPreset() = default;
    // Never null.
    virtual const char* GetName() const = 0;
    // Applies the preset to the plug-in.
    virtual bool Load() = 0;
};

// The numbered programs of a plug-in instance: first those that come with the product, then the user's. The
// folders hold indices into the list that they belong to. Not for the audio thread: these read and write
// files.
class IPresetsManager {
public:
    using IPresets = Containers::IVector<IPreset>;
    using IPresetsFolder = Containers::IFolder<int32_t>;

    virtual ~IPresetsManager() = default;
    virtual IPresets& GetFactoryPresets() = 0;
    virtual const IPresetsFolder& GetFactoryPresetsFolder() const = 0;
    virtual IPresets& GetUserPresets() = 0;
    virtual const IPresetsFolder& GetUserPresetsFolder() const = 0;
    // Looks at the user's folder again.
    virtual void RefreshPresets() = 0;
    virtual void PreviousPreset() = 0;
    // A new copy that the caller frees with delete[].
    virtual char* GetCurrentPresetName() const = 0;
    virtual void NextPreset() = 0;
    virtual Core::IEventProvider& GetProgramChangedEvent() const = 0;
    virtual bool SavePreset(const char* path) = 0;
    virtual bool LoadPreset(const char* path) = 0;
    virtual bool SaveDefaultPreset() = 0;
    virtual bool LoadDefaultPreset() = 0;
    virtual void DeleteDefaultPreset() = 0;
};

// The presets of one instance, which makes this last and destroys it before its filter.
class CPresetsManager : public virtual IPresetsManager {
public:
    CPresetsManager(CAudioPluginInternalsBase& plugin, const IAudioPluginDataPath& paths);

    // A program change. Does nothing when there is no such program.
    void SelectProgram(int32_t bank, int32_t program);
    // The name that a stored state brings. Notifies the program-changed event in any case.
    void SetCurrentPresetName(const char* name);
};

} // namespace Brisk::Audio::Plugin
