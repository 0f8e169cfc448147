#pragma once

#include <AudioUnit/AudioUnit.h>

namespace Brisk::Audio::AUHost {

// False when the unit does not have the property; the value may have changed all the same.
template <class T>
bool GetUnitProperty(AudioUnit unit, AudioUnitPropertyID id, T& value,
                     AudioUnitScope scope = kAudioUnitScope_Global, AudioUnitElement element = 0) {
    UInt32 size = sizeof value;
    return unit && AudioUnitGetProperty(unit, id, scope, element, &value, &size) == noErr && size > 0;
}

template <class T>
OSStatus SetUnitProperty(AudioUnit unit, AudioUnitPropertyID id, const T& value,
                         AudioUnitScope scope = kAudioUnitScope_Global, AudioUnitElement element = 0) {
    return AudioUnitSetProperty(unit, id, scope, element, &value, sizeof value);
}

// In bytes; 0 when the unit does not have the property.
inline UInt32 GetUnitPropertySize(AudioUnit unit, AudioUnitPropertyID id) {
    UInt32 size = 0;
    const bool exists =
        unit && AudioUnitGetPropertyInfo(unit, id, kAudioUnitScope_Global, 0, &size, nullptr) == noErr;
    return exists ? size : 0;
}

} // namespace Brisk::Audio::AUHost
