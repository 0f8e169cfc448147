#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "core/system/FilePath.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "plugin-gui/AudioPluginSkinGUI.h"

namespace Brisk::Audio::Plugin {

using Core::CAutoLock;
using GUI::CLifetime;
using GUI::GUIUtils::ShowErrorMessage;
using GUI::GUIUtils::ShowInfoMessage;

namespace {

constexpr const char* ErrorTitle = "Error";
constexpr const char* InvalidSkin = "Could not load skin. Please choose a valid skin file or cancel.";

std::string TakeText(const IAudioPluginDefaultSettings* settings,
                     void (IAudioPluginDefaultSettings::*get)(char*&) const) {
    char* text = nullptr;
    if (settings) (settings->*get)(text);
    const std::unique_ptr<char[]> owned(text);
    return text ? text : "";
}

} // namespace

bool CAudioPluginSkinGUI::IsUsingGlobalSkin() const {
    const CAutoLock lock(lock_);
    return stored_.usesGlobalSkin;
}

std::string CAudioPluginSkinGUI::GetSkinFile() const {
    const CAutoLock lock(lock_);
    return stored_.skinFile;
}

void CAudioPluginSkinGUI::ChooseSkin(bool useGlobal, const std::string& file) {
    const CAutoLock lock(lock_);
    stored_.usesGlobalSkin = useGlobal;
    stored_.skinFile = file;
    if (!useGlobal) stored_.refusedSkinFile.clear();
}

void CAudioPluginSkinGUI::ChooseUsersSkin(bool useGlobal, const std::string& file) {
    // A folder, half typed, would bring all that is in it.
    if (System::CFilePath::IsFile(file.c_str())) chosenFiles_->Add(file.c_str());
    ChooseSkin(useGlobal, file);
}

std::string CAudioPluginSkinGUI::GetGlobalSkinFile() const {
    return TakeText(connections_.defaultSettings, &IAudioPluginDefaultSettings::GetSkinFile);
}

CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::LoadSkin() {
    const unsigned turn = ++loadTurn_;
    const CLifetime::CWatch watch(*lifetime_);
    const auto isSuperseded = [&] { return watch.IsOver() || turn != loadTurn_; };

    skinWindow_.Destroy();
    EndControlSetups();
    if (skinWindow_.IsReading()) return ELoad::Superseded;
    GiveStateToSkin();
    System::CFilePath file;
    {
        const CAutoLock lock(lock_);
        stored_.isSkinFileNew = false;
        file = stored_.skinFile.c_str();
    }
    file.MakeAbsolute(GetPluginDataFolderPath().c_str());
    AddSkinVariables();
    AppEngine::ISkinModelExposure* const exposure = skinWindow_.PreParseModel(file.GetString());
    if (isSuperseded()) return ELoad::Superseded;
    if (!exposure) return ELoad::Failed;
    AddSkinObjects(*exposure);
    const bool isLoaded = skinWindow_.Open(isolationWidget_, file.GetString(), true);
    if (isSuperseded()) return ELoad::Superseded;
    return isLoaded ? ELoad::Loaded : ELoad::Failed;
}

bool CAudioPluginSkinGUI::Tell(void (*show)(GUI::NativeHandle, const char*, const char*), const char* text,
                               const char* title) {
    const unsigned turn = loadTurn_;
    const CLifetime::CWatch watch(*lifetime_);
    show(isolationWidget_.GetNativeHandle(), text, title);
    return !watch.IsOver() && turn == loadTurn_;
}

bool CAudioPluginSkinGUI::LoadSkinWithFallback() {
    if (LoadFirstSkin() != ELoad::Loaded) return false;
    // What the user had to choose instead of the global skin is the global skin from now on. If it cannot be
    // saved he will be asked again.
    IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    std::string chosen;
    {
        // At once, for a preset that loads on another thread may bring a skin of its own.
        const CAutoLock lock(lock_);
        if (stored_.usesGlobalSkin) chosen = stored_.skinFile;
    }
    if (settings && !chosen.empty() && chosen != GetGlobalSkinFile()) {
        settings->SetSkinFile(chosen.c_str());
        settings->Save();
    }
    return true;
}

CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::LoadFirstSkin() {
    const IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    {
        const CAutoLock lock(lock_);
        if (stored_.skinFile.empty() || stored_.usesGlobalSkin)
            ChooseSkin(true, settings ? GetGlobalSkinFile() : stored_.skinFile);
    }

    ELoad result = LoadSkin();
    if (result == ELoad::Failed)
        result = Tell(ShowErrorMessage, InvalidSkin, ErrorTitle) ? ChooseSkinFile() : ELoad::Superseded;
    if (result == ELoad::Failed && !IsUsingGlobalSkin()) {
        ChooseSkin(true, GetSkinFile());
        result = Tell(ShowInfoMessage, "Loading global skin.", "Information")
                     ? LoadOtherSkin(GetGlobalSkinFile(),
                                     "Could not load global skin. Loading factory default skin instead.")
                     : ELoad::Superseded;
    }
    if (result == ELoad::Failed)
        result = LoadOtherSkin(TakeText(settings, &IAudioPluginDefaultSettings::GetDefaultSkinFile),
                               "Could not load factory default skin. Please reinstall the software.");
    return result;
}

// Without global settings it is the last one once more.
CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::LoadOtherSkin(const std::string& file, const char* failure) {
    if (connections_.defaultSettings) ChooseSkin(true, file);
    const ELoad result = LoadSkin();
    if (result != ELoad::Failed) return result;
    return Tell(ShowErrorMessage, failure, ErrorTitle) ? ELoad::Failed : ELoad::Superseded;
}

CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::ChooseSkinFile() {
    const std::string proposed = GetSkinFile();
    for (;;) {
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetTitle(IsUsingGlobalSkin() ? "Choose global skin" : "Choose skin for current preset");
        dialog.AddFileType("Skin Files (*.xml)", "*.xml");
        if (System::CFilePath::Exists(proposed.c_str())) dialog.SetDefaultFileName(proposed.c_str());
        Core::CCharString path;
        const unsigned turn = loadTurn_;
        const CLifetime::CWatch watch(*lifetime_);
        const bool isChosen = dialog.Show(&isolationWidget_, path);
        if (watch.IsOver() || turn != loadTurn_) return ELoad::Superseded;
        if (!isChosen) return ELoad::Failed;

        ChooseUsersSkin(IsUsingGlobalSkin(), path.GetString());
        const ELoad result = LoadSkin();
        if (result != ELoad::Failed) return result;
        if (!Tell(ShowErrorMessage, InvalidSkin, ErrorTitle)) return ELoad::Superseded;
    }
}

} // namespace Brisk::Audio::Plugin
