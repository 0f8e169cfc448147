/*
 * Collects posted commands in a queue and runs them in batches, in posting order, when the timer
 * calls Execute; Invoke bypasses the queue and goes straight to the target. Posting works at any
 * time, but what is posted waits until Register has been called. batchLock is held for a whole
 * batch, while queueLock guards the entries.
 */
#include "core/system/ThreadInvokerSerializer.h"

#include "core/LateDestruction.h"
#include "core/Ownership.h"
#include "core/system/CriticalSection.h"

#include <atomic>
#include <deque>
#include <optional>
#include <utility>

namespace Brisk::System {

struct CThreadInvokerSerializer::Queue {
    struct Entry {
        Core::TOwnership<Core::ICommand> command;
        Core::CCallFromOutside::CSteps steps;
    };

    // Runs the first command; false when there is none.
    bool RunNext() {
        // Holds the command past the inner block, so that it runs without queueLock and other
        // threads can post meanwhile.
        std::optional<Entry> entry;
        {
            Core::CAutoLock lock(queueLock);
            if (entries.empty()) return false;
            entry.emplace(std::move(entries.front()));
            entries.pop_front();
        }
        const Core::CCallFromOutside call(Core::CCallFromOutside::ByItself, entry->steps);
        if (entry->command.Get()) entry->command.Get()->Execute();
        return true;
    }

    size_t GetCount() {
        Core::CAutoLock lock(queueLock);
        return entries.size();
    }

    void Discard() {
        // Waits for a batch on another thread to end. Execute takes the two locks in the same
        // order.
        Core::CAutoLock batch(batchLock);
        Core::CAutoLock lock(queueLock);
        // Moved out first: a dying command may post.
        std::deque<Entry> discarded;
        discarded.swap(entries);
    }

    CCriticalSection batchLock;
    CCriticalSection queueLock;
    std::deque<Entry> entries;
    std::atomic<bool> registered{false};
};

CThreadInvokerSerializer::CThreadInvokerSerializer(IThreadInvoker* target, ITimerProvider* timer,
                                                   int refreshMs)
    : queue_(std::make_shared<Queue>()), target_(target), timer_(timer), refreshMs_(refreshMs) {}

CThreadInvokerSerializer::~CThreadInvokerSerializer() {
    // Ends a running batch after its current command; otherwise DiscardPending would wait for the
    // rest of it.
    queue_->registered = false;
    DiscardPending();
}

bool CThreadInvokerSerializer::Invoke(Core::ICommand* command, bool destroyAfter) {
    return target_->Invoke(command, destroyAfter);
}

bool CThreadInvokerSerializer::Post(Core::ICommand* command, bool destroyAfter) {
    Core::CAutoLock lock(queue_->queueLock);
    queue_->entries.push_back(
        {Core::TOwnership<Core::ICommand>(command, destroyAfter), Core::CCallFromOutside::GetSteps()});
    return true;
}

void CThreadInvokerSerializer::Register() {
    // Set before the timer starts, since Execute runs nothing without it.
    queue_->registered = true;
    timer_->StartTimer(refreshMs_, this);
}

void CThreadInvokerSerializer::Unregister() {
    // What is still queued stays there for the next Register.
    queue_->registered = false;
    timer_->StopTimer(this, false);
}

void CThreadInvokerSerializer::DiscardPending() { queue_->Discard(); }

void CThreadInvokerSerializer::Execute() {
    // A command may destroy this object: the copy keeps the queue and its locks alive, and the
    // loop uses nothing else.
    const auto queue = queue_;
    Core::CAutoLock batch(queue->batchLock);
    // With what these post. A command that posts itself for ever must not keep the thread, though.
    constexpr size_t MaxFollowers = 1000;
    // With 3 commands waiting at most 1003 run; the rest stays for the next call by the timer.
    for (size_t left = queue->GetCount() + MaxFollowers; left > 0 && queue->registered && queue->RunNext();
         --left) {
    }
}

void CThreadInvokerSerializer::SetRefreshTime(int ms) {
    if (std::exchange(refreshMs_, ms) == ms || !queue_->registered) return;
    Unregister();
    Register();
}

} // namespace Brisk::System
