/*
 * Ties a filter to its GUI, model, presets, MIDI controllers and the settings shared by the
 * module, whatever the plug-in format. The constructor builds the parts and starts the timers,
 * AttachWrapper hands out pointers to them through connections_, and Initialize prepares the
 * filter for a sample rate and may run again. Changes of inputs, GUI or model reach the host
 * through stateChangedCommand_, but not before the first Initialize. Shutdown takes everything
 * apart in an order that keeps the filter until nothing refers to its values. End comes before
 * that when the GUI has a thread of its own that may still be busy.
 */
#include "audio/plugin/AudioPluginInternals.h"

#include "audio/SongContent.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/PresetsManager.h"
#include "core/runtime/ObjectFactory.h"
#include "core/system/DynamicLibrary.h"
#include "datamodel/EnumToText.h"

namespace Brisk::Audio::Plugin {

using namespace DataModel::Objects;

namespace {

constexpr int PurgePeriodMs = 100;
constexpr double BypassFadeMs = 10;

// Static, because GetProductInfo returns a reference that has to outlive the call.
const DSP::IConstFilterProductInfo& GetEmptyProductInfo() {
    static const DSP::CFilterProductInfo info("", "", "", "", "", 10, "");
    return info;
}

// Shared values never change; only the connections of a value to its surroundings do, and those are the
// plug-in's.
template <class I>
I* GetConnection(const IDynamicPropertyValue& value) {
    return Runtime::GetInterface<I>(const_cast<IDynamicPropertyValue&>(value));
}

// A plug-in that is left to the thread of its GUI while a call runs there. It dies last: what was cut off of
// it meanwhile may still use it.
struct CWholePlugin {
    // The body runs before the member is destroyed, so the plug-in is handed on while this object
    // still holds it.
    ~CWholePlugin() { Core::CCallFromOutside::Add(plugin, thread); }
    Core::CAnyOwned plugin;
    const uintptr_t thread;
};

// Leaves it there wherever the command dies: on that thread, or at once when the GUI is closed. Then the
// thread may still run code of it, or has nothing to do with it any more.
class CLastCommand : public virtual Core::ICommand {
public:
    // Wrapping the plug-in makes two rounds: the command's destructor hands over the wrapper, and
    // the wrapper's destructor then hands over the plug-in itself. Thus it queues up behind what
    // was left to the thread in between.
    CLastCommand(Core::CAnyOwned plugin, uintptr_t thread)
        : plugin_(Core::HoldAny(new CWholePlugin{std::move(plugin), thread})), thread_(thread) {}
    ~CLastCommand() override { Core::CCallFromOutside::Add(plugin_, thread_); }
    // Empty, since the destructor does the work and runs whether or not the command was executed.
    void Execute() override {}

private:
    Core::CAnyOwned plugin_;
    const uintptr_t thread_;
};

} // namespace

// Takes over the filter and the GUI. The filter must not be null, as many initializers read
// through filter_, which therefore has to be declared before the members that they set. GUI,
// product information and package information may be null.
CAudioPluginInternalsBase::CAudioPluginInternalsBase(const CAudioPluginCreationInfo& info,
                                                     IStaticSettings& settings)
    : options_(info.options),
      settings_(settings),
      filter_(info.filter),
      gui_(info.gui),
      productInfo_(info.productInfo ? new DSP::CFilterProductInfo(*info.productInfo) : nullptr),
      hasInternalState_(filter_->GetInternalState() != nullptr),
      hostInputs_(ownInputs_, filter_->GetInputParamsInfo()),
      hostOutputs_(filter_->GetHostOutputParamsInfo()),
      inputs_{{filter_->GetInputStringsInfo(), inputsLock_},
              {filter_->GetInputCurvesInfo(), inputsLock_},
              {filter_->GetInputSurfacesInfo(), inputsLock_},
              {filter_->GetInputCustomPropertiesInfo(), inputsLock_}},
      outputs_{{filter_->GetOutputStringsInfo(), filter_->GetOutputStringsValues(), outputsLock_},
               {filter_->GetOutputCurvesInfo(), filter_->GetOutputCurvesValues(), outputsLock_},
               {filter_->GetOutputSurfacesInfo(), filter_->GetOutputSurfacesValues(), outputsLock_},
               {filter_->GetOutputCustomPropertiesInfo(), filter_->GetOutputCustomPropertiesValues(),
                outputsLock_}},
      inputChannels_(filter_->GetProcessInfo().GetInputs().GetCount()),
      outputChannels_(filter_->GetProcessInfo().GetOutputs().GetCount()),
      midiController_(filter_->GetInputParamsInfo().GetCount() + 1, hostOutputs_.GetCount()),
      sentCCValues_(static_cast<size_t>(hostOutputs_.GetCount())),
      model_(Runtime::CreateObject<IAudioPluginModel>(IAudioPluginModel::ClassId)) {
    // The one parameter that the plug-in adds to the filter's inputs, hence the + 1 in the count
    // for midiController_. It is added before settings_.Init gets hostInputs_, so that it has a
    // controller setting as well.
    ownInputs_.Emplace(EParamType::Boolean, "Bypass", "", "", new CEnumToText("Off;On"), nullptr, 0, 1, 0);
    if (info.packageInfo) {
        packageInfo_ = *info.packageInfo;
        connections_.packageInfo = &packageInfo_;
    }
    const IParamsInfo& params = filter_->GetOutputParamsInfo();
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        COutputParam& param = outputParams_.Emplace();
        param.GetInfo() = params.GetAt(i);
        param.SetValue(params.GetAt(i).GetDefault());
    }
    // Two slots for a start; Initialize resizes them to what the host asks for.
    variations_.Resize(*filter_, 2);
    variations_.ResetToDefaults(*filter_, 2);
    ForgetSentCCValues();
    history_.SetMaxCount(options_.historySize);
    history_.SetIncremental(true);

    IAudioPluginDefaultSettings& defaults = settings_.GetDefaultSettings();
    // Has to come before Init, whose Load takes this default as the rate to use when the file has
    // none. Just the first instance of the module loads; for later ones this changes the default
    // and not the current rate.
    defaults.SetDefaultOutputRefreshRate(info.defaultOutputRefreshRate);
    settings_.Init(hostInputs_, hostOutputs_);
    // Listen first, so that no change of another instance is missed.
    defaults.GetInputCCSettingsChangedEvent().Connect(inputCCListener_);
    defaults.GetOutputCCSettingsChangedEvent().Connect(outputCCListener_);
    defaults.GetOutputRefreshRateChangedEvent().Connect(refreshRateListener_);
    // Called by hand, because loading raises no events and may have happened long ago for another
    // instance.
    OnDefaultInputCCSettingsChanged();
    OnDefaultOutputCCSettingsChanged();
    OnOutputRefreshRateChanged();

    presets_ = std::make_unique<CPresetsManager>(*this, settings_.GetDataPath());
    inputs_.ForEach([this](auto& input) { input.GetValueChangedEvent().Connect(inputListener_); });
    if (gui_) gui_->GetStateChangedEvent().Connect(stateListener_);
    if (model_) model_->GetChangeEvent().Connect(stateListener_);
    StartTimers();
}

// Comes last in the constructor, since the timers work on presets_ and the inputs.
void CAudioPluginInternalsBase::StartTimers() {
    messageLoop_.Start();
    // The creating thread owns the custom properties until GUIThreadTick names the thread that it
    // runs on.
    if (options_.guiThreadCustomProperties) SetCustomPropertiesThread(System::CThread::GetCurrentThreadId());
    if (!inputs_.IsEmpty()) messageLoop_.StartTimer(PurgePeriodMs, &purgeTimer_);
    messageLoop_.StartTimer(TickPeriodMs, &idleTimer_);
    // With the option set, GUIThreadTick looks for program changes instead.
    if (!options_.guiThreadProgramChanges) messageLoop_.StartTimer(TickPeriodMs, &programChangeTimer_);
}

CAudioPluginInternalsBase::~CAudioPluginInternalsBase() {
    Shutdown();
    // The host ends this from within a dialog or a menu, and may unload the module next. Its code will go on
    // here.
    if (gui_ && Core::CCallFromOutside::IsRunning()) System::KeepModuleLoaded();
    // While everything is there that it was connected to.
    gui_.reset();
}

// Stores pointers, many of them to members of this object. So the instance must not move, and the
// wrapper's parameters and commands have to live as long as they are connected.
void CAudioPluginInternalsBase::AttachWrapper(IInputParams& inputs, const IOutputParams& outputs,
                                              Core::ICommand* stateChanged, Core::ICommand* publish) {
    CGUIConnections& c = connections_;
    c.productInfo = &GetProductInfo();
    c.packageInfo = &packageInfo_;
    c.processInfo = &filter_->GetProcessInfo();
    c.connectedInputsCount = &inputChannels_;
    c.connectedOutputsCount = &outputChannels_;
    c.inputBusesCount = &inputBuses_;
    c.outputBusesCount = &outputBuses_;
    c.inputParams = &inputs;
    c.inputStrings = &inputs_.strings;
    c.inputCurves = &inputs_.curves;
    c.inputSurfaces = &inputs_.surfaces;
    c.inputCustomProperties = &inputs_.customProperties;
    c.outputParams = &outputs;
    c.privateOutputParams = &outputParams_;
    c.outputStrings = &outputs_.strings;
    c.outputCurves = &outputs_.curves;
    c.outputSurfaces = &outputs_.surfaces;
    c.outputCustomProperties = &outputs_.customProperties;
    c.model = model_.get();
    c.state = this;
    c.history = &history_;
    c.midiController = &midiController_;
    c.defaultSettings = &settings_.GetDefaultSettings();
    c.midiInputDefault = &midiInputDefault_;
    c.midiOutputDefault = &midiOutputDefault_;
    c.presetsManager = presets_.get();
    c.dataPaths = &settings_.GetDataPath();
    c.sampleRate = &sampleRate_;
    c.maxBlockSize = &maxBlockSize_;
    c.options = options_;
    if (options_.guiThreadCustomProperties || options_.guiThreadProgramChanges)
        c.guiRefreshCommand = &guiRefreshCommand_;

    // The model comes before the GUI, which gets a pointer to it and so finds it connected.
    // Shutdown goes the other way round.
    if (model_) model_->Connect(&c);
    if (gui_) gui_->SetConnections(&c);
    stateChangedCommand_ = stateChanged;
    publishCommand_ = publish;
}

// Holds activityLock_ throughout, so that Shutdown on another thread cannot delete the filter
// meanwhile.
void CAudioPluginInternalsBase::Initialize(double sampleRate, const DSP::CFilterInitInfo& info) {
    blockProcessed_ = true;
    Core::CAutoLock lock(activityLock_);
    activityLock_.value = true;
    sampleRate_.SetValue(sampleRate);
    maxBlockSize_.SetValue(std::max(info.maxBlockSize, 0));
    variations_.Resize(*filter_, info.variationSlots);
    outputDataSync_.SetSampleRate(sampleRate);
    // The default preset sets the inputs before the filter starts. InitFilter clears the flag in
    // its own copy of the info, so the filter is not asked to reset as well.
    if (info.resetToDefaults) presets_->LoadDefaultPreset();

    // InitCustomProperties passes on the channel and bus counts that InitFilter stores, so it has
    // to follow it.
    InitFilter(sampleRate, info);
    bypassManager_.Init(sampleRate, *filter_, info.maxBlockSize);
    bypassManager_.SetFadeTime(BypassFadeMs);
    InitCustomProperties();
    // The filter gets every value, changed or not.
    inputsSent_ = false;
    SendInputsToFilter(true);
    UpdateOutputObjects(true);
    ForgetSentCCValues();
    // Whatever changed up to the first start belongs to the initial state, so it is not reported.
    // On a later call, news that waits for the host is kept.
    if (!initialized_) isNewsForHost_ = false;
    initialized_ = true;
    blockProcessed_ = true;
}

void CAudioPluginInternalsBase::InitFilter(double sampleRate, DSP::CFilterInitInfo info) {
    info.resetToDefaults = false;
    LockProcessing();
    filter_->Init(info, sampleRate);
    UnlockProcessing();
    const DSP::IIOConfiguration& configuration = filter_->GetCurrentIOConfiguration();
    // -1 means that the host named no count; the configuration that the filter chose in Init then
    // decides. With -1 and a stereo configuration the result is 2, with 1 given it is 1. The
    // configuration is read after Init for this reason.
    inputChannels_.SetValue(info.inputChannels != -1 ? info.inputChannels
                                                     : configuration.GetInputs().GetCount());
    outputChannels_.SetValue(info.outputChannels != -1 ? info.outputChannels
                                                       : configuration.GetOutputs().GetCount());
    inputBuses_.SetValue(configuration.GetInputBuses().GetCount());
    outputBuses_.SetValue(configuration.GetOutputBuses().GetCount());
}

// Values are shared and do not change, so those that ask for the audio settings are replaced.
void CAudioPluginInternalsBase::InitCustomProperties() {
    const DSP::CAudioInitConfig config = GetAudioInitConfig();
    const auto init = [&](const IDynamicPropertyValue& value) -> IDynamicPropertyValue* {
        if (!Runtime::GetInterface<DSP::ISampleRate>(value) && !Runtime::GetInterface<DSP::IAudioInit>(value))
            return nullptr;
        // The clone is changed in place of the shared value. It is freed here if InitAudio does
        // not succeed; otherwise release gives it to Transform.
        std::unique_ptr<IDynamicPropertyValue> clone(value.Clone());
        return InitAudio(*clone, config) ? clone.release() : nullptr;
    };
    CInputs::ForEachOf(inputs_.customProperties, [&](auto& property) { property.Transform(init); });
}

// Ends the wrapper on the GUI's thread if it cannot end here at once. cutOff is called only in
// that case and has to separate the wrapper from the host.
void CAudioPluginInternalsBase::End(Core::CAnyOwned wrapper, const std::function<void()>& cutOff) {
    System::IThreadInvoker* const invoker = gui_ ? gui_->GetThreadInvoker() : nullptr;
    const uintptr_t thread = invoker ? invoker->GetThreadId() : 0;
    // Without a GUI thread, or on that thread with no outside call running, the wrapper is simply
    // let go on return.
    if (thread == 0 ||
        (thread == Core::CCallFromOutside::GetThread() && !Core::CCallFromOutside::IsRunning()))
        return;
    cutOff();
    gui_->CutOff();
    messageLoop_.Stop();
    // The host may unload the module next.
    System::KeepModuleLoaded();
    gui_->Close();
    // Has to stay the last step: once the command is posted, the wrapper may be destroyed on the
    // other thread at any moment, so nothing of it may be used afterwards.
    invoker->Post(new CLastCommand(std::move(wrapper), thread), true);
}

// The first call does the work and further ones return at once, so the destructor may call it
// again. Timers and listeners stop first, lest they run into parts that are already gone.
void CAudioPluginInternalsBase::Shutdown() {
    if (std::exchange(shutDown_, true)) return;
    for (Core::ICommand* timer : {&purgeTimer_, &idleTimer_, &programChangeTimer_})
        messageLoop_.StopTimer(timer, false);
    messageLoop_.Stop();
    DisconnectListeners();
    // Reads output values through filter_, so it has to run before the filter is deleted.
    DisconnectCustomProperties();
    publishCommand_ = nullptr;
    if (gui_) gui_->SetConnections(nullptr);
    // The model's objects read outputs of the filter.
    if (model_) model_->UnloadLocal();
    // The outputs were built on the filter's own values and must let go of them before it dies.
    outputs_.ForEach([](auto& output) { output.Detach(); });
    {
        // Waits for an Initialize that is still running.
        Core::CAutoLock lock(activityLock_);
        filter_.reset();
        variations_.ReleaseValues();
    }
    // Custom properties with an owner free nothing on other threads. With the owner taken away,
    // the purge below can free their old values on whatever thread this is.
    SetCustomPropertiesThread(0);
    inputs_.ForEach([](auto& input) { input.PurgeRetired(); });
    if (model_) model_->Connect(nullptr);
}

// The default settings are shared by the module and outlive this instance; a listener left there
// would be called after its end.
void CAudioPluginInternalsBase::DisconnectListeners() {
    IAudioPluginDefaultSettings& defaults = settings_.GetDefaultSettings();
    defaults.GetInputCCSettingsChangedEvent().DisconnectAll(&inputCCListener_);
    defaults.GetOutputCCSettingsChangedEvent().DisconnectAll(&outputCCListener_);
    defaults.GetOutputRefreshRateChangedEvent().DisconnectAll(&refreshRateListener_);
    inputs_.ForEach([this](auto& input) { input.GetValueChangedEvent().DisconnectAll(&inputListener_); });
    if (gui_) gui_->GetStateChangedEvent().DisconnectAll(&stateListener_);
    if (model_) model_->GetChangeEvent().DisconnectAll(&stateListener_);
}

// Input values may be connected to both preferences and metadata, while output values are asked
// for preferences alone.
void CAudioPluginInternalsBase::DisconnectCustomProperties() {
    CInputs::ForEachOf(inputs_.customProperties, [](auto& property) {
        const auto item = property.GetItem();
        if (auto* const value = GetConnection<IPreferencesConnect>(item->Get()))
            value->DisconnectPreferences();
        if (auto* const value = GetConnection<IMetadataConnect>(item->Get())) value->DisconnectMetadata();
    });
    const auto& outputs = filter_->GetOutputCustomPropertiesValues();
    for (int32_t i = 0; i < outputs.GetCount(); ++i)
        if (auto* const value = GetConnection<IPreferencesConnect>(outputs.GetValue(i)))
            value->DisconnectPreferences();
}

// Leaves alone what belongs to the song: parameters that IsSongParam names and custom properties
// whose factory offers ISongContent. Before AttachWrapper there are no parameters, and that loop
// is skipped.
void CAudioPluginInternalsBase::ResetInputsToDefaults() {
    // Declared before the lock and so destroyed after it: the state change ends with loadLock_
    // already released.
    const CStateChange change(*this);
    Core::CAutoLock lock(loadLock_);
    IInputParams* const params = connections_.inputParams;
    for (int32_t i = 0; params && i < params->GetCount(); ++i)
        if (!IsSongParam(i)) params->GetAt(i).SetValue(params->GetAt(i).GetInfo().GetDefault());
    const auto reset = [](auto& input) { input.ResetToDefault(); };
    CInputs::ForEachOf(inputs_.strings, reset);
    CInputs::ForEachOf(inputs_.curves, reset);
    CInputs::ForEachOf(inputs_.surfaces, reset);
    CInputs::ForEachOf(inputs_.customProperties, [&](auto& property) {
        if (!Runtime::GetInterface<DSP::ISongContent>(property.GetInfo().GetValueFactory())) reset(property);
    });
}

// The creator's information takes precedence over the filter's. After Shutdown the filter is gone,
// and empty information stands in for it.
const DSP::IConstFilterProductInfo& CAudioPluginInternalsBase::GetProductInfo() const {
    if (productInfo_) return *productInfo_;
    return filter_ ? filter_->GetProductInfo() : GetEmptyProductInfo();
}

DSP::CAudioInitConfig CAudioPluginInternalsBase::GetAudioInitConfig() const {
    DSP::CAudioInitConfig config;
    config.sampleRate = sampleRate_.GetValue();
    // The value is kept as a floating-point number; adding 0.5 rounds it, so 511.9999 gives 512
    // and not 511.
    config.maxBlockSize = static_cast<int32_t>(maxBlockSize_.GetValue() + 0.5);
    config.inputsCount = inputChannels_.GetValue();
    config.outputsCount = outputChannels_.GetValue();
    config.inputBussesCount = inputBuses_.GetValue();
    config.outputBussesCount = outputBuses_.GetValue();
    return config;
}

// -1 lies outside the controller values 0 to 127, so it cannot be mistaken for one that was sent.
void CAudioPluginInternalsBase::ForgetSentCCValues() {
    for (std::atomic<int32_t>& value : sentCCValues_)
        value = -1;
}

// While a state change is under way, the news is just noted, so that setting many inputs does not
// tell the host each time.
void CAudioPluginInternalsBase::OnInputChanged() {
    isNewsForHost_ = true;
    NotifyStateChanged();
    if (stateChangesUnderWay_ == 0) TellHost();
}

// A new instance begins with what it has: that is no news.
void CAudioPluginInternalsBase::TellHost() {
    // The order of the conditions matters: before the first Initialize the flag is not touched.
    // The exchange lets one thread alone report a piece of news when several arrive here together.
    if (initialized_ && isNewsForHost_.exchange(false) && stateChangedCommand_)
        stateChangedCommand_->Execute();
}

// An instance with controller settings of its own does not follow the module's defaults.
void CAudioPluginInternalsBase::OnDefaultInputCCSettingsChanged() {
    if (midiInputDefault_.GetValue())
        settings_.GetDefaultSettings().GetInputCCSettings(midiController_.GetInputCCSettings());
}

void CAudioPluginInternalsBase::OnDefaultOutputCCSettingsChanged() {
    if (midiOutputDefault_.GetValue())
        settings_.GetDefaultSettings().GetOutputCCSettings(midiController_.GetOutputCCSettings());
}

void CAudioPluginInternalsBase::OnOutputRefreshRateChanged() {
    GetOutputDataSync().SetRefreshRate(settings_.GetDefaultSettings().GetOutputRefreshRate());
}

// Names the thread that may free old values of custom properties; 0 means that they belong to
// none.
void CAudioPluginInternalsBase::SetCustomPropertiesThread(System::CThread::Id thread) {
    CInputs::ForEachOf(inputs_.customProperties, [=](auto& property) { property.SetOwnerThread(thread); });
}

// Custom properties that belong to the GUI thread stay untouched here: they free nothing on another thread.
void CAudioPluginInternalsBase::PurgeReleasedInputValues() {
    inputs_.ForEach([](auto& input) { input.PurgeRetired(); });
}

// Handles at most one waiting change per tick, on the thread that ticks, which is where the
// program gets loaded.
void CAudioPluginInternalsBase::ProgramChangeTick() {
    CDeferredProgramChange::Program change;
    if (programChange_.Take(change)) presets_->SelectProgram(change.bank, change.program);
}

// Names the owner anew on each tick, as the GUI's thread need not be the one that created the
// plug-in. This has to precede the purge, which frees nothing on a thread that is not the owner.
void CAudioPluginInternalsBase::GUIThreadTick() {
    if (options_.guiThreadCustomProperties) {
        SetCustomPropertiesThread(System::CThread::GetCurrentThreadId());
        CInputs::ForEachOf(inputs_.customProperties, [](auto& property) { property.PurgeRetired(); });
    }
    if (options_.guiThreadProgramChanges) ProgramChangeTick();
}

} // namespace Brisk::Audio::Plugin
