#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace Brisk::Core {

// The connections behind an event provider, in connection order. Whatever a listener does to the list while
// it runs is safe: connect, disconnect, call again, or destroy the list.
template <class Listener>
class TListeners {
public:
    TListeners() = default;
    TListeners(const TListeners&) = delete;
    TListeners& operator=(const TListeners&) = delete;
    ~TListeners() {
        for (Walk* walk = walk_; walk; walk = walk->outer)
            walk->MoveTo(Destroyed);
    }

    // A walk that is running its last listener is over for those that join now.
    void Add(Listener* listener) {
        for (Walk* walk = walk_; walk; walk = walk->outer)
            walk->MoveTo(walk->GetNext() == listeners_.size() ? None : walk->GetNext());
        listeners_.push_back(listener);
    }

    void RemoveFirst(const Listener* listener) {
        const auto found = std::find(listeners_.begin(), listeners_.end(), listener);
        if (found != listeners_.end()) Remove(static_cast<size_t>(found - listeners_.begin()));
    }

    void RemoveAll(const Listener* listener) {
        for (size_t i = listeners_.size(); i-- > 0;)
            if (listeners_[i] == listener) Remove(i);
    }

    // Calls `run` with every listener that is not running already.
    template <class Run>
    void ForEach(Run run) {
        // Most listeners are alone. One call that changes nothing needs no loop.
        size_t next = 0;
        if (!walk_ && listeners_.size() == 1) {
            Walk walk{nullptr};
            walk_ = &walk;
            const Leave leave{*this, walk, nullptr};
            walk.running = 0;
            run(*listeners_.front());
            if (!walk.changed) return;
            next = walk.next;
        }
        if (next != Destroyed) WalkFrom(next, run);
    }

    // Lets the walks in progress end with the listener that each of them is running.
    void EndWalks() {
        for (Walk* walk = walk_; walk; walk = walk->outer)
            walk->MoveTo(None);
    }

private:
    static constexpr size_t None = static_cast<size_t>(-1);
    static constexpr size_t Destroyed = None - 1;

    // One call of ForEach. Its positions follow every removal.
    struct Walk {
        bool IsRunning(size_t index) const {
            const Walk* walk = this;
            while (walk && walk->running != index)
                walk = walk->outer;
            return walk;
        }

        // The loop leaves it to the running listener's position until something changes.
        size_t GetNext() const { return changed ? next : running + 1; }

        void MoveTo(size_t position) {
            next = position;
            changed = true;
        }

        // An element left; None stands for a position that is gone or past the end.
        void Follow(size_t removed) {
            const size_t position = GetNext();
            if (running == removed)
                running = None;
            else if (running != None && running > removed)
                --running;
            MoveTo(position != None && position > removed ? position - 1 : position);
        }

        Walk* outer;
        size_t running = None;
        size_t next = 0;
        // The list or the position did, since the loop looked.
        bool changed = false;
    };

    // Ends a walk, also when a listener throws.
    struct Leave {
        ~Leave() {
            if (walk.next != Destroyed) list.walk_ = outer;
        }
        TListeners& list;
        const Walk& walk;
        Walk* outer;
    };

    template <class Run>
    [[gnu::noinline]] void WalkFrom(size_t first, Run run) {
        Walk* const outer = walk_;
        Walk walk{outer};
        walk_ = &walk;
        const Leave leave{*this, walk, outer};
        // The list and the position are read back only after a change: that way through memory takes longer
        // than the call.
        Listener* const* listeners = listeners_.data();
        size_t count = listeners_.size();
        for (size_t i = first; i < count;) {
            if (outer && outer->IsRunning(i)) {
                ++i;
                continue;
            }
            walk.running = i;
            run(*listeners[i]);
            ++i;
            if (!walk.changed) continue;
            if (walk.next == Destroyed) return;
            walk.changed = false;
            i = walk.next;
            listeners = listeners_.data();
            count = listeners_.size();
        }
    }

    void Remove(size_t index) {
        listeners_.erase(listeners_.begin() + static_cast<std::ptrdiff_t>(index));
        for (Walk* walk = walk_; walk; walk = walk->outer)
            walk->Follow(index);
    }

    std::vector<Listener*> listeners_;
    Walk* walk_ = nullptr;
};

} // namespace Brisk::Core
