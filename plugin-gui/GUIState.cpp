#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "core/system/FilePath.h"
#include "plugin-gui/AudioPluginSkinGUI.h"

// What the GUI stores with the plug-in: which skin, and the values that the skin saves. Skin files are stored
// relative to the folders that skins come from, which differ from machine to machine.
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
constexpr CSkinsFolder SkinsFolders[] = {
    {"%FACTORY_SKINS_PATH%/", &IAudioPluginDataPath::GetSkinsFolderPath},
    {"%USER_SKINS_PATH%/", &IAudioPluginDataPath::GetUserSkinsFolderPath},
};

std::string Normalize(const std::string& path) {
    CFilePath normalized(path.c_str());
    normalized.Normalize();
    return normalized.GetString();
}

// False when the text does not begin with `from`, or there is nothing to look for.
bool ReplaceStart(std::string& text, const std::string& from, const std::string& to) {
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
        if (stream.IsIncremental()) state_->ReadObject("state", values);
        stream.ReadObject("state", values);
        return state_->WriteObject("state", values);
    }
    std::shared_ptr<const CMemDataObject> GetState() const { return state_; }

private:
    std::shared_ptr<CMemDataObject> state_;
};

} // namespace

bool CAudioPluginSkinGUI::Serialize(IWriteDataStream& stream) const {
    if (IsGUIThread()) CaptureSkinState();
    bool ok = stream.WriteInt("version", StoredVersion);
    std::shared_ptr<const CMemDataObject> skin;
    {
        const CAutoLock lock(lock_);
        const bool isRefused = !stored_.refusedSkinFile.empty();
        const bool usesGlobalSkin = stored_.usesGlobalSkin && !isRefused;
        ok &= stream.WriteBool("useDefault", usesGlobalSkin);
        if (!usesGlobalSkin) {
            const std::string file = isRefused ? stored_.refusedSkinFile : GetStoredSkinFile();
            ok &= stream.WriteString("skinFile", file.c_str());
        }
        ok &= stream.WriteBool("changedSincePresetLoaded", stored_.isPresetModified);
        skin = stored_.skin;
    }
    return stream.WriteObject("skin", Serialization::CMemDataObjectWriter(skin.get())) && ok;
}

std::string CAudioPluginSkinGUI::GetStoredSkinFile() const {
    std::string file = Normalize(stored_.skinFile);
    if (const IAudioPluginDataPath* const paths = connections_.dataPaths) {
        for (const CSkinsFolder& folder : SkinsFolders)
            if (ReplaceStart(file, (paths->*folder.getPath)(), folder.token)) break;
    } else {
        CFilePath path(file.c_str());
        path.MakeRelative(GetPluginDataFolderPath().c_str());
        file = path.GetString();
    }
    CFilePath path(file.c_str());
    path.ConvertSeparators();
    return path.GetString();
}

// Dialogs have no place in the middle of a host's call. So what needs another skin is left to the message
// loop, also on the GUI thread.
bool CAudioPluginSkinGUI::DeSerialize(const IReadDataStream& stream) {
    const bool isGUIThread = IsGUIThread();
    if (isGUIThread) CaptureSkinState();
    CSkinStateReader reader(*GetSkinState());
    const bool hasSkinState = stream.ReadObject("skin", reader);
    bool needsSkin = false;
    {
        const CAutoLock lock(lock_);
        ReadValues(stream);
        if (hasSkinState) {
            stored_.skin = reader.GetState();
            stored_.isSkinStateNew = true;
        }
        needsSkin = stored_.isSkinFileNew;
    }
    if (isGUIThread && !needsSkin)
        ApplyReceivedState();
    else
        isolationWidget_.GetThreadInvoker().Post(&stateApplier_, false);
    return true;
}

void CAudioPluginSkinGUI::ReadValues(const IReadDataStream& stream) {
    const bool usedGlobalSkin = stored_.usesGlobalSkin;
    const std::string oldFile = stored_.skinFile;
    int32_t version = 0;
    stream.ReadInt("version", version);
    bool wantsGlobalSkin = stored_.usesGlobalSkin && stored_.refusedSkinFile.empty();
    const bool saysWhich = stream.ReadBool("useDefault", wantsGlobalSkin);
    if (wantsGlobalSkin) {
        UseGlobalSkinFile("");
    } else if (saysWhich || stream.IsIncremental()) {
        ReadSkinFile(stream);
    }
    if (stored_.usesGlobalSkin != usedGlobalSkin || stored_.skinFile != oldFile) stored_.isSkinFileNew = true;

    if (version < FirstVersionWithModified && !stream.IsIncremental()) return;
    const bool wasModified = stored_.isPresetModified;
    stream.ReadBool("changedSincePresetLoaded", stored_.isPresetModified);
    if (stored_.isPresetModified != wasModified) stored_.isModifiedNew = true;
}

void CAudioPluginSkinGUI::ReadSkinFile(const IReadDataStream& stream) {
    char* text = nullptr;
    const bool isNamed = stream.ReadString("skinFile", text);
    const std::unique_ptr<char[]> name(text);
    if (!isNamed) {
        stored_.usesGlobalSkin = !stored_.refusedSkinFile.empty();
        return;
    }
    std::string file = name.get();
    if (const IAudioPluginDataPath* const paths = connections_.dataPaths)
        for (const CSkinsFolder& folder : SkinsFolders)
            if (ReplaceStart(file, folder.token, (paths->*folder.getPath)())) break;
    CFilePath path(file.c_str());
    path.Normalize();
    path.MakeAbsolute(GetPluginDataFolderPath().c_str());
    if (!MayLoadSkin(path.GetString())) return UseGlobalSkinFile(name.get());
    stored_.usesGlobalSkin = false;
    stored_.skinFile = path.GetString();
    stored_.refusedSkinFile.clear();
}

// States come from anybody, and a skin can do much.
bool CAudioPluginSkinGUI::MayLoadSkin(const char* file) const {
    const IAudioPluginDataPath* const paths = connections_.dataPaths;
    if (!paths) return CFilePath::IsInside(file, GetPluginDataFolderPath().c_str());
    for (const CSkinsFolder& folder : SkinsFolders)
        if (CFilePath::IsInside(file, (paths->*folder.getPath)())) return true;
    return chosenFiles_->Has(file);
}

void CAudioPluginSkinGUI::UseGlobalSkinFile(const char* refusedFile) {
    stored_.usesGlobalSkin = true;
    stored_.refusedSkinFile = refusedFile;
    if (connections_.defaultSettings) stored_.skinFile = GetGlobalSkinFile();
}

std::shared_ptr<const CMemDataObject> CAudioPluginSkinGUI::GetSkinState() const {
    const CAutoLock lock(lock_);
    return stored_.skin;
}

void CAudioPluginSkinGUI::CaptureSkinState() const {
    const auto state = std::make_shared<CMemDataObject>();
    skinWindow_.Serialize(*state);
    const CAutoLock lock(lock_);
    if (!stored_.isSkinStateNew) stored_.skin = state;
}

void CAudioPluginSkinGUI::GiveStateToSkin() {
    std::shared_ptr<const CMemDataObject> state;
    {
        const CAutoLock lock(lock_);
        if (!std::exchange(stored_.isSkinStateNew, false)) return;
        state = stored_.skin;
    }
    skinWindow_.DeSerialize(*state);
}

void CAudioPluginSkinGUI::ApplyReceivedState() {
    bool isModifiedNew = false;
    bool isSkinFileNew = false;
    {
        const CAutoLock lock(lock_);
        isModifiedNew = std::exchange(stored_.isModifiedNew, false);
        isSkinFileNew = stored_.isSkinFileNew;
    }
    const GUI::CLifetime::CWatch watch(*lifetime_);
    if (isModifiedNew) presetModifiedEvent_.Notify();
    if (watch.IsOver()) return;
    if (isSkinFileNew)
        LoadSkinWithFallback();
    else
        GiveStateToSkin();
}

// A preset changes many values at once, of which the plug-in hears once.
void CAudioPluginSkinGUI::OnSkinValueChanged() {
    if (skinWindow_.GetSkinUI().IsCaptured()) SetPresetModified();
    if (!isChangePosted_) isChangePosted_ = isolationWidget_.GetThreadInvoker().Post(&changeReporter_, false);
}

void CAudioPluginSkinGUI::ReportSkinChange() {
    isChangePosted_ = false;
    // First, for whoever is told may save on another thread.
    CaptureSkinState();
    NotifyStateChanged();
}

void CAudioPluginSkinGUI::OnPluginValueChanged() {
    skinWindow_.GetModelChangedCommand().Execute();
    skinWindow_.GetMarkChangedCommand().Execute();
}

void CAudioPluginSkinGUI::SuspendModel() {
    ++suspensions_;
    if (IsGUIThread()) return DoSuspendModel();
    // The other thread has no time to wait for the GUI thread. What it changes until then is seen afterwards.
    AppEngine::CSkinModel& model = skinWindow_.GetSkinUI().GetSkinModel();
    model.EnableProxies(false);
    if (!isolationWidget_.GetThreadInvoker().Post(&modelSuspender_, false)) model.EnableProxies(true);
}

void CAudioPluginSkinGUI::DoSuspendModel() {
    const Core::CCallFromOutside call;
    AppEngine::CSkinModel& model = skinWindow_.GetSkinUI().GetSkinModel();
    model.Enable(false);
    model.EnableProxies(true);
}

// What resumes may show a dialog, which has no place in the middle of a host's call.
void CAudioPluginSkinGUI::ResumeModel() {
    --suspensions_;
    isolationWidget_.GetThreadInvoker().Post(&modelResumer_, false);
}

// A skin that is still being loaded is enabled at its end.
void CAudioPluginSkinGUI::DoResumeModel() {
    if (suspensions_ == 0 && skinWindow_.IsLoaded()) skinWindow_.GetSkinUI().GetSkinModel().Enable(true);
}

} // namespace Brisk::Audio::Plugin
