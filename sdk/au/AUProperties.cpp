/*
 * Answers the host's questions about properties and carries out its changes, from a table of fixed
 * facts and the unit's current state. GetPropertyInfo comes first on both paths: DoGetProperty
 * uses it to check the room before GetProperty writes, and SetProperty uses it to refuse what is
 * unknown, out of scope or not writable. GetProperty itself checks neither scope nor room, so it
 * depends on that order. Saved state and presets meet in presetNumber_ and presetName_.
 * AUEffectBase answers two more properties and passes the others on.
 */
#include "sdk/au/AUBase.h"

#include <algorithm>
#include <cstring>

namespace {

// One bit for each scope, so that a table entry can name several. Global, input and output are
// scopes 0, 1 and 2, which gives 1, 2 and 4; Input | Output is 6.
enum : unsigned {
    Global = 1 << kAudioUnitScope_Global,
    Input = 1 << kAudioUnitScope_Input,
    Output = 1 << kAudioUnitScope_Output
};

struct CProperty {
    AudioUnitPropertyID id;
    // Where there is one.
    unsigned scopes;
    // Of one entry in a list.
    UInt32 size;
    // A starting value: GetPropertyInfo replaces it for bus counts, formats, sample rates and
    // channel layouts, where the answer depends on the unit.
    bool writable;
};

// A property needs an entry here to get past AUBase::GetPropertyInfo, and a case in GetProperty or
// SetProperty to do something. Connections, render callbacks and host callbacks have a case in
// SetProperty alone, so reading them ends in the default there. The size of a channel layout is 1
// because its count is already in bytes.
constexpr CProperty Properties[] = {
    {kAudioUnitProperty_ClassInfo, Global, sizeof(CFPropertyListRef), true},
    {kAudioUnitProperty_MakeConnection, Input, sizeof(AudioUnitConnection), true},
    {kAudioUnitProperty_SampleRate, Input | Output, sizeof(Float64), true},
    {kAudioUnitProperty_ParameterList, Global, sizeof(AudioUnitParameterID), false},
    {kAudioUnitProperty_ParameterInfo, Global, sizeof(AudioUnitParameterInfo), false},
    {kAudioUnitProperty_StreamFormat, Input | Output, sizeof(AudioStreamBasicDescription), true},
    {kAudioUnitProperty_ElementCount, Global | Input | Output, sizeof(UInt32), true},
    {kAudioUnitProperty_Latency, Global, sizeof(Float64), false},
    {kAudioUnitProperty_SupportedNumChannels, Global, sizeof(AUChannelInfo), false},
    {kAudioUnitProperty_MaximumFramesPerSlice, Global, sizeof(UInt32), true},
    {kAudioUnitProperty_AudioChannelLayout, Input | Output, 1, true},
    {kAudioUnitProperty_TailTime, Global, sizeof(Float64), false},
    {kAudioUnitProperty_LastRenderError, Global, sizeof(OSStatus), false},
    {kAudioUnitProperty_SetRenderCallback, Input, sizeof(AURenderCallbackStruct), true},
    {kAudioUnitProperty_FactoryPresets, Global, sizeof(CFArrayRef), false},
    {kAudioUnitProperty_HostCallbacks, Global, sizeof(HostCallbackInfo), true},
    {kAudioUnitProperty_ElementName, Input | Output, sizeof(CFStringRef), true},
    {kAudioUnitProperty_SupportedChannelLayoutTags, Input | Output, sizeof(AudioChannelLayoutTag), false},
    {kAudioUnitProperty_PresentPreset, Global, sizeof(AUPreset), true},
    {kAudioUnitProperty_ShouldAllocateBuffer, Input | Output, sizeof(UInt32), true},
};

// Writes exactly sizeof(T) bytes, so T must have the size that the table gives for the property.
// Copying bytes asks no alignment of the host's memory.
template <class T>
OSStatus Put(void* data, const T& value) {
    std::memcpy(data, &value, sizeof value);
    return noErr;
}

// Throws when the value is missing or too short. A longer one is accepted and its remaining bytes
// are ignored.
template <class T>
T Take(const void* data, UInt32 size) {
    if (!data || size < sizeof(T)) throw OSStatus{kAudioUnitErr_InvalidPropertyValue};
    T value;
    std::memcpy(&value, data, sizeof value);
    return value;
}

// Adds a reference for whoever receives the text, so the unit can replace its own later without
// taking the host's away. Null stays null.
CFStringRef Share(CFStringRef text) { return text ? static_cast<CFStringRef>(CFRetain(text)) : nullptr; }

// The code is stored as a signed number of 32 bits, and HasNumber reads it back the same way, so
// codes with the top bit set still compare equal. The dictionary keeps its own reference; the
// local one goes at the end.
void SetNumber(CFMutableDictionaryRef dictionary, CFStringRef key, OSType value) {
    const Brisk::TReleased<CFNumberRef> number(CFNumberCreate(nullptr, kCFNumberSInt32Type, &value));
    CFDictionarySetValue(dictionary, key, number.get());
}

// The state comes from outside, so the entry may be absent or of another type. Both count as no
// match, and the type is checked before the value is read as a number.
bool HasNumber(CFDictionaryRef dictionary, CFStringRef key, OSType expected) {
    const auto number = static_cast<CFNumberRef>(CFDictionaryGetValue(dictionary, key));
    OSType value = 0;
    return number && CFGetTypeID(number) == CFNumberGetTypeID() &&
           CFNumberGetValue(number, kCFNumberSInt32Type, &value) && value == expected;
}

} // namespace

// On entry the size is the room that the host has, on success what was written; on failure it
// stays as it was. A stream format needs 40 bytes, so room for 36 gives
// kAudioUnitErr_InvalidPropertyValue and nothing is written.
OSStatus AUBase::DoGetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                               void* data, UInt32* size) {
    if (!data || !size) return paramErr;
    UInt32 needed = 0;
    bool writable = false;
    OSStatus result = GetPropertyInfo(id, scope, element, needed, writable);
    if (result == noErr && *size < needed) result = kAudioUnitErr_InvalidPropertyValue;
    if (result == noErr) result = GetProperty(id, scope, element, data);
    if (result == noErr) *size = needed;
    return result;
}

OSStatus AUBase::GetPropertyInfo(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                 UInt32& size, bool& writable) {
    const auto* const property = std::find_if(std::begin(Properties), std::end(Properties),
                                              [=](const CProperty& p) { return p.id == id; });
    if (property == std::end(Properties)) return kAudioUnitErr_InvalidProperty;
    // The limit comes first because it keeps the shift in range, and later the index into
    // elements_ too. For a property with Input | Output, the global scope gives 6 & 1 = 0 and is
    // refused.
    if (scope > kAudioUnitScope_Output || (property->scopes & 1u << scope) == 0)
        return kAudioUnitErr_InvalidScope;
    // The element may be a parameter, and there may be no buses to count.
    if (id != kAudioUnitProperty_ParameterInfo && id != kAudioUnitProperty_ElementCount)
        GetElement(scope, element);

    writable = property->writable;
    // How many entries the value has. Zero means that the unit does not offer the property at
    // present, which the host hears as kAudioUnitErr_InvalidProperty.
    UInt32 count = 1;
    switch (id) {
    case kAudioUnitProperty_ParameterList:
        count = Globals().NumberParameters();
        break;
    case kAudioUnitProperty_ElementCount:
        writable = BusCountWritable(scope);
        break;
    case kAudioUnitProperty_StreamFormat:
    case kAudioUnitProperty_SampleRate:
        writable = StreamFormatWritable(scope, element);
        break;
    case kAudioUnitProperty_SupportedNumChannels:
        count = SupportedNumChannels(nullptr);
        break;
    // The count is the layout's size in bytes, and the bus also decides whether it is writable.
    case kAudioUnitProperty_AudioChannelLayout:
        count = GetIOElement(scope, element).GetAudioChannelLayout(nullptr, writable);
        break;
    case kAudioUnitProperty_SupportedChannelLayoutTags:
        count = GetIOElement(scope, element).GetChannelLayoutTags(nullptr);
        break;
    // A yes or no serves as the count here and for the presets: true is one entry, false makes the
    // property unavailable.
    case kAudioUnitProperty_TailTime:
        count = SupportsTail();
        break;
    case kAudioUnitProperty_FactoryPresets:
        count = GetPresets(nullptr) == noErr;
        break;
    default:
        break;
    }
    // Three layout tags of 4 bytes each give 12; a layout of 32 bytes gives 1 * 32.
    size = property->size * count;
    return count > 0 ? OSStatus{noErr} : OSStatus{kAudioUnitErr_InvalidProperty};
}

OSStatus AUBase::GetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                             void* data) {
    switch (id) {
    case kAudioUnitProperty_ClassInfo:
        return SaveState(static_cast<CFPropertyListRef*>(data));
    case kAudioUnitProperty_SampleRate:
        return Put(data, GetIOElement(scope, element).GetStreamFormat().mSampleRate);
    case kAudioUnitProperty_ParameterList:
        for (AudioUnitParameterID i = 0; i < Globals().NumberParameters(); ++i)
            static_cast<AudioUnitParameterID*>(data)[i] = i;
        return noErr;
    // The element is the parameter's number here, which is why GetPropertyInfo does not look it up
    // as an element.
    case kAudioUnitProperty_ParameterInfo:
        return GetParameterInfo(scope, element, *static_cast<AudioUnitParameterInfo*>(data));
    case kAudioUnitProperty_StreamFormat:
        // The type is spelled out so that the plain structure is written, with the size that the
        // table promises, and not the class around it.
        return Put<AudioStreamBasicDescription>(data, GetIOElement(scope, element).GetStreamFormat());
    case kAudioUnitProperty_ElementCount:
        return Put(data, static_cast<UInt32>(elements_[scope].size()));
    case kAudioUnitProperty_Latency:
        return Put(data, GetLatency());
    // The unit gives a pointer to its own entries, which are copied into the host's array. Their
    // number must be the one that GetPropertyInfo got with null, as the room was measured by it.
    case kAudioUnitProperty_SupportedNumChannels: {
        const AUChannelInfo* infos = nullptr;
        const UInt32 count = SupportedNumChannels(&infos);
        std::copy_n(infos, count, static_cast<AUChannelInfo*>(data));
        return noErr;
    }
    case kAudioUnitProperty_MaximumFramesPerSlice:
        return Put(data, maxFrames_);
    case kAudioUnitProperty_AudioChannelLayout: {
        bool writable = false;
        GetIOElement(scope, element).GetAudioChannelLayout(static_cast<AudioChannelLayout*>(data), writable);
        return noErr;
    }
    case kAudioUnitProperty_TailTime:
        return Put(data, GetTailTime());
    case kAudioUnitProperty_LastRenderError:
        // Reading clears the error. The exchange does both in one step, so a failure that the
        // audio thread stores meanwhile is either returned now or kept for the next question.
        return Put(data, lastRenderError_.exchange(noErr));
    case kAudioUnitProperty_FactoryPresets:
        return GetPresets(static_cast<CFArrayRef*>(data));
    case kAudioUnitProperty_ElementName:
        return Put(data, Share(GetElement(scope, element).GetName()));
    case kAudioUnitProperty_SupportedChannelLayoutTags:
        GetIOElement(scope, element).GetChannelLayoutTags(static_cast<AudioChannelLayoutTag*>(data));
        return noErr;
    case kAudioUnitProperty_PresentPreset:
        return Put(data, AUPreset{presetNumber_, Share(presetName_.get())});
    case kAudioUnitProperty_ShouldAllocateBuffer:
        return Put(data, UInt32{GetIOElement(scope, element).WillAllocateBuffer()});
    default:
        return kAudioUnitErr_InvalidProperty;
    }
}

// The needed size is not compared here, since several properties accept null or lengths of their
// own. Take checks the values of fixed size.
OSStatus AUBase::SetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                             const void* data, UInt32 size) {
    UInt32 needed = 0;
    bool writable = false;
    const OSStatus result = GetPropertyInfo(id, scope, element, needed, writable);
    if (result != noErr) return result;
    if (!writable) return kAudioUnitErr_PropertyNotWritable;

    switch (id) {
    case kAudioUnitProperty_ClassInfo:
        return RestoreState(Take<CFPropertyListRef>(data, size));
    case kAudioUnitProperty_MakeConnection:
        GetInput(element).SetConnection(Take<AudioUnitConnection>(data, size));
        return noErr;
    // Replaces the rate in a copy of the current format, so the change passes the same checks as a
    // whole new format.
    case kAudioUnitProperty_SampleRate: {
        CAStreamBasicDescription format = GetIOElement(scope, element).GetStreamFormat();
        format.mSampleRate = Take<Float64>(data, size);
        return SetStreamFormat(scope, element, format);
    }
    case kAudioUnitProperty_StreamFormat:
        return SetStreamFormat(scope, element,
                               CAStreamBasicDescription(Take<AudioStreamBasicDescription>(data, size)));
    case kAudioUnitProperty_ElementCount:
        SetBusCount(scope, Take<UInt32>(data, size));
        return noErr;
    case kAudioUnitProperty_MaximumFramesPerSlice:
        if (initialized_) return kAudioUnitErr_Initialized;
        maxFrames_ = Take<UInt32>(data, size);
        return noErr;
    case kAudioUnitProperty_AudioChannelLayout: {
        AUIOElement& bus = GetIOElement(scope, element);
        // Null is a request of its own here: it removes the layout.
        if (!data) return bus.RemoveAudioChannelLayout();
        constexpr UInt32 headerSize = offsetof(AudioChannelLayout, mChannelDescriptions);
        const auto& layout = *static_cast<const AudioChannelLayout*>(data);
        // The header must be there before GetSize may look at the layout, whose length depends on
        // the number of descriptions in it. A header of 12 bytes and two descriptions of 20 need
        // 52.
        if (size < headerSize || size < CAAudioChannelLayout::GetSize(layout))
            return kAudioUnitErr_InvalidPropertyValue;
        return bus.SetAudioChannelLayout(layout);
    }
    case kAudioUnitProperty_SetRenderCallback:
        GetInput(element).SetCallback(Take<AURenderCallbackStruct>(data, size));
        return noErr;
    case kAudioUnitProperty_HostCallbacks:
        // Older hosts know fewer functions.
        hostCallbacks_ = {};
        // Functions beyond the host's size stay null, and bytes beyond the known structure are
        // dropped. With 64-bit pointers, 24 bytes bring the user data and the first two functions.
        // Null data leaves them all cleared.
        if (data) std::memcpy(&hostCallbacks_, data, std::min<size_t>(size, sizeof hostCallbacks_));
        return noErr;
    case kAudioUnitProperty_ElementName:
        GetElement(scope, element).SetName(Take<CFStringRef>(data, size));
        return noErr;
    case kAudioUnitProperty_PresentPreset:
        return SetPresentPreset(Take<AUPreset>(data, size));
    case kAudioUnitProperty_ShouldAllocateBuffer:
        if (initialized_) return kAudioUnitErr_Initialized;
        GetIOElement(scope, element).SetWillAllocateBuffer(Take<UInt32>(data, size) != 0);
        return noErr;
    default:
        return kAudioUnitErr_InvalidProperty;
    }
}

// Checks the format before the virtual ChangeStreamFormat, so an override called from here gets a
// valid one, along with the format still in force.
OSStatus AUBase::SetStreamFormat(AudioUnitScope scope, AudioUnitElement element,
                                 const CAStreamBasicDescription& format) {
    if (!format.IsValid()) return kAudioUnitErr_FormatNotSupported;
    return ChangeStreamFormat(scope, element, GetIOElement(scope, element).GetStreamFormat(), format);
}

// Stores the format without touching the bus's buffers; these keep their old shape until
// AllocateBuffer is called.
OSStatus AUBase::ChangeStreamFormat(AudioUnitScope scope, AudioUnitElement element,
                                    const CAStreamBasicDescription&, const CAStreamBasicDescription& next) {
    GetIOElement(scope, element).SetStreamFormat(next);
    return noErr;
}

// The caller owns the new dictionary. It is mutable, so an override can call this first and then
// add its own entries. The three component codes are what RestoreState compares later.
OSStatus AUBase::SaveState(CFPropertyListRef* state) {
    const CFMutableDictionaryRef dictionary = CFDictionaryCreateMutable(
        nullptr, 0, &kCFTypeDictionaryKeyCallBacks, &kCFTypeDictionaryValueCallBacks);
    *state = dictionary;
    const ComponentDescription description = GetComponentDescription();
    SetNumber(dictionary, CFSTR("version"), 0);
    SetNumber(dictionary, CFSTR("type"), description.componentType);
    SetNumber(dictionary, CFSTR("subtype"), description.componentSubType);
    SetNumber(dictionary, CFSTR("manufacturer"), description.componentManufacturer);
    CFDictionarySetValue(dictionary, CFSTR("name"), presetName_.get());
    return noErr;
}

// Type, subtype and manufacturer must all match before anything is changed, so a refused state
// leaves the current preset alone. The name is optional: without a usable one the preset stays as
// it is.
OSStatus AUBase::RestoreState(CFPropertyListRef state) {
    if (!state || CFGetTypeID(state) != CFDictionaryGetTypeID()) return kAudioUnitErr_InvalidPropertyValue;
    const auto dictionary = static_cast<CFDictionaryRef>(state);
    const ComponentDescription description = GetComponentDescription();
    if (!HasNumber(dictionary, CFSTR("type"), description.componentType) ||
        !HasNumber(dictionary, CFSTR("subtype"), description.componentSubType) ||
        !HasNumber(dictionary, CFSTR("manufacturer"), description.componentManufacturer))
        return kAudioUnitErr_InvalidPropertyValue;
    const auto name = static_cast<CFStringRef>(CFDictionaryGetValue(dictionary, CFSTR("name")));
    if (name && CFGetTypeID(name) == CFStringGetTypeID()) {
        // The number -1 marks a preset that is not one of the factory's. The host set the state
        // and not the preset, so it has to be told that this changed too.
        SetAFactoryPresetAsCurrent({-1, name});
        PropertyChanged(kAudioUnitProperty_PresentPreset, kAudioUnitScope_Global, 0);
    }
    return noErr;
}

// Numbers from 0 up are factory presets, which the unit has to load. A negative one changes just
// the number and name and leaves the parameters alone.
OSStatus AUBase::SetPresentPreset(const AUPreset& preset) {
    if (preset.presetNumber >= 0) return NewFactoryPresetSet(preset);
    SetAFactoryPresetAsCurrent(preset);
    return noErr;
}

void AUBase::SetAFactoryPresetAsCurrent(const AUPreset& preset) {
    presetNumber_ = preset.presetNumber;
    // Without a name the old one stays, though the number has changed. The new text is retained
    // before the old is released, so passing the current name again is fine.
    if (preset.presetName) presetName_.reset(Share(preset.presetName));
}

// The two properties of an effect are settled before the table is asked, as it does not list them.
// For them the element is not looked at.
OSStatus AUEffectBase::GetPropertyInfo(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                       UInt32& size, bool& writable) {
    if (id != kAudioUnitProperty_BypassEffect && id != kAudioUnitProperty_InPlaceProcessing)
        return AUBase::GetPropertyInfo(id, scope, element, size, writable);
    if (scope != kAudioUnitScope_Global) return kAudioUnitErr_InvalidScope;
    size = sizeof(UInt32);
    writable = true;
    return noErr;
}

OSStatus AUEffectBase::GetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                   void* data) {
    // Widened from bool to UInt32, to fill the 4 bytes that GetPropertyInfo announced.
    if (id == kAudioUnitProperty_BypassEffect) return Put(data, UInt32{bypass_});
    if (id == kAudioUnitProperty_InPlaceProcessing) return Put(data, UInt32{inPlace_});
    return AUBase::GetProperty(id, scope, element, data);
}

OSStatus AUEffectBase::SetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                   const void* data, UInt32 size) {
    if (id != kAudioUnitProperty_BypassEffect && id != kAudioUnitProperty_InPlaceProcessing)
        return AUBase::SetProperty(id, scope, element, data, size);
    // Checked again because this path does not go through GetPropertyInfo as AUBase::SetProperty
    // does.
    if (scope != kAudioUnitScope_Global) return kAudioUnitErr_InvalidScope;
    const bool on = Take<UInt32>(data, size) != 0;
    // Bypass goes through the virtual method so that a derived unit can react to it; processing in
    // place is just a flag.
    if (id == kAudioUnitProperty_BypassEffect)
        SetBypassEffect(on);
    else
        inPlace_ = on;
    return noErr;
}
