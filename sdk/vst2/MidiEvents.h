#pragma once

#include "sdk/vst2/Interface.h"

#include <algorithm>
#include <array>

// A VstEvents with room for many MIDI events, which it owns: filling it allocates nothing.
template <int32_t Capacity>
class TVstMidiEvents {
public:
    TVstMidiEvents() {
        std::transform(records_.begin(), records_.end(), list_.events.begin(),
                       [](VstMidiEvent& record) { return &record; });
    }
    TVstMidiEvents(const TVstMidiEvents&) = delete;
    TVstMidiEvents& operator=(const TVstMidiEvents&) = delete;

    // The next event, of which only type and size are set; null when there is no more room.
    VstMidiEvent* Add() {
        if (list_.count >= Capacity) return nullptr;
        VstMidiEvent& record = records_[static_cast<size_t>(list_.count++)];
        record = {};
        record.type = kVstMidiType;
        record.byteSize = sizeof(VstMidiEvent);
        return &record;
    }
    // A short message; bytes beyond the fourth are left out. False when there is no more room.
    bool Add(const uint8_t* data, size_t byteCount, int32_t deltaFrames) {
        VstMidiEvent* const record = Add();
        if (!record) return false;
        record->deltaFrames = deltaFrames;
        if (data) std::copy_n(data, std::min(byteCount, sizeof record->midiData), record->midiData);
        return true;
    }
    bool IsEmpty() const { return list_.count == 0; }
    void Clear() { list_.count = 0; }

    // As the other side takes it.
    VstEvents* Get() { return static_cast<VstEvents*>(static_cast<void*>(&list_)); }

private:
    struct CList {
        int32_t count = 0;
        intptr_t reserved = 0;
        std::array<VstMidiEvent*, Capacity> events;
    };

    CList list_;
    std::array<VstMidiEvent, Capacity> records_;
};
