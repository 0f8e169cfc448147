/*
 * Adds an event's bytes and time, cut to 32 bits, to the block's list.
 */
#include "wrappers/vst/VSTMIDITarget.h"

namespace BriskExt::VSTPlugin {

bool CVSTMIDITarget::SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) {
    return events_.Add(event.GetData(), event.GetByteCount(), static_cast<int32_t>(event.GetTime()));
}

} // namespace BriskExt::VSTPlugin
