/*
 * Carries the host's blocks to the filter and its results back. The host calls
 * ProcessAlgorithmInstances, which finds the instance in each context and has it process its
 * block: MIDI and bypass are read, the host's buffers are wrapped as streams, the filter runs, and
 * then parameters, MIDI and latency go out. SetHostChannelCounts must come before Init, which
 * chooses the configuration by these counts. The streams are members, sized once in the
 * constructor and pointed at new buffers in every block.
 */
#include "wrappers/aax/AAXPluginAlgo.h"

#include "audio/plugin/DistinctConfigurations.h"
#include "audio/plugin/WrapperServices.h"
#include "wrappers/aax/AAXMIDITarget.h"
#include "wrappers/aax/AAXTransportInfo.h"

#include <algorithm>
#include <optional>

namespace BriskExt::AAXPlugin {

using namespace Brisk;
using Audio::DSP::CAudioStreams;

namespace {

// The most that the host processes at once.
constexpr int32_t MaxBlockSize = 1024;

float* const* GetBuffers(AAX_Context context, EContextField field) {
    return static_cast<float* const*>(context[field]);
}

// An absent field counts as 0: no frames, or no side-chain.
int32_t GetInteger(AAX_Context context, EContextField field) {
    const auto* const value = static_cast<const int32_t*>(context[field]);
    return value ? *value : 0;
}

AAX_IMIDINode* GetNode(AAX_Context context, EContextField field) {
    return static_cast<AAX_IMIDINode*>(context[field]);
}

// Sums over the buses, the side-chain's included; without buses the plain channel list counts.
template <class Buses, class Channels>
int32_t CountChannels(const Buses& buses, const Channels& channels) {
    if (buses.GetCount() == 0) return channels.GetCount();
    uint32_t count = 0;
    for (int32_t i = 0; i < buses.GetCount(); ++i)
        count += buses.GetAt(i).GetChannelCount();
    return static_cast<int32_t>(count);
}

} // namespace

void ProcessAlgorithmInstances(const AAX_Context* first, const AAX_Context* last) {
    for (const AAX_Context* context = first; context != last; ++context) {
        // The field holds the address of the port's data, which in turn is a pointer to the
        // instance. Context, field and stored pointer may each be null, and such an entry is
        // skipped.
        if (!*context || !(*context)[AlgorithmField]) continue;
        auto* const algorithm = *static_cast<CAAXPluginAlgo* const*>((*context)[AlgorithmField]);
        if (algorithm) algorithm->Process(*context);
    }
}

CAAXPluginAlgo::CAAXPluginAlgo(Audio::Plugin::CAudioPluginInternalsBase& internals,
                               CAAXPluginParamsAdapter& inputParams,
                               CAAXPluginConstParamsAdapter& outputParams)
    : internals_(internals), inputParams_(inputParams), outputParams_(outputParams) {
    // Room for as many channels as the process has, so that no block needs to allocate. WrapInputs
    // and WrapOutputs cap their counts at these sizes.
    const Audio::DSP::IProcessInfo& process = GetFilter().GetProcessInfo();
    inputStreams_.resize(static_cast<size_t>(process.GetInputs().GetCount()));
    outputStreams_.resize(static_cast<size_t>(process.GetOutputs().GetCount()));
}

void CAAXPluginAlgo::SetHostChannelCounts(int32_t inputs, int32_t outputs) {
    hostInputs_ = inputs;
    hostOutputs_ = outputs;
}

// Maps the host's component back to a configuration by its main channel counts, with the defaults
// that the description applied. The first match wins; the result indexes the full list, not the
// distinct one.
int32_t CAAXPluginAlgo::FindConfiguration() const {
    const auto& configurations = GetFilter().GetProcessInfo().GetIOConfigurations();
    for (const int32_t index : Audio::Plugin::ListDistinctConfigurations(configurations)) {
        int32_t inputs = 0;
        int32_t outputs = 0;
        Audio::Plugin::GetMainChannelCounts(configurations.GetAt(index), inputs, outputs);
        Audio::Plugin::ApplyDefaultChannelCounts(inputs, outputs);
        if (inputs == hostInputs_ && outputs == hostOutputs_) return index;
    }
    return -1;
}

void CAAXPluginAlgo::Init(double sampleRate, AAX_IController& controller, AAX_ITransport* transport) {
    controller_ = &controller;
    transport_ = transport;
    sampleRate_ = sampleRate;

    Audio::DSP::CFilterInitInfo info;
    info.resetToDefaults = true;
    info.maxBlockSize = MaxBlockSize;
    info.ioConfigIndex = FindConfiguration();
    const Audio::DSP::IProcessInfo& process = GetFilter().GetProcessInfo();
    const bool isFound = info.ioConfigIndex >= 0;
    // Without a match the process itself serves as the configuration.
    const IIOConfiguration& configuration =
        isFound ? process.GetIOConfigurations().GetAt(info.ioConfigIndex) : process;
    hasSideChain_ = Audio::Plugin::HasSideChainInput(configuration);
    // With no match, 6 outputs of the filter and 2 of the host, 2 remain. A filter without outputs
    // keeps 0 here, but outputTotal_ takes the host's count, as those buffers must still be
    // filled.
    info.outputChannels = CountChannels(configuration.GetOutputBuses(), configuration.GetOutputs());
    // The host has no more than it says.
    if (!isFound) info.outputChannels = std::min(info.outputChannels, hostOutputs_);
    // Without outputs of the filter it still has some.
    outputTotal_ = info.outputChannels > 0 ? info.outputChannels : hostOutputs_;
    // Without input buses the filter gets as many inputs as the host has; otherwise the sum
    // includes the side-chain, which hostInputs_ does not.
    info.inputChannels = configuration.GetInputBuses().GetCount() == 0
                             ? hostInputs_
                             : CountChannels(configuration.GetInputBuses(), configuration.GetInputs());
    internals_.Initialize(sampleRate, info);
    ReportLatency();
}

void CAAXPluginAlgo::Process(AAX_Context context) noexcept {
    try {
        // Lives until ProcessBlock has returned. The filter is looked up after it is made, and
        // again for each block, since it may be gone by then.
        const Audio::Plugin::CHostBlock block(internals_);
        if (internals_.GetFilter()) return ProcessBlock(context);
    } catch (...) {
        // As when there is no filter any more.
    }
    // Reached when there is no filter or something was thrown. Fills further buses as well, and
    // overwrites whatever a failed block had already put out.
    for (int32_t i = 0; i < outputTotal_; ++i)
        std::fill_n(GetBuffers(context, OutputField)[i], GetInteger(context, FramesField), 0.0f);
}

void CAAXPluginAlgo::ProcessBlock(AAX_Context context) {
    const Audio::Plugin::TBlockEvents events(midiInput_);
    ReadMIDIInput(GetNode(context, MIDIInputField));
    // Parameter 0 is the bypass; anything above 0.5 switches it on.
    internals_.GetBypassManager().SetBypass(inputParams_.GetAt(0).GetValue() > 0.5);

    const int32_t frames = GetInteger(context, FramesField);
    CAudioStreams inputs = WrapInputs(context, frames);
    CAudioStreams outputs = WrapOutputs(context, frames);
    AAX_IMIDINode* const midiNode = GetNode(context, MIDIOutputField);
    // The optionals keep these adapters on the stack, without allocation, and alive while the
    // block points to them.
    std::optional<CAAXMIDITarget> midiOutput;
    if (midiNode) midiOutput.emplace(*midiNode);
    std::optional<CAAXTransportInfo> transport;
    if (transport_) transport.emplace(*transport_, sampleRate_);

    Audio::DSP::CProcessContext block;
    block.inputs = &inputs;
    block.outputs = &outputs;
    block.frames = frames;
    block.midiEvents = &midiInput_.GetEvents();
    block.midiOutput = midiOutput ? &*midiOutput : nullptr;
    block.transport = transport ? &*transport : nullptr;
    ProcessHostBlock(internals_, block, Audio::Plugin::AreInputsSilent(inputs));

    // Comes after the filter, which may read the inputs; with shared buffers an earlier copy could
    // overwrite some of them.
    if (outputs.GetCount() == 0) CopyInputsToOutputs(context, frames);
    PushOutputs(midiNode);
    // Asked again after each block, because the latency can change while processing.
    ReportLatency();
}

void CAAXPluginAlgo::ReadMIDIInput(AAX_IMIDINode* node) {
    const AAX_CMIDIStream* const stream = node ? node->GetBuffer() : nullptr;
    if (!stream || !stream->packets) return;
    bool controlled = false;
    for (uint32_t i = 0; i < stream->count; ++i) {
        const AAX_CMIDIPacket& packet = stream->packets[i];
        Audio::MIDI::CMIDIEvent event;
        // Copies the whole data array whatever the length; the byte count set next says how much
        // of it is valid, and is capped in case the packet claims more.
        std::copy_n(packet.data, sizeof packet.data, event.GetData());
        event.SetByteCount(std::min<uint32_t>(packet.length, sizeof packet.data));
        event.SetTime(packet.timestamp);
        midiInput_.SendEvent(event);
        // Unlike ||, this calls HandleMIDIEvent for every event, even after one has returned true.
        controlled |= internals_.HandleMIDIEvent(event, ccMessage_);
    }
    // Published once per block, after the last event, and only if one of them was a controller
    // message that was handled.
    if (controlled) internals_.GetMIDIController().GetLastCCMessage().CopyFrom(ccMessage_, true);
}

// First the host's channels, then the side-chain, which is one of the host's for all channels of its bus.
CAudioStreams CAAXPluginAlgo::WrapInputs(AAX_Context context, int32_t frames) {
    const IIOConfiguration& configuration = GetFilter().GetCurrentIOConfiguration();
    const auto& buses = configuration.GetInputBuses();
    // The field's value is an index into the host's input buffers, where 0 means that nothing is
    // connected. It is read only if the component has a side-chain, as it would otherwise lie
    // beyond the context's fields.
    const int32_t sideChain = hasSideChain_ && buses.GetCount() > 1 ? GetInteger(context, SideChainField) : 0;
    // With 2 host channels, a side-chain bus of 2 and index 2, the end is 4: streams 0 and 1 use
    // buffers 0 and 1, streams 2 and 3 both use buffer 2, and further ones read silence.
    const int32_t sideChainEnd =
        hostInputs_ + (sideChain != 0 ? static_cast<int32_t>(buses.GetAt(1).GetChannelCount()) : 0);
    const int32_t count =
        std::min(configuration.GetInputs().GetCount(), static_cast<int32_t>(inputStreams_.size()));
    float* const* const buffers = GetBuffers(context, InputField);
    for (int32_t i = 0; i < count; ++i) {
        Audio::DSP::CAudioStream& stream = inputStreams_[static_cast<size_t>(i)];
        if (i < sideChainEnd)
            stream.SetBuffer(buffers[i < hostInputs_ ? i : sideChain], frames);
        else
            stream.SetBuffer(&silence_, frames, 0, 0, true);
    }
    return {count, inputStreams_.data()};
}

CAudioStreams CAAXPluginAlgo::WrapOutputs(AAX_Context context, int32_t frames) {
    // If the filter has 6 outputs and the host 2, streams 2 to 5 all write to the one float of the
    // sink, and their sound is lost.
    const int32_t count = std::min(GetFilter().GetCurrentIOConfiguration().GetOutputs().GetCount(),
                                   static_cast<int32_t>(outputStreams_.size()));
    for (int32_t i = 0; i < count; ++i) {
        Audio::DSP::CAudioStream& stream = outputStreams_[static_cast<size_t>(i)];
        if (i < outputTotal_)
            stream.SetBuffer(GetBuffers(context, OutputField)[i], frames);
        else
            stream.SetBuffer(&sink_, frames, 0, 0);
    }
    return {count, outputStreams_.data()};
}

void CAAXPluginAlgo::CopyInputsToOutputs(AAX_Context context, int32_t frames) const {
    for (int32_t i = 0; i < outputTotal_; ++i) {
        float* const output = GetBuffers(context, OutputField)[i];
        // Outputs beyond the host's inputs have no source and become silent: from 1 input to 2
        // outputs, the second gets zeros. Where the host uses one buffer for both, nothing needs
        // copying.
        const float* const input = i < hostInputs_ ? GetBuffers(context, InputField)[i] : nullptr;
        if (!input)
            std::fill_n(output, frames, 0.0f);
        else if (input != output)
            std::copy_n(input, frames, output);
    }
}

void CAAXPluginAlgo::PushOutputs(AAX_IMIDINode* midiOutput) {
    // Most of the work is skipped when no outputs are due.
    if (!UpdateDueOutputs(internals_)) return;
    const Audio::DSP::IConstParamsValues& values = GetFilter().GetHostOutputParamsValues();
    const auto& settings = internals_.GetMIDIController().GetOutputCCSettings();
    Audio::MIDI::CMIDIEvent event;
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i) {
        // The setting decides by which of two ways the value reaches the parameter; the index is
        // the same for settings, values and parameters.
        if (settings.GetAt(i).IsAutomationEnabled())
            outputParams_.GetAt(i).SetValue(values.GetValue(i));
        else
            outputParams_.GetAt(i).SetValueFromDSP(values.GetValue(i));
        if (midiOutput && internals_.GetOutputCCEvent(i, event)) CAAXMIDITarget(*midiOutput).SendEvent(event);
    }
    internals_.PublishOutputObjects();
}

// Unlike PushOutputs, hands over all values at once, regardless of the automation settings, and
// sends no MIDI.
void CAAXPluginAlgo::UpdateOutputParams() {
    outputParams_.SetValuesFromDSP(GetFilter().GetHostOutputParamsValues());
}

void CAAXPluginAlgo::ReportLatency() {
    const int32_t latency = internals_.GetBypassManager().GetLatency();
    // Runs after every block, so the host hears of changes only. The remembered value starts at 0,
    // hence a latency of 0 at the beginning is not reported.
    if (latency == reportedLatency_) return;
    reportedLatency_ = latency;
    controller_->SetSignalLatency(latency);
}

} // namespace BriskExt::AAXPlugin
