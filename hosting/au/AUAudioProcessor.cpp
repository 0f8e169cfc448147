/*
 * Drives an audio unit as an audio processor. Init takes the unit down, sets its rate, block size
 * and formats, and starts it again; Process notes time and transport, then renders the block in
 * slices, bus by bus. During each render the unit fetches its inputs through RenderInputCallback,
 * which reads the channel pointers and slice length that Run keeps up to date. The host callbacks
 * answer from the transport copied at the start of the block, and MIDI from the unit goes out
 * through midiOutput_. A refused format or a failed start makes Process do nothing until another
 * Init succeeds.
 */
#include "hosting/au/AUAudioProcessor.h"

#include "hosting/au/AUConfigurations.h"
#include "hosting/au/AUProperties.h"
#include "sdk/au/StreamFormat.h"

#include <CoreAudio/HostTime.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

namespace Brisk::Audio::AUHost {

namespace {

// The user data is the `this` that InstallCallbacks handed to the unit.
CAUAudioProcessor& GetProcessor(void* userData) { return *static_cast<CAUAudioProcessor*>(userData); }

// What is no number, or too large for one, counts as the end of the range.
template <class Integer>
Integer Truncate(double value) {
    constexpr double Min = std::numeric_limits<Integer>::min();
    constexpr double Max = std::numeric_limits<Integer>::max();
    // Negated, so that NaN, for which each comparison is false, leaves here as the minimum;
    // casting it would be undefined. For int32_t, 3e9 becomes 2147483647 in the next line.
    if (!(value > Min)) return std::numeric_limits<Integer>::min();
    return value < Max ? static_cast<Integer>(value) : std::numeric_limits<Integer>::max();
}

// Fills what the unit has given a place for.
template <class T, class V>
void Answer(T* place, V value) {
    if (place) *place = static_cast<T>(value);
}

// A unit may know the property and yet not let it be set, so being writable decides. Otherwise the
// delay lines here do the bypass.
bool CanBypass(AudioUnit unit) {
    Boolean writable = false;
    return unit &&
           AudioUnitGetPropertyInfo(unit, kAudioUnitProperty_BypassEffect, kAudioUnitScope_Global, 0, nullptr,
                                    &writable) == noErr &&
           writable;
}

} // namespace

CAUAudioProcessor::CAUAudioProcessor(AudioUnit unit)
    : unit_(unit),
      parameters_(unit),
      inputBuses_(CountBuses(unit, kAudioUnitScope_Input)),
      outputBuses_(CountBuses(unit, kAudioUnitScope_Output)),
      bypassesItself_(CanBypass(unit)) {
    time_.mHostTime = AudioGetCurrentHostTime();
    // Set once for all blocks: UpdateTime renews the host time, while Run moves the sample time
    // on, which goes on counting across Init.
    time_.mFlags = kAudioTimeStampSampleTimeValid | kAudioTimeStampHostTimeValid;
    DescribeConfigurations(unit, processInfo_);
    SizeChannels();
    if (unit_) InstallCallbacks();
}

CAUAudioProcessor::~CAUAudioProcessor() {
    // The members are destroyed after this body, when the unit is already closed, so parameters_
    // has to let go of it first. A unit must also be uninitialized before it is closed.
    parameters_.Detach();
    Stop();
    if (unit_) CloseComponent(unit_);
}

template <class Function>
void CAUAudioProcessor::ForEachBus(Function function) const {
    // Bus numbers start at 0 in each scope, so only scope and number together name a bus.
    for (int32_t i = 0; i < inputBuses_; ++i)
        function(kAudioUnitScope_Input, static_cast<AudioUnitElement>(i));
    for (int32_t i = 0; i < outputBuses_; ++i)
        function(kAudioUnitScope_Output, static_cast<AudioUnitElement>(i));
}

void CAUAudioProcessor::InstallCallbacks() {
    // All input buses share one callback, which tells them apart by the bus number it is called
    // with.
    for (int32_t i = 0; i < inputBuses_; ++i)
        SetUnitProperty(unit_, kAudioUnitProperty_SetRenderCallback,
                        AURenderCallbackStruct{&RenderInputCallback, this}, kAudioUnitScope_Input,
                        static_cast<AudioUnitElement>(i));
    SetUnitProperty(unit_, kAudioUnitProperty_MIDIOutputCallback,
                    AUMIDIOutputCallbackStruct{&MIDIOutputCallback, this});
    const HostCallbackInfo callbacks = {this, &BeatAndTempoCallback, &MusicalTimeLocationCallback,
                                        &TransportStateCallback, nullptr};
    // All units know the record up to here.
    AudioUnitSetProperty(unit_, kAudioUnitProperty_HostCallbacks, kAudioUnitScope_Global, 0, &callbacks,
                         offsetof(HostCallbackInfo, transportStateProc2));
}

int32_t CAUAudioProcessor::GetTime(AudioUnitPropertyID property) const {
    Float64 seconds = 0;
    // A unit that does not answer counts as 0.
    if (!GetUnitProperty(unit_, property, seconds)) return 0;
    // Rounds to the nearest sample: 0.01 s at 44100 Hz is 441. Negative values and NaN give -1, an
    // infinite time gives 2147483647.
    return !(seconds >= 0) ? -1 : Truncate<int32_t>(seconds * sampleRate_ + 0.5);
}

int32_t CAUAudioProcessor::GetTailSize() const { return GetTime(kAudioUnitProperty_TailTime); }

// The -1 for an unusable answer would be no delay, so it becomes 0.
int32_t CAUAudioProcessor::GetLatency() const { return std::max(GetTime(kAudioUnitProperty_Latency), 0); }

void CAUAudioProcessor::Init(const Plugin::CProcessorInitInfo& info, double sampleRate) {
    // Stream formats and the largest slice may be changed only while the unit is uninitialized, so
    // everything up to Start depends on this.
    Stop();
    // Starts out true for a unit; SetStreamFormats and Start can only take it back.
    formatsAccepted_ = unit_ != nullptr;
    sampleRate_ = sampleRate;
    maxFrames_ = std::max(info.maxBlockSize, 0);
    const auto& configurations = processInfo_.GetIOConfigurations();
    const bool isChosen = info.ioConfigIndex >= 0 && info.ioConfigIndex < configurations.GetCount();
    configuration_ = isChosen ? &configurations.GetAt(info.ioConfigIndex) : nullptr;
    if (unit_) {
        SetSampleRate();
        SetUnitProperty(unit_, kAudioUnitProperty_MaximumFramesPerSlice,
                        static_cast<UInt32>(GetMaxBlockSize()));
        SetStreamFormats(kAudioUnitScope_Input, GetCurrentIOConfiguration().GetInputBuses());
        SetStreamFormats(kAudioUnitScope_Output, GetCurrentIOConfiguration().GetOutputBuses());
    }
    Start();
    // Comes after Start, so that the latency for the bypass delay is that of the unit with its new
    // settings.
    SizeChannels();
}

void CAUAudioProcessor::SetSampleRate() const {
    ForEachBus([this](AudioUnitScope scope, AudioUnitElement bus) {
        Float64 present = 0;
        // Touches only buses whose rate differs or cannot be read.
        if (!GetUnitProperty(unit_, kAudioUnitProperty_SampleRate, present, scope, bus) ||
            present != sampleRate_)
            SetUnitProperty(unit_, kAudioUnitProperty_SampleRate, sampleRate_, scope, bus);
    });
}

void CAUAudioProcessor::SetStreamFormats(AudioUnitScope scope,
                                         const Containers::IConstVector<DSP::IBusInfo>& buses) {
    for (int32_t i = 0; i < buses.GetCount(); ++i) {
        const AudioStreamBasicDescription format =
            CAStreamBasicDescription(buses.GetAt(i).GetChannelCount(), false, sampleRate_);
        // Just this one error counts as a refusal; others do not stop the unit from being used.
        if (SetUnitProperty(unit_, kAudioUnitProperty_StreamFormat, format, scope,
                            static_cast<AudioUnitElement>(i)) == kAudioUnitErr_FormatNotSupported)
            formatsAccepted_ = false;
    }
}

void CAUAudioProcessor::Start() {
    // A second call does nothing. The flag is set even without a unit, which is why Stop looks at
    // unit_ again.
    if (std::exchange(started_, true) || !unit_) return;
    if (AudioUnitInitialize(unit_) != noErr) formatsAccepted_ = false;
    AudioUnitReset(unit_, kAudioUnitScope_Global, 0);
    ForEachBus([this](AudioUnitScope scope, AudioUnitElement bus) { AudioUnitReset(unit_, scope, bus); });
}

void CAUAudioProcessor::Stop() {
    if (std::exchange(started_, false) && unit_) AudioUnitUninitialize(unit_);
}

void CAUAudioProcessor::SizeChannels() {
    const DSP::IIOConfiguration& configuration = GetCurrentIOConfiguration();
    const int32_t inputs = configuration.GetInputs().GetCount();
    const int32_t outputs = configuration.GetOutputs().GetCount();
    // Only the sizes matter here; Run has the pointers filled for each block.
    inputs_.assign(static_cast<size_t>(inputs), nullptr);
    outputs_.assign(static_cast<size_t>(outputs), nullptr);
    outputLists_.clear();
    const auto& buses = configuration.GetOutputBuses();
    for (int32_t i = 0; i < buses.GetCount(); ++i)
        outputLists_.emplace_back(buses.GetAt(i).GetChannelCount());

    streams_.Prepare(std::max(inputs, outputs), GetMaxBlockSize());
    // One more than there are inputs: with 2 inputs, copies 0 and 1 belong to them, and 2 serves
    // all channels that do not exist.
    inputCopies_.SetSize(inputs + 1);
    // Sized ahead for a full block, so that GiveInput has to lengthen a copy only when the unit
    // asks for more.
    for (DSP::CDynamicAudioStream& stream : inputCopies_.GetItems())
        stream.SetLength(GetMaxBlockSize());
    // Every output has a line, so that those without an input fall silent while the unit is bypassed.
    bypassDelay_.Prepare(GetLatency(), outputs);
}

void CAUAudioProcessor::SetBypass(bool bypass) {
    if (bypassesItself_) SetUnitProperty(unit_, kAudioUnitProperty_BypassEffect, UInt32{bypass});
    // Kept for self-bypassing units as well, since IsBypassed falls back on it when the unit does
    // not answer.
    bypassed_ = bypass;
}

bool CAUAudioProcessor::IsBypassed() const {
    UInt32 bypass = 0;
    // The unit's own answer goes first, as its state need not be the one last set here.
    if (bypassesItself_ && GetUnitProperty(unit_, kAudioUnitProperty_BypassEffect, bypass))
        return bypass != 0;
    return bypassed_;
}

void CAUAudioProcessor::SetParameter(int32_t index, double value) {
    if (index >= 0 && index < parameters_.GetCount()) parameters_.GetAt(index).SetValue(value);
}

void CAUAudioProcessor::Process(const DSP::CProcessContext& context) {
    if (!formatsAccepted_) return;
    // Comes before any rendering, because the callbacks read the transport and blockTime_ while
    // the unit runs.
    UpdateTime(context.transport);
    // Has to live until the end of the function: events the unit sends while it renders reach the
    // host's target only as long as this exists.
    const MIDI::CPluginMIDIOutput::CBlock output(midiOutput_, context.midiOutput);
    // ProcessBypass is called for a unit that is not bypassed, too, as that keeps its delay lines
    // filled. It goes before Run, whose outputs may lie in the memory of the inputs.
    if (bypassesItself_ || !bypassDelay_.ProcessBypass(context, GetLatency(), bypassed_)) Run(context);
}

void CAUAudioProcessor::UpdateTime(const DSP::ITransportInfo* transport) {
    time_.mHostTime = AudioGetCurrentHostTime();
    // The sample time of the block's first frame, from which MIDIOutputCallback counts its event
    // times.
    blockTime_ = time_.mSampleTime;
    // Without a transport the callbacks go on answering with the last known values.
    if (!transport) return;
    transport_.tempo = transport->GetTempo();
    transport_.beat = transport->GetPPQPosition();
    transport_.numerator = transport->GetTimeSigNumerator();
    transport_.denominator = static_cast<UInt32>(transport->GetTimeSigDenominator());
    transport_.barStart = transport->GetBarStartPPQ();
    transport_.playing = transport->IsPlaying();
    transport_.sample = static_cast<double>(transport->GetSamplePosition());
    transport_.cycling = transport->IsLooping();
    transport_.cycleStart = transport->GetLoopStartPPQ();
    transport_.cycleEnd = transport->GetLoopEndPPQ();
}

void CAUAudioProcessor::Run(const DSP::CProcessContext& context) {
    streams_.GetChannels(context, inputs_, outputs_);

    // A unit that was told no block size expects none above the default.
    const int32_t most = maxFrames_ < 1 ? DefaultBlockSize : context.frames;
    int32_t start = 0;
    // With no block size set, a block of DefaultBlockSize + 100 frames takes two turns, the second
    // of 100 frames. A block without frames still takes one.
    do {
        // Also the limit up to which GiveInput may read from inputs_.
        sliceFrames_ = std::min(most, context.frames - start);
        // Events go in before the slice is rendered, or they would come too late for it.
        SendEvents(context, start, start + sliceFrames_);
        size_t channel = 0;
        for (size_t bus = 0; bus < outputLists_.size(); ++bus)
            channel = RenderBus(bus, channel);
        time_.mSampleTime += sliceFrames_;
        // The input callback and RenderBus know nothing of `start`; they rely on these pointers
        // standing at the slice.
        for (const float*& input : inputs_)
            input += sliceFrames_;
        for (float*& output : outputs_)
            output += sliceFrames_;
        start += sliceFrames_;
    } while (start < context.frames);
    // From here on inputs_ points behind the block. With a length of 0, GiveInput reads nothing
    // from it and gives silence.
    sliceFrames_ = 0;
    streams_.FinishOutputs(context, static_cast<int32_t>(outputs_.size()));
}

void CAUAudioProcessor::SendEvents(const DSP::CProcessContext& context, int32_t start, int32_t end) const {
    SendPartOfEvents(context, start, end, [this](const MIDI::IConstMIDIEvent& event, int32_t time) {
        // An event has room for no more.
        constexpr UInt32 Most = 4;
        const UInt32 size = std::min(event.GetByteCount(), Most);
        const uint8_t* const data = event.GetData();
        if (size == 0 || !data) return;
        // Four bytes are a piece of system exclusive data. Shorter messages fit the status and two
        // data bytes of the other call, whose offset is unsigned, so that a negative time would
        // turn into a huge one.
        if (size == Most)
            MusicDeviceSysEx(unit_, data, size);
        else
            MusicDeviceMIDIEvent(unit_, data[0], data[1], data[2], static_cast<UInt32>(std::max(time, 0)));
    });
}

// Starts with this channel; gives the first one of the next bus.
size_t CAUAudioProcessor::RenderBus(size_t bus, size_t channel) {
    const size_t size = static_cast<size_t>(sliceFrames_) * sizeof(float);
    size_t next = channel;
    CAUBufferList& buffers = outputLists_[bus];
    // The unit may have altered the list during the last render, so it is set up afresh each time.
    buffers.Restore();
    // One buffer per channel, on the host's memory. Buses of 2 and 1 channels take outputs 0 and
    // 1, then 2; the calls return 2 and 3.
    for (AudioBuffer& buffer : buffers)
        buffer = {1, static_cast<UInt32>(size), outputs_[next++]};
    AudioUnitRenderActionFlags flags = 0;
    // The unit calls RenderInputCallback from within this call.
    const bool isRendered = AudioUnitRender(unit_, &flags, &time_, static_cast<UInt32>(bus),
                                            static_cast<UInt32>(sliceFrames_), &buffers.Get()) == noErr;
    // A second walk over the same channels, as the unit may have put its own memory in place of
    // the given one. That memory may overlap the output, hence memmove.
    for (const AudioBuffer& buffer : buffers) {
        float* const output = outputs_[channel++];
        // The host's memory may hold anything.
        if (!isRendered || !buffer.mData)
            std::fill_n(output, sliceFrames_, 0.0f);
        else if (buffer.mData != output)
            std::memmove(output, buffer.mData, size);
    }
    return next;
}

OSStatus CAUAudioProcessor::RenderInputCallback(void* userData, AudioUnitRenderActionFlags* flags,
                                                const AudioTimeStamp*, UInt32 bus, UInt32 frames,
                                                AudioBufferList* data) {
    CAUAudioProcessor& processor = GetProcessor(userData);
    const auto& buses = processor.GetCurrentIOConfiguration().GetInputBuses();
    const bool exists = bus < static_cast<UInt32>(buses.GetCount());
    // Turns the bus into a place in the flat channel list. An unknown bus starts behind the last
    // input, so that GiveInput finds no channel and fills in silence.
    size_t channel =
        exists ? buses.GetAt(static_cast<int32_t>(bus)).GetFirstChannel() : processor.inputs_.size();
    for (UInt32 i = 0; i < data->mNumberBuffers; ++i)
        if (!processor.GiveInput(data->mBuffers[i], channel++, frames) && flags)
            *flags |= kAudioUnitRenderAction_OutputIsSilence;
    return noErr;
}

// False when there is no such channel. Beyond the present block there is silence.
bool CAUAudioProcessor::GiveInput(AudioBuffer& buffer, size_t channel, UInt32 frames) {
    const bool exists = channel < inputs_.size();
    const auto length = static_cast<int32_t>(frames);
    // Without memory of its own the unit leaves it to the host to provide some.
    if (!buffer.mData) {
        // The unit may write there, which the host's own memory is not for.
        DSP::CDynamicAudioStream& copy =
            inputCopies_.GetAt(static_cast<int32_t>(std::min(channel, inputs_.size())));
        // Only ever grows. Missing channels can share one copy, since all of them hold zeros.
        copy.SetLength(std::max(length, copy.GetLength()));
        buffer.mData = copy.GetDataForWrite();
        buffer.mDataByteSize = frames * sizeof(float);
    }
    auto* const target = static_cast<float*>(buffer.mData);
    // When the unit asks for 512 frames in a slice of 128, it gets 128 samples and then 384 zeros;
    // a missing channel gets zeros alone.
    const int32_t available = exists ? std::min(length, sliceFrames_) : 0;
    if (available > 0) std::copy_n(inputs_[channel], available, target);
    std::fill(target + available, target + length, 0.0f);
    return exists;
}

OSStatus CAUAudioProcessor::MIDIOutputCallback(void* userData, const AudioTimeStamp* time, UInt32,
                                               const MIDIPacketList* packets) {
    if (!packets || packets->numPackets == 0) return -1;
    CAUAudioProcessor& processor = GetProcessor(userData);
    const bool hasTime = time && (time->mFlags & kAudioTimeStampSampleTimeValid) != 0;
    bool taken = true;
    // The whole list goes out under one lock, so that the target cannot change between its
    // packets.
    processor.midiOutput_.Send([&](MIDI::IMIDITarget& target) {
        const MIDIPacket* packet = packets->packet;
        for (UInt32 i = 0; i < packets->numPackets; ++i) {
            MIDI::CMIDIEvent event;
            const UInt16 size = std::min<UInt16>(packet->length, 4);
            std::copy_n(packet->data, size, event.GetData());
            event.SetByteCount(size);
            // In a block that began at sample 1000, a time of 1064 becomes 64. Without a valid
            // sample time the packet's own stamp is used as it is.
            event.SetTime(hasTime ? time->mSampleTime - processor.blockTime_
                                  : static_cast<double>(packet->timeStamp));
            // &= sends the event even after an earlier one was refused; a single refusal still
            // shows in the result.
            if (size > 0) taken &= target.SendEvent(event);
            // Packets vary in length, so the next one cannot be reached by an index.
            packet = MIDIPacketNext(packet);
        }
    });
    return taken ? OSStatus{noErr} : -1;
}

OSStatus CAUAudioProcessor::BeatAndTempoCallback(void* userData, Float64* beat, Float64* tempo) {
    const CTransport& transport = GetProcessor(userData).transport_;
    Answer(beat, transport.beat);
    Answer(tempo, transport.tempo);
    return noErr;
}

OSStatus CAUAudioProcessor::MusicalTimeLocationCallback(void* userData, UInt32* samplesToNextBeat,
                                                        Float32* numerator, UInt32* denominator,
                                                        Float64* downBeat) {
    const CAUAudioProcessor& processor = GetProcessor(userData);
    const CTransport& transport = processor.transport_;
    // At beat 4.25 there are 0.75 beats to go, which at a tempo of 120 and 48000 Hz makes 18000
    // samples. Exactly on a beat it is 0, as it is for a tempo of 0, which cannot be divided by.
    const double beats = std::ceil(transport.beat) - transport.beat;
    Answer(samplesToNextBeat,
           transport.tempo == 0 ? 0 : Truncate<UInt32>(beats * 60 * processor.sampleRate_ / transport.tempo));
    Answer(numerator, transport.numerator);
    Answer(denominator, transport.denominator);
    Answer(downBeat, transport.barStart);
    return noErr;
}

OSStatus CAUAudioProcessor::TransportStateCallback(void* userData, Boolean* playing, Boolean* changed,
                                                   Float64* sample, Boolean* cycling, Float64* cycleStart,
                                                   Float64* cycleEnd) {
    CAUAudioProcessor& processor = GetProcessor(userData);
    const CTransport& transport = processor.transport_;
    Answer(playing, transport.playing);
    // Tells whether the state differs from the one last reported, not from the last block. A
    // second call in the same block answers false, and a call without a place for the answer uses
    // up the change as well.
    Answer(changed, std::exchange(processor.reportedPlaying_, transport.playing) != transport.playing);
    Answer(sample, transport.sample);
    Answer(cycling, transport.cycling);
    Answer(cycleStart, transport.cycleStart);
    Answer(cycleEnd, transport.cycleEnd);
    return noErr;
}

} // namespace Brisk::Audio::AUHost
