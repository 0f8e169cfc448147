#pragma once

#include <memory>

namespace Brisk::System {

// Stays set for every waiter until it is reset. The event may be destroyed as soon as a waiter has woken.
class CEvent {
public:
    explicit CEvent(bool initiallySet);
    virtual ~CEvent();
    CEvent(const CEvent&) = delete;
    CEvent& operator=(const CEvent&) = delete;

    // Waits until the event is set; a negative time waits without limit. A time-out also returns true, so
    // callers that must tell the two apart look at their own state.
    bool Wait(int timeoutMs);
    // Releases all who wait now, even when a reset follows at once.
    bool Set();
    bool Reset();

private:
    struct Native;
    std::unique_ptr<Native> native_;
};

// Releases one waiter for each time it is set, and is clear again once that waiter has woken.
class CWaitableEvent {
public:
    explicit CWaitableEvent(bool initiallySet);
    virtual ~CWaitableEvent();
    CWaitableEvent(const CWaitableEvent&) = delete;
    CWaitableEvent& operator=(const CWaitableEvent&) = delete;

    // As for CEvent.
    bool Wait(int timeoutMs);
    bool Set();

private:
    struct Native;
    std::unique_ptr<Native> native_;
};

} // namespace Brisk::System
