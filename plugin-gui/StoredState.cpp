/*
 * Keeps a preset's skin choice, skin values and modified mark, and moves them to and from streams.
 * Public methods take lock_; private ones expect it to be held. What a stream changes is flagged
 * as new until the matching Take method hands it over, and until then SetSkinState, SetSkinChoice
 * and ReplaceSkin give way to it. TakeSkinFile has to come before TakeNewSkinState, which holds
 * values back while the file is new. A skin that cannot be used waits in choice_.waiting with its
 * stored name and values, and Serialize writes those back.
 */
#include "plugin-gui/StoredState.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "core/system/FilePath.h"
#include "plugin-gui/SkinFiles.h"
#include "skin/model/SkinModel.h"

#include <utility>

namespace Brisk::Audio::Plugin {

using Core::CAutoLock;
using Serialization::CMemDataObject;
using Serialization::IReadDataStream;
using Serialization::IWriteDataStream;
using System::CFilePath;

namespace {

constexpr int32_t StoredVersion = 1;
constexpr int32_t FirstVersionWithModified = 1;

struct CSkinsFolder {
    const char* token;
    const char* (IAudioPluginDataPath::*getPath)() const;
};
// Used in both directions: saving turns the folder into its token, loading turns the token into
// the folder of this machine. The first match wins.
constexpr CSkinsFolder SkinsFolders[] = {
    {"%FACTORY_SKINS_PATH%/", &IAudioPluginDataPath::GetSkinsFolderPath},
    {"%USER_SKINS_PATH%/", &IAudioPluginDataPath::GetUserSkinsFolderPath},
};

std::string Normalize(const std::string& path) {
    CFilePath normalized(path.c_str());
    normalized.Normalize();
    return normalized.GetString();
}

std::string GetFileName(const std::string& path) {
    // The array that CFilePath returns belongs to the caller, so the unique_ptr frees it after the
    // copy.
    return std::unique_ptr<char[]>(CFilePath(path.c_str()).GetFileName()).get();
}

// False when the text does not begin with `from`, or there is nothing to look for.
bool ReplaceStart(std::string& text, const std::string& from, const std::string& to) {
    // An empty text would match everywhere and put the replacement in front of any path. With from
    // "/S/" and to "T/", "/S/a.xml" becomes "T/a.xml".
    if (from.empty() || text.compare(0, from.size(), from) != 0) return false;
    text.replace(0, from.size(), to);
    return true;
}

// Reads the state that a skin window wrote. A stream of changes changes the state there is.
class CSkinStateReader : public virtual Serialization::IDeSerialize {
public:
    explicit CSkinStateReader(const CMemDataObject& current)
        : state_(std::make_shared<CMemDataObject>(current)) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        AppEngine::CSkinModel::CState values;
        // A stream of changes holds only some values, so the current ones are read first and then
        // overwritten. A full stream starts from the defaults.
        if (stream.IsIncremental()) state_->ReadObject("state", values);
        stream.ReadObject("state", values);
        return state_->WriteObject("state", values);
    }
    std::shared_ptr<const CMemDataObject> GetState() const { return state_; }

private:
    std::shared_ptr<CMemDataObject> state_;
};

} // namespace

void CStoredState::Connect(const IAudioPluginDataPath* paths, const IAudioPluginDefaultSettings* settings,
                           std::shared_ptr<const System::CChosenFiles> chosenFiles) {
    const CAutoLock lock(lock_);
    paths_ = paths;
    settings_ = settings;
    chosenFiles_ = std::move(chosenFiles);
    // The file was found without these settings, so the global skin is looked up again.
    if (choice_.isGlobal) UseGlobalSkin();
}

bool CStoredState::Serialize(IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("version", StoredVersion);
    CSkinState skin;
    {
        const CAutoLock lock(lock_);
        const auto& waiting = choice_.waiting;
        const bool usesGlobalSkin = choice_.isGlobal && !waiting;
        ok &= stream.WriteBool("useDefault", usesGlobalSkin);
        if (!usesGlobalSkin) {
            const std::string file = waiting ? waiting->storedFile : GetStoredSkinFile();
            ok &= stream.WriteString("skinFile", file.c_str());
        }
        ok &= stream.WriteBool("changedSincePresetLoaded", isPresetModified_);
        skin = GetStoredSkinState();
    }
    // Written without the lock: the shared pointer keeps the state alive, and states are replaced,
    // never changed. It is written even if an earlier value failed, and the result still tells of
    // that failure.
    return stream.WriteObject("skin", Serialization::CMemDataObjectWriter(skin.get())) && ok;
}

std::string CStoredState::GetStoredSkinFile() const {
    std::string file = Normalize(choice_.file);
    if (paths_) {
        for (const CSkinsFolder& folder : SkinsFolders)
            if (ReplaceStart(file, (paths_->*folder.getPath)(), folder.token)) break;
    } else {
        CFilePath path(file.c_str());
        // Without known skin folders the path is stored relative to the plug-in's data folder,
        // which is where ReadSkinFile starts from.
        path.MakeRelative(GetPluginDataFolderPath().c_str());
        file = path.GetString();
    }
    CFilePath path(file.c_str());
    path.ConvertSeparators();
    return path.GetString();
}

bool CStoredState::DeSerialize(const IReadDataStream& stream) {
    CSkinState current;
    {
        const CAutoLock lock(lock_);
        // Only the pointer is fetched under the lock; the skin's values are then read from the
        // stream without it.
        current = GetStoredSkinState();
    }
    CSkinStateReader reader(*current);
    const bool hasSkinState = stream.ReadObject("skin", reader);
    const CAutoLock lock(lock_);
    const bool waited = choice_.waiting.has_value();
    ReadValues(stream);
    const CSkinState state = hasSkinState ? reader.GetState() : current;
    // The values go to the skin that the preset names. If one waited and is now in use, it gets
    // the values kept for it, even when the stream brought none.
    if (choice_.waiting)
        choice_.waiting->state = state;
    else if (hasSkinState || waited)
        TakeSkinState(state);
    return true;
}

void CStoredState::TakeSkinState(CSkinState state) {
    skinState_ = std::move(state);
    // From now on SetSkinState is ignored, until TakeNewSkinState has handed this state over.
    isSkinStateNew_ = true;
}

void CStoredState::ReadValues(const IReadDataStream& stream) {
    const bool usedGlobalSkin = choice_.isGlobal;
    const std::string oldFile = choice_.file;
    int32_t version = 0;
    stream.ReadInt("version", version);
    // Stands if the stream does not say. A skin that stands in for a waiting one does not count as
    // wanted, so a change that brings only a file name is still read in that case.
    bool wantsGlobalSkin = choice_.isGlobal && !choice_.waiting;
    const bool saysWhich = stream.ReadBool("useDefault", wantsGlobalSkin);
    if (wantsGlobalSkin) {
        UseGlobalSkin();
        choice_.waiting.reset();
    } else if (saysWhich || stream.IsIncremental()) {
        ReadSkinFile(stream);
    }
    // Compares the outcome, so a stream that names the same skin again causes no new load.
    if (choice_.isGlobal != usedGlobalSkin || choice_.file != oldFile) isSkinFileNew_ = true;

    // A full stream without a version leaves 0 here and has no mark to read. A stream of changes
    // may leave the version out, so it is read anyway.
    if (version < FirstVersionWithModified && !stream.IsIncremental()) return;
    const bool wasModified = isPresetModified_;
    stream.ReadBool("changedSincePresetLoaded", isPresetModified_);
    if (isPresetModified_ != wasModified) isModifiedNew_ = true;
}

void CStoredState::ReadSkinFile(const IReadDataStream& stream) {
    char* text = nullptr;
    const bool isNamed = stream.ReadString("skinFile", text);
    const std::unique_ptr<char[]> name(text);
    if (!isNamed) {
        choice_.isGlobal = choice_.waiting.has_value();
        return;
    }
    std::string file = name.get();
    if (paths_)
        for (const CSkinsFolder& folder : SkinsFolders)
            if (ReplaceStart(file, folder.token, (paths_->*folder.getPath)())) break;
    CFilePath path(file.c_str());
    path.Normalize();
    path.MakeAbsolute(GetPluginDataFolderPath().c_str());
    // The user has been told already.
    if (choice_.waiting && !choice_.waiting->isRefused && choice_.waiting->file == path.GetString()) return;
    if (!MayLoadSkin(path.GetString())) {
        UseGlobalSkin();
        // Keeps the name just as it was stored, so it can be written back unchanged. The state is
        // empty only until DeSerialize fills it in, under the same lock.
        choice_.waiting = CWaitingSkin{name.get(), path.GetString(), {}, true};
        return;
    }
    choice_.isGlobal = false;
    choice_.file = path.GetString();
    choice_.waiting.reset();
}

// States come from anybody, and a skin can do much.
bool CStoredState::MayLoadSkin(const char* file) const {
    if (!paths_) return CFilePath::IsInside(file, GetPluginDataFolderPath().c_str());
    for (const CSkinsFolder& folder : SkinsFolders)
        if (CFilePath::IsInside(file, (paths_->*folder.getPath)())) return true;
    return chosenFiles_->Has(file);
}

void CStoredState::UseGlobalSkin() {
    choice_.isGlobal = true;
    // Without settings the file stays as it is. A waiting skin is left alone; callers decide about
    // it.
    if (settings_) choice_.file = GetGlobalSkinFile(settings_);
}

bool CStoredState::IsUsingGlobalSkin() const {
    const CAutoLock lock(lock_);
    return choice_.isGlobal;
}

std::string CStoredState::GetSkinFile() const {
    const CAutoLock lock(lock_);
    return choice_.file;
}

std::string CStoredState::GetUsedGlobalSkinFile() const {
    const CAutoLock lock(lock_);
    return choice_.isGlobal ? choice_.file : "";
}

void CStoredState::ChooseSkin(bool useGlobal, const std::string& file) {
    const CAutoLock lock(lock_);
    choice_.isGlobal = useGlobal;
    choice_.file = file;
    // The waiting skin survives a global choice, and ForgetWaitingSkin is there to drop it.
    if (useGlobal) return;
    // Only the file names are compared: a waiting "/a/x.xml" gives its values to a chosen
    // "/b/x.xml".
    if (choice_.waiting && GetFileName(file) == GetFileName(choice_.waiting->file))
        TakeSkinState(choice_.waiting->state);
    choice_.waiting.reset();
}

CStoredState::CSkinChoice CStoredState::GetSkinChoice() const {
    const CAutoLock lock(lock_);
    return choice_;
}

void CStoredState::SetSkinChoice(const CSkinChoice& choice) {
    const CAutoLock lock(lock_);
    if (!isSkinFileNew_) choice_ = choice;
}

void CStoredState::ReplaceSkin(const std::string& file) {
    const CAutoLock lock(lock_);
    if (isSkinFileNew_) return;
    // Recorded before the file is overwritten below. If the choice is global already, a skin that
    // waits from before is kept.
    if (!choice_.isGlobal)
        choice_.waiting = CWaitingSkin{GetStoredSkinFile(), choice_.file, skinState_, false};
    choice_.isGlobal = true;
    choice_.file = file;
}

bool CStoredState::ForgetWaitingSkin() {
    const CAutoLock lock(lock_);
    return std::exchange(choice_.waiting, std::nullopt).has_value();
}

void CStoredState::RefreshSkinFile() {
    const CAutoLock lock(lock_);
    // A preset skin without a file has nothing to load, so it falls back to the global one too.
    if (choice_.file.empty() || choice_.isGlobal) UseGlobalSkin();
}

bool CStoredState::IsSkinFileNew() const {
    const CAutoLock lock(lock_);
    return isSkinFileNew_;
}

std::string CStoredState::TakeSkinFile() {
    const CAutoLock lock(lock_);
    isSkinFileNew_ = false;
    return choice_.file;
}

void CStoredState::SetSkinState(CSkinState state) {
    const CAutoLock lock(lock_);
    // The state from the stream is newer than what the window has, and must not be overwritten
    // before the skin gets it.
    if (!isSkinStateNew_) skinState_ = std::move(state);
}

CStoredState::CSkinState CStoredState::TakeNewSkinState() {
    const CAutoLock lock(lock_);
    // The order matters: while a file is new the exchange is not reached, so the state stays
    // marked for a later call.
    if (isSkinFileNew_ || !std::exchange(isSkinStateNew_, false)) return nullptr;
    return skinState_;
}

bool CStoredState::IsPresetModified() const {
    const CAutoLock lock(lock_);
    return isPresetModified_;
}

bool CStoredState::SetPresetModified(bool modified) {
    const CAutoLock lock(lock_);
    // False to true returns true; true to true returns false. Unlike a change by a stream, this
    // does not set isModifiedNew_.
    return std::exchange(isPresetModified_, modified) != modified;
}

bool CStoredState::TakeModifiedChange() {
    const CAutoLock lock(lock_);
    return std::exchange(isModifiedNew_, false);
}

} // namespace Brisk::Audio::Plugin
