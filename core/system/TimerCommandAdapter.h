#pragma once

#include "core/Enable.h"
#include "core/Ownership.h"
#include "core/system/ThreadInvoker.h"

#include <atomic>

namespace Brisk::System {

// Gathers any number of executions into one: its command runs at the next tick of a timer, on the timer's
// thread, and may destroy the adapter. Execute may be called on any thread.
class CTimerCommandAdapter : public virtual Core::ICommand, public virtual Core::IRefreshTime {
public:
    // With mode 1 the command belongs to the adapter.
    CTimerCommandAdapter(ITimerProvider* timer, Core::ICommand* command, int ownershipMode)
        : timer_(timer), command_(command, ownershipMode) {
        timer_->StartTimer(refreshMs_, &tick_);
    }
    CTimerCommandAdapter(const CTimerCommandAdapter&) = delete;
    CTimerCommandAdapter& operator=(const CTimerCommandAdapter&) = delete;
    ~CTimerCommandAdapter() override { timer_->StopTimer(&tick_, false); }

    void Execute() override { triggered_ = true; }

    void SetRefreshTime(int ms) override {
        timer_->StopTimer(&tick_, false);
        refreshMs_ = ms;
        timer_->StartTimer(refreshMs_, &tick_);
    }
    int GetRefreshTime() const override { return refreshMs_; }

private:
    void Tick() {
        if (triggered_.exchange(false) && command_.Get()) command_.Get()->Execute();
    }

    ITimerProvider* timer_;
    Core::TOwnership<Core::ICommand> command_;
    Core::TCommand<CTimerCommandAdapter> tick_{this, &CTimerCommandAdapter::Tick};
    std::atomic<bool> triggered_{false};
    int refreshMs_ = 50;
};

} // namespace Brisk::System
