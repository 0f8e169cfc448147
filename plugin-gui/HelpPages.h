#pragma once

#include "audio/plugin/GUIConnections.h"
#include "datamodel/wrappers/ActionWrapper.h"
#include "gui/core/Menu.h"
#include "plugin-gui/SkinActions.h"
#include "skin/ui/GUISkinWindow.h"

namespace Brisk::Audio::Plugin {

class CEditorDialogs;

// What the user can read about the product: the About window, the manual, the legal information, and pages of
// the maker's website.
//
// GUI thread. The About window runs messages: see EditorDialogs.h.
class CHelpPages {
public:
    // All outlive it. The connections are those of the editor now, empty without a plug-in.
    CHelpPages(const CGUIConnections& connections, AppEngine::CGUISkinWindow& skinWindow,
               CEditorDialogs& dialogs, System::IThreadInvoker& invoker);
    CHelpPages(const CHelpPages&) = delete;
    CHelpPages& operator=(const CHelpPages&) = delete;

    // Leaves out what is not installed.
    void AddItems(GUI::IMenu& menu);
    // Those that skins may call.
    CSkinActions GetActions();

private:
    using CDirectAction = DataModel::Objects::TActionWrapper<CHelpPages>;

    void ShowAbout();
    void OpenManual();
    void OpenWebsite();
    void OpenSkinsPage();
    void OpenLegalInformation();

    const CGUIConnections& connections_;
    AppEngine::CGUISkinWindow& skinWindow_;
    CEditorDialogs& dialogs_;
    // Their names are the texts of the menu.
    DataModel::Objects::TConstAsyncActionWrapper<CHelpPages> showAbout_;
    CDirectAction openManual_;
    CDirectAction openWebsite_;
    CDirectAction openLegalInformation_;
};

} // namespace Brisk::Audio::Plugin
