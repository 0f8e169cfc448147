#include "audio/plugin/AudioPluginDataPath.h"
#include "core/system/FilePath.h"
#include "core/system/Shell.h"
#include "gui/core/GUIUtils.h"
#include "plugin-gui/AboutText.h"
#include "plugin-gui/AudioPluginSkinGUI.h"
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
        const GUI::CLifetime::CWatch watch(dialogs_.GetPluginLife());
        const bool isShown = dialogs_.Run(about, [&] {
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

} // namespace Brisk::Audio::Plugin
