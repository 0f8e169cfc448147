/*
 * Checks proxies through which one thread uses a capture object that belongs to another. A change
 * of the source is posted through the first invoker and taken over on the proxy's side; a write to
 * the proxy goes to the source through the second. The first group of tests has both sides on one
 * thread and runs the posted calls by hand, which makes the moment between a change and its
 * arrival visible. The second group uses two real message loops, and there the order matters:
 * proxies are made, used and destroyed on their own loop, and queued work has to be finished
 * before the sources go.
 */
#include "datamodel/wrappers/MTProxy.h"

#include "core/system/MessageLoop.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValues.h"
#include "math/Constant.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel::Objects {
namespace {

using CParamProxy = TCaptureValueMTProxy<double, IConstParamInfo>;
using CStringProxy = TCaptureValueMTProxy<const char*, IConstStringInfo>;
using CCurveProxy = TObjectMTProxy<Math::IFunction, IConstCurveInfo>;

// Both sides on the test's thread: what is posted runs when the test says so.
class MTProxy : public testing::Test {
protected:
    MTProxy() {
        param.GetInfo().SetMax(10);
        param.SetValue(1);
    }

    // No test runs this one by hand: writes are expected at the source as soon as the proxy's call
    // returns.
    System::CManualInvoker toSource;
    System::CManualInvoker toProxy;
    CCaptureParam param;
    CCaptureString text;
    CCaptureCurve curve;
};

TEST_F(MTProxy, ManyChangesArriveAsOne) {
    CParamProxy proxy(param, &toProxy, &toSource);
    CEventLog log;
    log.WatchCapture(proxy);
    EXPECT_EQ(proxy.GetValue(), 1);
    // By the time the posted call runs, the source is back at 1, which the proxy already shows. It
    // compares values, so nothing is announced.
    param.SetValue(2);
    param.SetValue(1);
    toProxy.RunAll();
    EXPECT_EQ(log.Take(), "");
    for (int i = 2; i < 10; ++i)
        param.SetValue(i);
    // Eight changes share one posted call, which reads the source when it runs. So the proxy jumps
    // from 1 to 9 with a single event.
    EXPECT_EQ(toProxy.posted.size(), 1u);
    EXPECT_EQ(proxy.GetValue(), 1);
    toProxy.RunAll();
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(proxy.GetValue(), 9);

    // What comes while updates are off waits for the next one.
    proxy.SetUpdateEnabled(false);
    // The call posted for this change runs without effect while updates are off, and switching
    // them on does not catch up. Update fetches the 3 directly.
    param.SetValue(3);
    toProxy.RunAll();
    proxy.SetUpdateEnabled(true);
    EXPECT_EQ(proxy.GetValue(), 9);
    proxy.Update();
    EXPECT_EQ(proxy.GetValue(), 3);
    EXPECT_EQ(log.Take(), "v");
    proxy.SetUpdateEnabled(false);
    param.SetValue(4);
    toProxy.RunAll();
    proxy.SetUpdateEnabled(true);
    // The call for 4 has been used up, so this change has to post a new one. A proxy that took the
    // old call for still pending would stay at 3.
    param.SetValue(5);
    toProxy.RunAll();
    EXPECT_EQ(proxy.GetValue(), 5);
}

TEST_F(MTProxy, WrittenNumberGivesWayToWhatTheSourceMakesOfIt) {
    CParamProxy proxy(param, &toProxy, &toSource);
    CEventLog log;
    log.WatchCapture(proxy);
    // Gives the value and events right after the write, then both again once the source's answer
    // has arrived.
    const auto write = [&](double value) {
        proxy.SetValue(value);
        // Both have to be read before RunAll, which may replace the value and add events.
        const double shown = proxy.GetValue();
        const std::string heard = log.Take();
        toProxy.RunAll();
        return std::tuple(shown, heard, proxy.GetValue(), log.Take());
    };
    EXPECT_EQ(write(5), std::tuple(5, "v", 5, ""));
    EXPECT_EQ(write(5), std::tuple(5, "", 5, ""));
    // The proxy shows 50 at once, but the source limits it to 10, so a second event brings the
    // correction.
    EXPECT_EQ(write(50), std::tuple(50, "v", 10, "v"));
    // Here the source stays at 10 and has no change of its own to report, yet the proxy must still
    // give up its 50.
    EXPECT_EQ(write(50), std::tuple(50, "v", 10, "v")) << "the source stood at its limit";
    // NaN is ignored: no event, and the value stays at 10.
    EXPECT_EQ(write(std::nan("")), std::tuple(10, "", 10, ""));
}

TEST_F(MTProxy, Gestures) {
    CParamProxy proxy(param, &toProxy, &toSource);
    CEventLog log;
    log.WatchCapture(proxy);
    proxy.BeginCapture();
    // Gestures are not counted. Neither the second begin nor the source's echo of the first gives
    // another b, and one end below is enough.
    proxy.BeginCapture();
    toProxy.RunAll();
    EXPECT_TRUE(param.IsCaptured());
    EXPECT_EQ(log.Take(), "b");
    param.SetValue(2);
    // The source may end a gesture that was begun at the proxy. The proxy learns of it with the
    // posted calls, the value before the end.
    param.EndCapture();
    EXPECT_TRUE(proxy.IsCaptured());
    toProxy.RunAll();
    EXPECT_EQ(log.Take(), "ve");
}

// Also with a text or object of the proxy's own.
TEST_F(MTProxy, TextsAndObjects) {
    CStringProxy name(text, &toProxy, &toSource);
    name.SetValue("some name");
    // The argument points into the proxy's own text, five characters on, at "name". It must be
    // read before the old text is overwritten or freed.
    name.SetValue(name.GetValue() + 5);
    EXPECT_STREQ(text.GetValue(), "name");
    EXPECT_STREQ(name.GetValue(), "name");
    // A null text arrives as an empty one, so readers of the proxy need no null check here.
    text.SetValue(nullptr);
    toProxy.RunAll();
    EXPECT_STREQ(name.GetValue(), "");

    CCurveProxy shape(curve, &toProxy, &toSource);
    CEventLog log;
    log.WatchCapture(shape);
    shape.SetValue(Math::CConstantFunction(2));
    // As with the text above, the proxy is handed its own object while it is about to replace it.
    shape.SetValue(shape.GetValue());
    // Unlike numbers, objects are not announced at the write but when the answer of the source
    // arrives, once for both writes.
    EXPECT_EQ(log.Take(), "");
    EXPECT_EQ(curve.GetValue().Evaluate(0), 2);
    toProxy.RunAll();
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(shape.GetValue().Evaluate(0), 2);
}

// Whoever listens to the info does so on the proxy's thread.
TEST_F(MTProxy, InfoFollowsTheSource) {
    param.GetInfo().SetName("Gain");
    CParamProxy proxy(param, &toProxy, &toSource);
    // The proxy has an info of its own, which changes together with the event on its side. Until
    // the posted call has run, readers still see 10.
    const IConstParamInfo& info = std::as_const(proxy).GetInfo();
    EXPECT_STREQ(info.GetName(), "Gain");
    EXPECT_EQ(info.GetMax(), 10);
    int heard = 0;
    System::CCall listener([&] { ++heard; });
    info.GetChangeEvent().Connect(listener);
    param.GetInfo().SetMax(20);
    EXPECT_EQ(heard, 0);
    EXPECT_EQ(info.GetMax(), 10);
    toProxy.RunAll();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(info.GetMax(), 20);
}

// A formula has no value before all its parts have one.
TEST_F(MTProxy, SourceMayStartWithoutANumber) {
    Math::CConstant value(std::nan(""));
    // Makes the event reachable, so that the test can announce that the constant behind the
    // adapter has changed.
    struct CSource : CConstantToCaptureParamAdapter {
        using CConstantToCaptureParamAdapter::CConstantToCaptureParamAdapter;
        void Notify() { valueChangedEvent_.Notify(); }
    } source(&value, 0);
    TConstCaptureValueMTProxy<double, IConstParamInfo> proxy(source, &toProxy, &toSource);
    // A source without a number shows as 0, and the first real number must still get through
    // afterwards.
    EXPECT_EQ(proxy.GetValue(), 0);
    value.SetValue(3);
    source.Notify();
    toProxy.RunAll();
    EXPECT_EQ(proxy.GetValue(), 3);
}

// With no invoker to post to, the proxy finds out about changes when it is asked. GetValue fetches
// and announces the value, IsCaptured the gesture, so the events follow the order of the questions
// and not that of the changes.
TEST_F(MTProxy, PullsWithoutAnInvoker) {
    CParamProxy proxy(param, nullptr, &toSource);
    CEventLog log;
    log.WatchCapture(proxy);
    param.BeginCapture();
    param.SetValue(2);
    EXPECT_EQ(log.Take(), "");
    EXPECT_EQ(proxy.GetValue(), 2);
    EXPECT_EQ(log.Take(), "v");
    EXPECT_TRUE(proxy.IsCaptured());
    EXPECT_EQ(log.Take(), "b");
}

TEST_F(MTProxy, WhatStillWaitsDoesNotReachADeadProxy) {
    {
        CParamProxy proxy(param, &toProxy, &toSource);
        param.SetValue(2);
        param.BeginCapture();
    }
    param.SetValue(3);
    // One call for the value and one for the gesture are still queued. The change to 3 posts no
    // more, and running the two must not touch the destroyed proxy.
    EXPECT_EQ(toProxy.posted.size(), 2u);
    toProxy.RunAll();
}

// Proxies on one loop, their sources on another, both sides writing.
class MTProxyThreads : public testing::Test {
protected:
    MTProxyThreads() {
        sources.Start();
        proxies.Start();
    }
    // Runs a call on a loop and waits.
    template <class Call>
    static void On(System::CMessageLoop& loop, Call call) {
        // The command can live on the stack because Invoke returns after it has run. For the same
        // reason the call may refer to locals of the caller.
        TCall<Call> command(call);
        ASSERT_TRUE(loop.Invoke(&command, false));
    }
    template <class Call>
    static void Later(System::CMessageLoop& loop, Call call) {
        // The caller goes on before this runs, so the call is on the heap. Whatever it captures by
        // reference has to live until the loop is done with it.
        loop.Post(new TCall<Call>(call), true);
    }
    // Until nothing is on its way between the loops.
    void Settle() {
        // An empty call returns after what was queued before it. The sources go first, because
        // their work may post more to the proxies.
        On(sources, [] {});
        On(proxies, [] {});
    }

    System::CMessageLoop sources;
    System::CMessageLoop proxies;
};

TEST_F(MTProxyThreads, BothSidesEndWithTheSameValue) {
    CCaptureParam param;
    CCaptureString text;
    CCaptureCurve curve;
    // The proxies write numbers up to 4 below, so the source often limits them and answers with
    // something other than what was written.
    param.GetInfo().SetMax(1);
    // Optional, because the proxies have to be made and destroyed on their own loop while these
    // variables belong to the test's thread.
    std::optional<CParamProxy> number;
    std::optional<CStringProxy> name;
    std::optional<CCurveProxy> shape;
    On(proxies, [&] {
        number.emplace(param, &proxies, &sources);
        name.emplace(text, &proxies, &sources);
        shape.emplace(curve, &proxies, &sources);
    });
    for (int run = 0; run < 300; ++run) {
        // There and back again, which is where a proxy may stay behind.
        Later(sources, [&, run] {
            // Values alternate and end at 1 and "odd", so a proxy often meets a value it has shown
            // before.
            for (int i = 0; i < 8; ++i) {
                param.BeginCapture();
                param.SetValue(i % 2);
                text.SetValue(i % 2 ? "odd" : "even");
                if (i % 4 == run % 4) curve.SetValue(Math::CConstantFunction(i));
                param.EndCapture();
            }
        });
        Later(proxies, [&, run] {
            // In a third of the runs the sources alone write.
            if (run % 3 == 0) return;
            number->BeginCapture();
            number->SetValue(run % 5);
            name->SetValue(run % 2 ? "written" : "odd");
            shape->SetValue(Math::CConstantFunction(run));
            number->EndCapture();
        });
        // The other runs pile up without waiting, so that the work of both loops overlaps.
        if (run % 4) continue;
        // First lets the queued writes of the proxies reach the sources. Settle then brings the
        // answers back.
        On(proxies, [] {});
        Settle();
        On(proxies, [&] {
            // Called from the proxies' loop, which waits meanwhile. Both sides stand still, and
            // either can be read from here.
            On(sources, [&] {
                EXPECT_EQ(number->GetValue(), param.GetValue());
                EXPECT_STREQ(name->GetValue(), text.GetValue());
                EXPECT_EQ(shape->GetValue().Evaluate(0), curve.GetValue().Evaluate(0));
                EXPECT_EQ(number->IsCaptured(), param.IsCaptured());
            });
        });
        if (HasFailure()) break;
    }
    // Also reached after a failure, since the loop above is left with break. The proxies must be
    // gone before the sources, which are locals.
    On(proxies, [&] {
        number.reset();
        name.reset();
        shape.reset();
    });
}

TEST_F(MTProxyThreads, InfosAreNotShared) {
    CCaptureParam param;
    for (int run = 0; run < 100; ++run) {
        // The unit is a text replaced over and over on the sources' loop. A proxy that handed out
        // the source's own pointer could return freed memory.
        Later(sources, [&] {
            for (int i = 0; i < 20; ++i)
                param.GetInfo().SetUnit(i % 2 ? "dB" : "percent");
        });
        On(proxies, [&] {
            CParamProxy proxy(param, &proxies, &sources);
            for (int i = 0; i < 20; ++i) {
                System::CCall listener([] {});
                proxy.GetInfo().GetChangeEvent().Connect(listener);
                EXPECT_NE(proxy.GetInfo().GetUnit(), nullptr);
                proxy.GetInfo().GetChangeEvent().DisconnectAll(&listener);
            }
        });
    }
    // The queued calls refer to param, so they have to finish before it goes.
    Settle();
}

TEST_F(MTProxyThreads, ProxiesComeAndGoWhileTheSourceChanges) {
    CCaptureParam param;
    std::atomic<int> heard{0};
    param.GetInfo().SetMax(1000);
    for (int run = 0; run < 200; ++run) {
        Later(sources, [&] {
            for (int i = 0; i < 50; ++i)
                param.SetValue(i);
        });
        On(proxies, [&] {
            CParamProxy proxy(param, &proxies, &sources);
            System::CCall listener([&] { ++heard; });
            proxy.GetValueChangedEvent().Connect(listener);
            // From 500 to 699, which the source's own 0 to 49 never match, so the write is a
            // change and heard at once. The proxy is gone before its loop can run anything posted,
            // hence exactly one event for each of the 200 proxies.
            proxy.SetValue(500 + run);
        });
    }
    Settle();
    EXPECT_EQ(heard, 200);
}

} // namespace
} // namespace Brisk::DataModel::Objects
