#pragma once

#include "audio/plugin/GUIConnections.h"
#include "core/system/TimerCommandAdapter.h"
#include "datamodel/wrappers/ActionWrapper.h"
#include "gui/core/Menu.h"
#include "plugin-gui/SkinActions.h"

#include <functional>

namespace Brisk::Audio::Plugin {

class CEditorDialogs;
class CPresetChanges;
class IPreset;
class IPresetsManager;

// What the user does with presets: he loads, saves, copies and pastes them, and steps from one to the next,
// by a menu or by the actions that skins call. It also knows the name of the current one.
//
// GUI thread. What loads or saves may show dialogs: see EditorDialogs.h.
class CPresetCommands {
public:
    // All outlive it. What may wait is posted to the invoker.
    CPresetCommands(CEditorDialogs& dialogs, CPresetChanges& changes, System::IThreadInvoker& invoker,
                    System::ITimerProvider& timers);
    CPresetCommands(const CPresetCommands&) = delete;
    CPresetCommands& operator=(const CPresetCommands&) = delete;
    ~CPresetCommands() { SetConnections({}); }

    // Takes a copy, and lets go of the plug-in before. The presets manager and what else it uses may be null.
    void SetConnections(const CGUIConnections& connections);

    // Follows the presets manager; the second asks it at once.
    const char* GetName() const { return name_.GetString(); }
    void RefreshName();
    Core::IEventProvider& GetNameChangedEvent() const { return nameChangedEvent_; }

    void FillMenu(GUI::IMenu& menu);
    // Those that skins may call.
    CSkinActions GetActions();

private:
    using CPostedAction = DataModel::Objects::TConstAsyncActionWrapper<CPresetCommands>;
    using CDirectAction = DataModel::Objects::TActionWrapper<CPresetCommands>;

    void OpenMenu();
    void LoadFile();
    void SaveFile();
    void SaveCurrent();
    void Next();
    void Previous();
    void SaveUserDefault();
    void ClearUserDefault();
    void Copy();
    void Paste();
    bool CanPaste() const;
    void LoadChosen(IPreset* preset);
    void WriteFactoryPresets();

    void Save(const std::function<bool(IPresetsManager&)>& save);
    void Step(bool (IPresetsManager::*step)());
    void ShowLoadError();
    void OnLoaded();
    // The items of "MIDI Program Change". Needs the global settings.
    void FillProgramChangeMenu(GUI::IMenu& menu);
    void SetProgramChangeChannel(int channel);

    CEditorDialogs& dialogs_;
    CPresetChanges& changes_;
    System::IThreadInvoker& invoker_;
    CGUIConnections connections_;

    Core::CCharString name_{"No Name"};
    mutable Core::CEventProvider nameChangedEvent_;
    Core::TCommand<CPresetCommands> nameReader_{this, &CPresetCommands::RefreshName};
    System::CTimerCommandAdapter nameRefresher_;
    bool areFactoryFilesPosted_ = false;
    Core::TCommand<CPresetCommands> factoryFilesWriter_{this, &CPresetCommands::WriteFactoryPresets};

    // Their names are the texts of the menu.
    CPostedAction openMenu_;
    CPostedAction load_;
    CPostedAction next_;
    CPostedAction previous_;
    CDirectAction save_;
    CDirectAction saveCurrent_;
    CDirectAction saveUserDefault_;
    CDirectAction clearUserDefault_;
    CDirectAction copy_;
    CDirectAction paste_;
};

} // namespace Brisk::Audio::Plugin
