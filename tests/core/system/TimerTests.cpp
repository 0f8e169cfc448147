/*
 * Drives the timer classes and the queue of posted commands by hand, through fake providers and
 * invokers, so that no test waits for real time. A test starts timers or posts commands, calls
 * Tick() to stand for the time that passes, and checks which commands ran and what period was
 * asked of the provider, where -1 means that nothing ticks. The flag of StopTimer, Post and Invoke
 * tells whether the command is to be destroyed, so it is false for commands on the stack. Fakes
 * are declared before the objects that use them and therefore outlive them.
 */
#include "core/system/ThreadInvokerSerializer.h"
#include "core/system/TimerCommandAdapter.h"
#include "core/system/TimerSerializer.h"
#include "core/system/TimerWithThreadSynchronization.h"
#include "tests/core/system/Fakes.h"

#include <gtest/gtest.h>

#include <climits>
#include <string>

namespace Brisk::System {
namespace {

TEST(TimerSerializer, TicksAtTheCommonDivisor) {
    CManualTimers provider;
    CTimerSerializer serializer(&provider);
    CCall commands[4]{CCall([] {}), CCall([] {}), CCall([] {}), CCall([] {})};
    // The tick is the greatest common divisor of the running periods, taken in steps of 10: 30 and
    // 50 give 10. A period of 25 counts as 30, which shows once it runs alone, and 5 counts as 10.
    // The last two steps stop commands that are already stopped, which must change nothing.
    const struct {
        int command;
        int start; // 0 stops
        int tick;
    } steps[] = {{0, 30, 30}, {1, 50, 10}, {0, 0, 50}, {2, 25, 10}, {1, 0, 30},
                 {3, 5, 10},  {2, 0, 10},  {3, 0, -1}, {0, 0, -1},  {1, 0, -1}};
    for (const auto& step : steps) {
        if (step.start)
            serializer.StartTimer(step.start, &commands[step.command]);
        else
            serializer.StopTimer(&commands[step.command], false);
        EXPECT_EQ(provider.GetPeriod(), step.tick) << &step - steps;
    }
}

TEST(TimerSerializer, TakesTheLongestPeriod) {
    CManualTimers provider;
    CTimerSerializer serializer(&provider);
    int ran = 0;
    CCall count([&] { ++ran; }), other([] {});
    serializer.StartTimer(INT_MAX, &count);
    // Rounding to the nearest 10 would give 2147483650, which no int holds, so the longest period
    // is 2147483640.
    EXPECT_EQ(provider.GetPeriod(), INT_MAX / 10 * 10);
    // Some time passes before the tick becomes as long as the period.
    serializer.StartTimer(10, &other);
    // 10 ms are now counted for the long timer. Adding its full period of 2147483640 at the next
    // tick would pass INT_MAX, so the sum must not be formed in an int.
    provider.Tick();
    serializer.StopTimer(&other, false);
    EXPECT_EQ(ran, 0);
    provider.Tick();
    EXPECT_EQ(ran, 1);
}

TEST(TimerSerializer, RunsEachTimerAtItsPeriod) {
    CManualTimers provider, other;
    CTimerSerializer serializer(&provider);
    std::string ran;
    CCall a([&] { ran += 'a'; }), b([&] { ran += 'b'; });
    serializer.StartTimer(20, &a);
    serializer.StartTimer(30, &b);
    // The tick is 10, so a is due at 20, 40 and 60 and b at 30 and 60. When both are due they run
    // in the order of their start.
    provider.Tick(6);
    EXPECT_EQ(ran, "abaab");

    serializer.Enable(false);
    EXPECT_EQ(provider.GetPeriod(), -1);
    // The running timers move to the new provider and tick there without another call of Enable.
    serializer.SetTimerProvider(&other);
    other.Tick();
    // Drops the 10 ms counted by the first tick. Otherwise a, with its period of 20, would already
    // run at the next one.
    serializer.ResetCounters();
    other.Tick();
    EXPECT_EQ(ran, "abaab");
    other.Tick();
    EXPECT_EQ(ran, "abaaba");
}

// Each restarts itself during the tick; a timer that took part in the tick of its start would go on for ever.
TEST(TimerSerializer, TimerStartedInATickWaitsForTheNext) {
    CManualTimers provider;
    CTimerSerializer serializer(&provider);
    int ran = 0;
    const auto restart = [&](Core::ICommand* command) {
        // Ends the test with a failure instead of an endless loop if restarted timers join the
        // current tick.
        if (++ran > 100) return;
        serializer.StopTimer(command, false);
        serializer.StartTimer(10, command);
    };
    CCall a([&] { restart(&a); }), b([&] { restart(&b); });
    serializer.StartTimer(10, &a);
    serializer.StartTimer(10, &b);
    provider.Tick(2);
    // Two commands, each run once in each of the two ticks.
    EXPECT_EQ(ran, 4);
}

TEST(TimerSerializer, CommandMayStopOthersAndDestroyTheSerializer) {
    CManualTimers provider;
    auto serializer = std::make_unique<CTimerSerializer>(&provider);
    std::string ran;
    CCall last([&] { ran += 'x'; });
    auto* const next = new CCall([&] { ran += 'x'; });
    CCall first([&] {
        ran += 'a';
        // Destroys a command that is due later in the same tick, so the running loop must not
        // touch it again.
        serializer->StopTimer(next, true);
    });
    CCall destroy([&] {
        ran += 'b';
        serializer->Enable(false);
        // The serializer goes while its own tick is still on the call stack. After this command
        // returns, the tick may use no member and must not go on to the last command.
        serializer.reset();
    });
    for (Core::ICommand* const command :
         {static_cast<Core::ICommand*>(&first), static_cast<Core::ICommand*>(next),
          static_cast<Core::ICommand*>(&destroy), static_cast<Core::ICommand*>(&last)})
        serializer->StartTimer(10, command);
    provider.Tick();
    EXPECT_EQ(ran, "ab");
}

TEST(TimerProviders, StopTimerDestroysAnUnknownCommand) {
    CManualTimers provider;
    CManualInvoker invoker;
    CTimerSerializer serializer(&provider);
    CTimerWithThreadSynchronization synchronized(&provider, &invoker);
    const auto token = std::make_shared<int>();
    for (ITimerProvider* const timers :
         {static_cast<ITimerProvider*>(&serializer), static_cast<ITimerProvider*>(&synchronized)}) {
        timers->StopTimer(new CCall([token] {}), true);
        // The command held the only other reference, so a count of 1 proves that it was destroyed
        // although it had never been started.
        EXPECT_EQ(token.use_count(), 1);
    }
}

TEST(TimerWithThreadSynchronization, SkipsTicksWhileTheThreadIsBusy) {
    CManualTimers provider;
    CManualInvoker invoker;
    CTimerWithThreadSynchronization timer(&provider, &invoker);
    int ran = 0;
    CCall command([&] { ++ran; });
    timer.StartTimer(10, &command);
    // Starting a command again replaces its period instead of adding a second timer.
    timer.StartTimer(20, &command);
    EXPECT_EQ(provider.GetPeriod(), 20);

    // The first tick posts a run and the next 16 are skipped because it is still pending. The 18th
    // tick posts again, so that a run which got lost cannot block the timer for good.
    provider.Tick(17);
    EXPECT_EQ(invoker.posted.size(), 1u);
    provider.Tick();
    EXPECT_EQ(invoker.posted.size(), 2u);
    invoker.RunAll();
    EXPECT_EQ(ran, 2);
    provider.Tick();
    EXPECT_EQ(invoker.posted.size(), 1u);
}

TEST(TimerWithThreadSynchronization, PendingRunDoesNothingOnceStopped) {
    CManualTimers provider;
    CManualInvoker invoker;
    auto timer = std::make_unique<CTimerWithThreadSynchronization>(&provider, &invoker);
    int ran = 0;
    CCall stays([&] { ++ran; });
    auto* const stopped = new CCall([&] { ++ran; });
    timer->StartTimer(10, &stays);
    timer->StartTimer(10, stopped);
    provider.Tick();
    // Two runs are pending here. One loses its command and then both lose the timer, so what was
    // posted has to find out by itself that there is nothing left to call.
    timer->StopTimer(stopped, true);
    timer.reset();
    invoker.RunAll();
    EXPECT_EQ(ran, 0);
}

struct SerializerFixture : testing::Test {
    // Wraps the call in a command that the serializer owns and destroys.
    void Post(std::function<void()> call) { serializer->Post(new CCall(std::move(call)), true); }

    // The serializer keeps pointers to both fakes, so they have to stand before it.
    CManualTimers timers;
    CManualInvoker invoker;
    std::unique_ptr<CThreadInvokerSerializer> serializer =
        std::make_unique<CThreadInvokerSerializer>(&invoker, &timers, 50);
    std::string ran;
};

using ThreadInvokerSerializer = SerializerFixture;

TEST_F(ThreadInvokerSerializer, RunsABatchOnEachTick) {
    Post([&] {
        ran += 'a';
        // Posted while the batch runs, this goes to the end of the queue and still runs in the
        // same tick, hence "abc".
        Post([&] { ran += 'c'; });
    });
    Post([&] { ran += 'b'; });
    serializer->Execute();
    EXPECT_EQ(ran, "") << "not registered";

    serializer->Register();
    EXPECT_EQ(timers.GetPeriod(), 50);
    CCall now([&] { ran += '!'; });
    // Invoke does not queue: the command runs ahead of those posted earlier.
    serializer->Invoke(&now, false);
    timers.Tick();
    EXPECT_EQ(ran, "!abc");

    serializer->SetRefreshTime(20);
    EXPECT_EQ(timers.GetPeriod(), 20);
    serializer->Unregister();
    // Without a registration the new time may only be stored and must not start the timer.
    serializer->SetRefreshTime(30);
    EXPECT_EQ(timers.GetPeriod(), -1);
}

TEST_F(ThreadInvokerSerializer, DiscardedCommandsNeverRun) {
    const auto token = std::make_shared<int>();
    serializer->Register();
    for (int i = 0; i < 3; ++i)
        Post([&, token] { ran += 'x'; });
    serializer->DiscardPending();
    // Discarding destroys the commands at once, and with them their copies of the token.
    EXPECT_EQ(token.use_count(), 1);
    Post([&] { ran += 'a'; });
    timers.Tick();
    EXPECT_EQ(ran, "a");
}

TEST_F(ThreadInvokerSerializer, CommandMayDestroyTheSerializer) {
    serializer->Register();
    Post([&] {
        // As with the timers, the batch must stop without touching the destroyed queue, so the
        // second command never runs.
        serializer->Unregister();
        serializer.reset();
    });
    Post([&] { ran += 'x'; });
    timers.Tick();
    EXPECT_EQ(ran, "");
}

TEST(TimerCommandAdapter, RunsOnceForAllTriggersOfATick) {
    CManualTimers timers;
    int ran = 0;
    {
        CTimerCommandAdapter adapter(&timers, new CCall([&] { ++ran; }), 1);
        EXPECT_EQ(timers.GetPeriod(), 50);
        for (int i = 0; i < 5; ++i)
            adapter.Execute();
        // Execute only marks the command as due. The first tick runs it once for all five calls,
        // and the second finds nothing to do.
        EXPECT_EQ(ran, 0);
        timers.Tick(2);
        EXPECT_EQ(ran, 1);
        adapter.SetRefreshTime(20);
        EXPECT_EQ(timers.GetPeriod(), 20);
    }
    // The adapter stops its timer when it is destroyed.
    EXPECT_EQ(timers.GetPeriod(), -1);
}

} // namespace
} // namespace Brisk::System
