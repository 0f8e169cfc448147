/*
 * Runs a hosted VST 2 effect and translates between the host's processing context and the effect's
 * dispatcher calls. Init switches the effect off, tells it rate, block size and speakers, switches
 * it on again and then sizes the channel tables. Process refreshes the time record and offers the
 * block to the bypass delay; if that does not take it, Run feeds events and audio to the effect in
 * one or more parts. Meanwhile the effect may call back into GetTimeInfo and ReceiveEvents, which
 * rely on time_ and start_ being set beforehand.
 */
#include "hosting/vst/VSTAudioProcessor.h"

#include "core/system/PreciseCPUWatch.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace Brisk::Audio::VSTHost {

namespace {

// By the transport's code, from 1 on.
constexpr int32_t FrameRates[] = {kVstSmpte24fps,  kVstSmpte25fps,  kVstSmpte2997fps, kVstSmpte2997dfps,
                                  kVstSmpte30fps,  kVstSmpte30dfps, kVstSmpte239fps,  kVstSmpte249fps,
                                  kVstSmpte599fps, kVstSmpte60fps};

constexpr double SmpteSubframes = 80;

// The names of the channels, as far as the plug-in has any.
template <class Channels>
void NameChannels(const VstHostedEffect& effect, int32_t opcode, Channels& channels) {
    for (int32_t i = 0; i < channels.GetCount(); ++i) {
        VstPinProperties pin{};
        if (effect.Send(opcode, i, 0, &pin) == 0) continue;
        // A plug-in may fill the label to its last byte, so the end is forced before it is read as
        // a string.
        pin.label[sizeof pin.label - 1] = 0;
        channels.GetAt(i).SetName(pin.label);
    }
}

// A record with room for all speakers.
std::vector<VstSpeakerArrangement> DescribeSpeakers(int32_t count) {
    constexpr size_t Included = std::size(VstSpeakerArrangement().speakers);
    const auto channels = static_cast<size_t>(count);
    // The max keeps the unsigned subtraction from wrapping: with 8 speakers included, 2 channels
    // need 0 further bytes and 10 need those of two speakers. Rounding up to whole records below
    // keeps the memory aligned for the type.
    const size_t further = (std::max(channels, Included) - Included) * sizeof(VstSpeakerProperties);
    std::vector<VstSpeakerArrangement> room(1 + (further + sizeof(VstSpeakerArrangement) - 1) /
                                                    sizeof(VstSpeakerArrangement));
    constexpr int32_t Types[] = {kSpeakerArrEmpty, kSpeakerArrMono, kSpeakerArrStereo};
    room[0].type = channels < std::size(Types) ? Types[channels] : kSpeakerArrUserDefined;
    room[0].numChannels = count;
    VstSpeakerProperties* const speakers = room[0].speakers;
    std::for_each(speakers, speakers + channels,
                  [](VstSpeakerProperties& speaker) { speaker.type = kSpeakerUndefined; });
    return room;
}

// A negative request leaves the count to the plug-in. With 2 available, a request of 6 gives 2,
// one of 1 gives 1 and one of -1 gives 2.
int32_t CountChannels(int32_t available, int32_t requested) {
    return requested < 0 ? available : std::min(available, requested);
}

} // namespace

CVSTAudioProcessor::CVSTAudioProcessor(CVSTEffect effect)
    : effect_(std::move(effect)),
      parameters_(effect_),
      processInfo_(effect_->Count(&AEffect::numInputs), effect_->Count(&AEffect::numOutputs)),
      bypassesItself_(effect_->CanDo("bypass")),
      wantsTime_(effect_->CanDo("receiveTimeInfo")) {
    // Gives the record usable defaults, as GetTimeInfo may hand it out before the first block.
    UpdateTime(nullptr);
    NameChannels(*effect_, effGetInputProperties, processInfo_.GetInputs());
    NameChannels(*effect_, effGetOutputProperties, processInfo_.GetOutputs());
    configuration_ = processInfo_;
    SizeChannels();
}

int32_t CVSTAudioProcessor::GetTailSize() const {
    // VST answers 0 when the plug-in does not report a tail and 1 when it has none, which become
    // -1 and 0 here.
    const auto tail = static_cast<int32_t>(effect_->Send(effGetTailSize));
    if (tail == 0) return -1;
    return tail == 1 ? 0 : tail;
}

void CVSTAudioProcessor::Init(const Plugin::CProcessorInitInfo& info, double sampleRate) {
    Stop();
    sampleRate_ = sampleRate;
    effect_->Send(effSetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate));
    maxBlockSize_ = std::max(info.maxBlockSize, 0);
    effect_->Send(effSetBlockSize, 0, GetMaxBlockSize());

    const int32_t inputs = CountChannels(effect_->Count(&AEffect::numInputs), info.inputChannels);
    const int32_t outputs = CountChannels(effect_->Count(&AEffect::numOutputs), info.outputChannels);
    // A plug-in that refuses the arrangement keeps its own channels, so the configuration returns
    // to the full set, even if an earlier Init had reduced it.
    if (SetSpeakerArrangement(inputs, outputs)) {
        configuration_.GetInputs().SetSize(inputs);
        configuration_.GetOutputs().SetSize(outputs);
    } else {
        configuration_ = processInfo_;
    }
    // Comes before SizeChannels, since a plug-in may change its latency or channel counts when it
    // is switched on, and the buffers have to fit the new ones.
    Start();
    SizeChannels();
}

bool CVSTAudioProcessor::SetSpeakerArrangement(int32_t inputs, int32_t outputs) const {
    std::vector<VstSpeakerArrangement> input = DescribeSpeakers(inputs);
    std::vector<VstSpeakerArrangement> output = DescribeSpeakers(outputs);
    // The inputs travel as the integer value, because the dispatcher has just one pointer
    // argument. Both vectors have to outlive the call.
    return effect_->Send(effSetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(input.data()),
                         output.data()) != 0;
}

void CVSTAudioProcessor::SizeChannels() {
    inputs_.resize(static_cast<size_t>(effect_->Count(&AEffect::numInputs)));
    outputs_.resize(static_cast<size_t>(effect_->Count(&AEffect::numOutputs)));
    streams_.Prepare(static_cast<int32_t>(std::max(inputs_.size(), outputs_.size())), GetMaxBlockSize());
    // Every output has a line, so that those without an input fall silent while the plug-in is bypassed.
    bypassDelay_.Prepare(GetLatency(), static_cast<int32_t>(outputs_.size()));
}

void CVSTAudioProcessor::Switch(bool on) {
    // The former state is compared, so a second Start or Stop in a row sends nothing.
    if (std::exchange(started_, on) != on) effect_->Send(effMainsChanged, 0, on);
}

void CVSTAudioProcessor::SetBypass(bool bypass) {
    if (bypassesItself_) effect_->Send(effSetBypass, 0, bypass);
    bypassed_ = bypass;
}

void CVSTAudioProcessor::SetParameter(int32_t index, double value) {
    if (index >= 0 && index < parameters_.GetCount()) parameters_.GetAt(index).SetPluginValue(value);
}

int32_t CVSTAudioProcessor::GetMaxBlockSize() const {
    const int32_t size = maxBlockSize_;
    return size < 1 ? DefaultBlockSize : size;
}

void CVSTAudioProcessor::Process(const DSP::CProcessContext& context) {
    if (effect_->Count(&AEffect::numInputs) > static_cast<int32_t>(inputs_.size()) ||
        effect_->Count(&AEffect::numOutputs) > static_cast<int32_t>(outputs_.size()))
        SizeChannels();
    if (wantsTime_) UpdateTime(context.transport);
    const MIDI::CPluginMIDIOutput::CBlock output(midiOutput_, context.midiOutput);
    // ProcessBypass is called even while bypass is off, and Run follows when it returns false. A
    // plug-in that bypasses itself skips it and runs in either state.
    if (bypassesItself_ || !bypassDelay_.ProcessBypass(context, GetLatency(), bypassed_)) Run(context);
}

void CVSTAudioProcessor::Run(const DSP::CProcessContext& context) {
    streams_.GetChannels(context, inputs_, outputs_);

    // A plug-in that was told no block size expects none above the default.
    const int32_t most = maxBlockSize_ < 1 ? DefaultBlockSize : context.frames;
    int32_t start = 0;
    // Without a told block size, 2500 frames run as parts of 1024, 1024 and 452. The test stands
    // at the end, so a block of 0 frames still makes one pass.
    do {
        const int32_t frames = std::min(most, context.frames - start);
        start_ = start;
        SendEvents(context, start, start + frames);
        effect_->Process(inputs_, outputs_, frames);
        // GetChannels sets these pointers anew for each block, so moving them on needs no undoing.
        for (std::vector<float*>* channels : {&inputs_, &outputs_})
            for (float*& channel : *channels)
                channel += frames;
        AdvanceTime(frames);
        start += frames;
    } while (start < context.frames);
    start_ = 0;

    streams_.FinishOutputs(context, configuration_.GetOutputs().GetCount());
}

void CVSTAudioProcessor::SendEvents(const DSP::CProcessContext& context, int32_t start, int32_t end) {
    // The plug-in may read the events as late as in the process call that follows, so the record
    // is a member and is cleared only for the next part.
    events_.Clear();
    SendPartOfEvents(context, start, end, [this](const MIDI::IConstMIDIEvent& event, int32_t time) {
        events_.Add(event.GetData(), event.GetByteCount(), time);
    });
    if (!events_.IsEmpty()) effect_->Send(effProcessEvents, 0, 0, events_.Get());
}

VstTimeInfo& CVSTAudioProcessor::GetTimeInfo() {
    wantsTime_ = true;
    return time_;
}

void CVSTAudioProcessor::UpdateTime(const DSP::ITransportInfo* transport) {
    const auto set = [this](int32_t flags, bool on) {
        time_.flags = on ? time_.flags | flags : time_.flags & ~flags;
    };
    if (transport) {
        time_.samplePos = static_cast<double>(transport->GetSamplePosition());
        time_.tempo = transport->GetTempo();
        time_.timeSigNumerator = transport->GetTimeSigNumerator();
        time_.timeSigDenominator = transport->GetTimeSigDenominator();
        time_.ppqPos = transport->GetPPQPosition();
        time_.barStartPos = transport->GetBarStartPPQ();

        // The former flags reveal a change: going from stopped to playing sets
        // kVstTransportChanged, and the next update with the same state clears it.
        const int32_t before = time_.flags;
        set(kVstTransportPlaying, transport->IsPlaying());
        set(kVstTransportRecording, transport->IsRecording());
        set(kVstTransportChanged,
            ((before ^ time_.flags) & (kVstTransportPlaying | kVstTransportRecording)) != 0);
        const bool loops = transport->IsLooping();
        set(kVstTransportCycleActive | kVstCyclePosValid, loops);
        if (loops) {
            time_.cycleStartPos = transport->GetLoopStartPPQ();
            time_.cycleEndPos = transport->GetLoopEndPPQ();
        }

        // The transport's codes start at 1 and the table at 0, so code 1 gives 24 frames per
        // second, while 0 and codes above 10 give no rate.
        const int32_t rate = transport->GetSMPTEFrameRate() - 1;
        const bool hasRate = rate >= 0 && rate < static_cast<int32_t>(std::size(FrameRates));
        time_.smpteFrameRate = hasRate ? FrameRates[rate] : 0;
        time_.smpteOffset = static_cast<int32_t>(transport->GetSMPTEOffset() * SmpteSubframes);
        set(kVstSmpteValid, hasRate);
    } else {
        time_ = {};
    }
    time_.sampleRate = sampleRate_;
    time_.nanoSeconds = static_cast<double>(System::CPreciseCPUWatch::GetNow());

    // Validity is settled before the gaps are filled. A plug-in that ignores the flags then still
    // finds a tempo of 100 and 4/4 instead of zeros.
    const bool hasTempo = time_.tempo != 0;
    if (!hasTempo) time_.tempo = 100;
    const bool hasTimeSig = time_.timeSigNumerator != 0 && time_.timeSigDenominator != 0;
    if (!hasTimeSig) time_.timeSigNumerator = time_.timeSigDenominator = 4;
    set(kVstTempoValid, hasTempo);
    set(kVstTimeSigValid, hasTimeSig);
    set(kVstNanosValid | kVstPpqPosValid | kVstBarsValid, true);
}

// For the next part of the same block.
void CVSTAudioProcessor::AdvanceTime(int32_t frames) {
    if ((time_.flags & kVstTransportPlaying) == 0) return;
    time_.samplePos += frames;
    // At a tempo of 120 and 48000 Hz, a part of 1024 frames adds 1024 * 120 / 2880000, about
    // 0.0427 quarter notes.
    time_.ppqPos += frames * time_.tempo / (60 * time_.sampleRate);
}

bool CVSTAudioProcessor::ReceiveEvents(const VstEvents* events) {
    if (!events || events->numEvents < 1) return false;
    // One refused event makes the answer false, but the rest are still sent. Events that are not
    // MIDI are skipped and do not count as refused.
    bool taken = true;
    midiOutput_.Send([&](MIDI::IMIDITarget& target) {
        VstEvent* const* const first = events->events;
        std::for_each(first, first + events->numEvents, [&](const VstEvent* event) {
            if (!event || event->type != kVstMidiType) return;
            const auto& midi = *reinterpret_cast<const VstMidiEvent*>(event);
            MIDI::CMIDIEvent received;
            std::copy(std::begin(midi.midiData), std::end(midi.midiData), received.GetData());
            // deltaFrames counts from the plug-in's part and the host from its whole block: 10 in
            // a part that starts at 1024 becomes 1034.
            received.SetTime(midi.deltaFrames + start_);
            taken &= target.SendEvent(received);
        });
    });
    return taken;
}

} // namespace Brisk::Audio::VSTHost
