/*
 * Runs the message loop, its timers and its shared form on real threads. The tests wrap functions
 * in CCall commands and hand them over with Invoke, which returns after the call has run, or with
 * Post, which only queues it. The state they share is mostly plain variables without locks: the
 * loop thread writes them, and the test reads them only after an Invoke, an event or a join has
 * put the two in order. Timer commands report through a CEvent, as their moment is not known
 * beforehand.
 */
#include "core/system/AsyncCommand.h"
#include "core/system/CriticalSection.h"
#include "core/system/Event.h"
#include "core/system/MessageLoop.h"
#include "core/system/SingletonInstance.h"
#include "core/system/ThreadedTimer.h"
#include "tests/core/system/Fakes.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <thread>

namespace Brisk::System {
namespace {

void Invoke(IThreadInvoker& invoker, std::function<void()> call) {
    // The command is passed on with ownership: true makes the invoker delete it after the run.
    EXPECT_TRUE(invoker.Invoke(new CCall(std::move(call)), true));
}
void Post(IThreadInvoker& invoker, std::function<void()> call) {
    EXPECT_TRUE(invoker.Post(new CCall(std::move(call)), true));
}

template <class F>
void RunOnFourThreads(F function) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(function, i);
    // Joining before the return keeps alive what the function captured by reference.
    for (std::thread& thread : threads)
        thread.join();
}

TEST(MessageLoopThreads, EachPosterKeepsItsOrderAndInvokeComesLast) {
    CMessageLoop loop;
    loop.Start();
    std::array<std::vector<int>, 4> ran;
    RunOnFourThreads([&](int poster) {
        // Each poster has its own vector, so the order is checked per poster; nothing is said
        // about the order between posters.
        std::vector<int>& mine = ran[poster];
        for (int i = 0; i < 1000; ++i) {
            const auto append = [&loop, &mine, i] {
                EXPECT_TRUE(loop.IsInvokerThread());
                mine.push_back(i);
            };
            // Nine calls are posted, then the tenth is invoked. At i = 9 all ten must have run
            // when Invoke returns, so the size is i + 1 = 10.
            if (i % 10 != 9) {
                Post(loop, append);
                continue;
            }
            Invoke(loop, append);
            ASSERT_EQ(mine.size(), i + 1u);
        }
    });
    for (const std::vector<int>& numbers : ran) {
        ASSERT_EQ(numbers.size(), 1000u);
        EXPECT_TRUE(std::is_sorted(numbers.begin(), numbers.end()));
    }
}

TEST(MessageLoopThreads, InvokeOnTheLoopRunsAtOnce) {
    CMessageLoop loop;
    loop.Start();
    std::string order;
    // The posted 'c' has to wait until this call ends, while the inner Invoke runs 'a' on the
    // spot; waiting for the queue there would never end.
    Invoke(loop, [&] {
        Post(loop, [&] { order += 'c'; });
        Invoke(loop, [&] { order += 'a'; });
        order += 'b';
    });
    // An empty Invoke gets its turn behind what is already queued, so 'c' has run when it returns.
    Invoke(loop, [] {});
    EXPECT_EQ(order, "abc");
}

// The count is written on the shared thread only: a second instance at work would be a data race.
TEST(MessageLoopThreads, SharedLoopStartsAndEndsWithItsUsers) {
    int calls = 0;
    RunOnFourThreads([&](int) {
        for (int i = 0; i < 1000; ++i) {
            // Each user holds the shared loop only for one round, so it is started and ended many
            // times while the four threads overlap.
            Core::TSingletonInstance<CMessageLoopThread, CCriticalSection> user;
            Invoke(user.Get(), [&] { ++calls; });
        }
    });
    EXPECT_EQ(calls, 4000);
}

TEST(MessageLoopThreads, StoppedLoopKeepsItsQueueForTheNextStart) {
    CMessageLoop loop;
    CEvent stopped(false);
    std::string order;
    // The loop is not running yet, so both commands stay queued until Start.
    Post(loop, [&] {
        order += 'a';
        // Stopping and starting from within a command must not block, and the last request counts.
        // The loop therefore ends after this command and leaves 'b' in the queue.
        loop.Stop();
        loop.Start();
        loop.Stop();
        stopped.Set();
    });
    Post(loop, [&] { order += 'b'; });
    loop.Start();
    stopped.Wait(-1);
    loop.Stop();
    EXPECT_EQ(order, "a");
    loop.Start();
    Invoke(loop, [&] { order += 'c'; });
    // 'b' was still queued and runs ahead of 'c'.
    EXPECT_EQ(order, "abc");
}

TEST(MessageLoopThreads, DestructionDiscardsWhatIsQueued) {
    const auto token = std::make_shared<int>(0);
    {
        CMessageLoop loop;
        Post(loop, [token] { ++*token; });
    }
    EXPECT_EQ(*token, 0);
    // The queued function held a second reference; its end shows that the command was deleted
    // though it never ran.
    EXPECT_EQ(token.use_count(), 1);
}

// An object whose timer command does something to it.
struct Owner {
    Owner(ITimerProvider& provider, std::function<void(Owner&)> tick)
        : timers(provider), onTick(std::move(tick)) {
        // The command already exists here, as members are initialized before the constructor's
        // body.
        timers.StartTimer(1, command);
    }
    ~Owner() { timers.StopTimer(command, true); }
    void Tick() {
        ++ticks;
        // The call may destroy this owner and onTick with it, so a copy is run.
        const auto call = onTick;
        call(*this);
    }

    ITimerProvider& timers;
    std::function<void(Owner&)> onTick;
    int ticks = 0;
    Core::ICommand* command = new Core::TCommand<Owner>(this, &Owner::Tick);
};

class TimerCommandThreads : public testing::TestWithParam<bool> {};

// Once straight on the loop and once through its serializer, which lives on the loop thread.
TEST_P(TimerCommandThreads, MayStopStartAndDestroy) {
    CMessageLoop loop;
    loop.Start();
    ITimerProvider& timers = GetParam() ? static_cast<ITimerProvider&>(loop.GetTimerSerializer()) : loop;
    CEvent done(false);

    std::unique_ptr<Owner> owner;
    const auto run = [&](std::function<void(Owner&)> tick) {
        done.Reset();
        // The owner is made on the loop thread, so no tick can come before the pointer is set.
        Invoke(loop, [&] { owner = std::make_unique<Owner>(timers, std::move(tick)); });
        done.Wait(-1);
        // The tick signals before it returns. Invoking this on the loop waits for its end, and
        // does nothing more if the tick has already destroyed the owner.
        Invoke(loop, [&] { owner.reset(); });
    };

    // Stops itself, and starts again twice.
    run([&](Owner& self) {
        timers.StopTimer(self.command, false);
        if (self.ticks < 3)
            timers.StartTimer(1, self.command);
        else
            done.Set();
    });
    // Starts another, which ends both.
    CCall other([&] {
        // The command lives on the stack, so it is stopped without being deleted.
        timers.StopTimer(&other, false);
        owner.reset();
        done.Set();
    });
    run([&](Owner&) { timers.StartTimer(1, &other); });
    // Destroys its owner.
    run([&](Owner&) {
        owner.reset();
        done.Set();
    });
}

INSTANTIATE_TEST_SUITE_P(, TimerCommandThreads, testing::Bool());

TEST(MessageLoopThreads, TimerCommandMayDestroyTheLoop) {
    for (const bool serialized : {false, true}) {
        CEvent done(false);
        auto loop = std::make_unique<CMessageLoop>();
        CCall destroy([&] {
            loop.reset();
            done.Set();
        });
        // The timer command resets the pointer on the loop thread, so this thread uses a reference
        // taken beforehand.
        CMessageLoop& started = *loop;
        started.Start();
        Post(started, [&] {
            (serialized ? static_cast<ITimerProvider&>(started.GetTimerSerializer()) : started)
                .StartTimer(1, &destroy);
        });
        done.Wait(-1);
    }
}

// The counter is an ordinary variable: a tick after StopTimer returned would be a data race.
TEST(MessageLoopThreads, StopTimerWaitsForARunningCommand) {
    CMessageLoop loop;
    loop.Start();
    for (int i = 0; i < 300; ++i) {
        CEvent ticked(false);
        auto ticks = std::make_unique<int>(0);
        auto* const command = new CCall([&] {
            // One count before the signal and one after it: an odd number would mean that
            // StopTimer returned in the middle of a run.
            ++*ticks;
            ticked.Set();
            ++*ticks;
        });
        loop.StartTimer(0, command);
        ticked.Wait(-1);
        loop.StopTimer(command, true);
        EXPECT_EQ(*ticks % 2, 0);
        ticks.reset();
    }
}

TEST(MessageLoopThreads, SecondStartReplacesThePeriod) {
    CMessageLoop loop;
    loop.Start();
    CEvent ticked(false);
    CCall tick([&] { ticked.Set(); });
    // Were this period of an hour kept, the wait below would not end in any useful time.
    loop.StartTimer(3600000, &tick);
    loop.StartTimer(1, &tick);
    ticked.Wait(-1);
    loop.StopTimer(&tick, false);
}

TEST(MessageLoopThreads, ThreadedTimerRunsOnTheInvokersThread) {
    CMessageLoop gui;
    gui.Start();
    CEvent done(false);
    std::unique_ptr<CThreadedTimer> timer;
    int ticks = 0;
    CCall tick([&] {
        EXPECT_TRUE(gui.IsInvokerThread());
        // Switching off and on inside a tick must neither stop the timer for good nor double it.
        if (++ticks == 2) {
            timer->Enable(false);
            timer->Enable(true);
        }
        if (ticks < 4) return;
        // The fourth tick destroys the timer that is calling it.
        timer.reset();
        done.Set();
    });
    Invoke(gui, [&] {
        timer = std::make_unique<CThreadedTimer>(&gui, false);
        timer->StartTimer(1, &tick);
        timer->Enable(true);
    });
    done.Wait(-1);
    // Lets whatever is still queued run first, so that a tick after the timer's end would be
    // counted as a fifth.
    Invoke(gui, [] {});
    EXPECT_EQ(ticks, 4);
}

TEST(MessageLoopThreads, AsyncCommandRunsOnTheInvokersThread) {
    struct Target {
        void Run() { onLoop = loop.IsInvokerThread(); }
        CMessageLoop loop;
        bool onLoop = false;
    } target;
    TAsyncCommand<Target> command(&target.loop, &target, &Target::Run);
    // The loop has not started, so the command can only be queued.
    command.Execute();
    EXPECT_FALSE(target.onLoop);
    target.loop.Start();
    Invoke(target.loop, [] {});
    EXPECT_TRUE(target.onLoop);
}

} // namespace
} // namespace Brisk::System
