#pragma once

#include "core/containers/Folder.h"
#include "core/system/MTEventProvider.h"

#include <memory>
#include <string>
#include <vector>

namespace Brisk::Audio::Plugin {

class CAudioPluginInternalsBase;
class IAudioPluginDataPath;

// Of the documents that hold a state, such as preset files.
constexpr int32_t StateVersion = 4;

// An entry of a preset list.
class IPreset {
public:
    virtual ~IPreset() = default;
    // Never null.
    virtual const char* GetName() const = 0;
    // Applies the preset to the plug-in. False when it cannot be read, which changes nothing.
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
    // Looks at the user's folder again. That may also happen on another thread: whoever needs a list and its
    // folder takes both under the lock, for they belong together.
    virtual void RefreshPresets() = 0;
    virtual Core::ILock& GetLock() = 0;
    // False when there is no preset that can be loaded; those that cannot are left out.
    virtual bool PreviousPreset() = 0;
    // A new copy that the caller frees with delete[].
    virtual char* GetCurrentPresetName() const = 0;
    // The same for the file that was loaded or saved last; "" when the current state is from elsewhere.
    virtual char* GetCurrentPresetFile() const = 0;
    virtual bool NextPreset() = 0;
    virtual Core::IEventProvider& GetProgramChangedEvent() const = 0;
    virtual bool SavePreset(const char* path) = 0;
    virtual bool LoadPreset(const char* path) = 0;
    virtual bool SaveDefaultPreset() = 0;
    virtual bool LoadDefaultPreset() = 0;
    virtual void DeleteDefaultPreset() = 0;
    // Gives the user the factory presets as files, in the folder "Factory" among his own. Those that are
    // there already stay as they are.
    virtual void WriteFactoryPresets() const = 0;
};

// The presets of one instance, which makes this last; no use after its Shutdown. They are files, or
// come from the filter when that has any. Any thread but the audio thread.
//
// Lists, folders and entries that were handed out stay as they are until the instance dies: a refresh makes
// new ones.
class CPresetsManager : public virtual IPresetsManager {
public:
    CPresetsManager(CAudioPluginInternalsBase& plugin, const IAudioPluginDataPath& paths);
    ~CPresetsManager() override;

    IPresets& GetFactoryPresets() override;
    const IPresetsFolder& GetFactoryPresetsFolder() const override;
    IPresets& GetUserPresets() override;
    const IPresetsFolder& GetUserPresetsFolder() const override;
    void RefreshPresets() override;
    Core::ILock& GetLock() override { return lock_; }
    bool PreviousPreset() override { return Step(-1); }
    char* GetCurrentPresetName() const override;
    char* GetCurrentPresetFile() const override;
    bool NextPreset() override { return Step(1); }
    Core::IEventProvider& GetProgramChangedEvent() const override { return programChangedEvent_; }
    // The whole state of the plug-in, as hosts store it, but for the song's content in the default preset.
    // After a failure the old file is still there.
    bool SavePreset(const char* path) override;
    // A file that cannot be read changes nothing.
    bool LoadPreset(const char* path) override;
    bool SaveDefaultPreset() override;
    // Without such a preset all inputs get their defaults.
    bool LoadDefaultPreset() override;
    void DeleteDefaultPreset() override;
    void WriteFactoryPresets() const override;

    // A program change. Bank 0 has the factory presets, the next banks have the folders of the user and then
    // the user's presets outside of any folder. Does nothing when there is no such program.
    void SelectProgram(int32_t bank, int32_t program);
    // The name that a stored state brings, and its file; null keeps the current one. Notifies the
    // program-changed event in any case.
    void SetCurrentPreset(const char* name, const char* file);

private:
    class CPreset;
    class CFilePreset;
    class CFilterPreset;
    struct CPresetList;

    void SetCurrentProgram(int32_t number);
    bool Step(int32_t by);
    bool IsDefaultPreset(const char* path) const;
    void LoadProgram(IPreset* preset);
    // Under the lock, as the next ones. Programs are numbered through both lists.
    CPresetList& GetUserList() const { return *userLists_.back(); }
    int32_t GetProgramCount() const;
    // Null when there is no such program.
    IPreset* FindProgram(int32_t number) const;
    IPreset* FindProgram(int32_t bank, int32_t program) const;

    CAudioPluginInternalsBase& plugin_;
    // "" when the user has none.
    const std::string userFolder_;
    const std::string defaultPresetFile_;
    std::unique_ptr<CPresetList> factoryList_;

    // Guards what follows. Never held while a preset is loaded: that needs the GUI, which needs the presets.
    mutable System::CCriticalSection lock_;
    // The last one is current.
    std::vector<std::unique_ptr<CPresetList>> userLists_;
    CPreset* defaultPreset_ = nullptr;
    Core::CCharString currentName_{"Default Settings"};
    Core::CCharString currentFile_;
    int32_t currentProgram_ = -1;

    // Loads programs one after the other.
    System::CCriticalSection loadLock_;
    mutable System::CMTEventProvider programChangedEvent_;
};

} // namespace Brisk::Audio::Plugin
