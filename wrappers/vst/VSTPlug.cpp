/*
 * Creates a VST2 instance around a filter and its GUI, sets it up, and tears it down.
 * CreateVSTPlugin checks the host, prepares the filter and builds the object, whose constructor
 * declares channels and parameters to the host before it attaches the wrapper and initializes the
 * internals. From then on a timer and published outputs drive the two callbacks at the end.
 */
#include "wrappers/vst/VSTPlug.h"

#include "audio/plugin/WrapperServices.h"
#include "core/LateDestruction.h"
#include "wrappers/vst/VSTPlugEditor.h"

#include <memory>

namespace BriskExt::VSTPlugin {

using namespace Brisk;
using Audio::Plugin::CAudioPluginCreationInfo;

namespace {

constexpr int DisplayPeriodMs = 100;
// The product info's code for an instrument.
constexpr uint32_t SynthCategory = 7;

int32_t CountParams(const Audio::DSP::IFilter& filter) {
    // The 1 is Bypass: 10 inputs and 2 outputs make 13 parameters.
    return 1 + filter.GetInputParamsInfo().GetCount() + filter.GetHostOutputParamsInfo().GetCount();
}

} // namespace

AudioEffect* CreateVSTPlugin(audioMasterCallback host, int32_t uniqueID,
                             const CAudioPluginCreationInfo& info) {
    // These own both objects until the checks are passed, so an early return destroys them.
    std::unique_ptr<Audio::DSP::IFilter> filter(info.filter);
    std::unique_ptr<Audio::Plugin::IPluginGUI> gui(info.gui);
    if (!filter || host(nullptr, audioMasterVersion, 0, 0, nullptr, 0) == 0) return nullptr;

    Audio::DSP::CFilterInitInfo init;
    init.resetToDefaults = true;
    init.variationSlots = 2;
    // Has to precede the constructor, which already reads the filter's parameter and channel
    // counts.
    filter->Init(init, 44100);

    filter.release();
    gui.release();
    auto plugin = std::make_unique<CVSTPlug>(host, info);
    plugin->setUniqueID(uniqueID);
    if (info.gui) plugin->setEditor(CreateEditor(*plugin, *info.gui));
    return plugin.release();
}

// Member order matters: outputParams_ starts at the index where inputParams_ ends, so inputParams_
// must be declared first.
CVSTPlug::CVSTPlug(audioMasterCallback host, const CAudioPluginCreationInfo& info)
    : AudioEffectX(host, 1, CountParams(*info.filter)),
      internals_(info),
      inputParams_(*this, internals_.GetHostInputParamsInfo(),
                   internals_.GetMIDIController().GetInputCCSettings(), 0),
      outputParams_(*this, internals_.GetHostOutputParamsInfo(),
                    internals_.GetMIDIController().GetOutputCCSettings(), inputParams_.GetCount()) {
    programsAreChunks();

    const Audio::DSP::IProcessInfo& process = GetFilter().GetProcessInfo();
    Audio::Plugin::GetIOConfigurationChannels(process, input_.channels, output_.channels);
    setNumInputs(input_.channels);
    setNumOutputs(output_.channels);
    canProcessReplacing();
    if (internals_.GetProductInfo().GetCategory() == SynthCategory) isSynth();
    inputStreams_.resize(static_cast<size_t>(process.GetInputs().GetCount()));
    outputStreams_.resize(static_cast<size_t>(process.GetOutputs().GetCount()));

    internals_.AttachWrapper(inputParams_, outputParams_, &stateChanged_, &outputsPublished_);
    Audio::DSP::CFilterInitInfo init;
    init.resetToDefaults = true;
    internals_.Initialize(getSampleRate(), init);
    setInitialDelay(GetFilter().GetLatency() + GetExtraLatency());
    ReadTailSize();
    internals_.GetTimerProvider().StartTimer(DisplayPeriodMs, &displayTimer_);
}

CVSTPlug::~CVSTPlug() {
    // The timer's command points into this object, so it must be stopped before the members go.
    internals_.GetTimerProvider().StopTimer(&displayTimer_, false);
    // The host may be in the middle of opening it.
    if (editor) editor->close();
    Core::DestroyLater(std::move(editor));
}

void CVSTPlug::end() {
    internals_.End(Core::HoldAny(this), [this] { cutOffHost(); });
}

void CVSTPlug::OnDisplayTimer() {
    // exchange clears the flag before the call, so a change that arrives meanwhile is kept for the
    // next tick, about 100 ms later.
    if (ioChanged_.exchange(false)) ioChanged();
}

void CVSTPlug::OnOutputsPublished() {
    ReadTailSize();
    outputParams_.SetValuesFromDSP(GetFilter().GetHostOutputParamsValues());
}

} // namespace BriskExt::VSTPlugin
