/*
 * Each tick adds the tick period to every timer's elapsed time and runs the commands whose period
 * is reached. Starting or stopping a timer recomputes the common divisor, and a changed divisor
 * restarts the provider's timer. tickPeriod_ is -1 while there are no timers. Execute and
 * StopTimer share next_, so a command can remove timers while the list is being walked.
 */
#include "core/system/TimerSerializer.h"

#include "core/Ownership.h"

#include <algorithm>
#include <climits>
#include <numeric>
#include <utility>

namespace Brisk::System {
namespace {

constexpr int shortestPeriod = 10;
// The largest multiple of 10 that fits an int; capping here keeps the rounding below from
// overflowing.
constexpr int longestPeriod = INT_MAX / shortestPeriod * shortestPeriod;

int RoundPeriod(int ms) {
    // Zero and negative periods become 10, while 11 becomes (11 + 9) / 10 * 10 = 20.
    if (ms <= shortestPeriod) return shortestPeriod;
    if (ms >= longestPeriod) return longestPeriod;
    return (ms + shortestPeriod - 1) / shortestPeriod * shortestPeriod;
}

} // namespace

void CTimerSerializer::Execute() {
    const Core::CLifetime::CWatch watch(lifetime_);
    const unsigned tick = ++tick_;
    // Kept for the whole tick, since commands that start or stop timers can change tickPeriod_.
    const int passed = tickPeriod_;

    for (next_ = timers_.begin(); next_ != timers_.end();) {
        // Moves on before the command runs, because the command may erase its own timer.
        Timer& timer = *next_++;
        // A timer started by a command is appended to the list, so this same loop would still
        // reach it.
        if (timer.startedIn == tick) continue;
        timer.elapsed += passed;
        if (timer.elapsed < timer.period) continue;
        timer.elapsed = 0;
        timer.command->Execute();
        // Once the serializer is gone, not even next_ may be touched.
        if (watch.IsOver()) return;
    }
}

bool CTimerSerializer::StartTimer(int periodMs, Core::ICommand* command) {
    if (!command) return false;
    const int period = RoundPeriod(periodMs);
    timers_.push_back({command, 0, period, tick_});
    SetTickPeriod(tickPeriod_ == -1 ? period : std::gcd(tickPeriod_, period));
    return true;
}

void CTimerSerializer::StopTimer(Core::ICommand* command, bool destroy) {
    if (!command) return;
    const Core::TOwnership<Core::ICommand> owned(command, destroy);
    const auto found = std::find_if(timers_.begin(), timers_.end(),
                                    [&](const Timer& timer) { return timer.command == command; });
    if (found == timers_.end()) return;
    // Erasing invalidates the iterator, so a tick in progress has to step past this timer first.
    if (next_ == found) ++next_;
    timers_.erase(found);

    if (timers_.empty()) {
        provider_->StopTimer(this, false);
        tickPeriod_ = -1;
        return;
    }
    // The divisor can grow: 20 and 50 tick at 10, but 50 alone ticks at 50. Starting from 0 works
    // because gcd(0, n) is n.
    SetTickPeriod(std::accumulate(timers_.begin(), timers_.end(), 0, [](int divisor, const Timer& timer) {
        return std::gcd(divisor, timer.period);
    }));
}

void CTimerSerializer::SetTickPeriod(int period) {
    // The provider got the old period when its timer was started, so only a restart applies the
    // new one.
    if (std::exchange(tickPeriod_, period) == period || !enabled_) return;
    Enable(false);
    Enable(true);
}

void CTimerSerializer::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    if (enable && tickPeriod_ != -1)
        provider_->StartTimer(tickPeriod_, this);
    else
        provider_->StopTimer(this, false);
    enableChangedEvent_.Notify();
}

void CTimerSerializer::ResetCounters() {
    for (Timer& timer : timers_)
        timer.elapsed = 0;
}

void CTimerSerializer::SetTimerProvider(ITimerProvider* provider) {
    Enable(false);
    provider_ = provider;
    Enable(true);
}

} // namespace Brisk::System
