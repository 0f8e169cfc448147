/*
 * Opens menus, file dialogs, message boxes and windows over the skin. The menu and the dialog on
 * show are kept in fields, so that Close, called while one of them runs messages, can end them.
 * ShowMenu and Run therefore clear a field afterwards only if it still holds their own object.
 */
#include "plugin-gui/EditorDialogs.h"

#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "core/LateDestruction.h"
#include "gui/core/GUIUtils.h"

namespace Brisk::Audio::Plugin {

void CEditorDialogs::Close() {
    if (menu_) menu_->RemoveAllItems(true);
    Core::DestroyLater(std::move(menu_));
    // The field is null before Destroy runs, so a nested Close finds nothing to destroy twice.
    if (dialog_) std::exchange(dialog_, nullptr)->Destroy();
}

void CEditorDialogs::ShowError(const char* text, const char* title) {
    GUI::GUIUtils::ShowErrorMessage(skinWindow_.GetNativeHandle(), text, title);
}

bool CEditorDialogs::ChooseFile(GUI::Dialogs::CFileDialog& dialog, Core::CCharString& path) {
    const Core::CLifetime::CWatch watch(pluginLife_);
    return dialog.Show(&skinWindow_, path) && !watch.IsOver();
}

bool CEditorDialogs::Run(GUI::CWindow& dialog, const std::function<void()>& run) {
    // The user has to close the one before.
    if (dialog_) return false;
    dialog_ = &dialog;
    dialog.SetVisible(false);
    const bool isCreated = dialog.CreateOnParent(skinWindow_);
    if (isCreated) {
        dialog.CenterOnScreen();
        run();
    }
    if (dialog_ == &dialog) dialog_ = nullptr;
    return isCreated;
}

void CEditorDialogs::ShowMenu(std::unique_ptr<GUI::CPopupMenu> menu) {
    GUI::CPopupMenu* const shown = menu.get();
    // A menu that is still open may be running the action that led here, so it is destroyed later
    // and not under it.
    Core::DestroyLater(std::exchange(menu_, std::move(menu)));
    shown->TrackPopup(skinWindow_, GUI::GUIUtils::GetMousePosition());
    if (menu_.get() == shown) menu_.reset();
}

void SaveGlobalSettings(IAudioPluginDefaultSettings& settings, CEditorDialogs& dialogs) {
    if (!settings.Save()) dialogs.ShowError("Could not save the global settings.", "Save Settings Error");
}

} // namespace Brisk::Audio::Plugin
