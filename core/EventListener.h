#pragma once

#include "core/EventProvider.h"

#include <utility>

namespace Brisk::Core {

// Calls a member function of its owner on every notification of an event, for as long as it lives.
//
//   const CParamInfo& info_;
//   TEventListener<CGauge> infoListener_{this, &CGauge::Redraw, &info_.GetChangeEvent()};
//
// The event outlives the listener, or Stop comes first. Members die from the last to the first: declared
// after the event's owner and after all that the function uses, the listener goes before them.
template <class Owner>
class TEventListener {
public:
    // Follows nothing without an event.
    TEventListener(Owner* owner, typename TCommand<Owner>::Method method, IEventProvider* event = nullptr)
        : command_(owner, method) {
        if (event) Follow(*event);
    }
    TEventListener(const TEventListener&) = delete;
    TEventListener& operator=(const TEventListener&) = delete;
    ~TEventListener() { Stop(); }

    // Leaves the event that it followed before.
    void Follow(IEventProvider& event) {
        Stop();
        event_ = &event;
        event.Connect(command_);
    }
    void Stop() {
        if (event_) std::exchange(event_, nullptr)->DisconnectAll(&command_);
    }
    bool IsFollowing() const { return event_; }

private:
    IEventProvider* event_ = nullptr;
    TCommand<Owner> command_;
};

} // namespace Brisk::Core
