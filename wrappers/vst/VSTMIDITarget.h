#pragma once

#include "audio/MIDIEvent.h"
#include "sdk/vst2/MidiEvents.h"

namespace BriskExt::VSTPlugin {

// Collects the events that the plug-in sends with one block. Audio thread.
class CVSTMIDITarget : public Brisk::Audio::MIDI::CMIDITarget {
public:
    static constexpr int32_t Capacity = 2048;

    // False when there is no more room.
    bool SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) override;

    // In the form that the host takes.
    VstEvents* GetEvents() { return events_.Get(); }
    bool IsEmpty() const { return events_.IsEmpty(); }
    void Clear() { events_.Clear(); }

private:
    TVstMidiEvents<Capacity> events_;
};

} // namespace BriskExt::VSTPlugin
