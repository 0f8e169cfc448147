/*
 * Lays MIDI packets one behind another in a buffer the caller owns, each start rounded up to 4
 * bytes.
 */
#include <CoreMIDI/CoreMIDI.h>

#include <algorithm>
#include <cstdint>

MIDIPacket* MIDIPacketNext(const MIDIPacket* packet) {
    const auto end = reinterpret_cast<uintptr_t>(packet->data + packet->length);
    // An end at address 1001 gives 1004; one at 1004 stays.
    return reinterpret_cast<MIDIPacket*>((end + 3) / 4 * 4);
}

MIDIPacket* MIDIPacketListInit(MIDIPacketList* list) {
    list->numPackets = 0;
    return list->packet;
}

MIDIPacket* MIDIPacketListAdd(MIDIPacketList* list, size_t listSize, MIDIPacket* current, MIDITimeStamp time,
                              size_t length, const UInt8* data) {
    // In an empty list `current` is already the free slot; later it is the last packet and must be
    // stepped over.
    if (list->numPackets > 0) current = MIDIPacketNext(current);
    const UInt8* const end = reinterpret_cast<const UInt8*>(list) + listSize;
    if (length > UINT16_MAX || current->data + length > end) return nullptr;
    current->timeStamp = time;
    current->length = static_cast<UInt16>(length);
    std::copy_n(data, length, current->data);
    ++list->numPackets;
    return current;
}
