/*
 * Runs the life of the editor: its connections to the plug-in, its windows and its main menu.
 * SetConnections leaves the old plug-in before it joins the new one. Open makes the isolation
 * widget in the host's window and loads the skin; CloseHere takes both down and also comes first
 * when connections change or a new view is built. Size changes of the skin travel back through a
 * posted command. Where a call may run messages, the code after it first checks that the editor is
 * still there.
 */
#include "plugin-gui/AudioPluginSkinGUI.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/AudioPluginModel.h"
#include "core/system/FilePath.h"
#include "datamodel/CustomAction.h"
#include "gui/core/GUIUtils.h"
#include "plugin-gui/PluginSlots.h"

namespace Brisk::Audio::Plugin {

using Core::CLifetime;

namespace {

constexpr int PluginRefreshPeriodMs = 100;

} // namespace

ICustomPluginGUI* CreateAudioPluginSkinGUI() { return new CAudioPluginSkinGUI; }

CAudioPluginSkinGUI::CAudioPluginSkinGUI() {
    skinWindow_.GetSizeChangedEvent().Connect(skinSizeListener_);
    skinWindow_.GetExtraEventProvider().Connect(skinValueListener_);
    skinWindow_.GetStateChangedEvent().Connect(gestureListener_);
    skinWindow_.SetDefaultRightClickCommand(&openMenu_);
    CaptureSkinState();
}

// The listeners go first, so that closing the windows no longer reaches them.
// SetConnections(nullptr) then closes the views and leaves the plug-in while all members still
// exist.
CAudioPluginSkinGUI::~CAudioPluginSkinGUI() {
    skinWindow_.GetSizeChangedEvent().DisconnectAll(&skinSizeListener_);
    skinWindow_.GetExtraEventProvider().DisconnectAll(&skinValueListener_);
    skinWindow_.GetStateChangedEvent().DisconnectAll(&gestureListener_);
    CAudioPluginSkinGUI::SetConnections(nullptr);
}

void CAudioPluginSkinGUI::SetConnections(const CGUIConnections* connections) {
    const Core::CCallFromOutside call;
    // A method that waits for the user gives up.
    dialogs_.EndPluginLife();
    // Both steps need the old connections_: after the assignment DisconnectPlugin would look for
    // its listeners in the new model and leave them in the old one.
    CloseHere();
    DisconnectPlugin();
    connections_ = connections ? *connections : CGUIConnections();
    // One object for the stored state, the loader and the slots, so that they share the same
    // chosen files. Without data paths it gets an empty path.
    const auto chosenFiles = std::make_shared<System::CChosenFiles>(
        connections_.dataPaths ? GetChosenFilesPath(*connections_.dataPaths) : "");
    stored_.Connect(connections_.dataPaths, connections_.defaultSettings, chosenFiles);
    loader_.Connect(connections_.defaultSettings, chosenFiles);
    RegisterPluginSlots(skinWindow_, pluginValueChanged_,
                        connections_.model ? connections_.model->GetGlobalModel() : nullptr, chosenFiles);
    if (connections) ConnectPlugin();
}

// Undoes ConnectPlugin. Null connections are skipped, so this also runs before the first plug-in
// is there.
void CAudioPluginSkinGUI::DisconnectPlugin() {
    presets_.SetConnections({});
    if (connections_.model) {
        connections_.model->GetChangeEvent().DisconnectAll(&skinWindow_.GetModelChangedCommand());
        connections_.model->GetFilteredChangeEvent().DisconnectAll(&skinWindow_.GetMarkChangedCommand());
    }
    if (connections_.guiRefreshCommand)
        isolationWidget_.GetTimerProvider().StopTimer(connections_.guiRefreshCommand, false);
    skinWindow_.SetHistory(nullptr);
    changes_.SetHistory(nullptr);
    settings_.SetLastMessage(nullptr);
    // Cut from the controller at once, as that may go with the plug-in, but destroyed later. The
    // settings have let go of it above.
    if (lastCCMessage_) lastCCMessage_->Disconnect();
    Core::DestroyLater(std::move(lastCCMessage_));
}

void CAudioPluginSkinGUI::ConnectPlugin() {
    if (IAudioPluginModel* const model = connections_.model) {
        model->GetChangeEvent().Connect(skinWindow_.GetModelChangedCommand());
        model->GetFilteredChangeEvent().Connect(skinWindow_.GetMarkChangedCommand());
    }
    changes_.SetHistory(connections_.history);
    skinWindow_.SetHistory(connections_.history);
    if (connections_.midiController)
        lastCCMessage_ = std::make_unique<CConstMIDICCMessageTimerProxy>(
            connections_.midiController->GetLastCCMessage(), skinWindow_.GetTimerProvider());
    // Null without a MIDI controller.
    settings_.SetLastMessage(lastCCMessage_.get());
    presets_.SetConnections(connections_);
    if (connections_.guiRefreshCommand)
        isolationWidget_.GetTimerProvider().StartTimer(PluginRefreshPeriodMs, connections_.guiRefreshCommand);
}

bool CAudioPluginSkinGUI::RegisterCustomActionFactory(const char* type,
                                                      AppEngine::ICustomActionFactory* factory, bool owned) {
    if (!skinWindow_.GetModelFactory().RegisterCustomActionFactory(type, factory, owned)) return false;
    // Only accepted factories are kept, as plain pointers: each must live until the last CutOff.
    actionFactories_.push_back(factory);
    return true;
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
    // Cancels a close that another thread has posted but that has not run yet; it would otherwise
    // close the editor opened here.
    isCloseDue_ = false;
    // Only a complete editor of this same thread can move to the new parent, which keeps its skin
    // loaded.
    if (isolationWidget_.IsCreated() && skinWindow_.IsCreated() && IsGUIThread()) {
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

    // Loading may ask the user and so run messages, in which the host can close the editor or the
    // plug-in can end. The watch is a local made before that, and it is asked first, before the
    // widget.
    const CLifetime::CWatch watch(dialogs_.GetPluginLife());
    presets_.RefreshName();
    loader_.Load();
    if (watch.IsOver() || !isolationWidget_.IsCreated()) return false;
    isolationWidget_.SetSize(skinWindow_.GetSize());
    isolationWidget_.SetFocus(true);
    if (connections_.history) connections_.history->UpdateCurrentState();
    return true;
}

// Closes at once if the invoker has thread 0 or that of the current outside call. Otherwise the
// flag is set before the command is posted, since CloseIfDue does nothing without it.
void CAudioPluginSkinGUI::Close() {
    const uintptr_t thread = GetThreadInvoker()->GetThreadId();
    if (thread == 0 || thread == Core::CCallFromOutside::GetThread()) return CloseHere();
    isCloseDue_ = true;
    GetThreadInvoker()->Post(&closer_, false);
}

void CAudioPluginSkinGUI::CutOff() {
    for (AppEngine::ICustomActionFactory* const factory : actionFactories_)
        factory->CutOff();
}

void CAudioPluginSkinGUI::CloseIfDue() {
    // Reads and clears in one step: of two posted closes the second finds false, and so does one
    // that Open has cancelled.
    if (isCloseDue_.exchange(false)) CloseHere();
}

// Also runs when nothing is open. Running loads and dialogs are ended before the windows they work
// with, and the skin's objects go after the skin that uses them.
void CAudioPluginSkinGUI::CloseHere() {
    const Core::CCallFromOutside call;
    loader_.Supersede();
    dialogs_.Close();
    skinWindow_.Destroy();
    // Also what was made for a skin that never came.
    skinWindow_.GetSkinUI().Clear();
    isolationWidget_.Destroy();
    EndSkinObjects();
    // A flag left true by a command that never ran would keep the next editor from posting its
    // own.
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
    // If this changes the skin's size, OnSkinSizeChanged posts FollowSkinSize, and the outer
    // widget then takes the size that the skin really has.
    skinWindow_.SetSize(bounds.size);
}

void CAudioPluginSkinGUI::Redraw() { isolationWidget_.InvalidateAll(); }

void CAudioPluginSkinGUI::OnSkinSizeChanged() {
    if (isResizePosted_ || !skinWindow_.IsCreated()) return;
    // Several changes before the command runs lead to one resize. The flag holds what Post
    // returned, so after a failed post the next change tries again.
    isResizePosted_ = isolationWidget_.GetThreadInvoker().Post(&sizeFollower_, false);
}

void CAudioPluginSkinGUI::FollowSkinSize() {
    // Cleared first, so that a change made by the resize or by a listener below is posted anew.
    isResizePosted_ = false;
    isolationWidget_.SetSize(skinWindow_.GetSize());
    sizeChangedEvent_.Notify();
}

void CAudioPluginSkinGUI::SetSkinFile(const char* path) {
    System::CFilePath normalized(path);
    normalized.Normalize();
    // Compared in normalized form, so another spelling of the same file does not count as a change
    // to the preset.
    if (stored_.GetSkinFile() == normalized.GetString()) return;
    stored_.ChooseSkin(false, path);
    changes_.StoreChange();
}

void CAudioPluginSkinGUI::OpenMenu() {
    auto menu = std::make_unique<GUI::CPopupMenu>();
    if (connections_.presetsManager) {
        auto* const presets = new GUI::CMenu("Presets");
        presets_.FillMenu(*presets);
        menu->AddSubMenu(presets, 1);
        menu->AddSeparator();
    }
    auto* const skins = new GUI::CMenu("Preset Skin");
    skins_.FillMenu(*skins);
    menu->AddSubMenu(skins, 1);
    menu->AddSeparator();
    const CSkinActions steps = changes_.GetActions();
    for (const CSkinAction& step : steps)
        menu->AddCommandItem(step.action, 0);
    // No steps, no separator: otherwise two would follow each other.
    if (!steps.empty()) menu->AddSeparator();
    settings_.AddItems(*menu);
    menu->AddSeparator();
    help_.AddItems(*menu);
    // The menu may run messages in which the editor closes, so nothing here is touched after it.
    dialogs_.ShowMenu(std::move(menu));
}

} // namespace Brisk::Audio::Plugin
