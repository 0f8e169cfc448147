#include "plugin-gui/AudioPluginSkinGUI.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/AudioPluginModel.h"
#include "audio/plugin/PresetsManager.h"
#include "gui/core/GUIUtils.h"
#include "plugin-gui/PluginSlots.h"

namespace Brisk::Audio::Plugin {

using GUI::CLifetime;

namespace {

constexpr int PluginRefreshPeriodMs = 100;

} // namespace

ICustomPluginGUI* CreateAudioPluginSkinGUI() { return new CAudioPluginSkinGUI; }

CAudioPluginSkinGUI::CAudioPluginSkinGUI()
    : openMenu_(this, &CAudioPluginSkinGUI::OpenMenu, &isolationWidget_.GetThreadInvoker()),
      openPresetsMenu_(this, &CAudioPluginSkinGUI::OpenPresetsMenu, &isolationWidget_.GetThreadInvoker()),
      loadPreset_(this, &CAudioPluginSkinGUI::LoadPresetFile, &isolationWidget_.GetThreadInvoker()),
      nextPreset_(this, &CAudioPluginSkinGUI::NextPreset, &isolationWidget_.GetThreadInvoker()),
      previousPreset_(this, &CAudioPluginSkinGUI::PreviousPreset, &isolationWidget_.GetThreadInvoker()),
      displayAbout_(this, &CAudioPluginSkinGUI::DisplayAbout, &isolationWidget_.GetThreadInvoker()),
      savePreset_(this, &CAudioPluginSkinGUI::SavePresetFile),
      saveCurrentPreset_(this, &CAudioPluginSkinGUI::SaveCurrentPreset),
      saveUserDefault_(this, &CAudioPluginSkinGUI::SaveUserDefault),
      clearUserDefault_(this, &CAudioPluginSkinGUI::ClearUserDefault),
      openManual_(this, &CAudioPluginSkinGUI::OpenManual),
      openWebsite_(this, &CAudioPluginSkinGUI::OpenWebsite),
      resetMIDISettings_(this, &CAudioPluginSkinGUI::ResetPresetMIDISettings),
      openLegalInformation_(this, &CAudioPluginSkinGUI::OpenLegalInformation),
      copyPreset_(this, &CAudioPluginSkinGUI::CopyPreset),
      pastePreset_(this, &CAudioPluginSkinGUI::PastePreset, &CAudioPluginSkinGUI::CanPastePreset) {
    const auto name = [](auto& action, const char* text) { action.GetInfo().SetName(text); };
    name(openPresetsMenu_, "Presets");
    name(loadPreset_, "Load...");
    name(nextPreset_, "Next Preset");
    name(previousPreset_, "Previous Preset");
    name(displayAbout_, "About");
    name(savePreset_, "Save As...");
    name(saveCurrentPreset_, "Save");
    name(saveUserDefault_, "Save As User Default");
    name(clearUserDefault_, "Clear User Default");
    name(openManual_, "User Manual");
    name(openWebsite_, "Check for Updates");
    name(openLegalInformation_, "Legal Information");
    name(copyPreset_, "Copy");
    name(pastePreset_, "Paste");

    skinWindow_.GetSizeChangedEvent().Connect(skinSizeListener_);
    skinWindow_.GetExtraEventProvider().Connect(skinValueListener_);
    skinWindow_.GetStateChangedEvent().Connect(gestureListener_);
    skinWindow_.SetDefaultRightClickCommand(&openMenu_);
    CaptureSkinState();
}

CAudioPluginSkinGUI::~CAudioPluginSkinGUI() {
    skinWindow_.GetSizeChangedEvent().DisconnectAll(&skinSizeListener_);
    skinWindow_.GetExtraEventProvider().DisconnectAll(&skinValueListener_);
    skinWindow_.GetStateChangedEvent().DisconnectAll(&gestureListener_);
    CAudioPluginSkinGUI::SetConnections(nullptr);
}

void CAudioPluginSkinGUI::SetConnections(const CGUIConnections* connections) {
    const Core::CCallFromOutside call;
    // A method that waits for the user gives up.
    lifetime_.emplace();
    CloseHere();
    DisconnectPlugin();
    connections_ = connections ? *connections : CGUIConnections();
    chosenFiles_ = std::make_shared<System::CChosenFiles>(
        connections_.dataPaths ? GetChosenFilesPath(*connections_.dataPaths) : "");
    stored_.Connect(connections_.dataPaths, connections_.defaultSettings, chosenFiles_);
    RegisterPluginSlots(skinWindow_, pluginValueChanged_,
                        connections_.model ? connections_.model->GetGlobalModel() : nullptr, chosenFiles_);
    if (connections) ConnectPlugin();
}

void CAudioPluginSkinGUI::DisconnectPlugin() {
    if (connections_.presetsManager)
        connections_.presetsManager->GetProgramChangedEvent().DisconnectAll(&presetNameRefresher_);
    if (connections_.model) {
        connections_.model->GetChangeEvent().DisconnectAll(&skinWindow_.GetModelChangedCommand());
        connections_.model->GetFilteredChangeEvent().DisconnectAll(&skinWindow_.GetMarkChangedCommand());
    }
    if (connections_.guiRefreshCommand)
        isolationWidget_.GetTimerProvider().StopTimer(connections_.guiRefreshCommand, false);
    skinWindow_.SetHistory(nullptr);
    for (auto* const object : {&undo_, &redo_})
        if (*object) (*object)->Disconnect();
    if (lastCCMessage_) lastCCMessage_->Disconnect();
    // The user may have come by one of them.
    Core::DestroyLater(std::move(undo_));
    Core::DestroyLater(std::move(redo_));
    Core::DestroyLater(std::move(lastCCMessage_));
}

// The menu of one may be open.
void CAudioPluginSkinGUI::EndControlSetups() {
    for (const auto& setup : controlSetups_)
        setup->Disconnect();
    Core::DestroyLater(std::exchange(controlSetups_, {}));
}

void CAudioPluginSkinGUI::ConnectPlugin() {
    using Serialization::IHistoryManager;
    if (IAudioPluginModel* const model = connections_.model) {
        model->GetChangeEvent().Connect(skinWindow_.GetModelChangedCommand());
        model->GetFilteredChangeEvent().Connect(skinWindow_.GetMarkChangedCommand());
    }
    if (IHistoryManager* const history = connections_.history) {
        System::IThreadInvoker* const invoker = &isolationWidget_.GetThreadInvoker();
        undo_ = std::make_unique<CPostedAction>(this, &CAudioPluginSkinGUI::Undo, invoker,
                                                &CAudioPluginSkinGUI::CanUndo,
                                                &history->GetUndoAvailabilityChangedEvent());
        undo_->GetInfo().SetName("Undo");
        redo_ = std::make_unique<CPostedAction>(this, &CAudioPluginSkinGUI::Redo, invoker,
                                                &CAudioPluginSkinGUI::CanRedo,
                                                &history->GetRedoAvailabilityChangedEvent());
        redo_->GetInfo().SetName("Redo");
        skinWindow_.SetHistory(history);
    }
    if (connections_.midiController)
        lastCCMessage_ = std::make_unique<CConstMIDICCMessageTimerProxy>(
            connections_.midiController->GetLastCCMessage(), skinWindow_.GetTimerProvider());
    if (connections_.presetsManager) {
        connections_.presetsManager->GetProgramChangedEvent().Connect(presetNameRefresher_);
        RefreshPresetName();
    }
    for (CDirectAction* const save : {&savePreset_, &saveCurrentPreset_, &saveUserDefault_})
        save->Enable(connections_.options.saveState);
    if (connections_.guiRefreshCommand)
        isolationWidget_.GetTimerProvider().StartTimer(PluginRefreshPeriodMs, connections_.guiRefreshCommand);
}

bool CAudioPluginSkinGUI::RegisterCustomActionFactory(const char* type,
                                                      AppEngine::ICustomActionFactory* factory, bool owned) {
    return skinWindow_.GetModelFactory().RegisterCustomActionFactory(type, factory, owned);
}

bool CAudioPluginSkinGUI::RegisterCustomWidgetFactory(const char* element,
                                                      AppEngine::ICustomWidgetFactory* factory, bool owned) {
    return skinWindow_.GetUIFactory().RegisterCustomWidgetFactory(element, factory, owned);
}

void CAudioPluginSkinGUI::SetSkinVariable(const char* name, const char* value) {
    skinVariables_.SetValue(name, value);
}

bool CAudioPluginSkinGUI::Open(void* parentView) {
    if (!parentView) return false;
    const Core::CCallFromOutside call;
    isCloseDue_ = false;
    if (isolationWidget_.IsCreated() && skinWindow_.IsCreated()) {
        // Its new window gets the opacity from the skin window.
        GUI::GUIUtils::SetWidgetParent(isolationWidget_.GetNativeHandle(), parentView);
        isolationWidget_.SetSize(skinWindow_.GetSize());
        return true;
    }
    // An editor without a skin starts anew.
    CloseHere();
    isolationWidget_.SetPosition({});
    isolationWidget_.SetVisible(false);
    if (!isolationWidget_.CreateInNativeParent(parentView)) return false;

    const CLifetime::CWatch watch(*lifetime_);
    RefreshPresetName();
    LoadSkinWithFallback();
    if (watch.IsOver() || !isolationWidget_.IsCreated()) return false;
    isolationWidget_.SetSize(skinWindow_.GetSize());
    isolationWidget_.SetFocus(true);
    if (connections_.history) connections_.history->UpdateCurrentState();
    return true;
}

void CAudioPluginSkinGUI::Close() {
    const uintptr_t thread = GetThreadInvoker()->GetThreadId();
    if (thread == 0 || thread == Core::CCallFromOutside::GetThread()) return CloseHere();
    isCloseDue_ = true;
    GetThreadInvoker()->Post(&closer_, false);
}

void CAudioPluginSkinGUI::CloseIfDue() {
    if (isCloseDue_.exchange(false)) CloseHere();
}

void CAudioPluginSkinGUI::CloseHere() {
    const Core::CCallFromOutside call;
    loading_.Renew();
    if (menu_) menu_->RemoveAllItems(true);
    Core::DestroyLater(std::move(menu_));
    if (dialog_) std::exchange(dialog_, nullptr)->Destroy();
    skinWindow_.Destroy();
    // Also what was made for a skin that never came.
    skinWindow_.GetSkinUI().Clear();
    isolationWidget_.Destroy();
    EndControlSetups();
    isResizePosted_ = false;
    isChangePosted_ = false;
    CaptureSkinState();
}

bool CAudioPluginSkinGUI::Show(bool show) {
    if (isolationWidget_.IsShown() == show) return false;
    isolationWidget_.SetVisible(show);
    return true;
}

void CAudioPluginSkinGUI::SetBounds(const Core::C2DRectangle& bounds) {
    isolationWidget_.SetPosition(bounds.origin);
    isolationWidget_.SetSize(bounds.size);
    skinWindow_.SetSize(bounds.size);
}

void CAudioPluginSkinGUI::Redraw() { isolationWidget_.InvalidateAll(); }

void CAudioPluginSkinGUI::OnSkinSizeChanged() {
    if (isResizePosted_ || !skinWindow_.IsCreated()) return;
    isResizePosted_ = isolationWidget_.GetThreadInvoker().Post(&sizeFollower_, false);
}

void CAudioPluginSkinGUI::FollowSkinSize() {
    isResizePosted_ = false;
    isolationWidget_.SetSize(skinWindow_.GetSize());
    sizeChangedEvent_.Notify();
}

void CAudioPluginSkinGUI::RefreshPresetName() {
    if (!connections_.presetsManager) return;
    const std::unique_ptr<char[]> name(connections_.presetsManager->GetCurrentPresetName());
    if (presetName_ == name.get()) return;
    presetName_ = name.get();
    presetNameChangedEvent_.Notify();
}

void CAudioPluginSkinGUI::MarkPreset(bool modified) {
    if (stored_.SetPresetModified(modified)) presetModifiedEvent_.Notify();
}

void CAudioPluginSkinGUI::StoreHistoryState() {
    if (connections_.history && !connections_.history->IsRestoring()) connections_.history->StoreState();
}

void CAudioPluginSkinGUI::RequestHistoryStore() {
    if (connections_.history && !connections_.history->IsRestoring())
        isolationWidget_.GetThreadInvoker().Post(&historyStorer_, false);
}

void CAudioPluginSkinGUI::ShowError(const char* text, const char* title) {
    GUI::GUIUtils::ShowErrorMessage(skinWindow_.GetNativeHandle(), text, title);
}

bool CAudioPluginSkinGUI::RunDialog(GUI::CWindow& dialog, const std::function<void()>& run) {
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

void CAudioPluginSkinGUI::ShowMenu(std::unique_ptr<GUI::CPopupMenu> menu) {
    GUI::CPopupMenu* const shown = menu.get();
    Core::DestroyLater(std::exchange(menu_, std::move(menu)));
    shown->TrackPopup(skinWindow_, GUI::GUIUtils::GetMousePosition());
    if (menu_.get() == shown) menu_.reset();
}

} // namespace Brisk::Audio::Plugin
