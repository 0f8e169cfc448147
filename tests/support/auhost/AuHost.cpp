/*
 * Drives one Audio Unit in process, from opening its component to rendering audio through it. The
 * constructor registers the entry point, opens the unit and hangs callbacks on it that carry the
 * host as user data. Start then sets formats and initialises the unit, after which Process lends
 * its input to the render callback for the length of one call and returns what the unit wrote. The
 * unit reads the clock from the public time field during that call, and Render splits long audio
 * into such calls. MIDI, events and property changes pile up in vectors under one lock until a
 * Take method empties them.
 */
#include "tests/support/auhost/AuHost.h"

#include "core/system/DynamicLibrary.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

using namespace Brisk;

namespace {

AuHost& GetHost(void* userData) { return *static_cast<AuHost*>(userData); }

// A tempo of 0, the default, makes the answer a failure, so the host has no tempo until a test
// sets one. The question counts either way, and both values are written either way.
OSStatus GetBeatAndTempo(void* host, Float64* beat, Float64* tempo) {
    AuHost::Time& time = GetHost(host).time;
    ++time.questions[0];
    *beat = time.beat;
    *tempo = time.tempo;
    return time.tempo > 0 ? 0 : -1;
}

OSStatus GetMusicalTimeLocation(void* host, UInt32*, Float32* numerator, UInt32* denominator,
                                Float64* downBeat) {
    AuHost::Time& time = GetHost(host).time;
    ++time.questions[1];
    *numerator = time.numerator;
    *denominator = 4;
    *downBeat = std::max(time.beat - 1, 0.0);
    return 0;
}

OSStatus GetTransportState(void* host, Boolean* playing, Boolean*, Float64* sample, Boolean* cycling,
                           Float64* cycleStart, Float64* cycleEnd) {
    AuHost::Time& time = GetHost(host).time;
    ++time.questions[2];
    *playing = time.playing;
    *sample = time.sample;
    *cycling = time.cycleEnd > time.cycleStart;
    *cycleStart = time.cycleStart;
    *cycleEnd = time.cycleEnd;
    return 0;
}

// Takes over the caller's reference, which is given up on return. Callers must not use the string
// afterwards.
std::string TakeText(CFStringRef text) {
    const TReleased<CFStringRef> owned(text);
    if (!text) return "(none)";
    std::string result(static_cast<size_t>(CFStringGetLength(text)) + 1, 0);
    CFStringGetCString(text, result.data(), static_cast<CFIndex>(result.size()), kCFStringEncodingUTF8);
    result.pop_back();
    return result;
}

// A host's list of buffers for its channels, or for one with all of them.
class Buffers {
public:
    // Samples start at 99, far outside normal audio, so whatever the unit leaves unwritten stands
    // out in the result. The list needs 8 bytes for its count with padding and 16 for each buffer:
    // two channels take 1 + 2 * 2 = 5 words, or 40 bytes.
    Buffers(size_t channels, size_t frames, bool interleaved)
        : samples(channels * frames, 99), words_(1 + 2 * channels), frames_(frames) {
        AudioBufferList& list = Get();
        const size_t count = interleaved ? 1 : channels;
        // For stereo and 512 frames, interleaved gives one buffer with stride 2 and 4096 bytes.
        // Otherwise there are two with stride 1 and 2048 bytes each, the second starting at sample
        // 512.
        stride_ = channels / count;
        list.mNumberBuffers = static_cast<UInt32>(count);
        for (size_t i = 0; i < count; ++i)
            list.mBuffers[i] = {static_cast<UInt32>(stride_),
                                static_cast<UInt32>(frames * stride_ * sizeof(float)), &samples[i * frames]};
    }
    AudioBufferList& Get() { return *reinterpret_cast<AudioBufferList*>(words_.data()); }
    // Undoes either layout. With 512 stereo frames, frame 3 of channel 1 is sample 515 when
    // channels are separate, and 3 * 2 + 1 = 7 when interleaved.
    AuHost::Audio GetAudio() {
        AuHost::Audio audio(samples.size() / frames_, std::vector<float>(frames_));
        for (size_t channel = 0; channel < audio.size(); ++channel)
            for (size_t i = 0; i < frames_; ++i)
                audio[channel][i] =
                    stride_ == 1 ? samples[channel * frames_ + i] : samples[i * stride_ + channel];
        return audio;
    }

    // The buffer list points into this vector, so it must not be resized, and a copy of the object
    // would still point at the original's samples.
    std::vector<float> samples;

private:
    // AudioBufferList declares room for just one buffer, so the list lives in raw words; 64-bit
    // ones give its pointers the alignment they need.
    std::vector<UInt64> words_;
    size_t frames_;
    size_t stride_ = 1;
};

} // namespace

// When loading fails the constructor throws, so the destructor does not run and there is no null
// handle to free.
AuModule::AuModule(const std::string& path) : handle_(System::LoadDynamicLibrary(path.c_str())) {
    if (!handle_) throw std::runtime_error(System::GetLastErrorText());
}

// Entry points taken from the module dangle from here on, so each host made from one must be gone
// first.
AuModule::~AuModule() { System::FreeDynamicLibrary(handle_); }

ComponentRoutine AuModule::GetEntryPoint() const {
    return reinterpret_cast<ComponentRoutine>(System::GetDynamicLibrarySymbol(handle_, "CAUPlugEntry"));
}

// If opening fails, unit_ stays null and nothing is connected. The other methods pass unit_ on
// unchecked, so callers look at Get or the open result first.
AuHost::AuHost(ComponentRoutine entry, OSType type) {
    ComponentDescription description = {type, FourCC("QUL3"), FourCC("ORB!"), 0, 0};
    component_ = RegisterComponent(&description, entry, 0, nullptr, nullptr, nullptr);
    openResult_ = OpenAComponent(component_, &unit_);
    if (unit_) Connect();
}

// The order matters: the listener refers to the unit, and the component can't be unregistered
// while an instance is open. The lock and the vectors outlive this body, so a callback made during
// closing still finds them.
AuHost::~AuHost() {
    if (listener_) AUListenerDispose(listener_);
    if (unit_) CloseComponent(unit_);
    UnregisterComponent(component_);
}

// Each registration keeps the address of this host, which therefore must not move while the unit
// is open.
void AuHost::Connect() {
    HostCallbackInfo callbacks = {this, &GetBeatAndTempo, &GetMusicalTimeLocation, &GetTransportState,
                                  nullptr};
    // The last function is younger than most hosts.
    AudioUnitSetProperty(unit_, kAudioUnitProperty_HostCallbacks, kAudioUnitScope_Global, 0, &callbacks,
                         offsetof(HostCallbackInfo, transportStateProc2));

    // The unit calls this from within AudioUnitRender to fetch its input. The samples are copied
    // even when inputResult is a failure, and each input channel must hold at least as many frames
    // as the unit asks for.
    const AURenderCallback giveInput = [](void* userData, AudioUnitRenderActionFlags* inputFlags,
                                          const AudioTimeStamp*, UInt32, UInt32 frames,
                                          AudioBufferList* data) {
        AuHost& host = GetHost(userData);
        *inputFlags |= host.inputFlags;
        // Outside Process inputs_ is null, and the loop leaves the unit's buffers as they are.
        for (size_t channel = 0; host.inputs_ && channel < host.inputs_->size(); ++channel) {
            const size_t stride = host.interleaved_ ? data->mBuffers[0].mNumberChannels : 1;
            const size_t buffer = host.interleaved_ ? 0 : channel;
            if (buffer >= data->mNumberBuffers) break;
            float* const target =
                static_cast<float*>(data->mBuffers[buffer].mData) + (stride > 1 ? channel : 0);
            // In interleaved stereo, channel 1 starts one float in and steps by 2, so its frame 2
            // lands at index 5.
            for (size_t i = 0; i < frames; ++i)
                target[i * stride] = (*host.inputs_)[channel][i];
        }
        return host.inputResult;
    };
    SetProperty(kAudioUnitProperty_SetRenderCallback, AURenderCallbackStruct{giveInput, this},
                kAudioUnitScope_Input);

    const AUMIDIOutputCallback takeMIDI = [](void* userData, const AudioTimeStamp* time, UInt32,
                                             const MIDIPacketList* packets) -> OSStatus {
        AuHost& host = GetHost(userData);
        // Leaves before the lock and the vector, so nothing is allocated here while remembers is
        // off.
        if (!host.remembers) return 0;
        const std::lock_guard lock(host.lock_);
        const MIDIPacket& packet = packets->packet[0];
        host.midi_.push_back({{packet.data, packet.data + packet.length}, time->mSampleTime});
        return 0;
    };
    SetProperty(kAudioUnitProperty_MIDIOutputCallback, AUMIDIOutputCallbackStruct{takeMIDI, this});

    // Notes only which property changed; the new value has to be asked for. Changes are noted
    // whatever remembers says.
    const AudioUnitPropertyListenerProc onChange = [](void* userData, AudioUnit, AudioUnitPropertyID id,
                                                      AudioUnitScope, AudioUnitElement) {
        AuHost& host = GetHost(userData);
        const std::lock_guard lock(host.lock_);
        host.changes_.push_back(id);
    };
    for (const AudioUnitPropertyID id : {kAudioUnitProperty_ClassInfo, kAudioUnitProperty_Latency,
                                         kAudioUnitProperty_BypassEffect, kAudioUnitProperty_PresentPreset})
        AudioUnitAddPropertyListener(unit_, id, onChange, this);

    const AUEventListenerProc onEvent = [](void* userData, void*, const AudioUnitEvent* event, UInt64,
                                           Float32) {
        AuHost& host = GetHost(userData);
        if (!host.remembers) return;
        const std::lock_guard lock(host.lock_);
        host.events_.push_back(*event);
    };
    AUEventListenerCreate(onEvent, this, nullptr, nullptr, 0, 0, &listener_);
    // The size of the list gives the number of parameters: 12 bytes are 3 IDs. The IDs themselves
    // aren't read, so the unit must number its parameters from 0 without gaps. Without the
    // property the count is 0 and nothing is added.
    const UInt32 count = GetPropertySize(kAudioUnitProperty_ParameterList) / sizeof(AudioUnitParameterID);
    for (UInt32 id = 0; id < count; ++id)
        for (const AudioUnitEventType type :
             {kAudioUnitEvent_ParameterValueChange, kAudioUnitEvent_BeginParameterChangeGesture,
              kAudioUnitEvent_EndParameterChangeGesture}) {
            AudioUnitEvent event{};
            event.mEventType = type;
            event.mArgument.mParameter = {unit_, id, kAudioUnitScope_Global, 0};
            AUEventListenerAddEventType(listener_, nullptr, &event);
        }
}

UInt32 AuHost::GetPropertySize(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element) const {
    UInt32 size = 0;
    return AudioUnitGetPropertyInfo(unit_, id, scope, element, &size, nullptr) == 0 ? size : 0;
}

void AuHost::SetParameter(UInt32 id, float value) const {
    AudioUnitSetParameter(unit_, id, kAudioUnitScope_Global, 0, value, 0);
}

// The -1 remains when the unit refuses the ID and writes nothing.
float AuHost::GetParameter(UInt32 id) const {
    float value = -1;
    AudioUnitGetParameter(unit_, id, kAudioUnitScope_Global, 0, &value);
    return value;
}

// The parameter's ID travels as the element. Both strings count as handed over: the unit name is
// released unread, the other by TakeText.
std::string AuHost::GetParameterName(UInt32 id) const {
    AudioUnitParameterInfo info{};
    if (GetProperty(kAudioUnitProperty_ParameterInfo, info, kAudioUnitScope_Global, id) != 0) return "(none)";
    const TReleased<CFStringRef> unit(info.unitName);
    return TakeText(info.cfNameString);
}

// The struct carries the question in and the answer out. The status can be dropped because a
// refusal that leaves outString null ends up as "(none)".
std::string AuHost::GetParameterText(UInt32 id, const float* value) const {
    AudioUnitParameterStringFromValue question = {id, value, nullptr};
    GetProperty(kAudioUnitProperty_ParameterStringFromValue, question, kAudioUnitScope_Global, id);
    return TakeText(question.outString);
}

AuHost::PropertyList AuHost::GetState() const {
    CFPropertyListRef state = nullptr;
    if (GetProperty(kAudioUnitProperty_ClassInfo, state) != 0) return nullptr;
    const PropertyList owned(state);
    return PropertyList(CFPropertyListCreateDeepCopy(nullptr, state, kCFPropertyListImmutable));
}

OSStatus AuHost::SetState(const PropertyList& state) const {
    return SetProperty(kAudioUnitProperty_ClassInfo, CFPropertyListRef{state.get()});
}

// Limits and formats go in before initialising, since a unit may refuse them afterwards; call Stop
// before starting again. A refused step doesn't end the sequence, and a later success doesn't
// clear its status: if only the input format fails, that status is returned.
OSStatus AuHost::Start(UInt32 inputs, UInt32 outputs, UInt32 blockSize, double sampleRate, bool interleaved) {
    interleaved_ = interleaved;
    OSStatus failure = SetProperty(kAudioUnitProperty_MaximumFramesPerSlice, blockSize);
    for (const AudioUnitScope scope : {kAudioUnitScope_Input, kAudioUnitScope_Output}) {
        // Starts from the unit's own format, so fields not set below keep its values.
        AudioStreamBasicDescription format{};
        GetProperty(kAudioUnitProperty_StreamFormat, format, scope);
        const UInt32 channels = scope == kAudioUnitScope_Input ? inputs : outputs;
        format.mSampleRate = sampleRate;
        format.mChannelsPerFrame = channels;
        // Bytes per frame cover one buffer: for stereo that is 8 when interleaved, and 4 when each
        // channel has its own.
        format.mBytesPerFrame = format.mBytesPerPacket = 4 * (interleaved ? channels : 1);
        format.mFormatFlags = kAudioFormatFlagIsFloat | kAudioFormatFlagIsPacked;
        if (!interleaved) format.mFormatFlags |= kAudioFormatFlagIsNonInterleaved;
        const OSStatus status = SetProperty(kAudioUnitProperty_StreamFormat, format, scope);
        if (status != 0) failure = status;
    }
    const OSStatus status = AudioUnitInitialize(unit_);
    return status != 0 ? status : failure;
}

// Needs at least one input channel, all of equal length, because the first sets the frame count.
// Audio comes back even when rendering fails, so check result as well.
AuHost::Audio AuHost::Process(const Audio& inputs, UInt32 bus) {
    const size_t frames = inputs.front().size();
    AudioStreamBasicDescription format{};
    GetProperty(kAudioUnitProperty_StreamFormat, format, kAudioUnitScope_Output, bus);
    Buffers buffers(format.mChannelsPerFrame, frames, interleaved_);
    inputs_ = &inputs;
    stamp.mFlags |= kAudioTimeStampSampleTimeValid;
    // Only bus 0 moves the stamp, and does so before rendering: from 0, a block of 512 is rendered
    // at 512. Further buses share that stamp and so belong to the same block, which means bus 0
    // has to go first.
    if (bus == 0) stamp.mSampleTime += static_cast<double>(frames);
    result = AudioUnitRender(unit_, &flags, &stamp, bus, static_cast<UInt32>(frames), &buffers.Get());
    // The input belongs to the caller, so the pointer must not outlast the call.
    inputs_ = nullptr;
    return buffers.GetAudio();
}

// The last block may be shorter: 1000 samples in blocks of 512 give 512 and 488. blockSize must be
// above 0, or start would never advance.
AuHost::Audio AuHost::Render(const Audio& inputs, size_t blockSize) {
    Audio all;
    const size_t length = inputs.front().size();
    for (size_t start = 0; start < length; start += blockSize) {
        const size_t end = std::min(start + blockSize, length);
        Audio block;
        for (const std::vector<float>& channel : inputs)
            block.emplace_back(channel.begin() + static_cast<std::ptrdiff_t>(start),
                               channel.begin() + static_cast<std::ptrdiff_t>(end));
        block = Process(block);
        // Moves on after the block, so the unit is told the block's first sample while it renders.
        // The beat stays where the caller put it.
        if (time.playing) time.sample += static_cast<double>(end - start);
        // The output may have another number of channels than the input, so the first block's
        // result decides it.
        all.resize(block.size());
        for (size_t i = 0; i < all.size(); ++i)
            all[i].insert(all[i].end(), block[i].begin(), block[i].end());
    }
    return all;
}

void AuHost::SendMIDI(UInt8 status, UInt8 data1, UInt8 data2, UInt32 offset) const {
    MusicDeviceMIDIEvent(unit_, status, data1, data2, offset);
}

// Swaps in an empty vector under the lock, so an event arriving from another thread lands either
// in this result or in the next, never in both.
std::vector<AudioUnitEvent> AuHost::TakeEvents() {
    const std::lock_guard lock(lock_);
    return std::exchange(events_, {});
}

std::vector<AudioUnitPropertyID> AuHost::TakeChanges() {
    const std::lock_guard lock(lock_);
    return std::exchange(changes_, {});
}

std::vector<AuHost::MidiMessage> AuHost::TakeMIDI() {
    const std::lock_guard lock(lock_);
    return std::exchange(midi_, {});
}
