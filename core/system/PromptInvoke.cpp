#include "core/system/PromptInvoke.h"

#include "core/LateDestruction.h"
#include "core/system/Event.h"
#include "core/system/Thread.h"

#include <atomic>
#include <chrono>
#include <memory>

namespace Brisk::System {
namespace {

using Clock = std::chrono::steady_clock;

// A thread that is only busy gets its turn: a call beside it could end what it is working with.
constexpr int FirstWaitMs = 2000;
constexpr int NextWaitMs = 10;
constexpr int LastWaitMs = 400;
constexpr std::chrono::milliseconds LongestPause(50);

// A thread that computes for this part of a slice is not waiting for the caller.
constexpr int SliceMs = 200;
constexpr int BusyMs = 20;
constexpr int MostSlices = 150;

// When a caller waited in vain.
std::atomic<Clock::time_point> lastFailure{Clock::time_point::min()};

// The caller and the thread both hold it: either may be the last to look.
struct CAttempt {
    // Whoever takes it first decides whether the call runs.
    std::atomic<bool> isTaken{false};
    std::atomic<bool> isDropped{false};
    CEvent isOver{false};
    CEvent isAllDestroyed{false};
};

// Longer than the first wait, as when it opens a large skin.
void AwaitBusyThread(CThread::Id thread, CAttempt& attempt) {
    int64_t before = 0;
    for (int slice = 0; slice < MostSlices && !attempt.isTaken && !attempt.isDropped; ++slice) {
        const int64_t now = CThread::GetProcessorTime(thread);
        if (now - before < BusyMs) return;
        before = now;
        attempt.isOver.Wait(SliceMs);
    }
}

// Dies after all that was left to die before.
struct CLastObject {
    ~CLastObject() { attempt->isAllDestroyed.Set(); }
    const std::shared_ptr<CAttempt> attempt;
};

class CAttemptCommand : public virtual Core::ICommand {
public:
    CAttemptCommand(std::shared_ptr<CAttempt> attempt, const std::function<void()>& call)
        : attempt_(std::move(attempt)), call_(call) {}
    // Also when it was dropped.
    ~CAttemptCommand() override {
        attempt_->isDropped = !attempt_->isTaken;
        attempt_->isOver.Set();
    }

    void Execute() override {
        if (attempt_->isTaken.exchange(true)) return;
        call_();
        Core::DestroyLater(std::unique_ptr<CLastObject>(new CLastObject{attempt_}));
    }

private:
    const std::shared_ptr<CAttempt> attempt_;
    // The caller's, who waits while it is needed.
    const std::function<void()>& call_;
};

} // namespace

bool InvokePromptly(IThreadInvoker& invoker, const std::function<void()>& call) {
    const auto attempt = std::make_shared<CAttempt>();
    // The invoker may be gone as soon as the call has begun.
    const CThread::Id thread = invoker.GetThreadId();
    if (!invoker.Post(new CAttemptCommand(attempt, call), true)) return false;
    const bool isNext = Clock::now() < lastFailure.load() + LongestPause;
    attempt->isOver.Wait(isNext ? NextWaitMs : FirstWaitMs);
    if (!isNext && thread != 0) AwaitBusyThread(thread, *attempt);
    if (!attempt->isTaken.exchange(true)) {
        lastFailure = Clock::now();
        return false;
    }
    attempt->isOver.Wait(-1);
    attempt->isAllDestroyed.Wait(LastWaitMs);
    return true;
}

} // namespace Brisk::System
