/*
 * Gives tests a command, timers and an invoker that work on the calling thread without locks, so
 * that nothing happens at a time the test did not choose. CCall turns a function into a command;
 * CManualTimers executes its commands in Tick, and CManualInvoker keeps posted ones until RunAll.
 */
#pragma once

#include "core/system/ThreadInvoker.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Brisk::System {

class CCall : public virtual Core::ICommand {
public:
    explicit CCall(std::function<void()> call) : call_(std::move(call)) {}
    // The call may destroy the command.
    void Execute() override {
        // The copy keeps the function and its captures alive if the call deletes this object and
        // call_ with it.
        const auto call = call_;
        call();
    }

private:
    std::function<void()> call_;
};

// Ticks when the test says so.
class CManualTimers : public virtual ITimerProvider {
public:
    bool StartTimer(int periodMs, Core::ICommand* command) override {
        // A command has at most one timer, so a second start replaces the period.
        StopTimer(command, false);
        timers.emplace_back(periodMs, command);
        return true;
    }
    void StopTimer(Core::ICommand* command, bool destroy) override {
        timers.erase(
            std::remove_if(timers.begin(), timers.end(), [&](auto& t) { return t.second == command; }),
            timers.end());
        if (destroy) delete command;
    }
    void Tick(int times = 1) {
        // Each round walks over a copy, since commands may start or stop timers. One stopped
        // during the round can still run in it, so it must not be deleted before the round ends.
        for (int i = 0; i < times; ++i)
            for (const auto& [period, command] : std::vector(timers))
                command->Execute();
    }
    // Of the only timer; -1 without one.
    int GetPeriod() const { return timers.empty() ? -1 : timers.front().first; }

    std::vector<std::pair<int, Core::ICommand*>> timers;
};

// Runs posted commands when the test says so.
class CManualInvoker : public virtual IThreadInvoker {
public:
    ~CManualInvoker() override {
        for (const auto& [command, owned] : posted)
            if (owned) delete command;
    }
    bool Invoke(Core::ICommand* command, bool destroyAfter) override {
        command->Execute();
        if (destroyAfter) delete command;
        return true;
    }
    bool Post(Core::ICommand* command, bool destroyAfter) override {
        posted.emplace_back(command, destroyAfter);
        return true;
    }
    bool IsInvokerThread() const override { return true; }
    void RunAll() {
        while (!posted.empty()) {
            const auto [command, owned] = posted.front();
            // The entry leaves the queue before it runs, because the command may post more; those
            // run in this same loop.
            posted.pop_front();
            Invoke(command, owned);
        }
    }

    std::deque<std::pair<Core::ICommand*, bool>> posted;
};

} // namespace Brisk::System
