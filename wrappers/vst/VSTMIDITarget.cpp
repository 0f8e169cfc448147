#include "wrappers/vst/VSTMIDITarget.h"

namespace BriskExt::VSTPlugin {

bool CVSTMIDITarget::SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) {
    return events_.Add(event.GetData(), event.GetByteCount(), static_cast<int32_t>(event.GetTime()));
}

bool CVSTMIDITarget::SendEvents(
    const Brisk::Containers::IConstVector<Brisk::Audio::MIDI::IConstMIDIEvent>& events) {
    for (int32_t i = 0; i < events.GetCount(); ++i)
        if (!SendEvent(events.GetAt(i))) return false;
    return true;
}

} // namespace BriskExt::VSTPlugin
