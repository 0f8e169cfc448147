/*
 * Turns an event into a packet of the host, cut to the size of its data, and posts it.
 */
#include "wrappers/aax/AAXMIDITarget.h"

#include <algorithm>
#include <iterator>

namespace BriskExt::AAXPlugin {

bool CAAXMIDITarget::SendEvent(const Brisk::Audio::MIDI::IConstMIDIEvent& event) {
    AAX_CMIDIPacket packet{};
    // Negative times become 0, as they have no unsigned equivalent.
    packet.timestamp = static_cast<uint32_t>(std::max(event.GetTime(), 0.0));
    packet.length = std::min<uint32_t>(event.GetByteCount(), std::size(packet.data));
    if (const uint8_t* const data = event.GetData()) std::copy_n(data, packet.length, packet.data);
    return node_.PostPacket(packet) == AAX_Ok;
}

} // namespace BriskExt::AAXPlugin
