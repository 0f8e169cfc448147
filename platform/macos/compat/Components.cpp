#include "platform/macos/compat/ComponentObjects.h"

#include <cstring>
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

} // namespace

Component RegisterComponent(ComponentDescription* description, ComponentRoutine entry, SInt16, Handle, Handle,
                            Handle) {
    return new ComponentRecord{*description, entry};
}

OSErr UnregisterComponent(Component component) {
    delete component;
    return noErr;
}

OSErr GetComponentInfo(Component component, ComponentDescription* description, Handle, Handle, Handle) {
    *description = component->description;
    return noErr;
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
