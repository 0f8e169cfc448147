/*
 * Copies MIDI CC settings one property at a time through the setters of the target.
 */
#include "audio/plugin/MIDIController.h"

#include <algorithm>

namespace Brisk::Audio::Plugin {

void CopyMIDICCSettings(const IConstMIDICCSettings& source, IMIDICCSettings& target) {
    // With 5 settings in the source and 3 in the target, only 0 to 2 are copied; surplus target
    // settings keep their values.
    const int32_t count = std::min(source.GetCount(), target.GetCount());
    for (int32_t i = 0; i < count; ++i) {
        const IMIDICCSetting& from = source.GetAt(i);
        IMIDICCSetting& to = target.GetAt(i);
        to.SetType(from.GetType());
        to.SetChannel(from.GetChannel());
        to.SetMIDIEnabled(from.IsMIDIEnabled());
        to.SetAutomationEnabled(from.IsAutomationEnabled());
        to.SetNumber(from.GetNumber());
        to.SetCurve(from.GetCurve());
        to.SetMax(from.GetMax());
        to.SetMin(from.GetMin());
    }
}

} // namespace Brisk::Audio::Plugin
