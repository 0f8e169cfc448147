#pragma once

#include "core/Lifetime.h"
#include "gui/core/FileDialog.h"
#include "gui/core/Menu.h"
#include "gui/core/Window.h"

#include <functional>
#include <memory>

namespace Brisk::Audio::Plugin {

class IAudioPluginDefaultSettings;

// What opens over the skin: a menu, a dialog, boxes with a message. It closes with the editor.
//
// All of them run messages, in which the host may close the editor or delete the plug-in. A method that shows
// one goes on only if the plug-in is still there:
//
//   const Core::CLifetime::CWatch watch(dialogs.GetPluginLife());
//   dialogs.ShowError(...);
//   if (watch.IsOver()) return;
//
// GUI thread.
class CEditorDialogs {
public:
    explicit CEditorDialogs(GUI::IWidget& skinWindow) : skinWindow_(skinWindow) {}
    CEditorDialogs(const CEditorDialogs&) = delete;
    CEditorDialogs& operator=(const CEditorDialogs&) = delete;

    // That of the editor's connection to the plug-in.
    const Core::CLifetime& GetPluginLife() const { return pluginLife_; }
    // The plug-in goes, or another one comes.
    void EndPluginLife() { pluginLife_.Renew(); }
    // The editor closes.
    void Close();

    // The box belongs to the skin window.
    void ShowError(const char* text, const char* title);
    // False when there is no file, or no plug-in any more.
    bool ChooseFile(GUI::Dialogs::CFileDialog& dialog, Core::CCharString& path);
    // Creates a dialog over the skin, hidden and in the middle of the screen, and calls `run`, which shows it
    // until it is closed. That happens with the editor at the latest. False when there is no dialog.
    bool Run(GUI::CWindow& dialog, const std::function<void()>& run);
    // At the mouse, until the user has chosen and what he chose has run. Its actions live until Close at
    // least.
    void ShowMenu(std::unique_ptr<GUI::CPopupMenu> menu);

private:
    GUI::IWidget& skinWindow_;
    Core::CLifetime pluginLife_;
    // Those that are open.
    std::unique_ptr<GUI::CPopupMenu> menu_;
    GUI::CWindow* dialog_ = nullptr;
};

// Tells the user when they could not be written. The editor may be gone afterwards.
void SaveGlobalSettings(IAudioPluginDefaultSettings& settings, CEditorDialogs& dialogs);

} // namespace Brisk::Audio::Plugin
