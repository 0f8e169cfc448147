#pragma once

#include "core/system/ThreadInvoker.h"

#include <memory>
#include <unordered_map>

namespace Brisk::System {

// Lets another provider keep the time and an invoker's thread do the work. A timer has at most one run
// pending there; while the thread is busy it skips up to 16 ticks before it posts the next. Runs still
// pending when a timer is stopped, or this object destroyed, do nothing. Timers are handled on the invoker's
// thread. The owner stops the provider before this object dies.
class CTimerWithThreadSynchronization : public virtual ITimerProvider {
public:
    CTimerWithThreadSynchronization(ITimerProvider* timerProvider, IThreadInvoker* invoker);
    CTimerWithThreadSynchronization(const CTimerWithThreadSynchronization&) = delete;
    CTimerWithThreadSynchronization& operator=(const CTimerWithThreadSynchronization&) = delete;
    ~CTimerWithThreadSynchronization() override;

    bool StartTimer(int periodMs, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

private:
    class CThreadSyncCommandAdapter;

    ITimerProvider* timerProvider_;
    IThreadInvoker* invoker_;
    std::unordered_map<Core::ICommand*, std::unique_ptr<CThreadSyncCommandAdapter>> adapters_;
};

} // namespace Brisk::System
