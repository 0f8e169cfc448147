/*
 * Tests a proxy that shows an object shared between threads to a single thread. Changes of the
 * source are noticed at once but reported on the next timer tick, so listeners run on the thread
 * that ticks. The proxy copies the source's value when somebody reads it and keeps that copy until
 * a tick reports a change. The last test lets a second thread write while the main one ticks.
 */
#include "datamodel/wrappers/CaptureObjectTimerProxy.h"

#include "core/system/MTEventProvider.h"
#include "math/Constant.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <thread>

namespace Brisk::DataModel {
namespace {

// A value that several threads share.
template <class T, class InfoI, class Info>
class TSharedObject : public TCaptureEvents<TICaptureObjectFactory<T, InfoI>, System::CMTEventProvider> {
public:
    const InfoI& GetInfo() const override { return info_; }
    // Copies under the lock, so a writer cannot replace the value halfway. The caller owns the
    // result; it is null as long as no value was set.
    Core::TCopy<T> CreateValue() const override {
        Core::CAutoLock lock(lock_);
        ++copies;
        return value_ ? CreateOwnedCopy<T>(GetCopiedValue<T>(value_)).release() : nullptr;
    }
    void SetValue(T value) override {
        {
            Core::CAutoLock lock(lock_);
            value_ = CreateOwnedCopy<T>(value);
        }
        // Notifies after the inner block has released the lock, so listeners do not run while it
        // is held.
        this->valueChangedEvent_.Notify();
    }
    void BeginCapture() override { this->SetCaptured(true); }
    void EndCapture() override { this->SetCaptured(false); }

    mutable int copies = 0;

private:
    Info info_;
    mutable System::CCriticalSection lock_;
    TOwnedCopy<T> value_;
};

using CSharedString = TSharedObject<const char*, Objects::IConstStringInfo, Objects::CStringInfo>;
using CSharedCurve = TSharedObject<const Math::IFunction&, Objects::IConstCurveInfo, Objects::CCurveInfo>;
using CStringProxy = TCaptureObjectTimerProxy<const char*, Objects::IConstStringInfo>;
using CCurveProxy = TCaptureObjectTimerProxy<const Math::IFunction&, Objects::IConstCurveInfo>;

TEST(CaptureObjectTimerProxy, KeepsItsCopyBetweenChanges) {
    System::CManualTimers timers;
    CSharedString source;
    CStringProxy proxy(source, &timers);
    CEventLog log;
    log.WatchCapture(proxy);
    EXPECT_EQ(proxy.GetValue(), nullptr);
    source.SetValue("one");
    EXPECT_STREQ(proxy.GetValue(), "one") << "nothing is kept of a source without a value";
    source.copies = 0;
    source.SetValue("two");
    source.SetValue("three");
    EXPECT_STREQ(proxy.GetValue(), "one");
    // Two changes between ticks are reported as one. The tick itself copies nothing; the first
    // read after it makes the copy and the second read reuses it.
    timers.Tick(2);
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(source.copies, 0);
    EXPECT_STREQ(proxy.GetValue(), "three");
    EXPECT_STREQ(proxy.GetValue(), "three");
    EXPECT_EQ(source.copies, 1);

    proxy.SetValue("four");
    const char* const four = proxy.GetValue();
    // Writing an equal text is reported too, but must keep the old buffer, as the pointer handed
    // out before may still be in use. The next line even passes in that very buffer.
    proxy.SetValue("four");
    EXPECT_EQ(proxy.GetValue(), four) << "whoever reads it while it is written back still may";
    proxy.SetValue(proxy.GetValue());
    EXPECT_EQ(log.Take(), "vvv");
    // The proxy has already reported its own writes, so the tick must not report them again when
    // they return from the source.
    timers.Tick();
    EXPECT_EQ(log.Take(), "");
    EXPECT_STREQ(std::unique_ptr<char[]>(source.CreateValue()).get(), "four");
}

TEST(CaptureObjectTimerProxy, ShowsAnObjectInAnyCase) {
    System::CManualTimers timers;
    CSharedCurve source;
    CCurveProxy proxy(source, &timers);
    // A curve source without a value still has to yield a function, here the identity, because a
    // reference cannot be null.
    EXPECT_EQ(proxy.GetValue().Evaluate(0.25), 0.25);
    source.SetValue(Math::CConstantFunction(3));
    EXPECT_EQ(proxy.GetValue().Evaluate(0.25), 3);
    proxy.SetValue(proxy.GetValue());
    EXPECT_EQ(proxy.GetValue().Evaluate(0.25), 3);
}

TEST(CaptureObjectTimerProxyThreads, LastChangeArrives) {
    System::CManualTimers timers;
    CSharedCurve source;
    for (int run = 0; run < 20; ++run) {
        CCurveProxy proxy(source, &timers);
        // Starts at a value that the writer does not send, so each run has to hear its own last
        // change.
        double heard = -1;
        System::CCall listener([&] { heard = proxy.GetValue().Evaluate(0); });
        proxy.GetValueChangedEvent().Connect(listener);
        std::atomic<bool> done{false};
        std::thread writer([&] {
            for (int i = 1; i <= 500; ++i) {
                source.BeginCapture();
                source.SetValue(Math::CConstantFunction(i));
                source.EndCapture();
            }
            done = true;
        });
        while (!done)
            timers.Tick();
        writer.join();
        // The last change may arrive after the loop's final tick, so one more is needed once the
        // writer has finished. After it, the listener must have read 500 and the last gesture must
        // be closed.
        timers.Tick();
        ASSERT_EQ(heard, 500);
        EXPECT_FALSE(proxy.IsCaptured());
    }
}

} // namespace
} // namespace Brisk::DataModel
