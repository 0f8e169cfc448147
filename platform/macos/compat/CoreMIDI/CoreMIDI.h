#pragma once

#include <MacTypes.h>

#include <cstddef>

// The part of Apple's CoreMIDI that our own code uses, for systems that lack it.
typedef UInt64 MIDITimeStamp;

// As on Macs with ARM, packets start at multiples of 4 bytes. On others they follow each other without a gap,
// so only the functions below know where the next one is.
#pragma pack(push, 4)
struct MIDIPacket {
    MIDITimeStamp timeStamp;
    UInt16 length;
    UInt8 data[256];
};

struct MIDIPacketList {
    UInt32 numPackets;
    MIDIPacket packet[1];
};
#pragma pack(pop)

// Where the packet behind this one starts.
MIDIPacket* MIDIPacketNext(const MIDIPacket* packet);
// Makes the list empty; gives where its first packet goes.
MIDIPacket* MIDIPacketListInit(MIDIPacketList* list);
// Appends a packet behind the one that was added last. Null when there is no room in `listSize` bytes.
MIDIPacket* MIDIPacketListAdd(MIDIPacketList* list, size_t listSize, MIDIPacket* current, MIDITimeStamp time,
                              size_t length, const UInt8* data);
