/*
 * Offers the About window, the manual, the legal folder and pages of the website, as menu items
 * and in part as actions that a skin finds by name. The constructor binds each action object to a
 * method, and AddItems and GetActions hand out pointers to these same objects, so they must stay
 * alive while a menu or skin uses them. Paths and product data are read from the connections anew
 * on each call and may be null, which each use checks.
 */
#include "plugin-gui/HelpPages.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "core/system/FilePath.h"
#include "core/system/Shell.h"
#include "gui/core/GUIUtils.h"
#include "gui/dialogs/MenuItems.h"
#include "plugin-gui/AboutText.h"
#include "plugin-gui/EditorDialogs.h"
#include "skin/model/SkinShell.h"
#include "skin/ui/GUISkinAboutDialog.h"

namespace Brisk::Audio::Plugin {

CHelpPages::CHelpPages(const CGUIConnections& connections, AppEngine::CGUISkinWindow& skinWindow,
                       CEditorDialogs& dialogs, System::IThreadInvoker& invoker)
    : connections_(connections),
      skinWindow_(skinWindow),
      dialogs_(dialogs),
      showAbout_(this, &CHelpPages::ShowAbout, &invoker),
      openManual_(this, &CHelpPages::OpenManual),
      openWebsite_(this, &CHelpPages::OpenWebsite),
      openLegalInformation_(this, &CHelpPages::OpenLegalInformation) {
    showAbout_.GetInfo().SetName("About");
    openManual_.GetInfo().SetName("User Manual");
    openWebsite_.GetInfo().SetName("Check for Updates");
    openLegalInformation_.GetInfo().SetName("Legal Information");
}

void CHelpPages::AddItems(GUI::IMenu& menu) {
    const IAudioPluginDataPath* const paths = connections_.dataPaths;
    const auto exists = [](const char* path) { return System::CFilePath::Exists(path); };
    // The file is looked for each time a menu is filled. Without paths the left side of the test
    // stops it before anything is dereferenced.
    if (paths && exists(paths->GetManualFilePath())) menu.AddCommandItem(&openManual_, 0);
    menu.AddCommandItem(&openWebsite_, 0);
    // This item has no action object, only a lambda that holds `this`, so the menu must not be
    // used after this object is gone.
    AddMenuItem(menu, "Get More Skins", [this] { OpenSkinsPage(); });
    menu.AddSeparator();
    if (paths && exists(paths->GetLegalFolderPath())) menu.AddCommandItem(&openLegalInformation_, 0);
    menu.AddCommandItem(&showAbout_, 0);
}

CSkinActions CHelpPages::GetActions() {
    // The strings are the keys that skins use, so renaming one breaks the skins that call it.
    return {{"DisplayAbout", &showAbout_}, {"OpenManual", &openManual_}, {"OpenWebsite", &openWebsite_}};
}

void CHelpPages::ShowAbout() {
    const SkinDescription skin{skinWindow_.GetName(), skinWindow_.GetAuthor(), skinWindow_.GetComment(),
                               skinWindow_.GetEngineVersion()};
    const char* const file = connections_.dataPaths ? connections_.dataPaths->GetAboutFilePath() : "";
    if (System::CFilePath::Exists(file)) {
        AppEngine::CGUISkinAboutDialog about(file);
        if (connections_.productInfo) about.SetProductInfo(*connections_.productInfo);
        about.SetSkinVariable("SKIN_NAME", skin.name.empty() ? "No Name" : skin.name.c_str());
        about.SetSkinVariable("SKIN_AUTHOR", skin.author.empty() ? "Unknown" : skin.author.c_str());
        about.SetSkinVariable("SKIN_ENGINE_VERSION", skin.engineVersion.c_str());
        // Made before the dialog runs, because messages handled meanwhile may end the plug-in.
        // Afterwards the watch is asked before `skinWindow_` is touched, as that reference may be
        // dead by then.
        const Core::CLifetime::CWatch watch(dialogs_.GetPluginLife());
        const bool isShown = dialogs_.Run(about, [&] {
            about.SetVisible(true);
            about.RunModal();
        });
        // The user may have been told first what is wrong with the file.
        if (isShown || watch.IsOver() || !skinWindow_.IsCreated()) return;
    }
    // Reached when there is no About file, or when its dialog was not shown and the editor is
    // still open.
    GUI::GUIUtils::ShowInfoMessage(skinWindow_.GetNativeWindow(),
                                   GetAboutText(connections_.productInfo, skin).c_str(),
                                   ("About " + GetProductName(connections_.productInfo)).c_str());
}

void CHelpPages::OpenManual() {
    if (connections_.dataPaths) AppEngine::OpenForUser(connections_.dataPaths->GetManualFilePath());
}

void CHelpPages::OpenLegalInformation() {
    if (connections_.dataPaths) System::ShellOpen(connections_.dataPaths->GetLegalFolderPath(), "");
}

void CHelpPages::OpenWebsite() { AppEngine::OpenForUser(std::string(MakerWebsite) + "/?plugin"); }

void CHelpPages::OpenSkinsPage() { AppEngine::OpenForUser(std::string(MakerWebsite) + "/Skins/?plugin"); }

} // namespace Brisk::Audio::Plugin
