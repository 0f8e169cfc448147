#pragma once

#include "audio/midi/MIDICCMessage.h"
#include "audio/midi/MIDICCSetting.h"
#include "core/Capture.h"
#include "core/Value.h"
#include "datamodel/ParamInfo.h"
#include "plugin-gui/AudioPluginSkinGUI.h"
#include "plugin-gui/GUIControlSetupDialog.h"

namespace Brisk::Audio::Plugin {

// Shows the menu of one parameter: MIDI learn, automation and the window with its settings. All that the
// constructor takes outlives the action, or it is disconnected first.
class CAudioPluginSkinGUI::CMIDIAutomSetupCommand : public DataModel::Objects::CActionBase,
                                                    public virtual DataModel::Objects::IConstActionWrapper {
public:
    // `usesDefaults` says whether the preset's MIDI settings are those of all instances; it may be null.
    // `changed` runs after each change of it and of the setting.
    CMIDIAutomSetupCommand(GUI::IWidget& skinWindow, IMIDICCSetting& setting,
                           IConstMIDICCMessage& lastMessage, const DataModel::Objects::IConstParamInfo& param,
                           Core::ICapture& skinCapture, Core::TIValue<bool>* usesDefaults, bool isOutput,
                           Core::ICommand& changed);
    CMIDIAutomSetupCommand(const CMIDIAutomSetupCommand&) = delete;
    CMIDIAutomSetupCommand& operator=(const CMIDIAutomSetupCommand&) = delete;
    ~CMIDIAutomSetupCommand() override;

    // Runs messages until the menu has closed. The action may be disconnected then.
    void Execute() override;
    // Closes the menu and the window.
    void Disconnect() override;

private:
    void ToggleLearning();
    void ShowWindow(Core::C2DPoint position);
    void StopUsingDefaults();
    // The same when the user begins to change something in the window.
    void OnWindowChanged();

    GUI::IWidget& skinWindow_;
    IMIDICCSetting& setting_;
    IConstMIDICCMessage& lastMessage_;
    const DataModel::Objects::IConstParamInfo& param_;
    Core::ICapture& skinCapture_;
    Core::TIValue<bool>* const usesDefaults_;
    const bool isOutput_;
    Core::ICommand& changed_;
    Core::TCommand<CMIDIAutomSetupCommand> windowListener_{this, &CMIDIAutomSetupCommand::OnWindowChanged};
    // The setting follows the controllers while there is one.
    std::unique_ptr<CMIDILearner> learner_;
    // Null until the user asks for it.
    std::unique_ptr<CGUIControlSetupDialog> window_;
    std::unique_ptr<GUI::CPopupMenu> menu_;
    bool isConnected_ = true;
};

} // namespace Brisk::Audio::Plugin
