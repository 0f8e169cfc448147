/*
 * Passes waiting events to their listeners from a timer on the main run loop. Add and Remove keep
 * the set of listeners and let the timer run only while there are some; at each tick Deliver
 * empties their queues and then calls them. CFRunLoopGetMain gives the one loop, made at the first
 * call.
 */
#include "platform/macos/compat/ComponentObjects.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/TimerProvider.h"

#include <set>
#include <utility>

using namespace Brisk;

const CFStringRef kCFRunLoopDefaultMode = CFSTR("kCFRunLoopDefaultMode");

namespace {

class CMainRunLoop : public __CFRunLoop {
public:
    void Add(AUEventListenerRef listener) override {
        // The host may have started its interface only now.
        if (GUI::Private::GetApplication())
            timers_.SetRunLoop(GUI::Private::SendClass("NSRunLoop", "mainRunLoop"));
        if (listeners_.empty()) timers_.StartTimer(PeriodMs, &deliver_);
        listeners_.insert(listener);
    }
    void Remove(AUEventListenerRef listener) override {
        listeners_.erase(listener);
        if (listeners_.empty()) timers_.StopTimer(&deliver_, false);
    }

private:
    static constexpr int PeriodMs = 50;

    // Listeners may add and remove others while they are called.
    void Deliver() {
        std::vector<std::pair<AUEventListenerRef, AUEventListenerObject::CEvent>> events;
        for (const AUEventListenerRef listener : listeners_) {
            const std::lock_guard guard(listener->lock);
            for (const AUEventListenerObject::CEvent& event : listener->waiting)
                events.emplace_back(listener, event);
            listener->waiting.clear();
        }
        // The locks are free again here, so no listener is called while its queue is locked. One
        // that an earlier call removed is skipped, and its pointer is not followed.
        for (const auto& [listener, event] : events)
            if (listeners_.count(listener) > 0)
                listener->listener(listener->userData, event.object, &event.event, 0, event.value);
    }

    // Declared before timers_, which holds its address, and so destroyed after it.
    Core::TCommand<CMainRunLoop> deliver_{this, &CMainRunLoop::Deliver};
    GUI::COSXTimerProvider timers_;
    std::set<AUEventListenerRef> listeners_;
};

} // namespace

CFRunLoopRef CFRunLoopGetMain() {
    static CMainRunLoop loop;
    return &loop;
}
