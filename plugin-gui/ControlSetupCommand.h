#pragma once

#include "audio/midi/MIDICCMessage.h"
#include "audio/midi/MIDICCSetting.h"
#include "core/Capture.h"
#include "core/Value.h"
#include "datamodel/ParamInfo.h"
#include "plugin-gui/AudioPluginSkinGUI.h"

namespace Brisk::Audio::Plugin {

// Shows the menu of one parameter: MIDI learn, automation and the window with its settings. All that the
// constructor takes outlives the command.
class CAudioPluginSkinGUI::CMIDIAutomSetupCommand : public virtual Core::ICommand {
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

    // Runs messages until the menu has closed.
    void Execute() override;
};

} // namespace Brisk::Audio::Plugin
