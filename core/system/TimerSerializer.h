#pragma once

#include "core/Enable.h"
#include "core/EventProvider.h"
#include "core/Lifetime.h"
#include "core/system/ThreadInvoker.h"

#include <cstdint>
#include <list>

namespace Brisk::System {

// Runs many timers on one timer of another provider. Periods are multiples of 10 ms, rounded up; the
// underlying timer ticks at their greatest common divisor. All calls belong on the provider's thread. A timer
// command may start and stop timers or destroy the serializer. The owner disables it, or stops the provider,
// before it dies.
class CTimerSerializer : public virtual Core::ICommand,
                         public virtual ITimerProvider,
                         public virtual Core::IEnable {
public:
    explicit CTimerSerializer(ITimerProvider* provider) : provider_(provider) {}
    CTimerSerializer(const CTimerSerializer&) = delete;
    CTimerSerializer& operator=(const CTimerSerializer&) = delete;

    // One tick of the underlying timer.
    void Execute() override;

    // A command that is started twice has two timers; each stop ends one.
    bool StartTimer(int periodMs, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

    void Enable(bool enable) override;
    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }

    // Every period starts anew.
    void ResetCounters();
    // Moves to another provider and enables the serializer.
    void SetTimerProvider(ITimerProvider* provider);

private:
    struct Timer {
        Core::ICommand* command;
        int64_t elapsed;
        int period;
        // The tick during which the timer was started; it takes part from the next one on.
        unsigned startedIn;
    };
    using Timers = std::list<Timer>;

    void SetTickPeriod(int period);

    Timers timers_;
    // Where the tick in progress goes on.
    Timers::iterator next_ = timers_.end();
    unsigned tick_ = 0;
    int tickPeriod_ = -1;
    ITimerProvider* provider_;
    bool enabled_ = true;
    Core::CLifetime lifetime_;
    mutable Core::CEventProvider enableChangedEvent_;
};

} // namespace Brisk::System
