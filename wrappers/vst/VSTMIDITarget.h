#pragma once

#include "audio/MIDIEvent.h"
#include "sdk/vst2/Interface.h"

#include <array>

namespace BriskExt::VSTPlugin {

// Collects the events that the plug-in sends with one block. Audio thread.
class CVSTMIDITarget : public virtual Brisk::Audio::MIDI::IMIDITarget {
public:
    static constexpr int32_t Capacity = 2048;

    CVSTMIDITarget();
    CVSTMIDITarget(const CVSTMIDITarget&) = delete;
    CVSTMIDITarget& operator=(const CVSTMIDITarget&) = delete;

    // False when there is no more room.
    bool SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) override;
    // Stops at the first event that finds no room.
    bool
    SendEvents(const Brisk::Containers::IConstVector<Brisk::Audio::MIDI::IConstMIDIEvent>& events) override;

    // In the form that the host takes.
    VstEvents* GetEvents() { return static_cast<VstEvents*>(static_cast<void*>(&list_)); }
    bool IsEmpty() const { return list_.count == 0; }
    void Clear() { list_.count = 0; }

private:
    // VstEvents with all its room.
    struct CList {
        int32_t count = 0;
        intptr_t reserved = 0;
        std::array<VstMidiEvent*, Capacity> events;
    };

    CList list_;
    std::array<VstMidiEvent, Capacity> records_;
};

} // namespace BriskExt::VSTPlugin
