/*
 * Checks a proxy that takes over the changes of a capture parameter when its timer ticks, so that
 * a busy source costs its listeners one notification per tick. Writes and gestures made at the
 * proxy go to the source at once. The tests tick by hand and compare the events heard, with b for
 * begin, v for value and e for end. The later ones change the source at awkward moments, while it
 * is being read, during a write or from another thread, and check that its last value still
 * arrives.
 */
#include "datamodel/CaptureParam.h"
#include "datamodel/wrappers/ParamTimerProxy.h"
#include "tests/datamodel/EventLog.h"

#include <atomic>
#include <functional>
#include <gtest/gtest.h>
#include <thread>

namespace Brisk::DataModel::Objects {
namespace {

class ParamTimerProxy : public testing::Test {
protected:
    ParamTimerProxy() {
        source.GetInfo().SetMax(100);
        log.WatchCapture(proxy);
    }
    // Returns everything since the last look at the log, so events from before the tick are
    // included.
    std::string Tick() {
        timers.Tick();
        return log.Take();
    }

    // The order matters: the proxy is built from the timers and the source, so both stand before
    // it and outlive it. The log comes last and goes first.
    System::CManualTimers timers;
    CMTCaptureParam source;
    CCaptureParamTimerProxy proxy{source, &timers};
    CEventLog log;
};

TEST_F(ParamTimerProxy, ChangesArriveOncePerTick) {
    for (int i = 1; i <= 10; ++i)
        source.SetValue(i);
    EXPECT_EQ(proxy.GetValue(), 0);
    EXPECT_EQ(Tick(), "v");
    EXPECT_EQ(proxy.GetValue(), 10);
    EXPECT_EQ(Tick(), "");

    proxy.SetPaused(true);
    source.SetValue(11);
    EXPECT_EQ(Tick(), "");
    proxy.SetPaused(false);
    // Set after the pause has ended, so the second tick tests this switch alone. The change to 11
    // outlives both and arrives with the first tick that is let through.
    proxy.SetUpdateEnabled(false);
    EXPECT_EQ(Tick(), "");
    EXPECT_EQ(proxy.GetValue(), 10);
    proxy.SetUpdateEnabled(true);
    EXPECT_EQ(Tick(), "v");

    proxy.SetRefreshTime(20);
    EXPECT_EQ(timers.GetPeriod(), 20);
    EXPECT_EQ(proxy.GetRefreshTime(), 20);
}

TEST_F(ParamTimerProxy, PollingNotifiesRealChangesOnly) {
    source.SetValue(1);
    // When polling, the proxy compares values instead of relying on the source's events. The way
    // to 1 and back to 0 leaves nothing to report.
    source.SetValue(0);
    proxy.SetPolling(true);
    EXPECT_EQ(Tick(), "");
    source.SetValue(1);
    EXPECT_EQ(Tick(), "v");
}

TEST_F(ParamTimerProxy, GesturesEncloseTheirValue) {
    source.BeginCapture();
    source.SetValue(1);
    // The begin comes before the value and, below, the end after it, so a listener sees the value
    // inside of the gesture.
    EXPECT_EQ(Tick(), "bv");
    source.SetValue(2);
    source.EndCapture();
    EXPECT_EQ(Tick(), "ve");
    // A gesture that begins and ends between two ticks without a change leaves no trace.
    source.BeginCapture();
    source.EndCapture();
    EXPECT_EQ(Tick(), "");
    proxy.BeginCapture();
    EXPECT_TRUE(source.IsCaptured());
    EXPECT_EQ(log.Take(), "b");
    // The proxy has announced its own gesture already, so the source's begin must not be reported
    // again.
    EXPECT_EQ(Tick(), "");
    proxy.EndCapture();
    EXPECT_EQ(log.Take(), "e");
}

// A listener that lets go as soon as it hears of the gesture or its value.
TEST_F(ParamTimerProxy, GestureEndsOnceThoughAListenerEndsIt) {
    System::CCall letGo([&] { proxy.EndCapture(); });
    for (auto* event : {&proxy.GetBeginCaptureEvent(), &proxy.GetValueChangedEvent()}) {
        event->Connect(letGo);
        source.BeginCapture();
        // A different value in each round, or there would be no v.
        source.SetValue(source.GetValue() + 1);
        // A listener that ends the gesture at its begin puts the e before the value; one that ends
        // it at the value puts it after. The second tick shows that no other end follows.
        EXPECT_EQ(Tick() + Tick(), event == &proxy.GetValueChangedEvent() ? "bve" : "bev");
        event->DisconnectAll(&letGo);
    }
}

TEST_F(ParamTimerProxy, WritesReachTheSourceAtOnce) {
    proxy.SetValue(0);
    // The proxy is at 0 already, so this write is no change.
    EXPECT_EQ(log.Take(), "");
    proxy.SetValue(5);
    EXPECT_EQ(source.GetValue(), 5);
    EXPECT_EQ(log.Take() + Tick(), "v") << "the source's answer is no news";
    proxy.SetValue(101);
    EXPECT_EQ(source.GetValue(), 100);
    Tick();
    EXPECT_EQ(proxy.GetValue(), 101);
    // NaN is ignored, and the value before it stays.
    proxy.SetValue(std::nan(""));
    EXPECT_EQ(proxy.GetValue(), 101);
}

// Changes in the moment after it was read.
class CRestlessParam : public CCaptureParam {
public:
    double GetValue() const override {
        const double value = CCaptureParam::GetValue();
        // The callback is taken out before it is called. It runs once, and a read of the parameter
        // from within finds none and does not recurse.
        if (const auto change = std::exchange(onRead, nullptr)) change();
        return value;
    }

    // Mutable because GetValue is const and clears it.
    mutable std::function<void()> onRead;
};

TEST(ParamTimerProxyOrder, ChangeWhileTheSourceIsReadComesWithTheNextTick) {
    System::CManualTimers timers;
    CRestlessParam source;
    source.GetInfo().SetMax(100);
    const CConstCaptureParamTimerProxy proxy(source, &timers);
    source.SetValue(1);
    // Set after the first change, so that the read in the coming tick sets it off. That read still
    // returns 1.
    source.onRead = [&] { source.SetValue(2); };
    timers.Tick();
    EXPECT_EQ(proxy.GetValue(), 1);
    // A proxy that forgot about changes after reading, and not before, would have dropped the 2
    // here.
    timers.Tick();
    EXPECT_EQ(proxy.GetValue(), 2);
}

TEST(ParamTimerProxyThreads, ChangeDuringAWriteIsNotLost) {
    System::CManualTimers timers;
    CCaptureParam source;
    source.GetInfo().SetMax(100);
    // Another thread changes the source while the proxy's write is still being announced.
    System::CCall intruder([&] { std::thread([&] { source.SetValue(7); }).join(); });
    // Setting 7 notifies the intruder again, which sets 7 once more. That is no change, so it ends
    // there.
    source.GetValueChangedEvent().Connect(intruder);
    CCaptureParamTimerProxy proxy(source, &timers);
    proxy.SetValue(5);
    // The write stands until the next tick, although the source is at 7 by now.
    EXPECT_EQ(proxy.GetValue(), 5);
    timers.Tick();
    EXPECT_EQ(proxy.GetValue(), 7);
}

// A second of a busy source: 10000 changes on one thread, 20 ticks on the other, in many interleavings.
TEST(ParamTimerProxyThreads, BusySourceCostsOneNotificationPerTickAndKeepsItsLastValue) {
    constexpr int Changes = 10000;
    constexpr int Ticks = 20;
    for (int run = 0; run < 50; ++run) {
        System::CManualTimers timers;
        CMTCaptureParam source;
        source.GetInfo().SetMax(Changes);
        CConstCaptureParamTimerProxy proxy(source, &timers);
        int notifications = 0;
        double heard = 0;
        // Called from Tick on the test's thread, so the plain variables need no protection.
        System::CCall listener([&] {
            ++notifications;
            heard = proxy.GetValue();
        });
        proxy.GetValueChangedEvent().Connect(listener);

        // With the next one it keeps the threads in step: the last value written and the last tick
        // finished.
        std::atomic<int> written{0};
        std::atomic<int> ticked{0};
        const auto await = [](const std::atomic<int>& count, int least) {
            while (count < least)
                std::this_thread::yield();
        };
        std::thread writer([&] {
            for (int i = 1; i <= Changes; ++i) {
                source.SetValue(i);
                written = i;
                // With 500 changes to a tick, 499 * 20 / 10000 is 0 but 500 * 20 / 10000 is 1, so
                // after writing 500 the writer waits for the first tick.
                await(ticked, i * Ticks / Changes);
            }
        });
        // Each tick meets the last change of its time slice.
        for (int tick = 1; tick <= Ticks; ++tick) {
            // The first tick starts once 499 is written, so it runs against the write of 500 and
            // may or may not see it.
            await(written, Changes / Ticks * tick - 1);
            timers.Tick();
            ticked = tick;
        }
        writer.join();
        // Picks up the last change if tick 20 was too early for it. That makes 20 or 21
        // notifications.
        timers.Tick();
        EXPECT_GE(notifications, Ticks);
        EXPECT_LE(notifications, Ticks + 1);
        ASSERT_EQ(heard, Changes) << "run " << run;
    }
}

} // namespace
} // namespace Brisk::DataModel::Objects
