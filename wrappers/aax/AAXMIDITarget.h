#pragma once

#include "audio/MIDIEvent.h"
#include "sdk/aax/Interface.h"

namespace BriskExt::AAXPlugin {

// Sends the events of one block to the host. Audio thread.
class CAAXMIDITarget : public virtual Brisk::Audio::MIDI::IMIDITarget {
public:
    explicit CAAXMIDITarget(AAX_IMIDINode& node) : node_(node) {}

    // At most four bytes. False when the host does not take it.
    bool SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) override;
    // Stops at the first event that the host does not take.
    bool
    SendEvents(const Brisk::Containers::IConstVector<Brisk::Audio::MIDI::IConstMIDIEvent>& events) override;

private:
    AAX_IMIDINode& node_;
};

} // namespace BriskExt::AAXPlugin
