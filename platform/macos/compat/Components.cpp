#include "platform/macos/compat/ComponentObjects.h"

#include <algorithm>
#include <cstring>
#include <list>
#include <memory>

namespace {

// Sends a request with its arguments.
template <class... Arguments>
OSStatus Call(ComponentInstance instance, SInt16 request, Arguments... arguments) {
    ComponentParameters parameters{};
    static_assert(sizeof...(arguments) < sizeof parameters.params / sizeof *parameters.params);
    parameters.what = request;
    parameters.paramSize = sizeof...(arguments) * sizeof *parameters.params;
    parameters.params[0] = reinterpret_cast<intptr_t>(instance);
    intptr_t* slot = parameters.params;
    (std::memcpy(++slot, &arguments, sizeof arguments), ...);
    return instance->entry(&parameters, instance->storage);
}

struct CRegistry {
    using CComponents = std::list<std::unique_ptr<ComponentRecord>>;

    CComponents::iterator Find(Component component) {
        return std::find_if(components.begin(), components.end(),
                            [=](const auto& other) { return other.get() == component; });
    }

    std::mutex lock;
    CComponents components;
};

CRegistry& GetRegistry() {
    static CRegistry registry;
    return registry;
}

} // namespace

Component RegisterComponent(ComponentDescription* description, ComponentRoutine entry, SInt16, Handle name,
                            Handle, Handle) {
    auto component = std::make_unique<ComponentRecord>(ComponentRecord{*description, entry, {}});
    if (GetHandleSize(name) > 0) component->name.assign(*name + 1, static_cast<UInt8>(**name));
    CRegistry& registry = GetRegistry();
    const std::lock_guard guard(registry.lock);
    return registry.components.emplace_back(std::move(component)).get();
}

OSErr UnregisterComponent(Component component) {
    CRegistry& registry = GetRegistry();
    const std::lock_guard guard(registry.lock);
    registry.components.erase(registry.Find(component));
    return noErr;
}

Component FindNextComponent(Component previous, ComponentDescription* description) {
    const auto fits = [](OSType wanted, OSType code) { return wanted == 0 || wanted == code; };
    CRegistry& registry = GetRegistry();
    const std::lock_guard guard(registry.lock);
    const auto end = registry.components.end();
    auto first = previous ? registry.Find(previous) : registry.components.begin();
    if (previous && first != end) ++first;
    const auto found = std::find_if(first, end, [&](const auto& component) {
        const ComponentDescription& other = component->description;
        return fits(description->componentType, other.componentType) &&
               fits(description->componentSubType, other.componentSubType) &&
               fits(description->componentManufacturer, other.componentManufacturer);
    });
    return found == end ? nullptr : found->get();
}

OSErr GetComponentInfo(Component component, ComponentDescription* description, Handle name, Handle, Handle) {
    *description = component->description;
    if (!name) return noErr;
    const std::string& text = component->name;
    SetHandleSize(name, text.empty() ? 0 : static_cast<SInt32>(text.size()) + 1);
    if (text.empty()) return noErr;
    **name = static_cast<char>(text.size());
    std::copy(text.begin(), text.end(), *name + 1);
    return noErr;
}

ComponentInstance OpenComponent(Component component) {
    ComponentInstance instance = nullptr;
    OpenAComponent(component, &instance);
    return instance;
}

OSErr OpenAComponent(Component component, ComponentInstance* instance) {
    auto opened = std::make_unique<ComponentInstanceRecord>(*component);
    const auto result = static_cast<OSErr>(Call(opened.get(), kComponentOpenSelect));
    *instance = result == noErr ? opened.release() : nullptr;
    return result;
}

OSErr CloseComponent(ComponentInstance instance) {
    const std::unique_ptr<ComponentInstanceRecord> closed(instance);
    return static_cast<OSErr>(Call(instance, kComponentCloseSelect));
}

SInt32 CallComponentCanDo(ComponentInstance instance, SInt16 what) {
    return Call(instance, kComponentCanDoSelect, what);
}

void SetComponentInstanceStorage(ComponentInstance instance, Handle storage) { instance->storage = storage; }

OSStatus AudioUnitInitialize(AudioUnit unit) { return Call(unit, kAudioUnitInitializeSelect); }

OSStatus AudioUnitUninitialize(AudioUnit unit) { return Call(unit, kAudioUnitUninitializeSelect); }

OSStatus AudioUnitGetPropertyInfo(AudioUnit unit, AudioUnitPropertyID property, AudioUnitScope scope,
                                  AudioUnitElement element, UInt32* size, Boolean* writable) {
    return Call(unit, kAudioUnitGetPropertyInfoSelect, property, scope, element, size, writable);
}

OSStatus AudioUnitGetProperty(AudioUnit unit, AudioUnitPropertyID property, AudioUnitScope scope,
                              AudioUnitElement element, void* data, UInt32* size) {
    return Call(unit, kAudioUnitGetPropertySelect, property, scope, element, data, size);
}

OSStatus AudioUnitSetProperty(AudioUnit unit, AudioUnitPropertyID property, AudioUnitScope scope,
                              AudioUnitElement element, const void* data, UInt32 size) {
    return Call(unit, kAudioUnitSetPropertySelect, property, scope, element, data, size);
}

OSStatus AudioUnitAddRenderNotify(AudioUnit unit, AURenderCallback callback, void* userData) {
    return Call(unit, kAudioUnitAddRenderNotifySelect, callback, userData);
}

OSStatus AudioUnitRemoveRenderNotify(AudioUnit unit, AURenderCallback callback, void* userData) {
    return Call(unit, kAudioUnitRemoveRenderNotifySelect, callback, userData);
}

OSStatus AudioUnitAddPropertyListener(AudioUnit unit, AudioUnitPropertyID property,
                                      AudioUnitPropertyListenerProc listener, void* userData) {
    return Call(unit, kAudioUnitAddPropertyListenerSelect, property, listener, userData);
}

OSStatus AudioUnitRemovePropertyListenerWithUserData(AudioUnit unit, AudioUnitPropertyID property,
                                                     AudioUnitPropertyListenerProc listener, void* userData) {
    return Call(unit, kAudioUnitRemovePropertyListenerWithUserDataSelect, property, listener, userData);
}

OSStatus AudioUnitGetParameter(AudioUnit unit, AudioUnitParameterID parameter, AudioUnitScope scope,
                               AudioUnitElement element, AudioUnitParameterValue* value) {
    return Call(unit, kAudioUnitGetParameterSelect, parameter, scope, element, value);
}

OSStatus AudioUnitSetParameter(AudioUnit unit, AudioUnitParameterID parameter, AudioUnitScope scope,
                               AudioUnitElement element, AudioUnitParameterValue value, UInt32 offset) {
    return Call(unit, kAudioUnitSetParameterSelect, parameter, scope, element, value, offset);
}

OSStatus AudioUnitScheduleParameters(AudioUnit unit, const AudioUnitParameterEvent* events, UInt32 count) {
    return Call(unit, kAudioUnitScheduleParametersSelect, events, count);
}

OSStatus AudioUnitReset(AudioUnit unit, AudioUnitScope scope, AudioUnitElement element) {
    return Call(unit, kAudioUnitResetSelect, scope, element);
}

OSStatus AudioUnitRender(AudioUnit unit, AudioUnitRenderActionFlags* flags, const AudioTimeStamp* time,
                         UInt32 bus, UInt32 frames, AudioBufferList* data) {
    return Call(unit, kAudioUnitRenderSelect, flags, time, bus, frames, data);
}

OSStatus MusicDeviceMIDIEvent(AudioUnit unit, UInt32 status, UInt32 data1, UInt32 data2, UInt32 offset) {
    return Call(unit, kMusicDeviceMIDIEventSelect, status, data1, data2, offset);
}

OSStatus MusicDeviceSysEx(AudioUnit unit, const UInt8* data, UInt32 length) {
    return Call(unit, kMusicDeviceSysExSelect, data, length);
}
