#pragma once

#include "core/Lifetime.h"
#include "core/system/CriticalSection.h"
#include "gui/core/Menu.h"
#include "gui/core/Window.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/MIDIRoutingTable.h"
#include "hosting/ParamsMappingTable.h"
#include "hosting/slot/ParameterListener.h"
#include "hosting/slot/PluginEditorWindow.h"
#include "skin/model/LinkedObject.h"

#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Brisk::Audio::PluginHost {

struct CPluginFormat;

// What slots use of the plug-in's editor that their skin is in.
struct CSlotSurroundings {
    // Makes an editor from a skin file for a hosted plug-in, which outlives it. Null when that fails.
    using MakeEditor = std::function<std::unique_ptr<Plugin::IPluginEditor>(Plugin::IAudioPlugin& plugin,
                                                                            const char* skinFile)>;

    // Around changes that a slot makes by itself.
    Core::ICapture* editCapture = nullptr;
    // Run on the thread of the skin when parameters of hosted plug-ins changed.
    Core::ICommand* stateChangedCommand = nullptr;
    // Strings of the user's settings; null without any.
    std::shared_ptr<Runtime::INamedObjectsFactory> preferences;
    // Those that a slot may load plug-ins from again, wherever they lie.
    std::shared_ptr<System::CChosenFiles> chosenFiles = std::make_shared<System::CChosenFiles>();
    // Empty when plug-ins without an editor show none.
    MakeEditor makeEditor;
};

// A slot for another plug-in, as an action of a skin that opens the slot's menu. The plug-in lives in the
// value of a custom property; the action keeps the objects that the skin names for the slot in step with it.
// See the constructor for the attributes.
//
// On the thread of the skin, but for what hosted plug-ins tell. Menus, dialogs and editors run messages, in
// which the skin may end: operations keep the action, and after each step find the objects gone that they
// worked on.
//
// LoadAudioPluginAction.cpp keeps the objects in step. What a slot can do lies in the files named below.
class CLoadAudioPluginAction : public AppEngine::CBaseCustomAction,
                               public std::enable_shared_from_this<CLoadAudioPluginAction> {
public:
    // A port of the plug-in around, or -1 for all, and a channel from 1 to 16, or 0 for all.
    struct MIDIInSpec {
        int32_t port;
        int32_t channel;
    };

    // Made by the factory below, which shares it.
    CLoadAudioPluginAction(const CSlotSurroundings& surroundings,
                           const Containers::IConstNamedAttributes& attributes);
    ~CLoadAudioPluginAction() override;

    // True when it found the property, the sample rate and whether the skin is alive.
    bool Link(AppEngine::IAppModelConnect& model) override;
    void Unlink() override;
    // Shows the menu, and does what the user chooses.
    void Execute() override;
    // For good: the surroundings may go, too.
    void Leave();

    // For a plug-in in this slot.
    DSP::CAudioInitConfig GetAudioInitConfig() const;

    // SlotEditor.cpp

    // Tells the user when the plug-in is missing, even if there is nothing to show.
    void ShowEditor(bool show, bool updateShowParameter);
    void CenterEditor();

    // SlotCommands.cpp

    // True when the clipboard holds the plug-in.
    bool Copy();
    void Cut();
    bool Paste();
    void RemovePlugin();
    void Rename();
    void ToggleBypass();
    void ToggleTrackUndo();
    void EditAudioIO();

    // SlotLoading.cpp
    void LoadPlugin(const CPluginFormat& format);
    void Relocate();

    // SlotMapping.cpp: parameters of the plug-in on the controls of the skin. An index of -1 removes all of
    // this slot.

    // A parameter that is on a control leaves it. False when all controls are taken.
    bool MapParameter(int32_t index);
    void MapParameterAndReport(int32_t index);
    void MapAllParameters();
    // Learning puts each parameter that the user touches in the plug-in on the next control.
    void ToggleLearnMode();
    void PasteWithMap();

    // SlotMIDI.cpp
    void ConnectMIDIInput(MIDIInSpec input);
    void DisconnectMIDIInput(MIDIInSpec input);
    void ConnectMIDIOutput(int32_t port);
    void DisconnectMIDIOutput(int32_t port);

private:
    class CParamLearner;
    class CMappedParameter;

    using CHandle = DSP::TItemReference<IPluginHandle>;
    using IValue = DataModel::Objects::IDynamicPropertyValue;
    template <class I>
    using TObject = AppEngine::TLinkedObject<I>;
    template <class I>
    using TObjects = std::vector<TObject<I>>;
    using CParam = TObject<DataModel::Objects::ICaptureParam>;
    using CConstParam = TObject<DataModel::Objects::IConstCaptureParam>;
    using CString = TObject<DataModel::Objects::ICaptureString>;
    using CProperty = TObject<DataModel::Objects::ICaptureCustomProperty>;

    // Runs a member and keeps the action meanwhile.
    class CListener : public virtual Core::ICommand {
    public:
        CListener(CLoadAudioPluginAction* owner, void (CLoadAudioPluginAction::*handler)())
            : owner_(owner), handler_(handler) {}
        void Execute() override {
            const auto kept = owner_->shared_from_this();
            ((*kept).*handler_)();
        }

    private:
        CLoadAudioPluginAction* owner_;
        void (CLoadAudioPluginAction::*handler_)();
    };

    template <class Call>
    void ForEachObject(Call call);
    void Listen(bool listen);

    // Null when the property holds something else.
    const IAudioPluginPropertyValue* GetSlotValue() const;
    bool IsLoaded() const { return plugin_; }
    Plugin::IAudioProcessor& GetProcessor() const { return plugin_->Get()->GetProcessor(); }
    Plugin::IAudioProcessor::IParameters& GetParameters() const { return GetProcessor().GetParameters(); }
    GUI::NativeHandle GetSkinWindow() const;
    std::string GetCustomName() const;

    // Listeners.
    void OnPropertyChanged();
    void OnNameChanged();
    void OnBypassChanged();
    void OnTrackUndoChanged();
    void OnShowEditorChanged();
    void OnEditorPositionChanged();
    void OnAliveChanged();
    void OnSkinWindowMoved();
    void OnEditorClosed();
    void OnEditorMoved();
    // These on any thread.
    void OnPluginBeginCapture();
    void OnPluginValueChanged();
    void OnPluginEndCapture();
    void ReportPluginChange();

    void LoadStoredPlugin();
    void TakePlugin();
    void ReleasePlugin();

    bool IsEditorOpen() const { return editorWindow_ && editorWindow_->IsCreated(); }
    bool IsEditorWanted() const;
    void OpenEditor();
    void CloseEditorWindow();
    void RemoveEditorWindow();
    void PlaceEditor();
    void ShowEditorTitle();
    void SetShowParameter(bool show);
    void ReportMissingPlugin();
    // As a step of the user.
    template <class Call>
    void RunEdit(Call call) {
        if (surroundings_.editCapture) surroundings_.editCapture->BeginCapture();
        call();
        if (surroundings_.editCapture) surroundings_.editCapture->EndCapture();
    }

    void ConnectValue(Runtime::IDynamicObject& value) const;
    void ForgetAssignments();
    // Returns what `run` does. The dialog closes with the skin.
    template <class Call>
    auto RunDialog(GUI::CWindow& dialog, Call run) {
        dialog_ = &dialog;
        const auto result = run();
        dialog_ = nullptr;
        return result;
    }
    std::string AskForFile(const CPluginFormat& format, const std::string& title);

    bool IsMappingReady() const { return mappingProperty_ && slotIndex_ >= 0; }
    CParamsMappingTable GetMappingTable() const;
    bool MapParameterInTable(CParamsMappingTable& table, int32_t index);
    void ShowMappedValue(int32_t control, int32_t index);
    void StartLearning();
    void StopLearning();
    void RebuildMappedParameters();
    void ClearMappedParameters();

    bool IsRoutingReady() const { return routingProperty_ && slotIndex_ >= 0; }
    std::optional<CMIDIRoutingTable> GetRoutingTable() const;
    template <class Change>
    void ChangeRouting(Change change);

    // SlotMenu.cpp
    template <class Call>
    int AddItem(GUI::IMenu& menu, const std::string& text, Call call, bool enabled = true);
    template <class Call>
    int AddPluginItem(GUI::IMenu& menu, const std::string& text, Call call, bool enabled = true);
    void FillMenu(GUI::IMenu& menu);
    void AddPresetsMenu(GUI::IMenu& menu);
    void AddMappingMenu(GUI::IMenu& menu);
    void AddMIDIInputMenu(GUI::IMenu& menu);
    void AddMIDIOutputMenu(GUI::IMenu& menu);

    CSlotSurroundings surroundings_;
    System::IThreadInvoker* invoker_ = nullptr;

    // What the attributes name.
    CProperty property_;
    CConstParam sampleRate_;
    CConstParam maxBlockSize_;
    CConstParam connectedInputs_;
    CConstParam connectedOutputs_;
    CConstParam inputBuses_;
    CConstParam outputBuses_;
    CConstParam alive_;
    TObject<GUI::IWidget> skinWindow_;
    CString name_;
    CString customName_;
    CParam error_;
    CParam loaded_;
    CParam bypass_;
    CParam showEditor_;
    CParam editorX_;
    CParam editorY_;
    CParam undoSwitch_;
    CString vstFolder_;
    CProperty mappingProperty_;
    CProperty routingProperty_;
    CString message_;
    // By control. A control without a name or switch has an empty place.
    TObjects<DataModel::Objects::ICaptureParam> controls_;
    TObjects<DataModel::Objects::ICaptureString> controlNames_;
    TObjects<DataModel::Objects::ICaptureParam> controlSwitches_;
    std::string displayPrefix_;
    std::string genericSkin_;
    std::vector<std::string> inputPorts_;
    std::vector<std::string> outputPorts_;
    // In the tables; -1 without one.
    int32_t slotIndex_;

    CListener propertyListener_{this, &CLoadAudioPluginAction::OnPropertyChanged};
    CListener mappingListener_{this, &CLoadAudioPluginAction::RebuildMappedParameters};
    CListener nameListener_{this, &CLoadAudioPluginAction::OnNameChanged};
    CListener bypassListener_{this, &CLoadAudioPluginAction::OnBypassChanged};
    CListener undoSwitchListener_{this, &CLoadAudioPluginAction::OnTrackUndoChanged};
    CListener showEditorListener_{this, &CLoadAudioPluginAction::OnShowEditorChanged};
    CListener editorPositionListener_{this, &CLoadAudioPluginAction::OnEditorPositionChanged};
    CListener aliveListener_{this, &CLoadAudioPluginAction::OnAliveChanged};
    CListener skinWindowListener_{this, &CLoadAudioPluginAction::OnSkinWindowMoved};
    CListener editorClosedListener_{this, &CLoadAudioPluginAction::OnEditorClosed};
    CListener editorMovedListener_{this, &CLoadAudioPluginAction::OnEditorMoved};

    // The one that the slot shows; null without one.
    CHandle plugin_;
    // Renewed with each value of the property.
    Core::CLifetime value_;
    // Of all its parameters.
    std::list<DataModel::TCaptureListeners<CLoadAudioPluginAction>> pluginListeners_;
    std::shared_ptr<Plugin::IPluginEditor> genericEditor_;
    std::shared_ptr<CPluginEditorWindow> editorWindow_;
    bool listensToShowEditor_ = true;
    // Whether the window or its parameters move because the other did.
    bool isPlacingEditor_ = false;

    bool isLearning_ = false;
    // Of all parameters, or none.
    std::vector<std::shared_ptr<CParamLearner>> learners_;
    std::vector<std::shared_ptr<CMappedParameter>> mappedParams_;

    std::atomic<bool> trackUndo_{true};
    std::atomic<bool> isReportPosted_{false};
    System::CCriticalSection lock_;
    // Under the lock: gestures in the plug-in, and whether it changed since it was reported.
    int32_t gestureCount_ = 0;
    bool isChangePending_ = false;

    // Where the menu was, on the screen.
    Core::C2DPoint menuPosition_;
    std::unique_ptr<GUI::CPopupMenu> menu_;
    GUI::CWindow* dialog_ = nullptr;
    std::unique_ptr<GUI::CWindow> renameDialog_;
};

// What a skin has of a slot. The slot itself may still be busy when the skin lets go of it.
class CLoadAudioPluginActionHolder : public virtual AppEngine::ICustomAction {
public:
    explicit CLoadAudioPluginActionHolder(std::shared_ptr<CLoadAudioPluginAction> slot)
        : slot_(std::move(slot)) {}
    ~CLoadAudioPluginActionHolder() override { slot_->Leave(); }

    const std::shared_ptr<CLoadAudioPluginAction>& GetSlot() const { return slot_; }
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return slot_->SetMessageLog(log); }
    bool Link(AppEngine::IAppModelConnect& model) override { return slot_->Link(model); }
    void Unlink() override { slot_->Unlink(); }
    void Execute() override { std::shared_ptr(slot_)->Execute(); }

private:
    const std::shared_ptr<CLoadAudioPluginAction> slot_;
};

// Makes the slots of a skin, for its actions of this type.
class CLoadAudioPluginActionFactory : public virtual AppEngine::ICustomActionFactory {
public:
    static constexpr const char* ActionType = "load_plugin_action";

    // All that the surroundings name outlives the skin.
    explicit CLoadAudioPluginActionFactory(CSlotSurroundings surroundings)
        : surroundings_(std::move(surroundings)) {}

    // Faults only show when the action links.
    Core::IMessageLog* SetMessageLog(Core::IMessageLog*) override { return nullptr; }
    CLoadAudioPluginActionHolder*
    CreateAction(const Containers::IConstNamedAttributes& attributes) const override;

private:
    CSlotSurroundings surroundings_;
};

} // namespace Brisk::Audio::PluginHost
