#pragma once

#include "core/containers/Vector.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace Brisk::Audio::MIDI {

// One short MIDI message with its place in the audio block.
class IConstMIDIEvent {
public:
    virtual ~IConstMIDIEvent() = default;
    virtual uint32_t GetByteCount() const = 0;
    // The status byte and what follows it, room for four bytes; null when the event has none.
    virtual const uint8_t* GetData() const = 0;
    // In samples from the start of the block.
    virtual double GetTime() const = 0;
};

class IMIDIEvent : public virtual IConstMIDIEvent {
public:
    using IConstMIDIEvent::GetData;
    virtual void SetByteCount(uint32_t count) = 0;
    virtual uint8_t* GetData() = 0;
    virtual void SetTime(double time) = 0;
};

class CMIDIEvent : public virtual IMIDIEvent {
public:
    CMIDIEvent() = default;
    CMIDIEvent(const CMIDIEvent&) = default;
    CMIDIEvent& operator=(const CMIDIEvent&) = default;
    explicit CMIDIEvent(const IConstMIDIEvent& other)
        : byteCount_(other.GetByteCount()), time_(other.GetTime()) {
        if (const uint8_t* data = other.GetData()) std::copy_n(data, data_.size(), data_.begin());
    }

    uint32_t GetByteCount() const override { return byteCount_; }
    const uint8_t* GetData() const override { return data_.data(); }
    double GetTime() const override { return time_; }

    void SetByteCount(uint32_t count) override { byteCount_ = count; }
    uint8_t* GetData() override { return data_.data(); }
    void SetTime(double time) override { time_ = time; }

private:
    std::array<uint8_t, 4> data_{};
    uint32_t byteCount_ = 3;
    double time_ = 0;
};

// Receives MIDI events, such as those that a filter emits for the host. Audio thread. Both answer whether
// everything was taken.
class IMIDITarget {
public:
    virtual ~IMIDITarget() = default;
    virtual bool SendEvent(const IConstMIDIEvent& event) = 0;
    virtual bool SendEvents(const Containers::IConstVector<IConstMIDIEvent>& events) = 0;
};

// Takes events one by one, up to the first for which it has no room.
class CMIDITarget : public virtual IMIDITarget {
public:
    bool SendEvents(const Containers::IConstVector<IConstMIDIEvent>& events) override {
        for (int32_t i = 0; i < events.GetCount(); ++i)
            if (!SendEvent(events.GetAt(i))) return false;
        return true;
    }
};

} // namespace Brisk::Audio::MIDI
