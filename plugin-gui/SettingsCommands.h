#pragma once

#include "audio/midi/MIDICCMessage.h"
#include "audio/plugin/GUIConnections.h"
#include "core/serialization/MemDataObject.h"
#include "core/system/MTEventProvider.h"
#include "datamodel/wrappers/ActionWrapper.h"
#include "gui/core/Menu.h"
#include "plugin-gui/SkinActions.h"

namespace Brisk::Audio::Plugin {

class CEditorDialogs;
class CPluginSettingsDialog;
class CPresetChanges;
class CSkinLoader;
class CStoredState;

// The dialogs for the settings of the preset and for those of all instances, and what becomes of them. The
// preset uses the global MIDI settings until it gets some of its own.
//
// GUI thread. The dialogs run messages: see EditorDialogs.h.
class CSettingsCommands {
public:
    // All outlive it. The connections are those of the editor now, empty without a plug-in. The event tells
    // of new settings of the preset.
    CSettingsCommands(const CGUIConnections& connections, CStoredState& stored, CSkinLoader& loader,
                      CPresetChanges& changes, CEditorDialogs& dialogs,
                      System::CMTEventProvider& stateChangedEvent)
        : connections_(connections),
          stored_(stored),
          loader_(loader),
          changes_(changes),
          dialogs_(dialogs),
          stateChangedEvent_(stateChangedEvent) {}
    CSettingsCommands(const CSettingsCommands&) = delete;
    CSettingsCommands& operator=(const CSettingsCommands&) = delete;

    // The last control change, from which the dialogs learn. Null without a MIDI controller.
    void SetLastMessage(const IConstMIDICCMessage* message) { lastMessage_ = message; }

    void AddItems(GUI::IMenu& menu);
    // Those that skins may call.
    CSkinActions GetActions() { return {{"ResetPresetMIDISettings", &resetMIDI_}}; }
    // To be run when a skin changed the preset's MIDI settings.
    Core::ICommand& GetMIDIInputListener() { return midiInputListener_; }
    Core::ICommand& GetMIDIOutputListener() { return midiOutputListener_; }

private:
    void ShowPresetSettings();
    void ShowGlobalSettings();
    // True when the user accepted what he edited; otherwise this object may be gone. `state` is what the
    // dialog looked like the last time.
    bool RunDialog(CPluginSettingsDialog& dialog, const char* title, Serialization::CMemDataObject& state);
    void ResetPresetMIDI();
    void StopUsingGlobalMIDIInput();
    void StopUsingGlobalMIDIOutput();

    const CGUIConnections& connections_;
    CStoredState& stored_;
    CSkinLoader& loader_;
    CPresetChanges& changes_;
    CEditorDialogs& dialogs_;
    System::CMTEventProvider& stateChangedEvent_;

    const IConstMIDICCMessage* lastMessage_ = nullptr;
    // What the dialogs looked like when they were closed.
    Serialization::CMemDataObject presetDialogState_;
    Serialization::CMemDataObject globalDialogState_;
    Core::TCommand<CSettingsCommands> midiInputListener_{this, &CSettingsCommands::StopUsingGlobalMIDIInput};
    Core::TCommand<CSettingsCommands> midiOutputListener_{this,
                                                          &CSettingsCommands::StopUsingGlobalMIDIOutput};
    DataModel::Objects::TActionWrapper<CSettingsCommands> resetMIDI_{this,
                                                                     &CSettingsCommands::ResetPresetMIDI};
};

} // namespace Brisk::Audio::Plugin
