/*
 * Answers the calls of an Audio Unit host. Dispatch unpacks a request and leads it to a method for
 * properties, parameters, listeners or rendering. Elements, kept by scope, hold the stream
 * formats, buffers and parameter values; asking for one that does not exist throws an OSStatus.
 * DoInitialize has to succeed before rendering gives anything but an error. Each render then
 * applies the waiting ramps, has RenderBus fill the output and copies the result to the host where
 * needed. AUMIDIEffectBase adds MIDI events to this.
 */
#include "sdk/au/AUBase.h"

#include "sdk/au/ComponentEntryPoint.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

// No host renders at this time.
constexpr Float64 NeverRendered = -HUGE_VAL;

// The argument behind the instance.
template <class T>
T Get(const ComponentParameters& request, int index) {
    // params[0] is the instance, so argument 0 lies in params[1]. The bytes are copied, not
    // converted: a Float32 arrives as its bits, which a cast from the integer slot would turn into
    // another number.
    T value;
    std::memcpy(&value, &request.params[index + 1], sizeof value);
    return value;
}

template <class T>
T& GetReference(const ComponentParameters& request, int index) {
    T* const pointer = Get<T*>(request, index);
    if (!pointer) throw OSStatus{paramErr};
    return *pointer;
}

} // namespace

std::mutex& GetAUCreationLock() {
    static std::mutex lock;
    return lock;
}

AUBase::AUBase(AudioUnit instance)
    : instance_(instance),
      renderedTime_(NeverRendered),
      presetName_(CFStringCreateWithCString(nullptr, "Untitled", kCFStringEncodingUTF8)) {
    // ScheduleParameters fills the ramps only up to this capacity, and clear keeps it, so that no
    // push allocates memory.
    ramps_.reserve(256);
}

OSStatus AUBase::Dispatch(const ComponentParameters& r) {
    // Read before the selector is looked at, so params needs room up to index 3 for every request.
    // A case that has other types in these places reads them again.
    const auto first = Get<UInt32>(r, 0);
    const auto scope = Get<AudioUnitScope>(r, 1);
    const auto element = Get<AudioUnitElement>(r, 2);
    switch (r.what) {
    case kComponentVersionSelect:
        return static_cast<OSStatus>(Version());
    case kAudioUnitInitializeSelect:
        return DoInitialize();
    case kAudioUnitUninitializeSelect:
        DoCleanup();
        return noErr;
    case kAudioUnitGetPropertyInfoSelect: {
        UInt32 size = 0;
        bool writable = false;
        const OSStatus result = GetPropertyInfo(first, scope, element, size, writable);
        if (result != noErr) return result;
        if (const auto out = Get<UInt32*>(r, 3)) *out = size;
        if (const auto out = Get<Boolean*>(r, 4)) *out = writable;
        return noErr;
    }
    case kAudioUnitGetPropertySelect:
        return DoGetProperty(first, scope, element, Get<void*>(r, 3), Get<UInt32*>(r, 4));
    case kAudioUnitSetPropertySelect: {
        const OSStatus result = SetProperty(first, scope, element, Get<const void*>(r, 3), Get<UInt32>(r, 4));
        if (result == noErr) PropertyChanged(first, scope, element);
        return result;
    }
    case kAudioUnitAddPropertyListenerSelect: {
        const std::lock_guard lock(listenersLock_);
        listeners_.push_back({first, Get<AudioUnitPropertyListenerProc>(r, 1), Get<void*>(r, 2)});
        return noErr;
    }
    case kAudioUnitRemovePropertyListenerSelect:
        // This selector brings no user data, so it removes the function's entries for the property
        // whatever their user data.
        RemovePropertyListener({first, Get<AudioUnitPropertyListenerProc>(r, 1), nullptr}, false);
        return noErr;
    case kAudioUnitRemovePropertyListenerWithUserDataSelect:
        RemovePropertyListener({first, Get<AudioUnitPropertyListenerProc>(r, 1), Get<void*>(r, 2)}, true);
        return noErr;
    case kAudioUnitGetParameterSelect:
        return GetParameter(first, scope, element, GetReference<Float32>(r, 3));
    case kAudioUnitSetParameterSelect:
        return SetParameter(first, scope, element, Get<Float32>(r, 3), Get<UInt32>(r, 4));
    case kAudioUnitScheduleParametersSelect:
        return ScheduleParameters(&GetReference<const AudioUnitParameterEvent>(r, 0), Get<UInt32>(r, 1));
    case kAudioUnitResetSelect:
        // Reset has no ID in front: its argument 0 is the scope and argument 1 the element, which
        // is what first and scope hold here.
        return Reset(first, scope);
    case kAudioUnitRenderSelect:
        return Render(Get<AudioUnitRenderActionFlags*>(r, 0), GetReference<const AudioTimeStamp>(r, 1),
                      Get<UInt32>(r, 2), Get<UInt32>(r, 3), GetReference<AudioBufferList>(r, 4));
    case kAudioUnitAddRenderNotifySelect:
    case kAudioUnitRemoveRenderNotifySelect:
        ChangeRenderNotifies({Get<AURenderCallback>(r, 0), Get<void*>(r, 1)},
                             r.what == kAudioUnitAddRenderNotifySelect);
        return noErr;
    case kComponentCanDoSelect:
        return CanDispatch(Get<SInt16>(r, 0));
    default:
        return badComponentSelector;
    }
}

// Has to go along with the cases of Dispatch: a selector that is added there and not here is
// denied to hosts that ask with kComponentCanDoSelect.
bool AUBase::CanDispatch(SInt16 what) const {
    constexpr SInt16 answered[] = {kComponentOpenSelect,
                                   kComponentCloseSelect,
                                   kComponentCanDoSelect,
                                   kComponentVersionSelect,
                                   kAudioUnitInitializeSelect,
                                   kAudioUnitUninitializeSelect,
                                   kAudioUnitGetPropertyInfoSelect,
                                   kAudioUnitGetPropertySelect,
                                   kAudioUnitSetPropertySelect,
                                   kAudioUnitAddPropertyListenerSelect,
                                   kAudioUnitRemovePropertyListenerSelect,
                                   kAudioUnitRemovePropertyListenerWithUserDataSelect,
                                   kAudioUnitGetParameterSelect,
                                   kAudioUnitSetParameterSelect,
                                   kAudioUnitScheduleParametersSelect,
                                   kAudioUnitResetSelect,
                                   kAudioUnitRenderSelect,
                                   kAudioUnitAddRenderNotifySelect,
                                   kAudioUnitRemoveRenderNotifySelect};
    return std::find(std::begin(answered), std::end(answered), what) != std::end(answered);
}

ComponentDescription AUBase::GetComponentDescription() const {
    ComponentDescription description{};
    GetComponentInfo(reinterpret_cast<Component>(instance_), &description, nullptr, nullptr, nullptr);
    return description;
}

// GetIOElement, GetInput and GetOutput cast without a check and rely on these types for the input
// and output scopes.
std::unique_ptr<AUElement> AUBase::CreateElement(AudioUnitScope scope, AudioUnitElement element) {
    if (scope == kAudioUnitScope_Input) return std::make_unique<AUInputElement>();
    if (scope == kAudioUnitScope_Output) return std::make_unique<AUOutputElement>();
    return std::make_unique<AUElement>();
}

void AUBase::CreateElements() {
    for (const AudioUnitScope scope : {kAudioUnitScope_Global, kAudioUnitScope_Input, kAudioUnitScope_Output})
        SetBusCount(scope, 1);
}

// Works at the end only, so that the elements that stay keep their numbers and settings. From 1 to
// 3 it makes elements 1 and 2; from 3 to 1 it drops 2, then 1.
void AUBase::SetBusCount(AudioUnitScope scope, UInt32 count) {
    auto& elements = elements_[scope];
    while (elements.size() > count)
        elements.pop_back();
    while (elements.size() < count)
        elements.push_back(CreateElement(scope, static_cast<AudioUnitElement>(elements.size())));
}

AUElement& AUBase::GetElement(AudioUnitScope scope, AudioUnitElement element) const {
    if (scope >= std::size(elements_)) throw OSStatus{kAudioUnitErr_InvalidScope};
    if (element >= elements_[scope].size()) throw OSStatus{kAudioUnitErr_InvalidElement};
    return *elements_[scope][element];
}

AUIOElement& AUBase::GetIOElement(AudioUnitScope scope, AudioUnitElement element) const {
    // Elements of the global scope are plain AUElement objects, for which the cast below would be
    // undefined.
    if (scope == kAudioUnitScope_Global) throw OSStatus{kAudioUnitErr_InvalidScope};
    return static_cast<AUIOElement&>(GetElement(scope, element));
}

AUInputElement& AUBase::GetInput(AudioUnitElement element) const {
    return static_cast<AUInputElement&>(GetElement(kAudioUnitScope_Input, element));
}

AUOutputElement& AUBase::GetOutput(AudioUnitElement element) const {
    return static_cast<AUOutputElement&>(GetElement(kAudioUnitScope_Output, element));
}

OSStatus AUBase::DoInitialize() {
    if (initialized_) return noErr;
    const OSStatus result = Initialize();
    ramps_.clear();
    renderedTime_ = NeverRendered;
    {
        // Nobody renders now.
        const std::lock_guard lock(listenersLock_);
        // Frees the lists that ChangeRenderNotifies kept for a render that might still walk them.
        // The last one stays, as renderNotifies_ points to it.
        if (renderNotifyLists_.size() > 1)
            renderNotifyLists_.erase(renderNotifyLists_.begin(), renderNotifyLists_.end() - 1);
    }
    // Set last, so that DoRender refuses until the buffers are there; after a failure it goes on
    // refusing.
    initialized_ = result == noErr;
    return result;
}

void AUBase::DoCleanup() {
    // The flag falls before Cleanup, so that a render that starts now is refused and a second call
    // does nothing.
    if (initialized_.exchange(false)) Cleanup();
}

OSStatus AUBase::Initialize() {
    for (UInt32 i = 0; i < NumberInputs(); ++i)
        GetInput(i).AllocateBuffer(maxFrames_);
    for (UInt32 i = 0; i < NumberOutputs(); ++i)
        GetOutput(i).AllocateBuffer(maxFrames_);
    return noErr;
}

OSStatus AUBase::Reset(AudioUnitScope, AudioUnitElement) {
    renderedTime_ = NeverRendered;
    return noErr;
}

OSStatus AUBase::GetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                              Float32& value) {
    value = GetElement(scope, element).GetParameter(id);
    return noErr;
}

OSStatus AUBase::SetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                              Float32 value, UInt32) {
    GetElement(scope, element).SetParameter(id, value);
    return noErr;
}

OSStatus AUBase::ScheduleParameters(const AudioUnitParameterEvent* events, UInt32 count) {
    for (const AudioUnitParameterEvent* event = events; event != events + count; ++event) {
        const auto& [scope, element, parameter, type, values] = *event;
        // Throws for one that there is not.
        GetElement(scope, element).GetParameter(parameter);
        // A ramp waits for the next render. Once the reserved room is full, it goes on below
        // instead, and its end value is set at once with offset 0.
        if (type == kParameterEvent_Ramped && ramps_.size() < ramps_.capacity()) {
            ramps_.push_back(*event);
            continue;
        }
        const bool isRamp = type == kParameterEvent_Ramped;
        const OSStatus result =
            SetParameter(parameter, scope, element, isRamp ? values.ramp.endValue : values.immediate.value,
                         isRamp ? 0 : values.immediate.bufferOffset);
        // The events before this one stay in effect.
        if (result != noErr) return result;
    }
    return noErr;
}

void AUBase::ApplyRamps(UInt32 frames) {
    for (const AudioUnitParameterEvent& event : ramps_) {
        const auto& ramp = event.eventValues.ramp;
        // Each ramp becomes one value for the whole block, the one it has at the block's end. From
        // 2 to 6 over 256 frames, starting at offset 64, a block of 128 has 64 frames passed,
        // which makes a part of 0.25 and the value 3. A ramp that is over gives its end value.
        const Float64 passed = static_cast<Float64>(frames) - ramp.startBufferOffset;
        const Float64 part =
            passed < ramp.durationInFrames ? std::max(passed, 0.0) / ramp.durationInFrames : 1.0;
        AUGuard([&] {
            return SetParameter(
                event.parameter, event.scope, event.element,
                static_cast<Float32>(ramp.startValue + part * (ramp.endValue - ramp.startValue)), 0);
        });
    }
    ramps_.clear();
}

OSStatus AUBase::Render(AudioUnitRenderActionFlags* flags, const AudioTimeStamp& time, UInt32 bus,
                        UInt32 frames, AudioBufferList& data) {
    AudioUnitRenderActionFlags unused = 0;
    AudioUnitRenderActionFlags& used = flags ? *flags : unused;
    const auto notify = [&](AudioUnitRenderActionFlags phase) {
        // Read once for each phase. A published list is not changed any more and stays until the
        // next DoInitialize, so this loop takes no lock against ChangeRenderNotifies.
        const CRenderNotifies* const notifies = renderNotifies_;
        if (!notifies) return;
        for (const CRenderNotify& listener : *notifies) {
            // A copy for each listener: what one writes there reaches neither the next one nor the
            // render.
            AudioUnitRenderActionFlags told = used | phase;
            listener.proc(listener.userData, &told, &time, bus, frames, &data);
        }
    };
    notify(kAudioUnitRenderAction_PreRender);
    const OSStatus result = AUGuard([&] { return DoRender(used, time, bus, frames, data); });
    if (result != noErr) lastRenderError_ = result;
    notify(kAudioUnitRenderAction_PostRender |
           (result == noErr ? 0u : kAudioUnitRenderAction_PostRenderError));
    return result;
}

OSStatus AUBase::DoRender(AudioUnitRenderActionFlags& flags, const AudioTimeStamp& time, UInt32 bus,
                          UInt32 frames, AudioBufferList& data) {
    if (!initialized_) return kAudioUnitErr_Uninitialized;
    if (frames > maxFrames_) return kAudioUnitErr_TooManyFramesToProcess;
    AUOutputElement& output = GetOutput(bus);
    const CAStreamBasicDescription& format = output.GetStreamFormat();
    if (data.mNumberBuffers != format.NumberBuffers()) return paramErr;
    // Null data is allowed: such a buffer can be pointed at the output's own memory below. Other
    // buffers must hold the block: 512 frames of 4 bytes need 2048. The product is made in 64 bits
    // so that it can't wrap.
    for (UInt32 i = 0; i < data.mNumberBuffers; ++i)
        if (data.mBuffers[i].mData && data.mBuffers[i].mDataByteSize < UInt64{frames} * format.mBytesPerFrame)
            return paramErr;
    ApplyRamps(frames);
    // With a buffer of its own the output renders there and the loop below hands the result over;
    // otherwise the host's buffers serve directly and there is nothing to copy.
    const bool own = output.WillAllocateBuffer();
    if (own)
        output.PrepareBuffer(frames);
    else
        output.SetBufferList(data);

    const OSStatus result = RenderBus(flags, time, bus, frames);
    if (result != noErr || !own) return result;
    const AudioBufferList& rendered = output.GetBufferList();
    for (UInt32 i = 0; i < std::min(data.mNumberBuffers, rendered.mNumberBuffers); ++i) {
        const AudioBuffer& source = rendered.mBuffers[i];
        AudioBuffer& target = data.mBuffers[i];
        // Without memory from the host, it gets a pointer into the output's buffer. Where both are
        // the same already, memcpy is left out, as its ranges must not overlap.
        if (!target.mData)
            target.mData = source.mData;
        else if (target.mData != source.mData)
            std::memcpy(target.mData, source.mData, source.mDataByteSize);
        target.mDataByteSize = source.mDataByteSize;
    }
    return noErr;
}

// Leaves the current list alone, as a render may be walking it: it copies the list, changes the
// copy and publishes that. Removing takes out each entry with the same function and user data.
void AUBase::ChangeRenderNotifies(const CRenderNotify& notify, bool add) {
    const std::lock_guard lock(listenersLock_);
    CRenderNotifies next;
    if (!renderNotifyLists_.empty()) next = *renderNotifyLists_.back();
    if (add)
        next.push_back(notify);
    else
        next.erase(std::remove_if(next.begin(), next.end(),
                                  [&](const CRenderNotify& other) {
                                      return other.proc == notify.proc && other.userData == notify.userData;
                                  }),
                   next.end());
    renderNotifyLists_.push_back(std::make_unique<const CRenderNotifies>(std::move(next)));
    renderNotifies_ = renderNotifyLists_.back().get();
}

void AUBase::RemovePropertyListener(const CListener& listener, bool hasUserData) {
    const std::lock_guard lock(listenersLock_);
    const auto isIt = [&](const CListener& l) {
        return l.id == listener.id && l.proc == listener.proc &&
               (!hasUserData || l.userData == listener.userData);
    };
    listeners_.erase(std::remove_if(listeners_.begin(), listeners_.end(), isIt), listeners_.end());
}

void AUBase::ForgetListeners() {
    const std::lock_guard lock(listenersLock_);
    listeners_.clear();
}

void AUBase::PropertyChanged(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element) {
    // From the last one on, so that none is left out when others go meanwhile.
    for (size_t i = SIZE_MAX; i > 0;) {
        CListener listener;
        {
            const std::lock_guard lock(listenersLock_);
            // The list may have shrunk while the lock was free. With three listeners the first to
            // be looked at is number 2; if it removes itself, two are left and number 1 is next.
            i = std::min(i, listeners_.size());
            if (i == 0) return;
            // A copy, called with the lock free, so that a listener may add or remove listeners
            // itself.
            listener = listeners_[--i];
        }
        if (listener.id == id) listener.proc(listener.userData, instance_, id, scope, element);
    }
}

bool AUMIDIEffectBase::CanDispatch(SInt16 what) const {
    return what == kMusicDeviceMIDIEventSelect || what == kMusicDeviceSysExSelect ||
           AUEffectBase::CanDispatch(what);
}

OSStatus AUMIDIEffectBase::Dispatch(const ComponentParameters& r) {
    switch (r.what) {
    case kMusicDeviceMIDIEventSelect: {
        // The status byte splits into kind and channel: 0x93 gives 0x90 and 3.
        const auto status = Get<UInt32>(r, 0);
        return HandleMidiEvent(status & 0xF0, status & 0x0F, static_cast<UInt8>(Get<UInt32>(r, 1)),
                               static_cast<UInt8>(Get<UInt32>(r, 2)), Get<UInt32>(r, 3));
    }
    case kMusicDeviceSysExSelect:
        // Accepted and dropped, so that the host gets no error.
        return noErr;
    default:
        return AUEffectBase::Dispatch(r);
    }
}
