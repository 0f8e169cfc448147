/*
 * Fills the skin menu and carries out what is picked in it. A command changes the choice in the
 * stored state, lets the loader bring that skin into the window, and stores a change when this
 * succeeded. Loading destroys the window and may run messages, so the window's position is read
 * beforehand, and nothing of this object is touched once a load was superseded.
 */
#include "plugin-gui/SkinCommands.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "plugin-gui/EditorDialogs.h"
#include "plugin-gui/MenuTree.h"
#include "plugin-gui/PresetChanges.h"
#include "plugin-gui/SkinFiles.h"
#include "plugin-gui/SkinLoader.h"

namespace Brisk::Audio::Plugin {

void CSkinCommands::FillMenu(GUI::IMenu& menu) {
    const auto addSkins = [&](const char* path, bool withSubFolders) {
        CSkinFolder folder("");
        // A folder without skins adds neither items nor a separator.
        if (ScanSkinFolder(path, folder, withSubFolders) == 0) return;
        AddFolderItems(menu, folder, [this](const SkinFile& skin) { SetPresetSkin(skin.path); });
        menu.AddSeparator();
    };
    if (const IAudioPluginDataPath* const paths = connections_.dataPaths) {
        // The first folder gives only the skins directly in it, the user's folder also those one
        // level below.
        addSkins(paths->GetSkinsFolderPath(), false);
        addSkins(paths->GetUserSkinsFolderPath(), true);
    }
    const bool hasOwnSkin = !stored_.IsUsingGlobalSkin();
    const auto waiting = stored_.GetSkinChoice().waiting;
    // While another skin is waiting, the global one does not count as chosen. The item then stays
    // enabled, so that the user can pick it and drop the waiting skin.
    const bool isGlobalChosen = !hasOwnSkin && !waiting;
    const int global = AddMenuItem(
        menu, "Use Global Skin", [this] { UseGlobalSkin(); }, !isGlobalChosen);
    menu.CheckItem(global, isGlobalChosen);
    if (waiting) {
        const std::string reason =
            waiting->isRefused ? "Not loaded until you choose it: " : "Could not be loaded: ";
        // Disabled, because it only tells the user about the skin.
        menu.EnableItem(menu.AddItem((reason + waiting->file).c_str()), false);
    }
    AddMenuItem(menu, "Load...", [this] { ChoosePresetSkin(); });
    menu.AddSeparator();
    AddMenuItem(
        menu, "Save As Global Skin", [this] { SaveAsGlobalSkin(); }, hasOwnSkin);
}

void CSkinCommands::AcceptSkin(Core::C2DPoint position) {
    skinWindow_.SetPosition(position);
    changes_.StoreChange();
}

void CSkinCommands::SetPresetSkin(const std::string& path) {
    const Core::C2DPoint position = skinWindow_.GetPosition();
    loader_.ChooseUsersSkin(false, path);
    // False may also mean that the load was superseded and this object is gone, so nothing follows
    // in that case.
    if (loader_.Load()) AcceptSkin(position);
}

void CSkinCommands::ChoosePresetSkin() {
    const Core::C2DPoint position = skinWindow_.GetPosition();
    const CSkinLoader::EResult result = loader_.LoadFromDialog(false);
    // Must be asked first, before any member is used.
    if (result == CSkinLoader::EResult::Superseded) return;
    if (result == CSkinLoader::EResult::Loaded) return AcceptSkin(position);

    // The user gave up, perhaps after files with faults.
    if (skinWindow_.IsLoaded()) return;
    // The window is empty only if a file was tried and failed. The loader has put the old choice
    // back, so this load brings back the old skin, and there is no change to store.
    if (loader_.Load()) skinWindow_.SetPosition(position);
}

void CSkinCommands::UseGlobalSkin() {
    const bool isOtherForgotten = stored_.ForgetWaitingSkin();
    if (stored_.IsUsingGlobalSkin() && !isOtherForgotten) return;
    const std::string oldFile = stored_.GetSkinFile();
    const IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    // Without settings nobody can name the global skin, so the file in use stays.
    stored_.ChooseSkin(true, settings ? GetGlobalSkinFile(settings) : oldFile);
    if (stored_.GetSkinFile() == oldFile ? !isOtherForgotten : !loader_.Load()) return;
    changes_.StoreChange();
}

void CSkinCommands::SaveAsGlobalSkin() {
    IAudioPluginDefaultSettings* const settings = connections_.defaultSettings;
    if (!settings) return;
    // Asked before ChooseSkin, after which the preset would always count as using the global skin.
    if (!stored_.IsUsingGlobalSkin()) changes_.SetModified();
    const std::string file = stored_.GetSkinFile();
    stored_.ChooseSkin(true, file);
    // The global settings name this file already, so there is nothing to save. The skin shown is
    // the same in either case and is not loaded again.
    if (file == GetGlobalSkinFile(settings)) return;
    settings->SetSkinFile(file.c_str());
    SaveGlobalSettings(*settings, dialogs_);
}

} // namespace Brisk::Audio::Plugin
