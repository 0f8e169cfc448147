#pragma once

#include "core/Enable.h"
#include "core/system/MTEventProvider.h"
#include "core/system/MessageLoop.h"
#include "core/system/TimerWithThreadSynchronization.h"

namespace Brisk::System {

// Timers that tick on a thread of their own and run their commands on the thread of an invoker, so that a
// busy GUI timer cannot delay them. The thread runs while the timer is enabled. All calls belong on the
// invoker's thread; a timer command may destroy the timer.
class CThreadedTimer : public virtual ITimerProvider, public virtual Core::IEnable {
public:
    CThreadedTimer(IThreadInvoker* invoker, bool enabled);
    CThreadedTimer(const CThreadedTimer&) = delete;
    CThreadedTimer& operator=(const CThreadedTimer&) = delete;
    ~CThreadedTimer() override { loop_.Stop(); }

    bool StartTimer(int periodMs, Core::ICommand* command) override {
        return timer_.StartTimer(periodMs, command);
    }
    void StopTimer(Core::ICommand* command, bool destroy) override { timer_.StopTimer(command, destroy); }

    void Enable(bool enable) override;
    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }

private:
    CMessageLoop loop_;
    CTimerWithThreadSynchronization timer_;
    bool enabled_;
    mutable CMTEventProvider enableChangedEvent_;
};

} // namespace Brisk::System
