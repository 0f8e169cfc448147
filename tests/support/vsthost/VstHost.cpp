/*
 * Plays the host for one VST 2 plug-in, from loading its module to collecting its output. An entry
 * point found by VstModule goes to the VstHost constructor, which makes and opens the instance.
 * Calls to the plug-in go out through Send and effect_. Its requests come back through the static
 * Callback, which finds the right object and passes them to Answer. Answer stores requests and
 * MIDI events under a lock until TakeRequests and TakeMIDI fetch them. Start belongs before
 * Process or Render, and the module has to outlive the host.
 */
#include "tests/support/vsthost/VstHost.h"

#include "core/system/DynamicLibrary.h"
#include "sdk/vst2/MidiEvents.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

using namespace Brisk::System;

namespace {

// The host whose plug-in is being made, when the plug-in cannot name itself yet.
thread_local VstHost* creating = nullptr;

} // namespace

// When this throws, the destructor does not run, so an existing object always has a handle.
VstModule::VstModule(const std::string& path) : handle_(LoadDynamicLibrary(path.c_str())) {
    if (!handle_) throw std::runtime_error(GetLastErrorText());
}

VstModule::~VstModule() { FreeDynamicLibrary(handle_); }

VstEntryPoint VstModule::FindEntryPoint(const char* name) const {
    return reinterpret_cast<VstEntryPoint>(GetDynamicLibrarySymbol(handle_, name));
}

// The entry point may call back before there is an effect to recognise, so creating leads to this
// object meanwhile. From then on resvd1 does. It is set before effOpen, during which plug-ins ask
// again. A null effect is left unopened.
VstHost::VstHost(VstEntryPoint entry, const Settings& settings) : settings_(settings) {
    creating = this;
    effect_ = VstHostedEffect(entry(&Callback));
    creating = nullptr;
    if (!GetEffect()) return;
    GetEffect()->resvd1 = reinterpret_cast<intptr_t>(this);
    Send(effOpen);
}

// Closes in the body, while the lock and the lists still exist: they are declared after effect_
// and would be destroyed before it, yet the plug-in may send requests while it closes.
VstHost::~VstHost() { effect_.Close(); }

intptr_t VstHost::Callback(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr,
                           float opt) {
    VstHost* const host = effect && effect->resvd1 ? reinterpret_cast<VstHost*>(effect->resvd1) : creating;
    return host ? host->Answer(opcode, index, value, ptr, opt) : 0;
}

intptr_t VstHost::Answer(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) {
    // Runs before the lock is taken, so it may call TakeRequests or cause another request without
    // a deadlock.
    if (whenAsked) whenAsked(opcode);
    const std::lock_guard lock(lock_);
    if (settings_.remembers) requests_.push_back({opcode, index, opt});
    switch (opcode) {
    case audioMasterVersion:
        return settings_.version;
    case audioMasterCanDo:
        return settings_.time && std::string("sendVstTimeInfo") == static_cast<const char*>(ptr);
    case audioMasterGetTime:
        // The plug-in gets the caller's own object, so it sees the position that Render moves on.
        return reinterpret_cast<intptr_t>(settings_.time);
    case audioMasterGetCurrentProcessLevel:
        return settings_.processLevel;
    case audioMasterProcessEvents: {
        // Storing events would allocate memory, so without remembering they are only accepted.
        if (!settings_.remembers) return 1;
        const auto& events = *static_cast<const VstEvents*>(ptr);
        VstEvent* const* const first = events.events;
        std::transform(first, first + events.numEvents, std::back_inserter(midi_),
                       [](VstEvent* event) { return *reinterpret_cast<const VstMidiEvent*>(event); });
        return 1;
    }
    default:
        return 0;
    }
}

// The copy gives the plug-in writable bytes, which last until the call returns.
bool VstHost::SetChunk(std::string chunk) const {
    return Send(effSetChunk, 0, static_cast<intptr_t>(chunk.size()), chunk.data()) != 0;
}

bool VstHost::SetChannels(int32_t inputs, int32_t outputs) const {
    VstSpeakerArrangement sides[2] = {};
    const int32_t counts[] = {inputs, outputs};
    for (int i = 0; i < 2; ++i) {
        sides[i].numChannels = counts[i];
        // One channel gives 0 for mono, two give 1 for stereo.
        sides[i].type = counts[i] > 2 ? kSpeakerArrUserDefined : counts[i] - 1;
    }
    return Send(effSetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(&sides[0]), &sides[1]) != 0;
}

// Rate and block size come first, since plug-ins prepare for them when they are switched on.
void VstHost::Start(float sampleRate, int32_t blockSize) const {
    Send(effSetSampleRate, 0, 0, nullptr, sampleRate);
    Send(effSetBlockSize, 0, blockSize);
    Send(effMainsChanged, 0, 1);
}

void VstHost::Stop() const { Send(effMainsChanged, 0, 0); }

// Needs at least one input channel, even for a plug-in without inputs, because the first one sets
// the length.
VstHost::Audio VstHost::Process(const Audio& inputs) const {
    const size_t frames = inputs.front().size();
    const auto getPointers = [](Audio& channels) {
        std::vector<float*> pointers;
        for (std::vector<float>& channel : channels)
            pointers.push_back(channel.data());
        return pointers;
    };
    // A plug-in that leaves an output alone shows by this value.
    Audio out(static_cast<size_t>(GetEffect()->numOutputs), std::vector<float>(frames, 99));
    Audio in = inputs;
    // Missing channels are filled with silence and surplus ones dropped.
    in.resize(static_cast<size_t>(GetEffect()->numInputs), std::vector<float>(frames));
    std::vector<float*> sources = getPointers(in), targets = getPointers(out);
    effect_.Process(sources, targets, static_cast<int32_t>(frames));
    return out;
}

// Cuts 1000 frames at a block size of 512 into 512 and 488. The size must be above zero, or the
// loop would not advance.
VstHost::Audio VstHost::Render(const Audio& inputs, int32_t blockSize) const {
    Audio result(static_cast<size_t>(GetEffect()->numOutputs));
    const auto length = static_cast<std::ptrdiff_t>(inputs.front().size());
    for (std::ptrdiff_t start = 0; start < length; start += blockSize) {
        const std::ptrdiff_t end = std::min<std::ptrdiff_t>(start + blockSize, length);
        Audio block;
        for (const std::vector<float>& channel : inputs)
            block.emplace_back(channel.begin() + start, channel.begin() + end);
        block = Process(block);
        // Moves on after the block, so the plug-in sees the position of the first frame during
        // each one.
        if (settings_.time && (settings_.time->flags & kVstTransportPlaying) != 0)
            settings_.time->samplePos += static_cast<double>(end - start);
        for (size_t i = 0; i < result.size(); ++i)
            result[i].insert(result[i].end(), block[i].begin(), block[i].end());
    }
    return result;
}

void VstHost::SendMIDI(const std::vector<VstMidiEvent>& events) const {
    TVstMidiEvents<4096> list;
    for (const VstMidiEvent& event : events)
        *list.Add() = event;
    Send(effProcessEvents, 0, 0, list.Get());
}

std::vector<VstHost::Request> VstHost::TakeRequests(int32_t opcode) {
    const std::lock_guard lock(lock_);
    // Moves the wanted requests to the back and keeps the order on both sides: taking 1 from 1, 2,
    // 1, 3 leaves 2, 3.
    const auto first = std::stable_partition(requests_.begin(), requests_.end(),
                                             [=](const Request& r) { return r.opcode != opcode; });
    std::vector<Request> taken(first, requests_.end());
    requests_.erase(first, requests_.end());
    return taken;
}

std::vector<VstMidiEvent> VstHost::TakeMIDI() {
    const std::lock_guard lock(lock_);
    // Leaves an empty list, so the next call returns only newer events.
    return std::exchange(midi_, {});
}
