#pragma once

#include <AudioUnit/AudioUnit.h>

#include <algorithm>
#include <vector>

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

// A global property with any number of entries. Empty when the unit does not have it.
template <class T>
std::vector<T> GetUnitList(AudioUnit unit, AudioUnitPropertyID id) {
    // More than any unit has.
    constexpr size_t MaxEntries = 1 << 16;
    UInt32 size = 0;
    if (!unit || AudioUnitGetPropertyInfo(unit, id, kAudioUnitScope_Global, 0, &size, nullptr) != noErr)
        return {};
    std::vector<T> entries(std::min(size / sizeof(T), MaxEntries));
    size = static_cast<UInt32>(entries.size() * sizeof(T));
    if (size == 0 ||
        AudioUnitGetProperty(unit, id, kAudioUnitScope_Global, 0, entries.data(), &size) != noErr)
        return {};
    entries.resize(std::min(entries.size(), size / sizeof(T)));
    return entries;
}

} // namespace Brisk::Audio::AUHost
