/*
 * Reads and writes the bytes of a short MIDI message in place: type and channel share the status
 * byte, and the data bytes follow it. Access goes through GetByte, which checks the length, so
 * setters skip a missing byte and getters return their fallback. A setter for the status byte
 * replaces its own half and keeps the other.
 */
#include "audio/midi/MIDIEventFields.h"

#include <iterator>

namespace Brisk::Audio::MIDI {

namespace {

// The high half of the status byte, in the order of the types.
constexpr uint8_t Kinds[] = {0x80, 0x90, 0xB0, 0xC0};

// Null when the event has no such byte.
template <class Event>
auto* GetByte(Event& event, uint32_t index) {
    auto* data = event.GetData();
    return data && index < event.GetByteCount() ? data + index : nullptr;
}

int32_t GetDataByte(const IConstMIDIEvent& event, uint32_t index) {
    const uint8_t* byte = GetByte(event, index);
    return byte ? *byte & 0x7F : -1;
}

void SetDataByte(IMIDIEvent& event, uint32_t index, int32_t value) {
    if (uint8_t* byte = GetByte(event, index)) *byte = static_cast<uint8_t>(value & 0x7F);
}

} // namespace

EMIDIEventType GetMIDIEventType(const IConstMIDIEvent& event) {
    const uint8_t* status = GetByte(event, 0);
    if (!status) return EMIDIEventType::Other;
    // A status without an entry gives the end pointer, so index 4, which is Other. For 0xB3 the
    // high half 0xB0 is at index 2, ControlChange.
    const auto* kind = std::find(std::begin(Kinds), std::end(Kinds), *status & 0xF0);
    return static_cast<EMIDIEventType>(kind - Kinds);
}

void SetMIDIEventType(IMIDIEvent& event, EMIDIEventType type) {
    const auto index = static_cast<size_t>(type);
    uint8_t* status = GetByte(event, 0);
    if (status && index < std::size(Kinds)) *status = static_cast<uint8_t>(Kinds[index] | (*status & 0x0F));
}

int32_t GetMIDIEventChannel(const IConstMIDIEvent& event) {
    const uint8_t* status = GetByte(event, 0);
    return status ? (*status & 0x0F) + 1 : 0;
}

void SetMIDIEventChannel(IMIDIEvent& event, int32_t channel) {
    uint8_t* status = GetByte(event, 0);
    // Channel 1 is stored as 0 and 16 as 15; 17 wraps to 0. Zero or less changes nothing.
    if (status && channel >= 1) *status = static_cast<uint8_t>((*status & 0xF0) | ((channel - 1) & 0x0F));
}

int32_t GetMIDIEventData1(const IConstMIDIEvent& event) { return GetDataByte(event, 1); }
void SetMIDIEventData1(IMIDIEvent& event, int32_t value) { SetDataByte(event, 1, value); }
int32_t GetMIDIEventData2(const IConstMIDIEvent& event) { return GetDataByte(event, 2); }
void SetMIDIEventData2(IMIDIEvent& event, int32_t value) { SetDataByte(event, 2, value); }
int32_t GetMIDIEventProgram(const IConstMIDIEvent& event) { return GetDataByte(event, 1); }

} // namespace Brisk::Audio::MIDI
