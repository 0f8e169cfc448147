#include "wrappers/vst/VSTMIDITarget.h"

#include <algorithm>

namespace BriskExt::VSTPlugin {

bool CVSTMIDITarget::SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) {
    VstMidiEvent* const record = events_.Add();
    if (!record) return false;
    record->deltaFrames = static_cast<int32_t>(event.GetTime());
    if (const uint8_t* data = event.GetData())
        std::copy_n(data, std::min<size_t>(event.GetByteCount(), sizeof record->midiData), record->midiData);
    return true;
}

bool CVSTMIDITarget::SendEvents(
    const Brisk::Containers::IConstVector<Brisk::Audio::MIDI::IConstMIDIEvent>& events) {
    for (int32_t i = 0; i < events.GetCount(); ++i)
        if (!SendEvent(events.GetAt(i))) return false;
    return true;
}

} // namespace BriskExt::VSTPlugin
