#pragma once

#include "audio/MIDIEvent.h"

#include <vector>

namespace Brisk::Audio::MIDI {

// Keeps MIDI events until somebody takes them, as many as it has room for. One thread at a time. Nothing
// allocates but the constructor.
class CBufferMIDITarget : public CMIDITarget {
public:
    explicit CBufferMIDITarget(int32_t capacity) { events_.reserve(static_cast<size_t>(capacity)); }
    CBufferMIDITarget(const CBufferMIDITarget&) = delete;
    CBufferMIDITarget& operator=(const CBufferMIDITarget&) = delete;

    bool SendEvent(const IConstMIDIEvent& event) override {
        if (events_.size() == events_.capacity()) return false;
        events_.emplace_back(event);
        return true;
    }

    // As another target takes them.
    const Containers::IConstVector<IConstMIDIEvent>& GetEvents() const { return view_; }
    void Clear() { events_.clear(); }

private:
    std::vector<CMIDIEvent> events_;
    const Containers::TConstVectorAdapter<IConstMIDIEvent, const std::vector<CMIDIEvent>> view_{events_};
};

} // namespace Brisk::Audio::MIDI
