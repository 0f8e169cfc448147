#include "platform/macos/gui/core/ThreadInvoker.h"

#include "core/LateDestruction.h"
#include "core/Lock.h"
#include "core/Ownership.h"
#include "core/system/CriticalSection.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/RuntimeClasses.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <utility>

namespace Brisk::GUI {

using namespace Private;

// The system's run loop keeps it alive until the last wake-up has arrived.
class COSXThreadInvoker::CQueue : public std::enable_shared_from_this<CQueue> {
public:
    struct CCall {
        Core::TOwnership<Core::ICommand> command;
        const Core::CCallFromOutside::CSteps steps = Core::CCallFromOutside::GetSteps();
        enum State { Waiting, Ran, Dropped } state = Waiting;
    };
    using Call = std::shared_ptr<CCall>;

    void SetThread(id thread) {
        CRetained newThread = CRetained::Share(thread);
        std::optional<CActionTarget> newWakeUp;
        const std::lock_guard lock(mutex_);
        std::swap(thread_, newThread);
        if (thread) threadId_ = Core::CCallFromOutside::GetThread();
        if (thread && !wakeUp_)
            wakeUp_.emplace([queue = weak_from_this()](id) {
                if (const auto alive = queue.lock()) alive->RunWaiting();
            });
    }

    bool IsOnThread() {
        const std::lock_guard lock(mutex_);
        return thread_.Get() && SendClass("NSThread", "currentThread") == thread_.Get();
    }

    uintptr_t GetThreadId() {
        const std::lock_guard lock(mutex_);
        return threadId_;
    }

    // Null without a thread, and after its end.
    Call Post(Core::ICommand* command, bool destroyAfter) {
        const auto call = std::make_shared<CCall>();
        call->command.Set(command, destroyAfter ? 1 : 0);
        // Threads that the system did not start have no pool.
        const CAutoreleasePool pool;
        const std::lock_guard lock(mutex_);
        if (!thread_.Get() || Send<bool>(thread_.Get(), "isFinished")) return nullptr;
        calls_.push_back(call);
        Send(wakeUp_->Get(),
             "performSelector:onThread:withObject:waitUntilDone:modes:", CActionTarget::GetSelector(),
             thread_.Get(), nullptr, false, GetRunLoopModes());
        return call;
    }

    bool Wait(const Call& call) {
        std::unique_lock lock(mutex_);
        ended_.wait(lock, [&] { return call->state != CCall::Waiting; });
        return call->state == CCall::Ran;
    }

    void Clear() {
        const Core::CAutoLock running(running_);
        std::unique_lock lock(mutex_);
        const std::deque<Call> dropped = std::exchange(calls_, {});
        lock.unlock();
        for (const Call& call : dropped)
            End(call, CCall::Dropped);
    }

private:
    // All that wait by now: some systems hold back a wake-up while a menu is open, and later ones must not
    // wait for it.
    void RunWaiting() {
        std::unique_lock lock(mutex_);
        size_t left = calls_.size();
        lock.unlock();
        while (left > 0 && RunNext())
            --left;
    }

    bool RunNext() {
        const Core::CAutoLock running(running_);
        std::unique_lock lock(mutex_);
        if (calls_.empty()) return false;
        const Call call = std::move(calls_.front());
        calls_.pop_front();
        lock.unlock();
        const Core::CCallFromOutside scope(Core::CCallFromOutside::ByItself, call->steps);
        if (Core::ICommand* const command = call->command.Get()) command->Execute();
        End(call, CCall::Ran);
        return true;
    }

    // The command dies outside the lock, for it may post others, and before anybody stops waiting for it.
    void End(const Call& call, CCall::State state) {
        call->command.Set(nullptr, 0);
        const std::lock_guard lock(mutex_);
        call->state = state;
        ended_.notify_all();
    }

    std::mutex mutex_;
    // Held while a command runs.
    System::CCriticalSection running_;
    std::condition_variable ended_;
    std::deque<Call> calls_;
    CRetained thread_;
    uintptr_t threadId_ = 0;
    std::optional<CActionTarget> wakeUp_;
};

COSXThreadInvoker::COSXThreadInvoker() : queue_(std::make_shared<CQueue>()) {}

bool COSXThreadInvoker::Invoke(Core::ICommand* command, bool destroyAfter) {
    // The command may destroy the invoker.
    const std::shared_ptr<CQueue> queue = queue_;
    if (queue->IsOnThread()) {
        const Core::TOwnership<Core::ICommand> owned(command, destroyAfter ? 1 : 0);
        if (command) command->Execute();
        return true;
    }
    const CQueue::Call call = queue->Post(command, destroyAfter);
    return call && queue->Wait(call);
}

bool COSXThreadInvoker::Post(Core::ICommand* command, bool destroyAfter) {
    // The command may destroy the invoker before this returns.
    const std::shared_ptr<CQueue> queue = queue_;
    return queue->Post(command, destroyAfter) != nullptr;
}

bool COSXThreadInvoker::IsInvokerThread() const { return queue_->IsOnThread(); }

uintptr_t COSXThreadInvoker::GetThreadId() const { return queue_->GetThreadId(); }

void COSXThreadInvoker::SetThread(id thread) { queue_->SetThread(thread); }

void COSXThreadInvoker::ClearPending() { queue_->Clear(); }

} // namespace Brisk::GUI
