/*
 * Fits the filter to the bus formats that the host chose, then runs it on the host's blocks.
 * Initialize picks a configuration of the filter and sizes the streams, which rendering relies on.
 * For each new time, RenderBus pulls the inputs, points the streams at the buffers of all buses
 * and processes once; a call for another bus at the same time only clears what the filter leaves
 * unused. Events that arrive between blocks wait in the MIDI input for the next one. Latency and
 * tail are kept in atomics, as the audio thread writes them while others may ask.
 */
#include "audio/plugin/WrapperServices.h"
#include "platform/macos/CFText.h"
#include "wrappers/au/AUPlug.h"
#include "wrappers/au/AUTransportInfo.h"

#include <algorithm>
#include <cstring>

// Formats, blocks and events.
namespace BriskExt::AUPlugin {

using namespace Brisk;
using Audio::DSP::CAudioStream;

namespace {

// Hosts take more than a day for "endless".
constexpr double EndlessTail = 86401;

// Calls `visit` with each channel of the buffers as a stream, which has no data where the host left it out,
// as long as that answers true.
template <class Visit>
void VisitChannels(AudioBufferList& buffers, int32_t frames, Visit visit) {
    // Both layouts come out as streams: 64 frames of interleaved stereo are one buffer, visited
    // with size 128, offsets 0 and 1 and stride 2, while separate channels are two buffers, each
    // visited with size 64, offset 0 and stride 1.
    for (UInt32 i = 0; i < buffers.mNumberBuffers; ++i) {
        const auto channels = static_cast<int32_t>(buffers.mBuffers[i].mNumberChannels);
        auto* const data = static_cast<float*>(buffers.mBuffers[i].mData);
        for (int32_t channel = 0; channel < channels; ++channel)
            if (!visit(data, frames * channels, channel, channels)) return;
    }
}

// Gives streams to the buses one after the other. Streams without audio get the same sample for every frame.
class CStreamFiller {
public:
    CStreamFiller(std::vector<CAudioStream>& streams, int32_t frames, float& idleSample, bool idleIsSilent)
        : streams_(streams), frames_(frames), idleSample_(idleSample), idleIsSilent_(idleIsSilent) {}

    // As many streams as the bus has channels. The buffers may have fewer, or be null. True when there was
    // audio for each of them.
    bool AddBus(uint32_t channels, AudioBufferList* buffers, bool silent) {
        // A bus takes no more streams than are left, so the index stays within the vector even if
        // the buses claim more channels than the filter has.
        const size_t end = std::min(next_ + channels, streams_.size());
        bool complete = true;
        const auto add = [&](float* data, int32_t size, int32_t offset, int32_t stride) {
            // Channels beyond those of the bus stay out, or they would take the streams of the
            // next bus.
            if (next_ == end) return false;
            complete = complete && data;
            if (data)
                streams_[next_++].SetBuffer(data, size, offset, stride, silent);
            else
                AddIdle();
            return true;
        };
        if (buffers) VisitChannels(*buffers, frames_, add);
        complete = complete && next_ == end;
        // A stereo bus that gets a single mono buffer has one stream with audio and one idle, and
        // the answer is false. Filling up here keeps the next bus at its own first stream.
        while (next_ < end)
            AddIdle();
        return complete;
    }
    // Streams keep their pointers from block to block, so those that no bus reached must be set as
    // well, or they would still point at buffers of an earlier block.
    void Finish() {
        while (next_ < streams_.size())
            AddIdle();
    }

private:
    // With a stride of 0 all frames share one float, so blocks of any length need no spare buffer.
    // Inputs read it and count as silent; outputs write to it, so it holds whatever came last.
    void AddIdle() { streams_[next_++].SetBuffer(&idleSample_, frames_, 0, 0, idleIsSilent_); }

    std::vector<CAudioStream>& streams_;
    const int32_t frames_;
    float& idleSample_;
    const bool idleIsSilent_;
    size_t next_ = 0;
};

} // namespace

OSStatus CAUPlug::Initialize() {
    AUMIDIEffectBase::Initialize();
    // The counts are widened to a signed type, so a negative one in the list can't match by a
    // change of sign.
    const auto isCurrent = [this](const AUChannelInfo& info) {
        return info.inChannels == static_cast<int64_t>(GetInput(0).NumberChannels()) &&
               info.outChannels == static_cast<int64_t>(GetOutput(0).NumberChannels());
    };
    const int32_t index = FindIOConfiguration();
    // A list allows pairs, while IsChannelCountSupported looks at one side at a time. With the
    // pairs 1 to 1 and 2 to 2, a mono input and a stereo output each pass there, and the
    // combination is refused here.
    if (index < 0 ||
        (!channelInfos_.empty() && std::none_of(channelInfos_.begin(), channelInfos_.end(), isCurrent)))
        return kAudioUnitErr_FormatNotSupported;

    const IIOConfiguration& chosen = GetFilter().GetProcessInfo().GetIOConfigurations().GetAt(index);
    Audio::DSP::CFilterInitInfo info;
    info.maxBlockSize = static_cast<int32_t>(GetMaxFramesPerSlice());
    info.ioConfigIndex = index;
    info.inputChannels =
        CountChannels(kAudioUnitScope_Input, chosen.GetInputBuses(), chosen.GetInputs().GetCount());
    info.outputChannels =
        CountChannels(kAudioUnitScope_Output, chosen.GetOutputBuses(), chosen.GetOutputs().GetCount());
    internals_.Initialize(GetSampleRate(), info);

    // Read back from the filter once it is initialized. The streams get their size here, so that
    // rendering only has to set their buffers.
    const IIOConfiguration& current = GetFilter().GetCurrentIOConfiguration();
    inputStreams_.resize(static_cast<size_t>(current.GetInputs().GetCount()));
    outputStreams_.resize(static_cast<size_t>(current.GetOutputs().GetCount()));
    // The starting point for ProcessBlock, which tells the host only of a latency that differs
    // from this.
    latency_ = internals_.GetBypassManager().GetLatency();
    ReadTailSize();
    NameBuses(kAudioUnitScope_Input, current.GetInputBuses());
    NameBuses(kAudioUnitScope_Output, current.GetOutputBuses());
    return noErr;
}

// Scores each configuration against the host's buses: 1000000 for a main bus that matches, 10000
// for a side with the same number of buses, 10 for each further bus that matches. With one stereo
// input and one stereo output, a plain stereo configuration gets 2020000, and one with a second
// input bus 2010000, so the plain one wins. The main buses outweigh the bus counts, which add
// 20000 at most.
int32_t CAUPlug::FindIOConfiguration() const {
    const auto& configurations = GetFilter().GetProcessInfo().GetIOConfigurations();
    int32_t best = -1;
    // A configuration that matches in nothing scores 0 and is not taken.
    int32_t bestScore = 1;
    bool bestIsExact = false;
    for (int32_t i = configurations.GetCount() - 1; i >= 0; --i) {
        int32_t main[2] = {0, 0};
        const IBuses* const buses[] = {&configurations.GetAt(i).GetInputBuses(),
                                       &configurations.GetAt(i).GetOutputBuses()};
        for (int side = 0; side < 2; ++side)
            if (buses[side]->GetCount() > 0)
                main[side] = static_cast<int32_t>(buses[side]->GetAt(0).GetChannelCount());
        // Adjusts both main counts together, so it has to wait until both sides are known.
        Audio::Plugin::ApplyDefaultChannelCounts(main[0], main[1]);

        int32_t score = 0;
        bool exact = true;
        for (int side = 0; side < 2; ++side) {
            const AudioUnitScope scope = side == 0 ? kAudioUnitScope_Input : kAudioUnitScope_Output;
            const auto elements = static_cast<int32_t>(CountBuses(scope));
            const auto match = [&](int32_t bus, int64_t channels, int32_t points) {
                const bool matches =
                    GetIOElement(scope, static_cast<AudioUnitElement>(bus)).NumberChannels() == channels;
                if (matches) score += points;
                // Covers only buses that both sides have; a bus that the host lacks costs points
                // but leaves the match exact.
                exact = exact && matches;
            };
            match(0, main[side], 1000000);
            if (buses[side]->GetCount() == elements) score += 10000;
            for (int32_t bus = 1; bus < std::min(buses[side]->GetCount(), elements); ++bus)
                match(bus, buses[side]->GetAt(bus).GetChannelCount(), 10);
        }
        // The loop runs backwards and an equal score replaces the best, so of equals the first in
        // the filter's list is chosen.
        if (score < bestScore) continue;
        best = i;
        bestScore = score;
        bestIsExact = exact;
    }
    // With a list of pairs the nearest configuration will do, as Initialize checks the main buses
    // against the list. Without one, each compared bus has to match.
    return bestIsExact || !channelInfos_.empty() ? best : -1;
}

// Counts only buses that the host has, too: with filter buses of 2 and 1 channels and a single
// host bus, the result is 2.
int32_t CAUPlug::CountChannels(AudioUnitScope scope, const IBuses& buses, int32_t available) const {
    int32_t count = 0;
    for (int32_t i = 0; i < std::min(buses.GetCount(), static_cast<int32_t>(CountBuses(scope))); ++i)
        count += static_cast<int32_t>(buses.GetAt(i).GetChannelCount());
    return std::min(count, available);
}

void CAUPlug::NameBuses(AudioUnitScope scope, const IBuses& buses) {
    for (UInt32 i = 0; i < CountBuses(scope); ++i) {
        const auto bus = static_cast<int32_t>(i);
        // The host may have more buses than the configuration, and these are labelled as well.
        const TReleased<CFStringRef> name(
            MakeText(bus < buses.GetCount() ? buses.GetAt(bus).GetName() : "Not Used"));
        GetElement(scope, i).SetName(name.get());
    }
}

bool CAUPlug::IsChannelCountSupported(AudioUnitScope scope, AudioUnitElement element, UInt32 channels) const {
    const bool isInput = scope == kAudioUnitScope_Input;
    // With a list, the same counts go for each bus of the side, whatever its number. Without one,
    // each bus has to have just the count of the default configuration.
    if (!channelInfos_.empty())
        return std::any_of(channelInfos_.begin(), channelInfos_.end(), [=](const AUChannelInfo& info) {
            return static_cast<UInt32>(isInput ? info.inChannels : info.outChannels) == channels;
        });
    const IIOConfiguration& configuration =
        Audio::Plugin::GetDefaultIOConfiguration(GetFilter().GetProcessInfo());
    const IBuses& buses = isInput ? configuration.GetInputBuses() : configuration.GetOutputBuses();
    const auto bus = static_cast<int32_t>(element);
    return bus < buses.GetCount() && buses.GetAt(bus).GetChannelCount() == channels;
}

OSStatus CAUPlug::ChangeStreamFormat(AudioUnitScope scope, AudioUnitElement element,
                                     const CAStreamBasicDescription& previous,
                                     const CAStreamBasicDescription& next) {
    if (!IsChannelCountSupported(scope, element, next.mChannelsPerFrame))
        return kAudioUnitErr_FormatNotSupported;
    // A layout describes a certain number of channels, so it can't outlive a change of that
    // number. A change of the sample rate alone keeps it.
    if (next.mChannelsPerFrame != previous.mChannelsPerFrame)
        GetIOElement(scope, element).RemoveAudioChannelLayout();
    return AUMIDIEffectBase::ChangeStreamFormat(scope, element, previous, next);
}

OSStatus CAUPlug::Reset(AudioUnitScope scope, AudioUnitElement element) {
    {
        // Hosts may ask for it while they play.
        const Audio::Plugin::CHostBlock block(internals_);
        const Audio::Plugin::CProcessing processing(internals_);
        GetFilter().Reset();
    }
    // Outside the braces, so the base class's reset runs after both guards have ended.
    return AUMIDIEffectBase::Reset(scope, element);
}

// The filter runs once for each new time, whichever bus the host asks for first.
OSStatus CAUPlug::RenderBus(AudioUnitRenderActionFlags& flags, const AudioTimeStamp& time, UInt32 bus,
                            UInt32 frames) {
    const auto count = static_cast<int32_t>(frames);
    if (NeedsToRender(time)) {
        // Kept for ProcessBlock, which gives it to the MIDI output and the transport.
        renderTime_ = time;
        const bool hasInput = PullInputs(flags, time, frames);
        // The order matters: the input has its buffers only after the pull, and PrepareOutputs
        // reads the output's list, so the swap has to come between them.
        if (hasInput && CanProcessInPlace(bus)) GetOutput(0).SetBufferList(GetInput(0).GetBufferList());
        PrepareOutputs(bus, frames);
        ProcessBlock(count);
    }
    // Needed on each call, even if the filter has already run for this time, as each bus has its
    // own flags and spare channels.
    SilenceRest(flags, bus, count);
    return noErr;
}

bool CAUPlug::PullInputs(AudioUnitRenderActionFlags flags, const AudioTimeStamp& time, UInt32 frames) {
    CStreamFiller filler(inputStreams_, static_cast<int32_t>(frames), silence_, true);
    const IBuses& buses = GetFilter().GetCurrentIOConfiguration().GetInputBuses();
    bool firstIsComplete = false;
    for (int32_t i = 0;
         !isMIDIProcessor_ && i < std::min(buses.GetCount(), static_cast<int32_t>(NumberInputs())); ++i) {
        const auto element = static_cast<AudioUnitElement>(i);
        AUInputElement& input = GetInput(element);
        // What it says about the output of an earlier block is nothing about this input.
        AudioUnitRenderActionFlags pulled = flags & ~kAudioUnitRenderAction_OutputIsSilence;
        // An input without a source, or one whose pull fails, counts as silence and doesn't fail
        // the block.
        AudioBufferList* const buffers =
            input.HasSource() && input.PullInput(pulled, time, element, frames) == noErr
                ? &input.GetBufferList()
                : nullptr;
        // The pull may have set the silence flag in the local copy, which marks the streams; the
        // host's own flags stay as they are.
        const bool complete = filler.AddBus(buses.GetAt(i).GetChannelCount(), buffers,
                                            (pulled & kAudioUnitRenderAction_OutputIsSilence) != 0);
        if (i == 0) firstIsComplete = complete;
    }
    filler.Finish();
    return firstIsComplete;
}

// Only where each channel of the output has a place in the input's memory.
bool CAUPlug::CanProcessInPlace(UInt32 bus) const {
    if (!ProcessesInPlace() || bus != 0 || NumberInputs() != 1 || NumberOutputs() != 1) return false;
    const AUOutputElement& output = GetOutput(0);
    const CAStreamBasicDescription& in = GetInput(0).GetStreamFormat();
    const CAStreamBasicDescription& out = output.GetStreamFormat();
    // Memory that the host gave for the output has to be filled itself, so only the unit's own may
    // be swapped. The layout counts too: two channels in one buffer and in two have the same count
    // but different places.
    return output.WillAllocateBuffer() && in.mChannelsPerFrame == out.mChannelsPerFrame &&
           in.IsInterleaved() == out.IsInterleaved();
}

void CAUPlug::PrepareOutputs(UInt32 renderedBus, UInt32 frames) {
    CStreamFiller filler(outputStreams_, static_cast<int32_t>(frames), sink_, false);
    const IBuses& buses = GetFilter().GetCurrentIOConfiguration().GetOutputBuses();
    for (int32_t i = 0;
         !isMIDIProcessor_ && i < std::min(buses.GetCount(), static_cast<int32_t>(NumberOutputs())); ++i) {
        const auto element = static_cast<AudioUnitElement>(i);
        AUOutputElement& output = GetOutput(element);
        // The filter writes all buses in one run, so those that the host will ask for later need
        // memory now. The rendered one has its buffers already.
        if (element != renderedBus) {
            // Without memory of the unit's own, there is no place to keep this bus's audio until
            // the host asks for it.
            if (!output.WillAllocateBuffer()) throw OSStatus{kAudioUnitErr_InvalidPropertyValue};
            output.PrepareBuffer(frames);
        }
        filler.AddBus(buses.GetAt(i).GetChannelCount(), &output.GetBufferList(), false);
    }
    filler.Finish();
}

void CAUPlug::ProcessBlock(int32_t frames) {
    Audio::DSP::CFilterBypassManager& manager = internals_.GetBypassManager();
    {
        const Audio::Plugin::CHostBlock block(internals_);
        const Audio::Plugin::TBlockEvents events(midiInput_);
        // Either one is enough, as the parameter and the switch are set one after the other and
        // may differ for a moment.
        manager.SetBypass(IsBypassParamOn() || ShouldBypassEffect());

        Audio::DSP::CAudioStreams in(static_cast<int32_t>(inputStreams_.size()), inputStreams_.data());
        Audio::DSP::CAudioStreams out(static_cast<int32_t>(outputStreams_.size()), outputStreams_.data());
        CAUMIDITarget midiOutput(midiOutput_, renderTime_);
        const CAUTransportInfo transport(GetHostCallbackInfo(), renderTime_, GetSampleRate(), isOffline_);

        Audio::DSP::CProcessContext context;
        context.inputs = &in;
        context.outputs = &out;
        context.frames = frames;
        context.midiEvents = &midiInput_.GetEvents();
        context.midiOutput = &midiOutput;
        context.transport = &transport;
        ProcessHostBlock(internals_, context, Audio::Plugin::AreInputsSilent(in));
        // Inside the braces, as the MIDI output lives only as long as this block.
        PublishOutputs(midiOutput);
        ReadTailSize();
    }
    const int32_t latency = manager.GetLatency();
    // The exchange gives the old value, so each change is announced once, and only after the
    // guards of the block have ended.
    if (latency_.exchange(latency) != latency)
        PropertyChanged(kAudioUnitProperty_Latency, kAudioUnitScope_Global, 0);
}

void CAUPlug::PublishOutputs(const CAUMIDITarget& midiOutput) {
    // When no update is due, the parameters, controller events and objects all wait for a later
    // block.
    if (!UpdateDueOutputs(internals_)) return;
    const Audio::DSP::IConstParamsValues& values = GetFilter().GetHostOutputParamsValues();
    Audio::MIDI::CMIDIEvent event;
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i) {
        CAUParamAdapter& param = outputParams_.GetAt(i);
        if (IsOutputCaptured(internals_, i)) {
            // The host sees a whole gesture.
            param.BeginCapture();
            param.SetValue(values.GetValue(i));
            param.EndCapture();
        } else {
            param.SetValueFromDSP(values.GetValue(i));
        }
        // The callback is checked first, so no event is fetched when the host takes no MIDI.
        if (midiOutput_.midiOutputCallback && internals_.GetOutputCCEvent(i, event))
            midiOutput.SendNow(event);
    }
    internals_.PublishOutputObjects();
}

void CAUPlug::SilenceRest(AudioUnitRenderActionFlags& flags, UInt32 bus, int32_t frames) {
    const IBuses& buses = GetFilter().GetCurrentIOConfiguration().GetOutputBuses();
    const bool isUsed = !isMIDIProcessor_ && static_cast<int32_t>(bus) < buses.GetCount();
    // Set or cleared explicitly, as the flags may come in with either.
    if (isUsed)
        flags &= ~kAudioUnitRenderAction_OutputIsSilence;
    else
        flags |= kAudioUnitRenderAction_OutputIsSilence;
    // Counts down the channels that the filter wrote. If it has 1 and the buffers have 2, the
    // first is kept and the second cleared; a bus that it doesn't use starts at 0 and is cleared
    // whole.
    uint32_t used = isUsed ? buses.GetAt(static_cast<int32_t>(bus)).GetChannelCount() : 0;
    VisitChannels(GetOutput(bus).GetBufferList(), frames,
                  [&](float* data, int32_t size, int32_t offset, int32_t stride) {
                      if (used > 0) return --used, true;
                      CAudioStream rest(data, size, offset, stride);
                      ClearAudioStream(rest, frames);
                      return true;
                  });
}

OSStatus CAUPlug::HandleMidiEvent(UInt8 status, UInt8 channel, UInt8 data1, UInt8 data2, UInt32 startFrame) {
    Audio::MIDI::CMIDIEvent event;
    uint8_t* const data = event.GetData();
    // Joins the kind of event and its channel in one byte: 0x90 on channel 2 becomes 0x92.
    data[0] = static_cast<uint8_t>((status & 0xF0) | (channel & 0x0F));
    data[1] = data1;
    data[2] = data2;
    // The event's place in the coming block, in frames.
    event.SetTime(startFrame);
    midiInput_.SendEvent(event);
    // The filter gets the event in any case; the controller's last message changes only if this
    // answers true.
    if (internals_.HandleMIDIEvent(event, ccMessage_))
        internals_.GetMIDIController().GetLastCCMessage().CopyFrom(ccMessage_, false);
    return noErr;
}

// From samples to seconds: 480 at 48000 Hz are 0.01.
Float64 CAUPlug::GetLatency() { return latency_ / GetSampleRate(); }

Float64 CAUPlug::GetTailTime() {
    // Read once, so that the test and the division see the same number even if a block changes it
    // in between. A negative size stands for a tail without end.
    const int32_t tail = tailSize_;
    return tail < 0 ? EndlessTail : tail / GetSampleRate();
}

} // namespace BriskExt::AUPlugin
