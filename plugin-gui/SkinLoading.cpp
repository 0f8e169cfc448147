/*
 * Loads the stored skin into the skin window and, when that fails, goes down a chain of
 * substitutes: a file that the user picks, the global skin, the factory default. The steps put
 * their choice into stored_, and LoadSkin takes the file from there. Another load can begin while
 * a message, a dialog or the loading itself is running, so a CWatch on loading_ is held across
 * them. Once that watch is over, the older load returns Superseded and leaves the stored choice to
 * the newer one.
 */
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "core/system/FilePath.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "plugin-gui/AudioPluginSkinGUI.h"
#include "plugin-gui/SkinFiles.h"

namespace Brisk::Audio::Plugin {

using GUI::GUIUtils::ShowErrorMessage;
using GUI::GUIUtils::ShowInfoMessage;

namespace {

constexpr const char* ErrorTitle = "Error";
constexpr const char* InvalidSkin = "Could not load skin. Please choose a valid skin file or cancel.";

} // namespace

void CAudioPluginSkinGUI::ChooseUsersSkin(bool useGlobal, const std::string& file) {
    // A folder, half typed, would bring all that is in it.
    if (System::CFilePath::IsFile(file.c_str())) chosenFiles_->Add(file.c_str());
    stored_.ChooseSkin(useGlobal, file);
}

std::string CAudioPluginSkinGUI::GetGlobalSkinFile() const {
    return Plugin::GetGlobalSkinFile(connections_.defaultSettings);
}

CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::LoadSkin() {
    // Ends the watches of earlier loads. It has to come before the watch below, which would
    // otherwise be over at once.
    loading_.Renew();
    const GUI::CLifetime::CWatch loading(loading_);

    skinWindow_.Destroy();
    EndControlSetups();
    // Returns before TakeSkinFile, so a file that a stream brought stays marked as new.
    if (skinWindow_.IsReading()) return ELoad::Superseded;
    // The stored state hands out no new skin values while its file still counts as new, so the
    // file is taken before the state is given.
    System::CFilePath file(stored_.TakeSkinFile().c_str());
    GiveStateToSkin();
    file.MakeAbsolute(GetPluginDataFolderPath().c_str());
    AddSkinVariables();
    AppEngine::ISkinModelExposure* const exposure = skinWindow_.PreParseModel(file.GetString());
    if (loading.IsOver()) return ELoad::Superseded;
    if (!exposure) return ELoad::Failed;
    // The objects go in between the parse and Open, because the exposure that the parse returns
    // tells which of them the skin refers to.
    AddSkinObjects(*exposure);
    const bool isLoaded = skinWindow_.Open(isolationWidget_, file.GetString(), true);
    if (loading.IsOver()) return ELoad::Superseded;
    return isLoaded ? ELoad::Loaded : ELoad::Failed;
}

bool CAudioPluginSkinGUI::Tell(void (*show)(GUI::NativeHandle, const char*, const char*), const char* text,
                               const char* title) {
    const GUI::CLifetime::CWatch loading(loading_);
    show(isolationWidget_.GetNativeHandle(), text, title);
    return !loading.IsOver();
}

bool CAudioPluginSkinGUI::LoadSkinWithFallback() {
    if (LoadFirstSkin() != ELoad::Loaded) return false;
    // What the user had to choose instead of the global skin is the global skin from now on. If it cannot be
    // saved he will be asked again.
    IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    const std::string chosen = stored_.GetUsedGlobalSkinFile();
    // The used global file is empty while the preset has a skin of its own, and nothing is saved
    // then. A factory default that had to stand in differs from the settings as well, so it is
    // saved too.
    if (settings && !chosen.empty() && chosen != GetGlobalSkinFile()) {
        settings->SetSkinFile(chosen.c_str());
        settings->Save();
    }
    return true;
}

CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::LoadFirstSkin() {
    stored_.RefreshSkinFile();
    ELoad result = LoadSkin();
    if (result == ELoad::Failed)
        result = Tell(ShowErrorMessage, InvalidSkin, ErrorTitle) ? ChooseSkinFile(stored_.IsUsingGlobalSkin())
                                                                 : ELoad::Superseded;
    // Only a preset with its own skin gets this step. When the global skin itself failed, the
    // factory default is next.
    if (result == ELoad::Failed && !stored_.IsUsingGlobalSkin()) {
        stored_.ChooseSkin(true, stored_.GetSkinFile());
        result = Tell(ShowInfoMessage, "Loading global skin.", "Information")
                     ? LoadOtherSkin(GetGlobalSkinFile(),
                                     "Could not load global skin. Loading factory default skin instead.")
                     : ELoad::Superseded;
    }
    if (result == ELoad::Failed)
        result = LoadOtherSkin(GetDefaultSkinFile(connections_.defaultSettings),
                               "Could not load factory default skin. Please reinstall the software.");
    return result;
}

// Without global settings it is the last one once more.
CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::LoadOtherSkin(const std::string& file, const char* failure) {
    if (connections_.defaultSettings) stored_.ChooseSkin(true, file);
    const ELoad result = LoadSkin();
    if (result != ELoad::Failed) return result;
    return Tell(ShowErrorMessage, failure, ErrorTitle) ? ELoad::Failed : ELoad::Superseded;
}

CAudioPluginSkinGUI::ELoad CAudioPluginSkinGUI::ChooseSkinFile(bool isGlobal) {
    const std::string waiting = isGlobal ? "" : stored_.GetWaitingSkinFile();
    // MayVisit is asked before Exists below gets to see the waiting path. If it says no, the file
    // in use is proposed.
    const bool isWaitingNear = !waiting.empty() && System::MayVisit(waiting.c_str());
    const std::string proposed = isWaitingNear ? waiting : stored_.GetSkinFile();
    for (;;) {
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetTitle(isGlobal ? "Choose global skin" : "Choose skin for current preset");
        dialog.AddFileType("Skin Files (*.xml)", "*.xml");
        if (System::CFilePath::Exists(proposed.c_str())) dialog.SetDefaultFileName(proposed.c_str());
        Core::CCharString path;
        // Made anew in each round, because LoadSkin below renews loading_.
        const GUI::CLifetime::CWatch loading(loading_);
        const bool isChosen = dialog.Show(&isolationWidget_, path);
        if (loading.IsOver()) return ELoad::Superseded;
        // Giving up counts as Failed, not as Superseded, so LoadFirstSkin goes on to its next
        // substitute.
        if (!isChosen) return ELoad::Failed;

        ChooseUsersSkin(isGlobal, path.GetString());
        const ELoad result = LoadSkin();
        if (result != ELoad::Failed) return result;
        if (!Tell(ShowErrorMessage, InvalidSkin, ErrorTitle)) return ELoad::Superseded;
    }
}

} // namespace Brisk::Audio::Plugin
