/*
 * Loads the chosen skin and, when that fails, goes on to others until one is loaded, all have
 * failed or the load is superseded. LoadChosen does a single attempt; LoadFirst, LoadFromDialog
 * and LoadOther decide which file it takes by changing the choice in the stored state. Each
 * attempt renews `loading_`, which ends the watches of those before it. Every step that may run
 * messages is followed by a look at such a watch, and Superseded is passed up without touching
 * members.
 */
#include "plugin-gui/SkinLoader.h"

#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "core/system/FilePath.h"
#include "gui/core/FileDialog.h"
#include "gui/core/GUIUtils.h"
#include "plugin-gui/SkinFiles.h"

namespace Brisk::Audio::Plugin {

using GUI::GUIUtils::ShowErrorMessage;
using GUI::GUIUtils::ShowInfoMessage;

namespace {

constexpr const char* ErrorTitle = "Error";
constexpr const char* InvalidSkin = "Could not load skin. Please choose a valid skin file or cancel.";

} // namespace

// Has to come with a list of chosen files before a skin is chosen, as ChooseUsersSkin uses the
// list without asking for null. The settings are checked where they are used.
void CSkinLoader::Connect(IAudioPluginDefaultSettings* settings,
                          std::shared_ptr<System::CChosenFiles> chosenFiles) {
    settings_ = settings;
    chosenFiles_ = std::move(chosenFiles);
}

void CSkinLoader::ChooseUsersSkin(bool useGlobal, const std::string& file) {
    // A folder, half typed, would bring all that is in it.
    if (System::CFilePath::IsFile(file.c_str())) chosenFiles_->Add(file.c_str());
    stored_.ChooseSkin(useGlobal, file);
}

bool CSkinLoader::ChooseEditedSkin(bool useGlobal, const std::string& file) {
    // Read before the choice is replaced. `useGlobal` is taken over even when the file stays the
    // same.
    const std::string oldFile = stored_.GetSkinFile();
    const bool isOther = file != oldFile && skinWindow_.IsCreated();
    ChooseUsersSkin(useGlobal, isOther ? file : oldFile);
    return isOther;
}

void CSkinLoader::GiveStateToSkin() {
    if (const CStoredState::CSkinState state = stored_.TakeNewSkinState()) skinWindow_.DeSerialize(*state);
}

CSkinLoader::EResult CSkinLoader::LoadChosen() {
    // Ends the watches of earlier loads. The watch below must be made after this, or it would be
    // over from the start.
    loading_.Renew();
    const Core::CLifetime::CWatch loading(loading_);

    // The skin goes first, then the objects that it was using.
    skinWindow_.Destroy();
    surroundings_.EndSkinObjects();
    // Leaves before the file and the state are taken from `stored_`, so that this attempt does not
    // use them up.
    if (skinWindow_.IsReading()) return EResult::Superseded;
    System::CFilePath file(stored_.TakeSkinFile().c_str());
    GiveStateToSkin();
    // A relative path counts from the data folder of the plug-in, not from the current folder of
    // the host.
    file.MakeAbsolute(GetPluginDataFolderPath().c_str());
    surroundings_.AddSkinVariables();
    // Variables have to be there before this parse, objects come after it: the exposure tells
    // which of them the skin refers to.
    AppEngine::ISkinModelExposure* const exposure = skinWindow_.PreParseModel(file.GetString());
    // Asked before the result is looked at, since a superseded load may use neither the exposure
    // nor its own members.
    if (loading.IsOver()) return EResult::Superseded;
    if (!exposure) return EResult::Failed;
    surroundings_.AddSkinObjects(*exposure);
    const bool isLoaded = skinWindow_.Open(editorView_, file.GetString(), true);
    if (loading.IsOver()) return EResult::Superseded;
    return isLoaded ? EResult::Loaded : EResult::Failed;
}

bool CSkinLoader::Tell(void (*show)(GUI::NativeHandle, const char*, const char*), const char* text,
                       const char* title) {
    // The watch is a local, so it can still be asked when this object went while the box was open.
    const Core::CLifetime::CWatch loading(loading_);
    show(editorView_.GetNativeHandle(), text, title);
    return !loading.IsOver();
}

bool CSkinLoader::Load() {
    if (LoadFirst() != EResult::Loaded) return false;
    // What the user had to choose instead of the global skin is the global skin from now on. If it cannot be
    // saved he will be asked again.
    const std::string chosen = stored_.GetUsedGlobalSkinFile();
    // If the global skin was a.xml and the user had to pick b.xml in its place, b.xml is saved.
    // Nothing is written when the names agree or no such file was chosen.
    if (settings_ && !chosen.empty() && chosen != GetGlobalSkinFile(settings_)) {
        settings_->SetSkinFile(chosen.c_str());
        settings_->Save();
    }
    return true;
}

// Each stage runs only after Failed, so Loaded and Superseded fall through to the end. Giving up
// in the dialog counts as Failed and leads on to the next skin.
CSkinLoader::EResult CSkinLoader::LoadFirst() {
    stored_.RefreshSkinFile();
    EResult result = LoadChosen();
    if (result == EResult::Failed)
        result = Tell(ShowErrorMessage, InvalidSkin, ErrorTitle) ? LoadFromDialog(stored_.IsUsingGlobalSkin())
                                                                 : EResult::Superseded;
    // Only for a preset with its own skin. If it was the global one that failed, the skin of the
    // product is next.
    if (result == EResult::Failed && !stored_.IsUsingGlobalSkin())
        result = Tell(ShowInfoMessage, "Loading global skin.", "Information")
                     ? LoadOther(GetGlobalSkinFile(settings_),
                                 "Could not load global skin. Loading factory default skin instead.")
                     : EResult::Superseded;
    if (result == EResult::Failed)
        result = LoadOther(GetDefaultSkinFile(settings_),
                           "Could not load factory default skin. Please reinstall the software.");
    return result;
}

// Without global settings it is the last one once more.
CSkinLoader::EResult CSkinLoader::LoadOther(const std::string& file, const char* failure) {
    if (settings_) stored_.ReplaceSkin(file);
    const EResult result = LoadChosen();
    if (result != EResult::Failed) return result;
    return Tell(ShowErrorMessage, failure, ErrorTitle) ? EResult::Failed : EResult::Superseded;
}

CSkinLoader::EResult CSkinLoader::LoadFromDialog(bool isGlobal) {
    // A copy, since each attempt below overwrites the stored choice. `waiting` refers into this
    // copy and stays valid through the loop.
    const CStoredState::CSkinChoice oldChoice = stored_.GetSkinChoice();
    const auto& waiting = oldChoice.waiting;
    // The waiting file is proposed only for the skin of this preset and only if MayVisit allows
    // its path; otherwise it is the file chosen now.
    const bool isWaitingNear = !isGlobal && waiting && System::MayVisit(waiting->file.c_str());
    const std::string proposed = isWaitingNear ? waiting->file : oldChoice.file;
    for (;;) {
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetTitle(isGlobal ? "Choose global skin" : "Choose skin for current preset");
        dialog.AddFileType("Skin Files (*.xml)", "*.xml");
        if (System::CFilePath::Exists(proposed.c_str())) dialog.SetDefaultFileName(proposed.c_str());
        Core::CCharString path;
        // Needed anew in each round: LoadChosen renews `loading_`, so a watch from the round
        // before would already be over.
        const Core::CLifetime::CWatch loading(loading_);
        const bool isChosen = dialog.Show(&editorView_, path);
        if (loading.IsOver()) return EResult::Superseded;
        if (!isChosen) return EResult::Failed;

        ChooseUsersSkin(isGlobal, path.GetString());
        const EResult result = LoadChosen();
        if (result != EResult::Failed) return result;
        // Put back before the box is shown, so that whatever runs meanwhile, and a user who then
        // cancels, finds the old choice.
        stored_.SetSkinChoice(oldChoice);
        if (!Tell(ShowErrorMessage, InvalidSkin, ErrorTitle)) return EResult::Superseded;
    }
}

} // namespace Brisk::Audio::Plugin
