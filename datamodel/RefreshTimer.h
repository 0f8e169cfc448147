#pragma once

#include "core/system/ThreadInvoker.h"

namespace Brisk::DataModel {

// Calls a member of its owner periodically, on the provider's thread, for as long as it lives. The owner
// keeps it as its last member, so that no tick meets a half-built or half-destroyed object.
template <class Owner>
class TRefreshTimer {
public:
    TRefreshTimer(System::ITimerProvider* provider, Owner* owner, void (Owner::*tick)(), int periodMs)
        : provider_(provider), command_(owner, tick), period_(periodMs) {
        provider_->StartTimer(period_, &command_);
    }
    TRefreshTimer(const TRefreshTimer&) = delete;
    TRefreshTimer& operator=(const TRefreshTimer&) = delete;
    ~TRefreshTimer() { provider_->StopTimer(&command_, false); }

    // Starts again, even with the same period.
    void SetPeriod(int periodMs) {
        provider_->StopTimer(&command_, false);
        period_ = periodMs;
        provider_->StartTimer(period_, &command_);
    }
    int GetPeriod() const { return period_; }

private:
    System::ITimerProvider* provider_;
    Core::TCommand<Owner> command_;
    int period_;
};

} // namespace Brisk::DataModel
