/*
 * Builds the popup menu of the editor and carries out its skin commands. These change the choice
 * in stored_ and let loader_ load it where that is needed; a load that fails or is superseded
 * leaves the preset unmarked. SetPresetSkin and ChoosePresetSkin read the window position before
 * they load, while the old window is still there, and put it back on the new one. SaveAsGlobalSkin
 * and SetSkinFile change the choice without loading anything.
 */
#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "core/system/FilePath.h"
#include "plugin-gui/AudioPluginSkinGUI.h"
#include "plugin-gui/MenuTree.h"
#include "plugin-gui/SkinFiles.h"

namespace Brisk::Audio::Plugin {

// The menu is built anew each time, so its items show the state of this moment. Many of them
// capture this, so the GUI has to outlive the open menu.
void CAudioPluginSkinGUI::OpenMenu() {
    auto menu = std::make_unique<GUI::CPopupMenu>();
    const IAudioPluginDataPath* const paths = connections_.dataPaths;
    const auto exists = [](const char* path) { return System::CFilePath::Exists(path); };
    if (connections_.presetsManager) {
        auto* const presets = new GUI::CMenu("Presets");
        presets_.FillMenu(*presets);
        menu->AddSubMenu(presets, 1);
        menu->AddSeparator();
    }
    auto* const skins = new GUI::CMenu("Preset Skin");
    FillSkinsMenu(*skins);
    menu->AddSubMenu(skins, 1);
    menu->AddSeparator();
    const CSkinActions steps = changes_.GetActions();
    for (const CSkinAction& step : steps)
        menu->AddCommandItem(step.action, 0);
    // Without steps there would be two separators in a row.
    if (!steps.empty()) menu->AddSeparator();
    AddMenuItem(*menu, "Preset Settings...", [this] { ShowPresetSettings(); });
    AddMenuItem(*menu, "Global Settings...", [this] { ShowGlobalSettings(); });
    menu->AddSeparator();
    if (paths && exists(paths->GetManualFilePath())) menu->AddCommandItem(&openManual_, 0);
    menu->AddCommandItem(&openWebsite_, 0);
    AddMenuItem(*menu, "Get More Skins", [this] { OpenSkinsPage(); });
    menu->AddSeparator();
    if (paths && exists(paths->GetLegalFolderPath())) menu->AddCommandItem(&openLegalInformation_, 0);
    menu->AddCommandItem(&displayAbout_, 0);
    dialogs_.ShowMenu(std::move(menu));
}

void CAudioPluginSkinGUI::FillSkinsMenu(GUI::IMenu& menu) {
    const auto addSkins = [&](const char* path, bool withSubFolders) {
        CSkinFolder folder("");
        // An empty or absent folder adds neither items nor a separator.
        if (ScanSkinFolder(path, folder, withSubFolders) == 0) return;
        AddFolderItems(menu, folder, [this](const SkinFile& skin) { SetPresetSkin(skin.path); });
        menu.AddSeparator();
    };
    if (const IAudioPluginDataPath* const paths = connections_.dataPaths) {
        addSkins(paths->GetSkinsFolderPath(), false);
        addSkins(paths->GetUserSkinsFolderPath(), true);
    }
    const bool hasOwnSkin = !stored_.IsUsingGlobalSkin();
    const std::string waiting = stored_.GetWaitingSkinFile();
    // While a skin of the preset waits, the global one is in use but was not chosen. The item is
    // then unchecked and can be picked, which makes UseGlobalSkin forget the waiting skin.
    const bool isGlobalChosen = !hasOwnSkin && waiting.empty();
    const int global = AddMenuItem(
        menu, "Use Global Skin", [this] { UseGlobalSkin(); }, !isGlobalChosen);
    menu.CheckItem(global, isGlobalChosen);
    if (!waiting.empty())
        menu.EnableItem(menu.AddItem(("Not loaded until you choose it: " + waiting).c_str()), false);
    AddMenuItem(menu, "Load...", [this] { ChoosePresetSkin(); });
    menu.AddSeparator();
    AddMenuItem(
        menu, "Save As Global Skin", [this] { SaveAsGlobalSkin(); }, hasOwnSkin);
}

void CAudioPluginSkinGUI::AcceptSkin(Core::C2DPoint position) {
    skinWindow_.SetPosition(position);
    changes_.SetModified();
    changes_.StoreStep();
}

void CAudioPluginSkinGUI::SetPresetSkin(const std::string& path) {
    const Core::C2DPoint position = skinWindow_.GetPosition();
    loader_.ChooseUsersSkin(false, path);
    if (loader_.Load()) AcceptSkin(position);
}

void CAudioPluginSkinGUI::ChoosePresetSkin() {
    // Each file tried in the dialog replaces the stored choice and drops a waiting skin, so the
    // whole choice is kept, not just the file.
    const CStoredState::CSkinChoice oldChoice = stored_.GetSkinChoice();
    const Core::C2DPoint position = skinWindow_.GetPosition();
    const CSkinLoader::EResult result = loader_.LoadFromDialog(false);
    // A newer load has taken over, and both the choice and the window are its business now.
    if (result == CSkinLoader::EResult::Superseded) return;
    if (result == CSkinLoader::EResult::Loaded) return AcceptSkin(position);

    // The user gave up, perhaps after files with faults.
    if (skinWindow_.IsLoaded()) return;
    // No skin is left in the window, so the old choice is loaded again. That is no change to the
    // preset, and no step is stored.
    stored_.SetSkinChoice(oldChoice);
    if (loader_.Load()) skinWindow_.SetPosition(position);
}

void CAudioPluginSkinGUI::UseGlobalSkin() {
    const bool isOtherForgotten = stored_.ForgetWaitingSkin();
    // Nothing changes when the global skin was in use and no other one waited for its return.
    if (stored_.IsUsingGlobalSkin() && !isOtherForgotten) return;
    const std::string oldFile = stored_.GetSkinFile();
    stored_.ChooseSkin(true, connections_.defaultSettings ? GetGlobalSkinFile(connections_.defaultSettings)
                                                          : oldFile);
    // The same file needs no load. If the global skin stood in for a waiting one, only the
    // forgetting is left to record; another file has to load first.
    if (stored_.GetSkinFile() == oldFile ? !isOtherForgotten : !loader_.Load()) return;
    changes_.SetModified();
    changes_.StoreStep();
}

void CAudioPluginSkinGUI::SaveAsGlobalSkin() {
    IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    if (!settings) return;
    // Asked before ChooseSkin below makes the answer true. Only a preset that gives up its own
    // skin is changed by this.
    if (!stored_.IsUsingGlobalSkin()) changes_.SetModified();
    const std::string file = stored_.GetSkinFile();
    stored_.ChooseSkin(true, file);
    // The settings name this file already, so there is nothing to save.
    if (file == GetGlobalSkinFile(connections_.defaultSettings)) return;
    settings->SetSkinFile(file.c_str());
    SaveGlobalSettings(*settings, dialogs_);
}

void CAudioPluginSkinGUI::SetSkinFile(const char* path) {
    // Compared in normalized form, so another spelling of the file in use does not mark the preset
    // as modified.
    System::CFilePath normalized(path);
    normalized.Normalize();
    if (stored_.GetSkinFile() == normalized.GetString()) return;
    stored_.ChooseSkin(false, path);
    changes_.SetModified();
    changes_.StoreStep();
}

} // namespace Brisk::Audio::Plugin
