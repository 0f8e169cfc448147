#include "core/system/MessageLoop.h"

#include "core/LateDestruction.h"
#include "core/system/CriticalSection.h"
#include "core/system/Event.h"
#include "core/system/PreciseCPUWatch.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <optional>
#include <unordered_map>
#include <utility>

namespace Brisk::System {

class CMessageLoop::CLoop : public std::enable_shared_from_this<CLoop> {
public:
    void Run();

    // For the thread that owns the loop; the loop thread has its own pair.
    bool IsRunning() const { return state_ == EState::Running; }
    void Begin() {
        started_.Reset();
        state_ = EState::Running;
    }
    void WaitUntilStarted() { started_.Wait(-1); }
    void End() {
        state_ = EState::Ended;
        wakeUp_.Set();
    }

    // The loop thread ends itself, and may think better of it until its command returns.
    void Leave() { Change(EState::Running, EState::Leaving); }
    bool Resume() {
        Change(EState::Leaving, EState::Running);
        return IsRunning();
    }

    bool IsLoopThread() const { return CThread::IsSameThread(threadId_, CThread::GetCurrentThreadId()); }
    bool Invoke(Core::ICommand* command, bool destroyAfter);
    void Post(Core::ICommand* command, bool destroyAfter) { Enqueue(command, destroyAfter, nullptr); }
    void StartTimer(int periodMs, Core::ICommand* command);
    void StopTimer(Core::ICommand* command);
    void Discard();

private:
    enum class EState { Running, Leaving, Ended };

    // Stands on the stack of the thread that waits in Invoke.
    struct Waiter {
        bool ran = false;
        CEvent done{false};
    };
    struct Entry {
        Core::TOwnership<Core::ICommand> command;
        Waiter* waiter;
    };
    struct Timer {
        explicit Timer(Core::ICommand* timerCommand) : command(timerCommand) {}

        Core::ICommand* command;
        uint64_t period = 0;
        // Stands still while the timer is due.
        CPreciseCPUWatch watch;
        // Set unless the command runs.
        CEvent idle{true};
    };
    using TimerPtr = std::shared_ptr<Timer>;

    void Change(EState from, EState to) { state_.compare_exchange_strong(from, to); }
    void Enqueue(Core::ICommand* command, bool destroyAfter, Waiter* waiter);
    static void Finish(Entry entry, bool run);
    std::optional<Entry> TakeNextCommand();
    bool RunNextCommand();
    bool RunNextTimer();
    int CollectDueTimers();
    void RemoveDue(const TimerPtr& timer) {
        due_.erase(std::remove(due_.begin(), due_.end(), timer), due_.end());
    }

    std::atomic<EState> state_{EState::Ended};
    std::atomic<CThread::Id> threadId_{0};
    CWaitableEvent wakeUp_{false};
    CEvent started_{false};

    CCriticalSection postLock_;
    std::deque<Entry> queue_;
    // Taken from the queue all at once, so that those who post seldom have to wait for the lock. Loop thread.
    std::deque<Entry> taken_;

    // Never held while a command runs or is waited for.
    CCriticalSection timerLock_;
    std::unordered_map<Core::ICommand*, TimerPtr> timers_;
    std::deque<TimerPtr> due_;
    TimerPtr running_;
};

void CMessageLoop::CLoop::Run() {
    const auto keepAlive = shared_from_this();
    threadId_ = CThread::GetCurrentThreadId();
    started_.Set();
    for (int waitMs = 0; IsRunning(); waitMs = CollectDueTimers()) {
        wakeUp_.Wait(waitMs);
        // Commands and timers take turns.
        for (bool busy = true; busy && IsRunning();) {
            busy = RunNextCommand();
            if (IsRunning() && RunNextTimer()) busy = true;
        }
    }
    // The started event stays set: the first command may end the loop before Start looks.
    threadId_ = 0;
}

bool CMessageLoop::CLoop::Invoke(Core::ICommand* command, bool destroyAfter) {
    if (IsLoopThread()) {
        Finish({Core::TOwnership<Core::ICommand>(command, destroyAfter), nullptr}, true);
        return true;
    }
    Waiter waiter;
    Enqueue(command, destroyAfter, &waiter);
    waiter.done.Wait(-1);
    return waiter.ran;
}

void CMessageLoop::CLoop::Enqueue(Core::ICommand* command, bool destroyAfter, Waiter* waiter) {
    bool isFirst;
    {
        Core::CAutoLock lock(postLock_);
        isFirst = queue_.empty();
        queue_.push_back({Core::TOwnership<Core::ICommand>(command, destroyAfter), waiter});
    }
    // The loop sleeps only on an empty queue.
    if (isFirst) wakeUp_.Set();
}

// The command is destroyed before its waiter goes on, which may then tear down what the command uses.
void CMessageLoop::CLoop::Finish(Entry entry, bool run) {
    if (Core::ICommand* const command = entry.command.Get(); run && command) {
        const Core::CCallFromOutside call;
        command->Execute();
    }
    entry.command.Set(nullptr, 1);
    if (!entry.waiter) return;
    entry.waiter->ran = run;
    entry.waiter->done.Set();
}

std::optional<CMessageLoop::CLoop::Entry> CMessageLoop::CLoop::TakeNextCommand() {
    if (taken_.empty()) {
        Core::CAutoLock lock(postLock_);
        taken_.swap(queue_);
    }
    if (taken_.empty()) return std::nullopt;
    std::optional<Entry> entry(std::move(taken_.front()));
    taken_.pop_front();
    return entry;
}

bool CMessageLoop::CLoop::RunNextCommand() {
    auto entry = TakeNextCommand();
    if (!entry) return false;
    Finish(std::move(*entry), true);
    return true;
}

// On the loop thread, or when it has ended.
void CMessageLoop::CLoop::Discard() {
    while (auto entry = TakeNextCommand())
        Finish(std::move(*entry), false);

    Core::CAutoLock lock(timerLock_);
    timers_.clear();
    due_.clear();
}

void CMessageLoop::CLoop::StartTimer(int periodMs, Core::ICommand* command) {
    {
        Core::CAutoLock lock(timerLock_);
        TimerPtr& timer = timers_[command];
        if (timer)
            RemoveDue(timer);
        else
            timer = std::make_shared<Timer>(command);
        timer->period = static_cast<uint64_t>(std::max(periodMs, 0)) * 1000000;
        timer->watch.Restart();
    }
    wakeUp_.Set();
}

void CMessageLoop::CLoop::StopTimer(Core::ICommand* command) {
    TimerPtr running;
    {
        Core::CAutoLock lock(timerLock_);
        const auto found = timers_.find(command);
        if (found != timers_.end()) {
            RemoveDue(found->second);
            timers_.erase(found);
        }
        // Not always the timer just removed: the command may have restarted itself.
        if (running_ && running_->command == command) running = running_;
    }
    if (running && !IsLoopThread()) running->idle.Wait(-1);
}

bool CMessageLoop::CLoop::RunNextTimer() {
    TimerPtr timer;
    {
        Core::CAutoLock lock(timerLock_);
        if (due_.empty()) return false;
        timer = due_.front();
        due_.pop_front();
        timer->watch.Restart();
        timer->idle.Reset();
        running_ = timer;
    }
    {
        const Core::CCallFromOutside call;
        timer->command->Execute();
    }
    {
        Core::CAutoLock lock(timerLock_);
        running_.reset();
    }
    timer->idle.Set();
    return true;
}

// Returns how long the loop may sleep.
int CMessageLoop::CLoop::CollectDueTimers() {
    Core::CAutoLock lock(timerLock_);
    uint64_t wait = UINT64_MAX;
    for (const auto& [command, timer] : timers_) {
        const uint64_t elapsed = timer->watch.GetElapsed();
        if (elapsed < timer->period) {
            wait = std::min(wait, timer->period - elapsed);
            continue;
        }
        timer->watch.Reset();
        due_.push_back(timer);
    }
    if (!due_.empty()) return 0;
    if (wait == UINT64_MAX) return -1;
    // Rounded up: waking early would spin through the last millisecond.
    return static_cast<int>((wait + 999999) / 1000000);
}

CMessageLoop::CMessageLoop()
    : loop_(std::make_shared<CLoop>()),
      timerSerializer_(this),
      thread_(new Core::TCommand<CLoop>(loop_.get(), &CLoop::Run), 1, false) {}

CMessageLoop::~CMessageLoop() {
    Stop();
    loop_->Discard();
}

bool CMessageLoop::Start() {
    if (loop_->IsLoopThread()) return loop_->Resume();
    if (loop_->IsRunning()) return true;
    // A loop that ended itself may still be on its way out.
    Stop();
    loop_->Begin();
    if (!thread_.Start()) {
        loop_->End();
        return false;
    }
    loop_->WaitUntilStarted();
    return true;
}

void CMessageLoop::Stop() {
    if (loop_->IsLoopThread()) {
        loop_->Leave();
        return;
    }
    loop_->End();
    thread_.Wait(-1);
}

// The command, or another that runs meanwhile, may destroy the message loop before these return.
bool CMessageLoop::Invoke(Core::ICommand* command, bool destroyAfter) {
    return std::shared_ptr<CLoop>(loop_)->Invoke(command, destroyAfter);
}

bool CMessageLoop::Post(Core::ICommand* command, bool destroyAfter) {
    std::shared_ptr<CLoop>(loop_)->Post(command, destroyAfter);
    return true;
}

bool CMessageLoop::IsInvokerThread() const { return loop_->IsLoopThread(); }

bool CMessageLoop::StartTimer(int periodMs, Core::ICommand* command) {
    if (!command) return false;
    loop_->StartTimer(periodMs, command);
    return true;
}

void CMessageLoop::StopTimer(Core::ICommand* command, bool destroy) {
    loop_->StopTimer(command);
    if (destroy) delete command;
}

} // namespace Brisk::System
