#pragma once

#include "core/system/ThreadInvoker.h"

#include <utility>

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
    ~TRefreshTimer() { Stop(); }

    // For good. The provider may die then.
    void Stop() {
        if (provider_) std::exchange(provider_, nullptr)->StopTimer(&command_, false);
    }
    // Starts again, even with the same period.
    void SetPeriod(int periodMs) {
        period_ = periodMs;
        if (!provider_) return;
        provider_->StopTimer(&command_, false);
        provider_->StartTimer(period_, &command_);
    }
    int GetPeriod() const { return period_; }

private:
    System::ITimerProvider* provider_;
    Core::TCommand<Owner> command_;
    int period_;
};

} // namespace Brisk::DataModel
