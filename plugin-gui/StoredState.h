#pragma once

#include "core/serialization/MemDataObject.h"
#include "core/system/ChosenFiles.h"
#include "core/system/CriticalSection.h"

#include <memory>
#include <optional>
#include <string>

namespace Brisk::Audio::Plugin {

class IAudioPluginDataPath;
class IAudioPluginDefaultSettings;

// What the editor stores with the plug-in: which skin, the values that the skin saves, and whether the preset
// was modified. Skin files are stored relative to the folders that skins come from, which differ from machine
// to machine.
//
// Any thread may call all of it. What another thread reads from a stream waits here for the GUI thread, which
// takes it over. Nobody is told of a change, so no listener ever runs under the lock.
class CStoredState : public virtual Serialization::ISerializable {
public:
    // What a skin window stores. Never changed, but replaced.
    using CSkinState = std::shared_ptr<const Serialization::CMemDataObject>;

    // The preset's own skin while another one stands in for it. What the preset says of it stays, until the
    // user chooses that skin or another.
    struct CWaitingSkin {
        std::string storedFile;
        // On this machine.
        std::string file;
        CSkinState state;
        // It is not loaded for a state alone. Otherwise it was not there, or had faults.
        bool isRefused;
    };
    struct CSkinChoice {
        bool isGlobal = true;
        std::string file;
        std::optional<CWaitingSkin> waiting;
    };

    // Where skins may come from, and the settings that name the global one; all may be null.
    void Connect(const IAudioPluginDataPath* paths, const IAudioPluginDefaultSettings* settings,
                 std::shared_ptr<const System::CChosenFiles> chosenFiles);

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    bool IsUsingGlobalSkin() const;
    std::string GetSkinFile() const;
    // The file that is used for the global skin; "" while the preset has a skin of its own.
    std::string GetUsedGlobalSkinFile() const;
    // A skin of the preset's own takes the place of the one that waits, and gets its values if it is that
    // one, wherever it lies now.
    void ChooseSkin(bool useGlobal, const std::string& file);
    CSkinChoice GetSkinChoice() const;
    // Takes back what was chosen since. Like ReplaceSkin it leaves a skin alone that a stream brought
    // meanwhile.
    void SetSkinChoice(const CSkinChoice& choice);
    // Another one for a skin that could not be loaded. One of the preset's own waits from now on.
    void ReplaceSkin(const std::string& file);
    // True when there was one.
    bool ForgetWaitingSkin();
    // Takes the global skin as the settings name it now, unless the preset has one of its own.
    void RefreshSkinFile();
    // Whether a stream brought another skin since the last TakeSkinFile.
    bool IsSkinFileNew() const;
    std::string TakeSkinFile();

    // Keeps a state that the skin has not got yet.
    void SetSkinState(CSkinState state);
    // The state that a stream brought, once; otherwise null. One that came with another skin waits for
    // TakeSkinFile: the last skin would lose what it does not know.
    CSkinState TakeNewSkinState();

    bool IsPresetModified() const;
    // True when that is a change.
    bool SetPresetModified(bool modified);
    // True once after a stream changed it.
    bool TakeModifiedChange();

private:
    // These need the lock.
    std::string GetStoredSkinFile() const;
    const CSkinState& GetStoredSkinState() const {
        return choice_.waiting ? choice_.waiting->state : skinState_;
    }
    void TakeSkinState(CSkinState state);
    void ReadValues(const Serialization::IReadDataStream& stream);
    void ReadSkinFile(const Serialization::IReadDataStream& stream);
    bool MayLoadSkin(const char* file) const;
    void UseGlobalSkin();

    mutable System::CCriticalSection lock_;
    const IAudioPluginDataPath* paths_ = nullptr;
    const IAudioPluginDefaultSettings* settings_ = nullptr;
    std::shared_ptr<const System::CChosenFiles> chosenFiles_;

    CSkinChoice choice_;
    bool isPresetModified_ = false;
    // Of the skin that is used.
    CSkinState skinState_ = std::make_shared<Serialization::CMemDataObject>();

    // What the GUI thread has yet to take over.
    bool isSkinStateNew_ = false;
    bool isSkinFileNew_ = false;
    bool isModifiedNew_ = false;
};

} // namespace Brisk::Audio::Plugin
