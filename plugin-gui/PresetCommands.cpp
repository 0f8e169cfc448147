/*
 * Carries out what the user does with presets, from the menu, from skins or by stepping, and keeps
 * the name of the current preset. Each operation works on a copy of the connections and returns
 * early when the part it needs is null. Loading and saving end in CPresetChanges, which clears or
 * restores the modified mark and stores a step for undo. Errors and file dialogs go through
 * CEditorDialogs.
 */
#include "plugin-gui/PresetCommands.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "core/serialization/ObjectClipboard.h"
#include "core/system/FilePath.h"
#include "plugin-gui/EditorDialogs.h"
#include "plugin-gui/MenuTree.h"
#include "plugin-gui/PlatformMenus.h"
#include "plugin-gui/PresetChanges.h"
#include "plugin-gui/PresetTree.h"

namespace Brisk::Audio::Plugin {

using GUI::Dialogs::CFileDialog;
using Serialization::CObjectClipboard;
using System::CClipboard;

namespace {

// In the user's presets folder.
std::string GetProposedFile(const IAudioPluginDataPath* paths, const char* name) {
    // Without data paths the proposal is built from an empty folder and the name.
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
    // The package is preferred to the product info. Manufacturer "A", product "B" and package text
    // "C" give "Preset_A_B_C"; product info alone gives "Preset_A_B_", and with neither the prefix
    // is left. Copy, Paste and CanPaste must all use this same text, or a copied preset would not
    // be recognized.
    const std::string start = "Preset_";
    if (const IPackageInfo* const package = connections.packageInfo)
        return start + package->GetManufacturer() + "_" + package->GetProductName() + "_" +
               package->GetPackageText();
    if (const DSP::IConstFilterProductInfo* const product = connections.productInfo)
        return start + product->GetManufacturer() + "_" + product->GetFullName() + "_";
    return start;
}

} // namespace

// The four actions that get the invoker are posted; the others run directly. Only paste has a
// condition of its own, CanPaste. The timer adapter is given nameReader_, which has to be declared
// before it.
CPresetCommands::CPresetCommands(CEditorDialogs& dialogs, CPresetChanges& changes,
                                 System::IThreadInvoker& invoker, System::ITimerProvider& timers)
    : dialogs_(dialogs),
      changes_(changes),
      invoker_(invoker),
      nameRefresher_(&timers, &nameReader_, 0),
      openMenu_(this, &CPresetCommands::OpenMenu, &invoker),
      load_(this, &CPresetCommands::LoadFile, &invoker),
      next_(this, &CPresetCommands::Next, &invoker),
      previous_(this, &CPresetCommands::Previous, &invoker),
      save_(this, &CPresetCommands::SaveFile),
      saveCurrent_(this, &CPresetCommands::SaveCurrent),
      saveUserDefault_(this, &CPresetCommands::SaveUserDefault),
      clearUserDefault_(this, &CPresetCommands::ClearUserDefault),
      copy_(this, &CPresetCommands::Copy),
      paste_(this, &CPresetCommands::Paste, &CPresetCommands::CanPaste) {
    const auto name = [](auto& action, const char* text) { action.GetInfo().SetName(text); };
    name(openMenu_, "Presets");
    name(load_, "Load...");
    name(next_, "Next Preset");
    name(previous_, "Previous Preset");
    name(save_, "Save As...");
    name(saveCurrent_, "Save");
    name(saveUserDefault_, "Save As User Default");
    name(clearUserDefault_, "Clear User Default");
    name(copy_, "Copy");
    name(paste_, "Paste");
}

void CPresetCommands::SetConnections(const CGUIConnections& connections) {
    // The old manager has to be left before the copy is overwritten, because nothing here knows it
    // afterwards. The destructor relies on this too: it passes empty connections, which disconnect
    // and connect nothing new.
    if (connections_.presetsManager)
        connections_.presetsManager->GetProgramChangedEvent().DisconnectAll(&nameRefresher_);
    connections_ = connections;
    if (connections_.presetsManager) {
        connections_.presetsManager->GetProgramChangedEvent().Connect(nameRefresher_);
        RefreshName();
    }
    // These follow the option and not the presets manager; the functions behind them check for the
    // manager themselves.
    for (CDirectAction* const save : {&save_, &saveCurrent_, &saveUserDefault_})
        save->Enable(connections_.options.saveState);
}

void CPresetCommands::RefreshName() {
    if (!connections_.presetsManager) return;
    // The manager hands over the array, which is freed here. Listeners are notified only when the
    // text differs from the last one, so several program changes that end at the same name cause
    // no extra update.
    const std::unique_ptr<char[]> name(connections_.presetsManager->GetCurrentPresetName());
    if (name_ == name.get()) return;
    name_ = name.get();
    nameChangedEvent_.Notify();
}

CSkinActions CPresetCommands::GetActions() {
    CSkinActions actions{{"OpenPresetsMenu", &openMenu_}};
    // Skins can still open the menu without a presets manager, but FillMenu then adds nothing to
    // it.
    if (!connections_.presetsManager) return actions;
    actions.insert(actions.end(), {{"LoadPreset", &load_},
                                   {"SavePreset", &save_},
                                   {"SaveAsDefaultPreset", &saveUserDefault_},
                                   {"NextPreset", &next_},
                                   {"PreviousPreset", &previous_}});
    if (HasSaveItem) actions.push_back({"SaveCurrentPreset", &saveCurrent_});
    return actions;
}

void CPresetCommands::LoadFile() {
    if (!connections_.presetsManager) return;
    GUI::Dialogs::CFileOpenDialog dialog;
    SetUp(dialog, "Load Preset", GetProposedFile(connections_.dataPaths, "Preset File"));
    Core::CCharString path;
    if (!dialogs_.ChooseFile(dialog, path)) return;
    if (connections_.presetsManager->LoadPreset(path.GetString()))
        OnLoaded();
    else
        ShowLoadError();
}

void CPresetCommands::ShowLoadError() {
    dialogs_.ShowError("Could not load preset file. Invalid preset file.", "Load Preset Error");
}

// Shared by the file dialog, the menu and the next and previous actions. The mark is cleared
// before the step is requested, so that the step holds an unmodified preset.
void CPresetCommands::OnLoaded() {
    changes_.ClearModified();
    changes_.RequestStep();
}

void CPresetCommands::SaveFile() {
    if (!connections_.presetsManager) return;
    GUI::Dialogs::CFileSaveDialog dialog;
    // The name normally follows by timer, so it may be behind; the dialog should propose the
    // current one.
    RefreshName();
    SetUp(dialog, "Save Preset As", GetProposedFile(connections_.dataPaths, GetName()));
    dialog.SetDefaultExtension("preset");
    Core::CCharString path;
    if (!dialogs_.ChooseFile(dialog, path)) return;
    Save([&](IPresetsManager& presets) { return presets.SavePreset(path.GetString()); });
}

void CPresetCommands::SaveCurrent() {
    if (!connections_.presetsManager) return;
    const std::unique_ptr<char[]> file(connections_.presetsManager->GetCurrentPresetFile());
    // An empty path means that there is no file to write to, and nothing happens. The lambda uses
    // the array while `file` still owns it, since Save calls it before returning.
    if (*file.get()) Save([&](IPresetsManager& presets) { return presets.SavePreset(file.get()); });
}

void CPresetCommands::SaveUserDefault() {
    if (connections_.presetsManager) Save(std::mem_fn(&IPresetsManager::SaveDefaultPreset));
}

// The preset is to say that it was not modified.
void CPresetCommands::Save(const std::function<bool(IPresetsManager&)>& save) {
    // The old mark is remembered because it is cleared before writing. A failed save of a modified
    // preset ends modified again, while one that was unmodified stays so. The step is requested in
    // both cases, and the error is shown last, when mark and history are settled.
    const bool wasModified = changes_.IsModified();
    changes_.ClearModified();
    const bool isSaved = save(*connections_.presetsManager);
    if (!isSaved && wasModified) changes_.SetModified();
    changes_.RequestStep();
    if (!isSaved) dialogs_.ShowError("Could not save preset file.", "Save Preset Error");
}

void CPresetCommands::Next() { Step(&IPresetsManager::NextPreset); }
void CPresetCommands::Previous() { Step(&IPresetsManager::PreviousPreset); }

void CPresetCommands::Step(bool (IPresetsManager::*step)()) {
    // The manager is checked first, so that a skin without one does not use up a step. A step that
    // the manager turns down leaves the mark and the history alone and shows no error.
    if (!connections_.presetsManager || !changes_.MayStepState()) return;
    if ((connections_.presetsManager->*step)()) OnLoaded();
}

void CPresetCommands::ClearUserDefault() {
    if (connections_.presetsManager) connections_.presetsManager->DeleteDefaultPreset();
}

void CPresetCommands::Copy() {
    const Serialization::ISerialize* const state = connections_.state;
    if (!state) return;
    CObjectClipboard clipboard(CClipboard::GetSystemClipboard());
    if (!clipboard.Replace(*state, nullptr, GetClipboardKind(connections_).c_str()))
        dialogs_.ShowError("Failed to copy preset to clipboard.", "Copy Preset Error");
}

void CPresetCommands::Paste() {
    if (!connections_.state) return;
    const CObjectClipboard clipboard(CClipboard::GetSystemClipboard());
    const bool isPasted =
        clipboard.Paste(*connections_.state, nullptr, GetClipboardKind(connections_).c_str());
    // Requested whether or not the paste succeeded. The modified mark is not touched here, unlike
    // after a load.
    changes_.RequestStep();
    if (!isPasted) dialogs_.ShowError("Could not paste preset from clipboard.", "Paste Preset Error");
}

bool CPresetCommands::CanPaste() const {
    // The system clipboard is asked on each call, so the answer follows what other programs copy.
    return connections_.state && CObjectClipboard(CClipboard::GetSystemClipboard())
                                     .CanPaste(nullptr, GetClipboardKind(connections_).c_str());
}

// Loads through the preset itself and not by path, then goes the same way as LoadFile.
void CPresetCommands::LoadChosen(IPreset* preset) {
    if (!preset) return;
    if (preset->Load())
        OnLoaded();
    else
        ShowLoadError();
}

void CPresetCommands::OpenMenu() {
    auto menu = std::make_unique<GUI::CPopupMenu>();
    FillMenu(*menu);
    dialogs_.ShowMenu(std::move(menu));
}

void CPresetCommands::WriteFactoryPresets() {
    if (connections_.presetsManager) connections_.presetsManager->WriteFactoryPresets();
}

// Builds the menu in two parts: the presets as a tree of folders, then the commands. The factory
// files are posted once per object; when posting fails the flag stays false and the next menu
// tries again.
void CPresetCommands::FillMenu(GUI::IMenu& menu) {
    if (!connections_.presetsManager) return;
    // The first menu does not wait for them.
    if (HasFactoryFiles && !areFactoryFilesPosted_)
        areFactoryFilesPosted_ = invoker_.Post(&factoryFilesWriter_, false);
    IPresetsManager& presets = *connections_.presetsManager;
    const IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    // The channel is -1 when program changes are disabled, and then the labels get no numbers. 0
    // stands for all channels, so it counts as enabled.
    const bool hasNumbers = settings && settings->GetProgramChangeChannel() >= 0;
    CPresetTree tree("");
    presets.RefreshPresets();
    {
        // The preset lists are read under the manager's lock and copied into the tree; the menu is
        // filled from the tree after the lock is released.
        const Core::CAutoLock lock(presets.GetLock());
        if (presets.GetFactoryPresets().GetCount() > 0)
            AddFactoryPresets(presets.GetFactoryPresetsFolder(), presets.GetFactoryPresets(),
                              CProgramNumbers(hasNumbers ? 0 : -1), tree);
        // User banks start at 1 even when there are no factory presets, so bank 0 is never given
        // to a user's folder.
        AddUserPresets(presets.GetUserPresetsFolder(), presets.GetUserPresets(),
                       CProgramNumbers(hasNumbers ? 1 : -1), tree);
        if (presets.GetFactoryPresets().GetCount() + presets.GetUserPresets().GetCount() == 0)
            AddEmptyItem(menu);
    }
    AddFolderItems(menu, tree, [this](const CPresetItem& item) { LoadChosen(item.preset); });
    menu.AddSeparator();
    if (settings) {
        auto* const channels = new GUI::CMenu("MIDI Program Change");
        FillProgramChangeMenu(*channels);
        menu.AddSubMenu(channels, 1);
        menu.AddSeparator();
    }
    // Presets can still be chosen without a state, but the commands to load, save, copy and paste
    // are left out.
    if (!connections_.state) return;
    menu.AddCommandItem(&load_, 0);
    if (HasSaveItem) menu.AddCommandItem(&saveCurrent_, 0);
    menu.AddCommandItem(&save_, 0);
    menu.AddSeparator();
    menu.AddCommandItem(&copy_, 0);
    menu.AddCommandItem(&paste_, 0);
    menu.AddSeparator();
    menu.AddCommandItem(&saveUserDefault_, 0);
    menu.AddCommandItem(&clearUserDefault_, 0);
}

void CPresetCommands::FillProgramChangeMenu(GUI::IMenu& menu) {
    // The channel is captured by value, since the item is chosen long after this call returned.
    // The item equal to the setting gets the check mark: a setting of 0 checks "All Channels", 3
    // checks "Channel 3".
    const auto add = [&](const std::string& text, int channel) {
        const int item =
            AddMenuItem(menu, text.c_str(), [this, channel] { SetProgramChangeChannel(channel); });
        menu.CheckItem(item, channel == connections_.defaultSettings->GetProgramChangeChannel());
    };
    add("Disabled", -1);
    add("All Channels", 0);
    for (int channel = 1; channel <= 16; ++channel)
        add("Channel " + std::to_string(channel), channel);
}

void CPresetCommands::SetProgramChangeChannel(int channel) {
    if (!connections_.defaultSettings) return;
    // The setting is changed first and then saved. Numbers in the labels appear or vanish when the
    // menu is next filled.
    connections_.defaultSettings->SetProgramChangeChannel(channel);
    SaveGlobalSettings(*connections_.defaultSettings, dialogs_);
}

} // namespace Brisk::Audio::Plugin
