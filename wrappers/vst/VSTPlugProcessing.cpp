/*
 * Takes the host's blocks through the filter: events from processEvents wait in midiInput_,
 * ProcessBlock wraps the buffers, runs the filter and sends out MIDI and output values, and
 * processReplacing then checks the latency. The channel counts in input_ and output_ come from
 * setSpeakerArrangement and decide which configuration resume() sets up. A CHostBlock is held
 * around the processing and the publishing of outputs.
 */
#include "audio/plugin/HostBlock.h"
#include "audio/plugin/WrapperServices.h"
#include "wrappers/vst/VSTPlug.h"
#include "wrappers/vst/VSTTransportInfo.h"

#include <algorithm>
#include <cstring>

// Blocks, events and channel layouts.
namespace BriskExt::VSTPlugin {

using namespace Brisk;
using Audio::DSP::CAudioStream;
using Audio::Plugin::CHostBlock;

namespace {

// Points the first streams at the host's buffers.
Audio::DSP::CAudioStreams WrapBuffers(std::vector<CAudioStream>& streams, int32_t count, float** buffers,
                                      int32_t frames) {
    // Caps the count at the streams there are. Only pointers are set, so the result holds no
    // longer than the vector and the host's buffers do.
    count = std::min(count, static_cast<int32_t>(streams.size()));
    for (int32_t i = 0; i < count; ++i)
        streams[static_cast<size_t>(i)].SetBuffer(buffers[i], frames);
    return {count, streams.data()};
}

} // namespace

void CVSTPlug::open() { hostSendsTime_ = canHostDo("sendVstTimeInfo") == 1; }

void CVSTPlug::suspend() {
    // Closes the captures that PublishOutput began.
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i)
        outputParams_.GetAt(i).EndCapture();
    // Waits for the end of a block.
    const CHostBlock block(internals_);
}

// Sets the filter up before asking for its latency, so that the host hears the figure for the
// present channels. Outputs that are due are then published ahead of the first block.
void CVSTPlug::resume() {
    chunk_.Clear();
    Initialize(FindIOConfiguration(input_.channels, output_.channels));
    setInitialDelay(GetFilter().GetLatency() + GetExtraLatency());
    {
        const CHostBlock block(internals_);
        PublishOutputs();
    }
    AudioEffectX::resume();
}

void CVSTPlug::Initialize(int32_t ioConfigIndex) {
    Audio::DSP::CFilterInitInfo info;
    info.maxBlockSize = getBlockSize();
    info.ioConfigIndex = ioConfigIndex;
    info.inputChannels = input_.channels;
    info.outputChannels = output_.channels;
    internals_.Initialize(getSampleRate(), info);
}

// Both counts must match exactly, and the first match wins. With 2/2 and 1/2 on offer, 1 in and 2
// out gives index 1; no match gives -1.
int32_t CVSTPlug::FindIOConfiguration(int32_t inputs, int32_t outputs) const {
    const auto& configurations = GetFilter().GetProcessInfo().GetIOConfigurations();
    for (int32_t i = 0; i < configurations.GetCount(); ++i) {
        int32_t has[2];
        Audio::Plugin::GetIOConfigurationChannels(configurations.GetAt(i), has[0], has[1]);
        if (has[0] == inputs && has[1] == outputs) return i;
    }
    return -1;
}

void CVSTPlug::processReplacing(float** inputs, float** outputs, int32_t frames) {
    // Declared first and so destroyed last: the block is still held while the two event guards
    // end.
    const CHostBlock block(internals_);
    const Audio::Plugin::TBlockEvents input(midiInput_);
    const Audio::Plugin::TBlockEvents output(midiOutput_);
    ProcessBlock(inputs, outputs, frames);

    const int32_t latency = internals_.GetBypassManager().GetLatency() + GetExtraLatency();
    // initialDelay is what the host was last told, so a change is reported once: after a move from
    // 64 to 96 the next block finds 96 and returns here.
    if (latency == cEffect.initialDelay) return;
    setInitialDelay(latency);
    ioChanged_ = true;
}

void CVSTPlug::ProcessBlock(float** inputs, float** outputs, int32_t frames) {
    internals_.GetBypassManager().SetBypass(IsBypassed());

    const IIOConfiguration& configuration = GetFilter().GetCurrentIOConfiguration();
    Audio::DSP::CAudioStreams in =
        WrapBuffers(inputStreams_, configuration.GetInputs().GetCount(), inputs, frames);
    Audio::DSP::CAudioStreams out =
        WrapBuffers(outputStreams_, configuration.GetOutputs().GetCount(), outputs, frames);
    const CVSTTransportInfo transport(*this);

    Audio::DSP::CProcessContext context;
    context.inputs = &in;
    context.outputs = &out;
    context.frames = frames;
    context.midiEvents = &midiInput_.GetEvents();
    context.midiOutput = &midiOutput_;
    if (hostSendsTime_) context.transport = &transport;
    ProcessHostBlock(internals_, context, Audio::Plugin::AreInputsSilent(in));

    // The filter's own events go out first. PublishOutputs may queue control changes after that,
    // and sends them itself.
    SendMIDI();
    PublishOutputs();
    // Without outputs in the configuration the filter has nowhere to write sound, so the input is
    // passed on.
    if (out.GetCount() == 0) CopyInputsToOutputs(inputs, outputs, frames);
    ReadTailSize();
}

void CVSTPlug::CopyInputsToOutputs(float** inputs, float** outputs, int32_t frames) {
    if (input_.channels < 1) return;
    for (int32_t i = 0; i < output_.channels; ++i) {
        // The last input also serves the outputs beyond it: 1 in and 2 out takes inputs 0, 0, and
        // 2 in and 4 out takes 0, 1, 1, 1.
        const float* const source = inputs[std::min(i, input_.channels - 1)];
        // Hosts may hand out one buffer for both.
        if (source != outputs[i]) std::copy_n(source, frames, outputs[i]);
    }
}

void CVSTPlug::PublishOutputs() {
    if (!UpdateDueOutputs(internals_)) return;
    const Audio::DSP::IConstParamsValues& values = GetFilter().GetHostOutputParamsValues();
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i)
        PublishOutput(i, values.GetValue(i));
    SendMIDI();
    internals_.PublishOutputObjects();
}

void CVSTPlug::PublishOutput(int32_t index, double value) {
    CVSTParamAdapter& param = outputParams_.GetAt(index);
    if (IsOutputCaptured(internals_, index)) {
        // The host records it until it stops the plug-in.
        param.BeginCapture();
        param.SetValue(value);
    } else {
        param.SetValueFromDSP(value);
    }
    Audio::MIDI::CMIDIEvent event;
    if (internals_.GetOutputCCEvent(index, event)) midiOutput_.SendEvent(event);
}

void CVSTPlug::SendMIDI() {
    if (midiOutput_.IsEmpty()) return;
    sendVstEventsToHost(midiOutput_.GetEvents());
    midiOutput_.Clear();
}

int32_t CVSTPlug::processEvents(const VstEvents* events) {
    bool controlled = false;
    for (int32_t i = 0; i < events->numEvents; ++i) {
        // Only the type may be read before the check below, as events of other kinds have another
        // layout behind the common head.
        const auto* const midi = reinterpret_cast<const VstMidiEvent*>(events->events[i]);
        if (midi->type != kVstMidiType) continue;
        Audio::MIDI::CMIDIEvent event;
        std::copy_n(midi->midiData, sizeof midi->midiData, event.GetData());
        event.SetTime(midi->deltaFrames);
        midiInput_.SendEvent(event);
        // The |= calls the handler for every event, even once the flag is set. A short-circuiting
        // "or" would skip the events after the first hit.
        controlled |= internals_.HandleMIDIEvent(event, ccMessage_);
    }
    if (controlled) internals_.GetMIDIController().GetLastCCMessage().CopyFrom(ccMessage_, true);
    return 1;
}

// To the host, 1 means no tail and 0 leaves the matter at its default. So 0 becomes 1, -1 becomes
// 0, and 4800 stays 4800.
int32_t CVSTPlug::getGetTailSize() {
    const int32_t tail = tailSize_;
    if (tail == 0) return 1;
    return tail == -1 ? 0 : tail;
}

// A wish for 6 channels with 2 available gives 2 channels and type -1, which tells
// GetPinProperties that there is no host arrangement to report. 2 of 2 keeps the host's type.
void CVSTPlug::CSide::Narrow(const VstSpeakerArrangement& arrangement, int32_t available) {
    channels = std::clamp(arrangement.numChannels, 0, available);
    arrangementType = channels == arrangement.numChannels ? arrangement.type : -1;
}

// The narrowed counts stay even when the answer is false, and the next resume() works with them.
bool CVSTPlug::setSpeakerArrangement(const VstSpeakerArrangement* input,
                                     const VstSpeakerArrangement* output) {
    if (!input || !output) return false;
    input_.Narrow(*input, cEffect.numInputs);
    output_.Narrow(*output, cEffect.numOutputs);
    Initialize(FindIOConfiguration(input->numChannels, output->numChannels));
    return input_.channels == input->numChannels && output_.channels == output->numChannels;
}

// Describes a channel of the current configuration in full. One that only the complete set has
// gets its name and no flags, and other indices give false.
template <class Channels>
bool CVSTPlug::GetPinProperties(int32_t index, VstPinProperties& pin, const Channels& current,
                                const Containers::IConstVector<Audio::DSP::IBusInfo>& buses,
                                const Channels& all, const CSide& side) {
    const bool active = index < current.GetCount();
    if (index < 0 || (!active && index >= all.GetCount())) return false;
    pin = {};
    const char* const name = (active ? current : all).GetAt(index).GetName();
    // The pin was zeroed above, so stopping one character short leaves the label closed by a NUL.
    std::copy_n(name, std::min<size_t>(std::strlen(name), sizeof pin.label - 1), pin.label);
    if (!active) return true;

    pin.flags = kVstPinIsActive;
    const auto channel = static_cast<uint32_t>(index);
    // Relies on buses sorted by first channel. With a stereo bus at 0 and a mono one at 2, pin 0
    // gets the stereo flag and arrangement, pin 1 the arrangement alone, and pin 2 mono.
    for (int32_t i = 0; i < buses.GetCount() && buses.GetAt(i).GetFirstChannel() <= channel; ++i) {
        const uint32_t first = buses.GetAt(i).GetFirstChannel();
        const uint32_t count = buses.GetAt(i).GetChannelCount();
        if (first == channel && count == 2) pin.flags |= kVstPinIsStereo;
        if (channel >= first + count) continue;
        pin.arrangementType = count == 1   ? kSpeakerArrMono
                              : count == 2 ? kSpeakerArrStereo
                                           : kSpeakerArrUserDefined;
    }
    // The host's arrangement, where Narrow kept it, replaces the one found from the buses.
    if (side.arrangementType != -1) {
        pin.flags |= kVstPinUseSpeaker;
        pin.arrangementType = side.arrangementType;
    } else if (side.channels >= 2 && pin.arrangementType == kSpeakerArrUserDefined) {
        pin.flags |= kVstPinIsStereo;
    }
    return true;
}

bool CVSTPlug::getInputProperties(int32_t index, VstPinProperties* properties) {
    const IIOConfiguration& current = GetFilter().GetCurrentIOConfiguration();
    return GetPinProperties(index, *properties, current.GetInputs(), current.GetInputBuses(),
                            GetFilter().GetProcessInfo().GetInputs(), input_);
}

bool CVSTPlug::getOutputProperties(int32_t index, VstPinProperties* properties) {
    const IIOConfiguration& current = GetFilter().GetCurrentIOConfiguration();
    return GetPinProperties(index, *properties, current.GetOutputs(), current.GetOutputBuses(),
                            GetFilter().GetProcessInfo().GetOutputs(), output_);
}

} // namespace BriskExt::VSTPlugin
