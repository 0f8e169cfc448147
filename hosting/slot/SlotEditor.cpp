/*
 * Opens, places, titles and closes the editor window of a slot and keeps it in step with the
 * skin's parameters. OpenEditor prepares the window while hidden, then places and shows it.
 * Control runs both ways: parameters open, close and move the window, and what the user does to
 * the window is written back to them. The flags isPlacingEditor_ and listensToShowEditor_ keep one
 * direction from setting off the other.
 */
#include "datamodel/Edit.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "gui/core/GUIUtils.h"
#include "hosting/slot/LoadAudioPluginAction.h"
#include "hosting/vst/VSTPluginPropertyValue.h"

// The window with the editor of a slot's plug-in, and the parameters of the skin that say whether and where
// it is shown.
namespace Brisk::Audio::PluginHost {

using VSTHost::CVSTPluginPropertyValue;

namespace {

// The position of a window that was not placed yet and comes to the middle.
constexpr int32_t Unplaced = 9999999;

} // namespace

bool CLoadAudioPluginAction::IsEditorWanted() const {
    // Without a show parameter, the window itself is the only record of what is wanted.
    return showEditor_ ? showEditor_->GetValue() != 0 : IsEditorOpen();
}

void CLoadAudioPluginAction::OpenEditor() {
    if (!plugin_ || !skinWindow_) return;
    // An editor may run messages in which the slot loses all of these.
    const CHandle plugin = plugin_;
    Plugin::IPluginEditor* editor = plugin->Get()->GetEditor();
    // The generic editor only stands in for a plug-in without one of its own, and needs both a
    // skin and a factory. Once made it is kept and used again.
    if (!editor && !genericSkin_.empty() && !genericEditor_ && surroundings_.makeEditor)
        genericEditor_ = surroundings_.makeEditor(*plugin->Get(), genericSkin_.c_str());
    if (!editor) editor = genericEditor_.get();
    // The generic editor goes before the plug-in that it shows.
    const auto owners =
        std::make_shared<std::pair<CHandle, decltype(genericEditor_)>>(plugin, genericEditor_);
    if (!editorWindow_) {
        editorWindow_ = std::make_shared<CPluginEditorWindow>();
        editorWindow_->GetClosedByUserEvent().Connect(editorClosedListener_);
        editorWindow_->GetMovedEvent().Connect(editorMovedListener_);
    }
    const std::shared_ptr<CPluginEditorWindow> window = editorWindow_;

    window->SetVisible(false);
    isPlacingEditor_ = true;
    // The pointer passed refers to the editor but shares ownership of owners, so the window keeps
    // the plug-in and the generic editor alive. If there is neither editor, it tests as null and
    // SetEditor returns false.
    const bool isOpen =
        window->SetEditor({owners, editor}, &plugin->Get()->GetProductInfo(), GetSkinWindow());
    isPlacingEditor_ = false;
    // The local pointer keeps the window valid even if the slot dropped or replaced it during the
    // opening. In that case it must not be titled, placed or shown any more.
    if (!isOpen || window != editorWindow_) return;
    ShowEditorTitle();
    PlaceEditor();
    window->SetVisible(!alive_ || alive_->GetValue() != 0);
}

void CLoadAudioPluginAction::ShowEditorTitle() {
    if (!editorWindow_) return;
    const std::string name = GetCustomName();
    // With the prefix "FX " and the name "Lead", the title starts with "FX Lead / ", and the
    // plug-in's name follows.
    editorWindow_->SetTitlePrefix((displayPrefix_ + (name.empty() ? "" : name + " / ")).c_str());
}

void CLoadAudioPluginAction::CloseEditorWindow() {
    if (!editorWindow_) return;
    // Disconnected first, so that this closing is not taken for one by the user.
    editorWindow_->GetClosedByUserEvent().DisconnectAll(&editorClosedListener_);
    editorWindow_->GetMovedEvent().DisconnectAll(&editorMovedListener_);
    // Closes the editor at once, even if OpenEditor further up the stack still holds the window.
    editorWindow_->SetEditor(nullptr, nullptr, nullptr);
    editorWindow_.reset();
}

void CLoadAudioPluginAction::RemoveEditorWindow() {
    if (!editorWindow_) return;
    CloseEditorWindow();
    // Makes the next editor come to the middle. The window is gone by now, so PlaceEditor returns
    // early if these changes lead to it.
    DataModel::Edit(editorX_, Unplaced);
    DataModel::Edit(editorY_, Unplaced);
    RunEdit([this] { SetShowParameter(false); });
}

void CLoadAudioPluginAction::SetShowParameter(bool show) {
    // The window already has the state that is written here, so OnShowEditorChanged must not act
    // on it.
    listensToShowEditor_ = false;
    DataModel::Edit(showEditor_, show);
    listensToShowEditor_ = true;
}

void CLoadAudioPluginAction::PlaceEditor() {
    // Nothing is placed while alive_ is 0; OnAliveChanged catches up on it.
    if (!editorWindow_ || (alive_ && alive_->GetValue() == 0)) return;
    const Core::C2DPoint current = editorWindow_->GetPosition();
    // Starting from the current position keeps a coordinate that has no parameter: at (100, 80),
    // with editorX_ at 300 and no editorY_, the place is (300, 80).
    Core::C2DPoint place = current;
    const auto read = [](const CParam& param, int32_t& position) {
        if (param) position = DataModel::TWrappedValue<int32_t>::Write(param->GetValue());
    };
    read(editorX_, place.x);
    read(editorY_, place.y);
    const bool isPlaced = place.x != Unplaced && place.y != Unplaced;
    if (editorX_ && isPlaced)
        place = GUI::GUIUtils::ConstrainWindowPosition({place, editorWindow_->GetSize()});
    if (place == current) return;
    // Keeps OnEditorMoved from storing this move. The parameters of a centred window stay
    // Unplaced, and a window pushed back onto the screen keeps its stored position.
    isPlacingEditor_ = true;
    if (isPlaced)
        editorWindow_->SetPosition(place);
    else
        editorWindow_->CenterOnScreen();
    isPlacingEditor_ = false;
}

void CLoadAudioPluginAction::ShowEditor(bool show, bool updateShowParameter) {
    // A property of another thread tells of its change only later.
    OnPropertyChanged();
    if (plugin_ && show && skinWindow_)
        OpenEditor();
    else if (plugin_ && editorWindow_)
        editorWindow_->Destroy();
    // Without a plug-in the parameter goes to 0 even if the editor was asked for.
    if (updateShowParameter) SetShowParameter(show && plugin_);
    ReportMissingPlugin();
}

void CLoadAudioPluginAction::ReportMissingPlugin() {
    const IAudioPluginPropertyValue* const value = GetSlotValue();
    // A value without a plug-in means that it could not be loaded; a slot without a value gets no
    // message.
    if (plugin_ || !value || !skinWindow_) return;
    const std::string name = value->GetPluginName().GetString();
    const auto* const vst = static_cast<const CVSTPluginPropertyValue*>(
        value->GetConstInterface(CVSTPluginPropertyValue::ClassId));
    std::string text = "Could not load the following plug-in:\n" + (vst ? vst->GetPath().GetString() : name) +
                       "\n\nPlease check that your " + (vst ? "VST " : "") +
                       "plug-in is properly installed and 64-bit compatible.\n";
    if (vst) text += "\nYou may also want to verify your vst plug-ins directory in the preferences.";
    GUI::GUIUtils::ShowInfoMessage(GetSkinWindow(), text.c_str(), ("Error Loading " + name).c_str());
}

void CLoadAudioPluginAction::CenterEditor() {
    if (!IsEditorOpen()) ShowEditor(true, true);
    // Opening may have failed, or the slot may have lost the window meanwhile.
    if (!editorWindow_) return;
    // The flag is not set here, unlike in PlaceEditor, so the new position is stored as if the
    // user had moved the window.
    editorWindow_->CenterOnScreen();
    editorWindow_->SetFocus(true);
}

void CLoadAudioPluginAction::OnShowEditorChanged() {
    if (!listensToShowEditor_ || !plugin_) return;
    if (showEditor_->GetValue() != 0 && skinWindow_)
        OpenEditor();
    else if (editorWindow_)
        editorWindow_->Destroy();
}

void CLoadAudioPluginAction::OnEditorPositionChanged() {
    if (!isPlacingEditor_) PlaceEditor();
}

void CLoadAudioPluginAction::OnAliveChanged() {
    if (!IsEditorOpen()) return;
    // Placed before it is shown, since PlaceEditor did nothing while alive_ was 0.
    PlaceEditor();
    editorWindow_->SetVisible(alive_->GetValue() != 0);
}

void CLoadAudioPluginAction::OnSkinWindowMoved() {
    if (!IsEditorOpen() || !GetSkinWindow()) return;
    editorWindow_->SetOwnerWindow(GetSkinWindow());
    editorWindow_->SetFocus(true);
}

void CLoadAudioPluginAction::OnEditorClosed() {
    RunEdit([this] { SetShowParameter(false); });
}

void CLoadAudioPluginAction::OnEditorMoved() {
    if (isPlacingEditor_ || !editorWindow_) return;
    const Core::C2DPoint position = editorWindow_->GetPosition();
    // Without the flag, the first write would move the window back: after a move from (10, 10) to
    // (50, 60), storing x alone would place it at (50, 10).
    isPlacingEditor_ = true;
    // A window also moves when only its size changes.
    if (editorX_ && editorX_->GetValue() != position.x) DataModel::Edit(editorX_, position.x);
    if (editorY_ && editorY_->GetValue() != position.y) DataModel::Edit(editorY_, position.y);
    isPlacingEditor_ = false;
}

} // namespace Brisk::Audio::PluginHost
