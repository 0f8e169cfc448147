#include "wrappers/vst/VSTMIDITarget.h"

#include <algorithm>

namespace BriskExt::VSTPlugin {

CVSTMIDITarget::CVSTMIDITarget() {
    std::transform(records_.begin(), records_.end(), list_.events.begin(),
                   [](VstMidiEvent& record) { return &record; });
}

bool CVSTMIDITarget::SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) {
    if (list_.count >= Capacity) return false;
    VstMidiEvent& record = records_[static_cast<size_t>(list_.count++)];
    record = {};
    record.type = kVstMidiType;
    record.byteSize = sizeof(VstMidiEvent);
    record.deltaFrames = static_cast<int32_t>(event.GetTime());
    if (const uint8_t* data = event.GetData())
        std::copy_n(data, std::min<size_t>(event.GetByteCount(), sizeof record.midiData), record.midiData);
    return true;
}

bool CVSTMIDITarget::SendEvents(
    const Brisk::Containers::IConstVector<Brisk::Audio::MIDI::IConstMIDIEvent>& events) {
    for (int32_t i = 0; i < events.GetCount(); ++i)
        if (!SendEvent(events.GetAt(i))) return false;
    return true;
}

} // namespace BriskExt::VSTPlugin
