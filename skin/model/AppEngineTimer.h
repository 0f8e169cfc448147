#pragma once

#include "core/Connect.h"
#include "datamodel/RefreshTimer.h"

#include <optional>

namespace Brisk::AppEngine {

// Fires an event periodically while enabled, which it is not at first. Disconnect ends that. The provider
// outlives it.
class CAppEngineTimer : public virtual Core::IRefreshTime,
                        public virtual Core::IDisconnect,
                        public Core::CEnable {
public:
    explicit CAppEngineTimer(System::ITimerProvider* provider) : CEnable(false), provider_(provider) {}

    void Disconnect() override { timer_.reset(); }

    // On the thread of the provider.
    Core::IEventProvider& GetElapsedEvent() const { return elapsedEvent_; }

    void SetRefreshTime(int ms) override {
        if (period_ == ms) return;
        period_ = ms;
        if (timer_) timer_->SetPeriod(ms);
    }
    int GetRefreshTime() const override { return period_; }
    void Enable(bool enable) override {
        if (!enable)
            timer_.reset();
        else if (!timer_)
            timer_.emplace(provider_, &elapsedEvent_, &Core::CEventProvider::Notify, period_);
        CEnable::Enable(enable);
    }

private:
    System::ITimerProvider* provider_;
    int period_ = 0;
    mutable Core::CEventProvider elapsedEvent_;
    std::optional<DataModel::TRefreshTimer<Core::CEventProvider>> timer_;
};

} // namespace Brisk::AppEngine
