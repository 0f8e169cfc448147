/*
 * Implements the preset commands of the skin GUI: file dialogs, clipboard, stepping and the
 * presets menu. Each one starts from the current connections and returns when the part it needs is
 * null. Loads finish in OnPresetLoaded and saves run through SavePreset, so that the modified mark
 * and the history are treated alike on every path. Whatever runs a modal file dialog has to check
 * afterwards that the GUI and its presets manager are still there.
 */
#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "core/serialization/ObjectClipboard.h"
#include "core/system/FilePath.h"
#include "gui/core/FileDialog.h"
#include "plugin-gui/AudioPluginSkinGUI.h"
#include "plugin-gui/MenuTree.h"
#include "plugin-gui/PlatformMenus.h"
#include "plugin-gui/PresetTree.h"

namespace Brisk::Audio::Plugin {

using GUI::CLifetime;
using GUI::Dialogs::CFileDialog;
using Serialization::CObjectClipboard;
using System::CClipboard;

namespace {

// In the user's presets folder.
std::string GetProposedFile(const IAudioPluginDataPath* paths, const char* name) {
    // With no data paths the folder is empty and the name alone is proposed.
    System::CFilePath path(paths ? paths->GetUserPresetsFolderPath() : "");
    path.Append(name);
    return path.GetString();
}

void SetUp(CFileDialog& dialog, const char* title, const std::string& proposedFile) {
    dialog.SetTitle(title);
    dialog.SetDefaultFileName(proposedFile.c_str());
    dialog.AddFileType("Presets Files (*.preset)", "*.preset");
}

// Presets are pasted only into the plug-in that they are from.
std::string GetClipboardKind(const CGUIConnections& connections) {
    // Tells which plug-in a clipboard entry belongs to. Package info wins over product info: "A",
    // "B" and "C" make "Preset_A_B_C", while product info ends after the name with an underscore.
    // Copying and pasting have to build the same text.
    const std::string start = "Preset_";
    if (const IPackageInfo* const package = connections.packageInfo)
        return start + package->GetManufacturer() + "_" + package->GetProductName() + "_" +
               package->GetPackageText();
    if (const DSP::IConstFilterProductInfo* const product = connections.productInfo)
        return start + product->GetManufacturer() + "_" + product->GetFullName() + "_";
    return start;
}

} // namespace

void CAudioPluginSkinGUI::LoadPresetFile() {
    if (!connections_.presetsManager) return;
    GUI::Dialogs::CFileOpenDialog dialog;
    SetUp(dialog, "Load Preset", GetProposedFile(connections_.dataPaths, "Preset File"));
    Core::CCharString path;
    // The dialog runs a message loop, in which the host may destroy this object or take the
    // connections away. The watch is created before it and asked before any member is read again;
    // only then is the manager checked once more.
    const CLifetime::CWatch watch(*lifetime_);
    if (!dialog.Show(&skinWindow_, path) || watch.IsOver() || !connections_.presetsManager) return;
    if (connections_.presetsManager->LoadPreset(path.GetString()))
        OnPresetLoaded();
    else
        ShowLoadError();
}

void CAudioPluginSkinGUI::ShowLoadError() {
    ShowError("Could not load preset file. Invalid preset file.", "Load Preset Error");
}

// Clearing comes first, so that the stored step does not hold the mark of the preset before.
void CAudioPluginSkinGUI::OnPresetLoaded() {
    ClearPresetModified();
    RequestHistoryStore();
}

void CAudioPluginSkinGUI::SavePresetFile() {
    if (!connections_.presetsManager) return;
    GUI::Dialogs::CFileSaveDialog dialog;
    // Brings the name up to date before it is proposed as the file name.
    RefreshPresetName();
    SetUp(dialog, "Save Preset As", GetProposedFile(connections_.dataPaths, GetCurrentPresetName()));
    dialog.SetDefaultExtension("preset");
    Core::CCharString path;
    // As in LoadPresetFile, the watch has to exist before the dialog opens. The lambda below may
    // then use the manager, which SavePreset does not check itself.
    const CLifetime::CWatch watch(*lifetime_);
    if (!dialog.Show(&skinWindow_, path) || watch.IsOver() || !connections_.presetsManager) return;
    SavePreset([&](IPresetsManager& presets) { return presets.SavePreset(path.GetString()); });
}

void CAudioPluginSkinGUI::SaveCurrentPreset() {
    if (!connections_.presetsManager) return;
    const std::unique_ptr<char[]> file(connections_.presetsManager->GetCurrentPresetFile());
    // An empty path is no file to save to; the call then ends without an error.
    if (*file.get()) SavePreset([&](IPresetsManager& presets) { return presets.SavePreset(file.get()); });
}

void CAudioPluginSkinGUI::SaveUserDefault() {
    if (connections_.presetsManager) SavePreset(std::mem_fn(&IPresetsManager::SaveDefaultPreset));
}

// The preset is to say that it was not modified.
void CAudioPluginSkinGUI::SavePreset(const std::function<bool(IPresetsManager&)>& save) {
    // The mark is cleared ahead of the write and set again only if the write failed and the preset
    // was modified before. A step is requested either way. The error message comes last, after the
    // state is settled.
    const bool wasModified = IsPresetModified();
    ClearPresetModified();
    const bool isSaved = save(*connections_.presetsManager);
    if (!isSaved && wasModified) SetPresetModified();
    RequestHistoryStore();
    if (!isSaved) ShowError("Could not save preset file.", "Save Preset Error");
}

void CAudioPluginSkinGUI::NextPreset() { StepPreset(&IPresetsManager::NextPreset); }
void CAudioPluginSkinGUI::PreviousPreset() { StepPreset(&IPresetsManager::PreviousPreset); }

void CAudioPluginSkinGUI::StepPreset(bool (IPresetsManager::*step)()) {
    // MayStepState is asked only when there is a manager to step, and its refusal leaves the
    // current preset loaded.
    if (!connections_.presetsManager || !MayStepState()) return;
    if ((connections_.presetsManager->*step)()) OnPresetLoaded();
}

void CAudioPluginSkinGUI::ClearUserDefault() {
    if (connections_.presetsManager) connections_.presetsManager->DeleteDefaultPreset();
}

void CAudioPluginSkinGUI::CopyPreset() {
    const Serialization::ISerialize* const state = connections_.state;
    // Copying needs the state but no presets manager, so it also works where there are no preset
    // lists.
    if (!state) return;
    CObjectClipboard clipboard(CClipboard::GetSystemClipboard());
    if (!clipboard.Replace(*state, nullptr, GetClipboardKind(connections_).c_str()))
        ShowError("Failed to copy preset to clipboard.", "Copy Preset Error");
}

void CAudioPluginSkinGUI::PastePreset() {
    if (!connections_.state) return;
    const CObjectClipboard clipboard(CClipboard::GetSystemClipboard());
    const bool isPasted =
        clipboard.Paste(*connections_.state, nullptr, GetClipboardKind(connections_).c_str());
    // A step is requested even after a failed paste; the message follows it.
    RequestHistoryStore();
    if (!isPasted) ShowError("Could not paste preset from clipboard.", "Paste Preset Error");
}

bool CAudioPluginSkinGUI::CanPastePreset() const {
    // Reads the clipboard anew each time and compares the same kind that CopyPreset wrote.
    return connections_.state && CObjectClipboard(CClipboard::GetSystemClipboard())
                                     .CanPaste(nullptr, GetClipboardKind(connections_).c_str());
}

// Gets the preset of the chosen menu item; null is ignored. Success and failure end as they do for
// a preset loaded from a file.
void CAudioPluginSkinGUI::LoadChosenPreset(IPreset* preset) {
    if (!preset) return;
    if (preset->Load())
        OnPresetLoaded();
    else
        ShowLoadError();
}

void CAudioPluginSkinGUI::OpenPresetsMenu() {
    auto menu = std::make_unique<GUI::CPopupMenu>();
    FillPresetsMenu(*menu);
    ShowMenu(std::move(menu));
}

void CAudioPluginSkinGUI::WriteFactoryPresets() {
    if (connections_.presetsManager) connections_.presetsManager->WriteFactoryPresets();
}

// Puts the preset tree first, then the choice of the MIDI channel and the commands. The writer of
// the factory files is posted by the first menu; the flag keeps the result, so a failed post is
// repeated by the next menu.
void CAudioPluginSkinGUI::FillPresetsMenu(GUI::IMenu& menu) {
    if (!connections_.presetsManager) return;
    // The first menu does not wait for them.
    if (HasFactoryFiles && !areFactoryFilesPosted_)
        areFactoryFilesPosted_ = isolationWidget_.GetThreadInvoker().Post(&factoryFilesWriter_, false);
    IPresetsManager& presets = *connections_.presetsManager;
    const IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    // A negative channel means that program changes are off. Both number objects then start at -1
    // and labels stay plain.
    const bool hasNumbers = settings && settings->GetProgramChangeChannel() >= 0;
    CPresetTree tree("");
    presets.RefreshPresets();
    {
        // Held while lists and folders are copied into the tree, and released before the menu
        // items are made from it.
        const Core::CAutoLock lock(presets.GetLock());
        if (presets.GetFactoryPresets().GetCount() > 0)
            AddFactoryPresets(presets.GetFactoryPresetsFolder(), presets.GetFactoryPresets(),
                              CProgramNumbers(hasNumbers ? 0 : -1), tree);
        // The factory presets are bank 0, the user's folders begin at bank 1, whether or not there
        // are factory presets.
        AddUserPresets(presets.GetUserPresetsFolder(), presets.GetUserPresets(),
                       CProgramNumbers(hasNumbers ? 1 : -1), tree);
        if (presets.GetFactoryPresets().GetCount() + presets.GetUserPresets().GetCount() == 0)
            AddEmptyItem(menu);
    }
    AddFolderItems(menu, tree, [this](const CPresetItem& item) { LoadChosenPreset(item.preset); });
    menu.AddSeparator();
    // Without global settings there is no channel to choose, so the submenu and its separator are
    // left out.
    if (settings) {
        auto* const channels = new GUI::CMenu("MIDI Program Change");
        FillProgramChangeMenu(*channels);
        menu.AddSubMenu(channels, 1);
        menu.AddSeparator();
    }
    // The remaining items need a state; without one the menu ends after the presets and the
    // channels.
    if (!connections_.state) return;
    menu.AddCommandItem(&loadPreset_, 0);
    if (HasSaveItem) menu.AddCommandItem(&saveCurrentPreset_, 0);
    menu.AddCommandItem(&savePreset_, 0);
    menu.AddSeparator();
    menu.AddCommandItem(&copyPreset_, 0);
    menu.AddCommandItem(&pastePreset_, 0);
    menu.AddSeparator();
    menu.AddCommandItem(&saveUserDefault_, 0);
    menu.AddCommandItem(&clearUserDefault_, 0);
}

} // namespace Brisk::Audio::Plugin
