/*
 * Lets the user set up MIDI and automation for one parameter. Execute shows the menu and carries
 * out the choice: it starts or ends a learner, changes the setting or opens the settings window.
 * Menu and window run while the skin may go away, so Disconnect can come in the middle of Execute,
 * which then stops. Changes are bracketed by the skin's capture, and most first end the use of the
 * shared defaults.
 */
#include "plugin-gui/ControlSetupCommand.h"

#include "gui/core/GUIUtils.h"

namespace Brisk::Audio::Plugin {

using CCommand = CAudioPluginSkinGUI::CMIDIAutomSetupCommand;

namespace {

// The positions of the menu items: the order must match the texts in Execute, as TrackPopup's
// result is compared with these.
enum EItem { Learn, Unlearn, Automation, Settings };

} // namespace

CCommand::CMIDIAutomSetupCommand(GUI::IWidget& skinWindow, IMIDICCSetting& setting,
                                 IConstMIDICCMessage& lastMessage,
                                 const DataModel::Objects::IConstParamInfo& param,
                                 Core::ICapture& skinCapture, Core::TIValue<bool>* usesDefaults,
                                 bool isOutput, Core::ICommand& changed)
    : skinWindow_(skinWindow),
      setting_(setting),
      lastMessage_(lastMessage),
      param_(param),
      skinCapture_(skinCapture),
      usesDefaults_(usesDefaults),
      isOutput_(isOutput),
      changed_(changed) {
    setting_.GetChangeEvent().Connect(changed_);
    if (usesDefaults_) usesDefaults_->GetValueChangedEvent().Connect(changed_);
}

CCommand::~CMIDIAutomSetupCommand() { CCommand::Disconnect(); }

void CCommand::Disconnect() {
    // The second call does nothing, so the destructor may follow an explicit Disconnect.
    if (!std::exchange(isConnected_, false)) return;
    // Just emptied, not destroyed: Execute may still be inside TrackPopup of this very object.
    if (menu_) menu_->RemoveAllItems(true);
    // Takes what is being typed while everybody still listens.
    if (window_) window_->Disconnect();
    if (learner_) learner_->Enable(false);
    // Other parameters have connections of their own.
    Core::ICommand* listener = &changed_;
    setting_.GetChangeEvent().Disconnect(listener, false);
    if (usesDefaults_) usesDefaults_->GetValueChangedEvent().Disconnect(listener, false);
}

void CCommand::Execute() {
    // The open menu runs messages, so a second click can arrive here; menu_ is set until the first
    // one is done.
    if (menu_ || !isConnected_) return;
    skinCapture_.BeginCapture();
    menu_ = std::make_unique<GUI::CPopupMenu>();
    for (const char* const text : {"MIDI Learn", "MIDI Unlearn", "Enable Automation", "Settings..."})
        menu_->AddItem(text);
    menu_->CheckItem(Learn, learner_ != nullptr);
    menu_->CheckItem(Automation, setting_.IsAutomationEnabled());
    menu_->EnableItem(Automation, isOutput_);

    const Core::C2DPoint position = GUI::GUIUtils::GetMousePosition();
    const int chosen = menu_->TrackPopup(skinWindow_, position);
    // The skin has gone, and its gestures with it.
    if (!isConnected_) return;
    switch (chosen) {
    case Learn:
        ToggleLearning();
        break;
    case Unlearn:
        learner_.reset();
        setting_.SetMIDIEnabled(false);
        break;
    case Automation:
        // Comes before the change, so that whoever hears of the new setting already finds the
        // defaults switched off.
        StopUsingDefaults();
        setting_.SetAutomationEnabled(!setting_.IsAutomationEnabled());
        break;
    case Settings:
        ShowWindow(position);
        break;
    // Closing the menu without a choice changes nothing, but the capture still has to end below.
    default:
        break;
    }
    skinCapture_.EndCapture();
    menu_.reset();
}

// Choosing the item again ends the learning and leaves the setting as it is, with MIDI still
// enabled.
void CCommand::ToggleLearning() {
    if (learner_) return learner_.reset();
    learner_ = std::make_unique<CMIDILearner>(lastMessage_, setting_, true);
    StopUsingDefaults();
    setting_.SetMIDIEnabled(true);
}

// The window is made once and then reused. It is created hidden and moved before it is shown, so
// that it does not flash up in another place.
void CCommand::ShowWindow(Core::C2DPoint position) {
    if (!window_) {
        window_ =
            std::make_unique<CGUIControlSetupDialog>(setting_, lastMessage_, param_, skinCapture_, isOutput_);
        window_->GetChangedEvent().Connect(windowListener_);
    }
    if (!window_->IsCreated()) {
        window_->SetVisible(false);
        window_->CreateOnParent(skinWindow_);
    }
    window_->SetPosition(position);
    window_->SetVisible(true);
    // Hidden windows get no focus.
    window_->BringToFront();
}

void CCommand::StopUsingDefaults() {
    if (usesDefaults_) usesDefaults_->SetValue(false);
}

// Has a capture of its own, as the one from Execute ended when the menu closed.
void CCommand::OnWindowChanged() {
    skinCapture_.BeginCapture();
    StopUsingDefaults();
    skinCapture_.EndCapture();
}

} // namespace Brisk::Audio::Plugin
