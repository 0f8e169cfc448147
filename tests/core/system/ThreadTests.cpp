/*
 * Exercises locks, events, threads and an event provider with a lock, using a second thread
 * wherever ownership matters. Call is the entry function that runs a std::function on a CThread,
 * and RunElsewhere uses it to run a check on another thread and wait for it. Threads get pointers
 * to functions on the test's stack, so each test waits for its thread before it returns.
 */
#include "core/system/CriticalSection.h"
#include "core/system/Event.h"
#include "core/system/MTEventProvider.h"
#include "core/system/PreciseCPUWatch.h"
#include "core/system/Thread.h"
#include "tests/core/system/Fakes.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

// The pointer must lead to a std::function that outlives the thread.
bool Call(void* function) {
    (*static_cast<std::function<void()>*>(function))();
    return true;
}

void RunElsewhere(std::function<void()> function) {
    CThread thread(&Call, &function, true);
    EXPECT_TRUE(thread.Wait(-1));
}

TEST(SystemThreads, LockIsRecursiveAndExclusive) {
    CCriticalSection lock;
    lock.Lock();
    EXPECT_TRUE(lock.TryLock());
    lock.Unlock();
    // Two locks need two unlocks, so one is still held here. Only another thread can tell, as the
    // owner's own TryLock would succeed.
    RunElsewhere([&] { EXPECT_FALSE(lock.TryLock()); });
    lock.Unlock();
    RunElsewhere([&] {
        EXPECT_TRUE(lock.TryLock());
        lock.Unlock();
    });
}

// Each side waits for the other's signal, so a lost or doubled one stops or disorders the game.
TEST(SystemThreads, WaitableEventPassesOneSignalAtATime) {
    constexpr int rounds = 2000;
    CWaitableEvent ping(false), pong(false);
    // No lock guards this; the two events alone order the access. In round i the player sees 2 * i
    // and this thread 2 * i + 1, so round 0 gives 0 and 1.
    int turns = 0;
    std::function<void()> player = [&] {
        for (int i = 0; i < rounds; ++i) {
            ping.Wait(-1);
            EXPECT_EQ(turns++, 2 * i);
            pong.Set();
        }
    };
    CThread thread(&Call, &player, true);
    for (int i = 0; i < rounds; ++i) {
        ping.Set();
        pong.Wait(-1);
        EXPECT_EQ(turns++, 2 * i + 1);
    }
    thread.Wait(-1);
}

TEST(SystemThreads, EventStaysSetUntilReset) {
    CEvent event(true);
    event.Wait(-1);
    // Waiting does not use up the signal, so the second wait passes too.
    event.Wait(-1);
    event.Reset();
    RunElsewhere([&] { event.Set(); });
    event.Wait(-1);
}

TEST(SystemThreads, EventTimeOutLooksLikeASignal) {
    CPreciseCPUWatch watch;
    watch.Restart();
    // The result is true after a time-out as well, so it does not tell a caller whether the event
    // was set. Two waits of 20 ms make the 40 below.
    EXPECT_TRUE(CEvent(false).Wait(20));
    EXPECT_TRUE(CWaitableEvent(false).Wait(20));
    EXPECT_GE(watch.GetElapsedMs(), 40);
}

TEST(SystemThreads, ThreadKnowsItself) {
    CThread* self = nullptr;
    std::function<void()> check = [&] {
        EXPECT_TRUE(self->IsCurrentThread());
        EXPECT_TRUE(CThread::IsSameThread(self->GetHandle(), CThread::GetCurrentThreadId()));
        EXPECT_FALSE(self->Wait(-1)) << "waiting for itself";
    };
    CThread thread(&Call, &check, false);
    // The thread is created without starting, so that self is set before the check runs.
    self = &thread;
    // There is nothing to kill before the first start.
    EXPECT_FALSE(thread.Kill());
    EXPECT_EQ(thread.GetHandle(), 0u);
    // An ended thread can be started again with the same object, and its handle goes back to 0
    // each time.
    for (int start = 0; start < 2; ++start) {
        ASSERT_TRUE(thread.Start());
        EXPECT_TRUE(thread.Wait(-1));
        EXPECT_EQ(thread.GetHandle(), 0u);
    }
    // The system gives the next thread the same id.
    RunElsewhere([&] { EXPECT_FALSE(thread.IsCurrentThread()); });
}

TEST(SystemThreads, RunningThreadStartsNoSecond) {
    CEvent end(false);
    int runs = 0;
    std::function<void()> run = [&] {
        ++runs;
        end.Wait(-1);
    };
    CThread thread(&Call, &run, true);
    EXPECT_FALSE(thread.Start());
    // Unlike an event, a thread reports a time-out with false.
    EXPECT_FALSE(thread.Wait(1000));
    end.Set();
    EXPECT_TRUE(thread.Wait(-1));
    EXPECT_EQ(runs, 1);
}

TEST(SystemThreads, KillEndsAWaitingThread) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "AddressSanitizer cannot follow a cancelled thread";
#endif
    CEvent never(false);
    std::function<void()> run = [&] { never.Wait(-1); };
    CThread thread(&Call, &run, true);
    // The thread waits without limit on an event that nobody sets, so only Kill can end it.
    EXPECT_TRUE(thread.Kill());
    EXPECT_TRUE(thread.Wait(-1));
}

TEST(MTEventProviderThreads, KeepsOthersOutDuringANotification) {
    CMTEventProvider provider;
    int calls = 0;
    CCall nested([&] { ++calls; });
    CCall listener([&] {
        // Free again for this thread only.
        provider.Connect(nested);
        EXPECT_TRUE(provider.TryNotify());
        RunElsewhere([&] { EXPECT_FALSE(provider.TryNotify()); });
    });
    provider.Connect(listener);
    provider.Notify();
    // The nested listener joined during a notification and ran once, not once for each of the two
    // notifications under way.
    EXPECT_EQ(calls, 1);
    provider.DisconnectAll(&listener);
    // Only nested is still connected, so the count goes from 1 to 2.
    RunElsewhere([&] { EXPECT_TRUE(provider.TryNotify()); });
    EXPECT_EQ(calls, 2);
}

TEST(MTEventProviderThreads, AListenerMayDestroyTheProvider) {
    auto provider = std::make_unique<CMTEventProvider>();
    CCall destroy([&] { provider.reset(); });
    // The inner notification can reach destroy while the outer one is still under way, so the
    // provider may vanish beneath both.
    CCall notify([&] { provider->TryNotify(); });
    provider->Connect(notify);
    provider->Connect(destroy);
    provider->Notify();
    EXPECT_FALSE(provider);
}

TEST(SystemThreads, CommandThreadRunsOncePerStartAndOwnsItsCommand) {
    const auto token = std::make_shared<int>(0);
    {
        CCommandThread thread(new CCall([token] { ++*token; }), 1, false);
        // The thread was told not to start by itself, so nothing has run yet.
        EXPECT_EQ(*token, 0);
        thread.Start();
        thread.Wait(-1);
        EXPECT_EQ(*token, 1);
    }
    // The command went with its thread, and the reference it held with it.
    EXPECT_EQ(token.use_count(), 1);
}

} // namespace
} // namespace Brisk::System
