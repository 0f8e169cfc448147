#pragma once

#include "audio/MIDIEvent.h"

#include <AudioUnit/AudioUnit.h>

namespace BriskExt::AUPlugin {

// Sends the events of one block to the host. Audio thread.
class CAUMIDITarget : public Brisk::Audio::MIDI::CMIDITarget {
public:
    // The time is that of the block.
    CAUMIDITarget(const AUMIDIOutputCallbackStruct& host, const AudioTimeStamp& time)
        : host_(host), time_(time) {}

    // False when the host does not take it.
    bool SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) override;

    // At the start of the block.
    bool SendNow(const Brisk::Audio::MIDI::IConstMIDIEvent& event) const { return Send(event, time_); }

private:
    bool Send(const Brisk::Audio::MIDI::IConstMIDIEvent& event, const AudioTimeStamp& time) const;

    const AUMIDIOutputCallbackStruct host_;
    const AudioTimeStamp time_;
};

} // namespace BriskExt::AUPlugin
