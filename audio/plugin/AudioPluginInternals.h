#pragma once

#include "audio/Filter.h"
#include "audio/FilterBypassManager.h"
#include "audio/plugin/AudioInit.h"
#include "audio/plugin/AudioPluginConfig.h"
#include "audio/plugin/AudioPluginCreationInfo.h"
#include "audio/plugin/AudioPluginModel.h"
#include "audio/plugin/DeferredProgramChange.h"
#include "audio/plugin/GUIConnections.h"
#include "audio/plugin/MIDIController.h"
#include "audio/plugin/MTCaptureObjectFactory.h"
#include "audio/plugin/MTRefCountCaptureObjectFactory.h"
#include "audio/plugin/PluginGUI.h"
#include "core/LateDestruction.h"
#include "core/system/MessageLoop.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace Brisk::Audio::Plugin {

class CPresetsManager;

// What a stored state is used for, which says what becomes of the song's content (SongContent.h) and of
// the parameters that belong to the song (IFilter::IsSongParam).
enum class EStateUse {
    // As hosts and the undo history keep it: whole.
    Song,
    // Replaces the content only if it has some, and none of those parameters.
    Preset,
    // For new instances: is stored without any content, and brings nothing of the song.
    DefaultPreset
};

// One plug-in instance without its format: owns the product's filter and GUI, and carries values between the
// host, the filter and the GUI. A wrapper makes it, attaches its parameter objects, initialises it whenever
// the host changes something, renders, and shuts it down.
//
// The host's parameters are the filter's with "Bypass" before them: host parameter i + 1 is parameter i of
// the filter. The wrapper hands the state of "Bypass" to the bypass manager.
//
// Locks, in the order in which they nest: the activity lock for a whole render call, the outputs lock, the
// processing lock for filters with an internal state. The inputs lock is never held together with the outputs
// lock. States are loaded one after the other, under a lock that comes before all but the activity lock.
//
// AudioPluginInternals.cpp has its life and its connections, AudioPluginBlocks.cpp what runs with each
// block or instead of one, AudioPluginState.cpp and StateSnapshot.cpp the state.
class CAudioPluginInternalsBase : public virtual Serialization::ISerializable {
public:
    using IStaticSettings = Plugin::IStaticSettings;
    using IParamsInfo = DSP::IFilter::IParamsInfo;

    // Takes over the filter and the GUI.
    CAudioPluginInternalsBase(const CAudioPluginCreationInfo& info, IStaticSettings& settings);
    CAudioPluginInternalsBase(const CAudioPluginInternalsBase&) = delete;
    CAudioPluginInternalsBase& operator=(const CAudioPluginInternalsBase&) = delete;
    ~CAudioPluginInternalsBase() override;

    // Once, right after construction. The wrapper's parameter objects are in the order of the infos below.
    // `stateChanged` runs when an input other than a parameter changed, unless the host brought the change;
    // `publish` runs when the outputs were published while the host does not render, on the instance's own
    // thread. Both may be null.
    void AttachWrapper(IInputParams& inputs, const IOutputParams& outputs, Core::ICommand* stateChanged,
                       Core::ICommand* publish);
    // Waits for the end of a render call.
    void Initialize(double sampleRate, const DSP::CFilterInitInfo& info);
    // Destroys the wrapper, and this with it, when the host has let go of them, and does not wait. Hosts may
    // do so from within a call of the GUI, or on another thread while that of the GUI is at work or even
    // waits for the host: then the whole plug-in is left to the GUI's thread, and ends when no call runs
    // there any more. `cutOff` keeps the wrapper from calling the host until then.
    void End(Core::CAnyOwned wrapper, const std::function<void()>& cutOff);
    // Ends all work and deletes the filter. Only destruction may follow.
    void Shutdown();

    // While it lives, on any thread, what was there before it is saved: for whoever changes many values, of
    // which no half may be saved. They may nest.
    class CStateChange {
    public:
        explicit CStateChange(CAudioPluginInternalsBase& plugin);
        CStateChange(const CStateChange&) = delete;
        CStateChange& operator=(const CStateChange&) = delete;
        ~CStateChange();

    private:
        CAudioPluginInternalsBase& plugin_;
    };

    // The whole state as a document. Any thread but the audio thread. True without writing when the options
    // say so; false after Shutdown. While another state is loaded, this is the one before it.
    bool SaveState(Serialization::IWriteDataStream& stream, EStateUse use = EStateUse::Song) const;
    // Of states that several threads load at once, the last one stands whole. `presetFile` is where this one
    // comes from: "" for no file, null to keep the last one.
    bool LoadState(const Serialization::IReadDataStream& stream, const char* presetFile = "",
                   EStateUse use = EStateUse::Song);
    // The same whatever the options say, for the clipboard, from which it comes as a preset.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;
    // All but the song's content and its parameters.
    void ResetInputsToDefaults();
    // By the host's parameter, see IFilter.
    bool IsSongParam(int32_t hostParam) const { return hostParam > 0 && filter_->IsSongParam(hostParam - 1); }

    // A render call, on the audio thread, from BeginBlock to FinishBlock. HostBlock.h puts these together:
    // the wrapper sets the bypass, calls ProcessHostBlock and then UpdateDueOutputs.
    //
    // BeginBlock waits only for Initialize or for the end of a publication while the host was not rendering.
    // Nothing after it waits, unless the filter has an internal state.
    void BeginBlock();
    // Null when no input changed. An input that another thread is writing comes with the next block.
    DSP::CFilterPropertiesVariations* GetBlockVariations(int32_t frames);
    void LockProcessing();
    void UnlockProcessing();
    void EndBlock(int32_t frames);
    DSP::IOutputDataSync& GetOutputDataSync();
    // Moves the filter's outputs to the GUI side and tells the listeners. False when another thread is in the
    // way and `wait` is not set.
    bool UpdateOutputObjects(bool wait);
    // Does so without waiting, and again with each RetryOutputObjects until it succeeded.
    void PublishOutputObjects();
    void RetryOutputObjects();
    void FinishBlock();

    // For each incoming event, on whatever thread brings it. A control change moves the parameters that are
    // bound to it and is put into the message; true when it was one.
    bool HandleMIDIEvent(const MIDI::IConstMIDIEvent& event, CMIDICCMessage& message);
    // Audio thread. True when the host's output parameter has a control change to send.
    bool GetOutputCCEvent(int32_t index, MIDI::IMIDIEvent& event);

    // Null after Shutdown.
    DSP::IFilter* GetFilter() const { return filter_.get(); }
    IPluginGUI* GetGUI() const { return gui_.get(); }
    DSP::CFilterBypassManager& GetBypassManager() { return bypassManager_; }
    const DSP::IConstFilterProductInfo& GetProductInfo() const;
    // The host's parameters.
    const IParamsInfo& GetHostInputParamsInfo() const { return hostInputs_; }
    const IParamsInfo& GetHostOutputParamsInfo() const { return hostOutputs_; }
    // The objects that the wrapper attached; null before that.
    IInputParams* GetHostInputParams() const { return connections_.inputParams; }
    // The filter's other output parameters, which the host does not see.
    const IOutputParams& GetPrivateOutputParams() const { return outputParams_; }
    // Copies of them may be had on any thread; there are none after Shutdown.
    const IOutputCurves& GetOutputCurves() const { return outputs_.curves; }
    CMIDIController& GetMIDIController() { return midiController_; }
    CPresetsManager& GetPresetsManager() { return *presets_; }
    Serialization::IHistoryManager& GetHistory() { return history_; }
    // Program changes that came over MIDI and wait to be executed.
    CDeferredProgramChange& GetProgramChange() { return programChange_; }
    // Runs on the instance's own thread.
    System::ITimerProvider& GetTimerProvider() { return messageLoop_; }
    // After each change of the stored state but for parameters, on the thread that made it; and once more
    // when a change of many values is complete.
    Core::IEventProvider& GetStateChangedEvent() const { return stateChangedEvent_; }

private:
    // Reads the state.
    class CState;
    class CSnapshot;

    // The state as the undo history keeps it: along with the preset file that it belongs to.
    class CUndoState : public virtual Serialization::ISerializable {
    public:
        explicit CUndoState(CAudioPluginInternalsBase& plugin) : plugin_(plugin) {}
        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    private:
        CAudioPluginInternalsBase& plugin_;
    };

    template <class T>
    using TMTValue = Core::TValue<T, System::CMTEventProvider>;

    // The filter's inputs or outputs other than parameters.
    template <class Strings, class Curves, class Surfaces, class CustomProperties>
    struct TObjects {
        template <class Run>
        void ForEach(Run run) {
            ForEachOf(strings, run);
            ForEachOf(curves, run);
            ForEachOf(surfaces, run);
            ForEachOf(customProperties, run);
        }
        template <class Objects, class Run>
        static void ForEachOf(Objects& objects, Run run) {
            for (int32_t i = 0; i < objects.GetCount(); ++i)
                run(objects.GetAt(i));
        }
        bool IsEmpty() const {
            return strings.GetCount() + curves.GetCount() + surfaces.GetCount() +
                       customProperties.GetCount() ==
                   0;
        }

        Strings strings;
        Curves curves;
        Surfaces surfaces;
        CustomProperties customProperties;
    };
    using CInputs = TObjects<CInputStrings, CInputCurves, CInputSurfaces, CInputCustomProperties>;
    using COutputs = TObjects<COutputStrings, COutputCurves, COutputSurfaces, COutputCustomProperties>;

    // The name of the stored MIDI settings.
    static constexpr const char* CCSettingName = "setting";
    // How often the idle and the program change timer run.
    static constexpr int TickPeriodMs = 50;

    void StartTimers();
    void InitFilter(double sampleRate, DSP::CFilterInitInfo info);
    void InitCustomProperties();
    void DisconnectListeners();
    void DisconnectCustomProperties();
    DSP::CAudioInitConfig GetAudioInitConfig() const;
    // Null when the filter has none.
    Serialization::ISerializable* GetInternalState() const {
        return hasInternalState_ ? filter_->GetInternalState() : nullptr;
    }
    std::shared_ptr<const CSnapshot> GetSnapshot() const;
    void ForgetSentCCValues();

    // These put the changed inputs into the end properties of the variations; true when there are any.
    bool CollectChangedInputs(bool wait);
    bool CollectChangedParams();
    bool CollectChangedObjects();
    void SendInputsToFilter(bool wait);
    void PublishOutputsWhenIdle();

    void OnDefaultInputCCSettingsChanged();
    void OnDefaultOutputCCSettingsChanged();
    void OnOutputRefreshRateChanged();
    void NotifyStateChanged() { stateChangedEvent_.Notify(); }
    void OnInputChanged();
    void TellHost();

    // 0 for no thread in particular.
    void SetCustomPropertiesThread(System::CThread::Id thread);
    void PurgeReleasedInputValues();
    void IdleTick();
    void ProgramChangeTick();
    void GUIThreadTick();

    const CAudioPluginOptions options_;
    IStaticSettings& settings_;
    std::unique_ptr<DSP::IFilter> filter_;
    // The host may delete the plug-in from within a dialog that the GUI shows.
    Core::TLateOwner<IPluginGUI> gui_;
    std::unique_ptr<DSP::CFilterProductInfo> productInfo_;
    CPackageInfo packageInfo_;
    // Whether the filter may be entered only under the processing lock.
    const bool hasInternalState_;

    CoreUtilities::TCollection<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo>
        ownInputs_;
    Containers::TConstVectorMux<DataModel::Objects::IConstParamInfo> hostInputs_;
    const IParamsInfo& hostOutputs_;

    System::CLockableBool activityLock_;
    System::CCriticalSection outputsLock_;
    mutable System::CCriticalSection processingLock_;
    System::CCriticalSection inputsLock_;

    CInputs inputs_;
    COutputs outputs_;
    CoreUtilities::TCollection<COutputParam, DataModel::Objects::IConstCaptureParam> outputParams_;
    TMTValue<int32_t> inputChannels_;
    TMTValue<int32_t> outputChannels_;
    TMTValue<int32_t> inputBuses_;
    TMTValue<int32_t> outputBuses_;
    TMTValue<double> sampleRate_;
    TMTValue<double> maxBlockSize_;

    // Used under the activity lock.
    DSP::CFilterBypassManager bypassManager_;
    DSP::CFilterPropertiesVariations variations_;
    DSP::COutputDataSync outputDataSync_;
    bool inputsSent_ = false;
    bool outputsPending_ = false;

    CMIDIController midiController_;
    // While true, the settings follow those that the user made for all instances.
    TMTValue<bool> midiInputDefault_{true};
    TMTValue<bool> midiOutputDefault_{true};
    // By host output parameter; -1 sends the next value in any case.
    std::vector<std::atomic<int32_t>> sentCCValues_;
    CDeferredProgramChange programChange_;

    CUndoState undoState_{*this};
    Serialization::CIncrementalHistoryManager history_{&undoState_};
    mutable System::CMTEventProvider stateChangedEvent_;
    CGUIConnections connections_;
    Core::ICommand* stateChangedCommand_ = nullptr;
    Core::ICommand* publishCommand_ = nullptr;
    std::unique_ptr<IAudioPluginModel> model_;
    std::unique_ptr<CPresetsManager> presets_;

    // The idle timer looks at these without a lock.
    std::atomic<bool> initialized_{false};
    std::atomic<int32_t> stateChangesUnderWay_{0};
    std::atomic<bool> blockProcessed_{false};
    int32_t idleTicks_ = 0;
    bool shutDown_ = false;

    // Never held for long.
    mutable System::CCriticalSection snapshotLock_;
    // While there are changes under way: what is saved.
    std::shared_ptr<const CSnapshot> stateBefore_;
    std::atomic<uint32_t> lastStateChange_{0};
    // The host has yet to hear that there is something else to save.
    std::atomic<bool> isNewsForHost_{false};

    System::CCriticalSection loadLock_;
    // Of complete states: those that have yet to get the lock, and the number of the last one that had it.
    std::atomic<int32_t> loadsWaiting_{0};
    std::atomic<uint32_t> lastLoad_{0};

    using CMemberCommand = Core::TCommand<CAudioPluginInternalsBase>;
    CMemberCommand inputCCListener_{this, &CAudioPluginInternalsBase::OnDefaultInputCCSettingsChanged};
    CMemberCommand outputCCListener_{this, &CAudioPluginInternalsBase::OnDefaultOutputCCSettingsChanged};
    CMemberCommand refreshRateListener_{this, &CAudioPluginInternalsBase::OnOutputRefreshRateChanged};
    CMemberCommand inputListener_{this, &CAudioPluginInternalsBase::OnInputChanged};
    CMemberCommand stateListener_{this, &CAudioPluginInternalsBase::NotifyStateChanged};
    CMemberCommand purgeTimer_{this, &CAudioPluginInternalsBase::PurgeReleasedInputValues};
    CMemberCommand idleTimer_{this, &CAudioPluginInternalsBase::IdleTick};
    CMemberCommand programChangeTimer_{this, &CAudioPluginInternalsBase::ProgramChangeTick};
    CMemberCommand guiRefreshCommand_{this, &CAudioPluginInternalsBase::GUIThreadTick};
    // Ends first: its timers use all of the above.
    System::CMessageLoop messageLoop_;
};

// The instance with the settings of its module.
class CAudioPluginInternals : public CAudioPluginInternalsBase {
public:
    explicit CAudioPluginInternals(const CAudioPluginCreationInfo& info)
        : CAudioPluginInternalsBase(info, GetPluginConfig(info.packageInfo)) {}
};

} // namespace Brisk::Audio::Plugin
