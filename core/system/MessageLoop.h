#pragma once

#include "core/system/Thread.h"
#include "core/system/ThreadInvoker.h"
#include "core/system/TimerSerializer.h"

#include <memory>

namespace Brisk::System {

// A thread that runs posted commands and timers, one at a time and commands in posting order. Any thread may
// post, invoke and handle timers. The owner starts and stops the loop; a command that runs on the loop may do
// so too, and may even destroy it.
//
// A timer's period counts from the start of its last run; a late timer runs once, however late it is.
class CMessageLoop : public virtual IThreadInvoker, public virtual ITimerProvider {
public:
    CMessageLoop();
    // Ends the thread. Commands still queued are destroyed unrun and their Invoke returns false.
    ~CMessageLoop() override;
    CMessageLoop(const CMessageLoop&) = delete;
    CMessageLoop& operator=(const CMessageLoop&) = delete;

    // Returns when the thread runs; false when there is none to be had.
    bool Start();
    // Ends the thread after the command that it is running. What is queued stays for the next start.
    void Stop();

    // True when the command ran. While the loop is stopped this waits for the next start.
    bool Invoke(Core::ICommand* command, bool destroyAfter) override;
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    bool IsInvokerThread() const override;

    // A second start of the same command gives its timer the new period.
    bool StartTimer(int periodMs, Core::ICommand* command) override;
    // From another thread this waits until the command no longer runs, so the caller may destroy what it
    // uses.
    void StopTimer(Core::ICommand* command, bool destroy) override;

    // Shares one timer of the loop among many. Loop thread.
    CTimerSerializer& GetTimerSerializer() { return timerSerializer_; }

private:
    class CLoop;

    // The thread keeps it alive when a command destroys the message loop.
    std::shared_ptr<CLoop> loop_;
    CTimerSerializer timerSerializer_;
    CCommandThread thread_;
};

// The message loop that all users in this module share, through TSingletonInstance: it runs while it exists.
class CMessageLoopThread : public CMessageLoop {
public:
    CMessageLoopThread() { Start(); }
};

} // namespace Brisk::System
