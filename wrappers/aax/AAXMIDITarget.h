#pragma once

#include "audio/MIDIEvent.h"
#include "sdk/aax/Interface.h"

namespace BriskExt::AAXPlugin {

// Sends the events of one block to the host. Audio thread.
class CAAXMIDITarget : public Brisk::Audio::MIDI::CMIDITarget {
public:
    explicit CAAXMIDITarget(AAX_IMIDINode& node) : node_(node) {}

    // At most four bytes. False when the host does not take it.
    bool SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) override;

private:
    AAX_IMIDINode& node_;
};

} // namespace BriskExt::AAXPlugin
