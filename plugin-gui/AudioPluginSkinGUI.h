#pragma once

#include "audio/midi/MIDICCMessage.h"
#include "audio/plugin/GUIConnections.h"
#include "datamodel/wrappers/ActionWrapper.h"
#include "plugin-gui/CustomPluginGUI.h"
#include "plugin-gui/EditorDialogs.h"
#include "plugin-gui/HelpPages.h"
#include "plugin-gui/PresetChanges.h"
#include "plugin-gui/PresetCommands.h"
#include "plugin-gui/SettingsCommands.h"
#include "plugin-gui/SkinCommands.h"
#include "plugin-gui/SkinLoader.h"
#include "plugin-gui/StoredState.h"

#include <atomic>
#include <memory>
#include <vector>

namespace Brisk::Audio::Plugin {

// The editor of every plug-in: a skin, the menus for presets, skins and settings, and the dialogs behind
// them. It exists as long as the plug-in; its views exist from Open to Close.
//
// This class connects the parts with one another, with the host and with the plug-in; each part has a header
// of its own. Skins call their actions by the ids in CSkinActions. The preset's skin is either the global
// one, which the user chose for all instances, or one of its own.
//
// The thread that opens the editor is the GUI thread. Only the state and the suspension of the model are for
// other threads, too: these see what the GUI thread left in CStoredState, and what they bring waits there for
// the GUI thread.
//
// Dialogs and menus run messages, in which the host may close the editor or delete the plug-in: see
// EditorDialogs.h. The object itself is destroyed with Core::DestroyLater.
class CAudioPluginSkinGUI : public virtual ICustomPluginGUI, private ISkinSurroundings {
public:
    // The menu of one parameter; see ControlSetupCommand.h.
    class CMIDIAutomSetupCommand;

    CAudioPluginSkinGUI();
    CAudioPluginSkinGUI(const CAudioPluginSkinGUI&) = delete;
    CAudioPluginSkinGUI& operator=(const CAudioPluginSkinGUI&) = delete;
    ~CAudioPluginSkinGUI() override;

    void SetConnections(const CGUIConnections* connections) override;
    System::IThreadInvoker* GetThreadInvoker() const override { return &isolationWidget_.GetThreadInvoker(); }
    // Also moves an open editor to another parent; one that another thread has opened starts anew. False only
    // without a parent, or when the host closed the editor while the user was asked about its skin.
    bool Open(void* parentView) override;
    void Close() override;
    void CutOff() override;
    // True when this changed anything.
    bool Show(bool show) override;
    void SetBounds(const Core::C2DRectangle& bounds) override;
    void Redraw() override;
    Core::C2DSize GetSize() const override { return skinWindow_.GetSize(); }
    const char* GetTitle() const override { return ""; }
    void* GetNativeHandle() const override { return isolationWidget_.GetNativeHandle(); }
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    Core::IEventProvider& GetStateChangedEvent() const override { return stateChangedEvent_; }
    double GetOpacity() const override { return skinWindow_.GetOpacity(); }
    Core::IEventProvider& GetOpacityChangedEvent() const override {
        return skinWindow_.GetOpacityChangedEvent();
    }
    // Any thread, as the next three.
    void SuspendModel() override;
    void ResumeModel() override;
    // The skin file and the values that the skin saves.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    bool RegisterCustomActionFactory(const char* type, AppEngine::ICustomActionFactory* factory,
                                     bool owned) override;
    bool RegisterCustomWidgetFactory(const char* element, AppEngine::ICustomWidgetFactory* factory,
                                     bool owned) override;
    void SetSkinVariable(const char* name, const char* value) override;

    // Gives the preset a skin of its own, from the next Open on.
    void SetSkinFile(const char* path);
    // Lets the skin look at the plug-in's parameters at every tick instead of when they tell of a change.
    void SetProxyOption(bool pollValues) { pollValues_ = pollValues; }

    // Whether anything changed since the preset was loaded or saved.
    bool IsPresetModified() const { return changes_.IsModified(); }

private:
    // SkinObjects.cpp: what skins find in their model besides their own objects.
    void AddSkinVariables() override;
    void AddSkinObjects(AppEngine::ISkinModelExposure& exposure) override;
    void EndSkinObjects() override;
    void AddControlSetups(AppEngine::ISkinModelExposure& exposure);
    void AddPresetValues(AppEngine::ISkinModelExposure& exposure);

    bool IsGUIThread() const { return skinWindow_.IsInvokerThread(); }
    // The stored state and that of the skin window.
    void CaptureSkinState() const;
    void ApplyReceivedState();

    // Of all that the user can do here.
    void OpenMenu();

    // Listeners.
    void OnSkinSizeChanged();
    void FollowSkinSize();
    void OnSkinValueChanged();
    void ReportSkinChange();
    void OnPluginValueChanged();
    void DoSuspendModel();
    void DoResumeModel();

    void CloseHere();
    void CloseIfDue();
    void DisconnectPlugin();
    void ConnectPlugin();

    using CMemberCommand = Core::TCommand<CAudioPluginSkinGUI>;

    mutable CStoredState stored_;
    // Null or empty until SetConnections; a copy.
    CGUIConnections connections_;

    mutable Core::CEventProvider sizeChangedEvent_;
    mutable System::CMTEventProvider stateChangedEvent_;
    Containers::CNamedAttributes skinVariables_;
    // The product's; all are there before the first Open.
    std::vector<AppEngine::ICustomActionFactory*> actionFactories_;
    bool pollValues_ = false;
    bool isResizePosted_ = false;
    bool isChangePosted_ = false;

    AppEngine::CGUISkinWindow skinWindow_;
    GUI::CIsolationWidget isolationWidget_;
    CSkinLoader loader_{stored_, skinWindow_, isolationWidget_, *this};
    CEditorDialogs dialogs_{skinWindow_};
    CPresetChanges changes_{stored_, skinWindow_.GetSkinUI().GetSkinModel(),
                            isolationWidget_.GetThreadInvoker()};
    CPresetCommands presets_{dialogs_, changes_, isolationWidget_.GetThreadInvoker(),
                             isolationWidget_.GetTimerProvider()};
    CSkinCommands skins_{connections_, skinWindow_, stored_, loader_, changes_, dialogs_};
    CSettingsCommands settings_{connections_, stored_, loader_, changes_, dialogs_, stateChangedEvent_};
    CHelpPages help_{connections_, skinWindow_, dialogs_, isolationWidget_.GetThreadInvoker()};
    // The last control change, for the GUI thread. Null without a MIDI controller.
    std::unique_ptr<CConstMIDICCMessageTimerProxy> lastCCMessage_;

    // Runs after each change of a saved value that the skin does not have itself. Any thread.
    CMemberCommand pluginValueChanged_{this, &CAudioPluginSkinGUI::OnPluginValueChanged};
    // Another thread asked for it.
    std::atomic<bool> isCloseDue_{false};
    CMemberCommand closer_{this, &CAudioPluginSkinGUI::CloseIfDue};
    CMemberCommand skinSizeListener_{this, &CAudioPluginSkinGUI::OnSkinSizeChanged};
    CMemberCommand sizeFollower_{this, &CAudioPluginSkinGUI::FollowSkinSize};
    CMemberCommand skinValueListener_{this, &CAudioPluginSkinGUI::OnSkinValueChanged};
    CMemberCommand changeReporter_{this, &CAudioPluginSkinGUI::ReportSkinChange};
    Core::TCommand<CPresetChanges> gestureListener_{&changes_, &CPresetChanges::SetModified};
    CMemberCommand stateApplier_{this, &CAudioPluginSkinGUI::ApplyReceivedState};
    CMemberCommand modelSuspender_{this, &CAudioPluginSkinGUI::DoSuspendModel};
    CMemberCommand modelResumer_{this, &CAudioPluginSkinGUI::DoResumeModel};

    DataModel::Objects::TConstAsyncActionWrapper<CAudioPluginSkinGUI> openMenu_{
        this, &CAudioPluginSkinGUI::OpenMenu, &isolationWidget_.GetThreadInvoker()};
    // Those of the loaded skin.
    std::vector<std::unique_ptr<DataModel::Objects::IConstActionWrapper>> controlSetups_;
};

} // namespace Brisk::Audio::Plugin
