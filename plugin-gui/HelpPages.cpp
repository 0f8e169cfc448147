#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "core/system/FilePath.h"
#include "core/system/Shell.h"
#include "gui/core/GUIUtils.h"
#include "plugin-gui/AboutText.h"
#include "plugin-gui/AudioPluginSkinGUI.h"
#include "plugin-gui/MenuTree.h"
#include "skin/model/SkinShell.h"
#include "skin/ui/GUISkinAboutDialog.h"

namespace Brisk::Audio::Plugin {

void CAudioPluginSkinGUI::DisplayAbout() {
    const SkinDescription skin{skinWindow_.GetName(), skinWindow_.GetAuthor(), skinWindow_.GetComment(),
                               skinWindow_.GetEngineVersion()};
    const char* const file = connections_.dataPaths ? connections_.dataPaths->GetAboutFilePath() : "";
    if (System::CFilePath::Exists(file)) {
        AppEngine::CGUISkinAboutDialog about(file);
        if (connections_.productInfo) about.SetProductInfo(*connections_.productInfo);
        about.SetSkinVariable("SKIN_NAME", skin.name.empty() ? "No Name" : skin.name.c_str());
        about.SetSkinVariable("SKIN_AUTHOR", skin.author.empty() ? "Unknown" : skin.author.c_str());
        about.SetSkinVariable("SKIN_ENGINE_VERSION", skin.engineVersion.c_str());
        const GUI::CLifetime::CWatch watch(*lifetime_);
        const bool isShown = RunDialog(about, [&] {
            about.SetVisible(true);
            about.RunModal();
        });
        // The user may have been told first what is wrong with the file.
        if (isShown || watch.IsOver() || !skinWindow_.IsCreated()) return;
    }
    GUI::GUIUtils::ShowInfoMessage(skinWindow_.GetNativeWindow(),
                                   GetAboutText(connections_.productInfo, skin).c_str(),
                                   ("About " + GetProductName(connections_.productInfo)).c_str());
}

void CAudioPluginSkinGUI::OpenManual() {
    if (connections_.dataPaths) AppEngine::OpenForUser(connections_.dataPaths->GetManualFilePath());
}

void CAudioPluginSkinGUI::OpenLegalInformation() {
    if (connections_.dataPaths) System::ShellOpen(connections_.dataPaths->GetLegalFolderPath(), "");
}

void CAudioPluginSkinGUI::OpenWebsite() { AppEngine::OpenForUser(std::string(MakerWebsite) + "/?plugin"); }

void CAudioPluginSkinGUI::OpenSkinsPage() {
    AppEngine::OpenForUser(std::string(MakerWebsite) + "/Skins/?plugin");
}

void CAudioPluginSkinGUI::FillProgramChangeMenu(GUI::IMenu& menu) {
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

void CAudioPluginSkinGUI::SetProgramChangeChannel(int channel) {
    if (!connections_.defaultSettings) return;
    connections_.defaultSettings->SetProgramChangeChannel(channel);
    SaveGlobalSettings();
}

} // namespace Brisk::Audio::Plugin
