/*
 * Wraps each MIDI event in a packet list of its own and hands it to the Audio Unit host's
 * callback, timed within the block.
 */
#include "wrappers/au/AUMIDITarget.h"

namespace BriskExt::AUPlugin {

using Brisk::Audio::MIDI::IConstMIDIEvent;

bool CAUMIDITarget::SendEvent(const IConstMIDIEvent& event) {
    AudioTimeStamp time{};
    // An event 64 samples into a block that starts at 48000 is sent for 48064.
    time.mSampleTime = time_.mSampleTime + event.GetTime();
    time.mFlags = kAudioTimeStampSampleTimeValid;
    return Send(event, time);
}

bool CAUMIDITarget::Send(const IConstMIDIEvent& event, const AudioTimeStamp& time) const {
    if (!host_.midiOutputCallback) return false;
    MIDIPacketList packets;
    MIDIPacket* const first = MIDIPacketListInit(&packets);
    // An event too long for the list yields null, and then the callback is not called.
    return MIDIPacketListAdd(&packets, sizeof packets, first, 0, event.GetByteCount(), event.GetData()) &&
           host_.midiOutputCallback(host_.userData, &time, 0, &packets) == noErr;
}

} // namespace BriskExt::AUPlugin
