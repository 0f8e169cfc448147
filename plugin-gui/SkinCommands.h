#pragma once

#include "audio/plugin/GUIConnections.h"
#include "gui/core/Menu.h"
#include "skin/ui/GUISkinWindow.h"

#include <string>

namespace Brisk::Audio::Plugin {

class CEditorDialogs;
class CPresetChanges;
class CSkinLoader;
class CStoredState;

// The menu "Preset Skin", by which the user gives the preset a skin of its own, or the global one that he
// chose for all instances. Another skin can be undone.
//
// GUI thread. Loading runs messages: see SkinLoader.h.
class CSkinCommands {
public:
    // All outlive it. The connections are those of the editor now, empty without a plug-in.
    CSkinCommands(const CGUIConnections& connections, AppEngine::CGUISkinWindow& skinWindow,
                  CStoredState& stored, CSkinLoader& loader, CPresetChanges& changes, CEditorDialogs& dialogs)
        : connections_(connections),
          skinWindow_(skinWindow),
          stored_(stored),
          loader_(loader),
          changes_(changes),
          dialogs_(dialogs) {}
    CSkinCommands(const CSkinCommands&) = delete;
    CSkinCommands& operator=(const CSkinCommands&) = delete;

    void FillMenu(GUI::IMenu& menu);

private:
    void SetPresetSkin(const std::string& path);
    void ChoosePresetSkin();
    void UseGlobalSkin();
    void SaveAsGlobalSkin();
    // The user has another skin: it goes where the last one was, and can be undone.
    void AcceptSkin(Core::C2DPoint position);

    const CGUIConnections& connections_;
    AppEngine::CGUISkinWindow& skinWindow_;
    CStoredState& stored_;
    CSkinLoader& loader_;
    CPresetChanges& changes_;
    CEditorDialogs& dialogs_;
};

} // namespace Brisk::Audio::Plugin
