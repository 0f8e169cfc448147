/*
 * Tests the objects that hold a parameter, text, curve or custom property while it is edited. A
 * CEventLog turns their events into letters, and each Take returns and clears them, so an expected
 * string shows what was heard since the last look, in order. Parameters and CCaptureString
 * announce only real changes, while CCaptureText, curves and custom properties announce every set.
 */
#include "core/runtime/ObjectFactory.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValues.h"
#include "math/Constant.h"
#include "math/FunctionsLibrary.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <memory>
#include <thread>

namespace Brisk::DataModel::Objects {
namespace {

TEST(CaptureParam, ClampsAndNotifiesChanges) {
    CCaptureParam param;
    param.GetInfo().SetDefault(0.7);
    EXPECT_EQ(param.GetValue(), 0);
    param.GetInfo().SetMax(1);
    CEventLog log;
    log.WatchCapture(param);
    log.Watch(param.GetValueSetEvent(), 's');
    // The comma runs the setter first, then returns the letters that it caused.
    const auto set = [&](double value) { return param.SetValue(value), log.Take(); };
    // 2 is clamped to 1, which is a change. The second time the value is 1 already, so only the
    // set event comes, and NaN leaves the value alone too.
    EXPECT_EQ(set(2), "vs");
    EXPECT_EQ(set(2), "s");
    EXPECT_EQ(set(std::nan("")), "s");
    EXPECT_EQ(param.GetValue(), 1);
    // Narrowing the range clamps the stored value at once, from 1 to 0.5, without another
    // SetValue.
    param.GetInfo().SetMax(0.5);
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(param.GetValue(), 0.5);
    param.GetInfo().SetMin(3);
    EXPECT_EQ(param.GetValue(), 0.5) << "in an inverted range the maximum wins";
}

// All kinds keep the same rules for gestures.
template <class Object>
class Gestures : public testing::Test {};
using Editable = testing::Types<CCaptureParam, CMTCaptureParam, CCaptureString, CCaptureCurve,
                                CCaptureSurface, CCaptureCustomProperty, CCaptureText>;
TYPED_TEST_SUITE(Gestures, Editable);

TYPED_TEST(Gestures, NotifyEachStateOnce) {
    TypeParam object;
    CEventLog log;
    log.WatchCapture(object);
    // An end without a begin, a second begin and a second end are silent, so five calls give one b
    // and one e.
    object.EndCapture();
    object.BeginCapture();
    object.BeginCapture();
    EXPECT_TRUE(object.IsCaptured());
    object.EndCapture();
    object.EndCapture();
    EXPECT_FALSE(object.IsCaptured());
    EXPECT_EQ(log.Take(), "be");
}

TEST(CaptureString, NotifiesChangesAfterStoring) {
    CCaptureString text;
    CEventLog log;
    log.WatchCapture(text);
    text.SetValue(nullptr);
    EXPECT_EQ(log.Take(), "");
    text.SetValue("abc");
    text.SetValue("abc");
    EXPECT_EQ(log.Take(), "v");
    // The argument comes from the object's own text, so the setter must not lose it while
    // replacing that text.
    text.SetValue(text.GetValue() + 1);
    EXPECT_STREQ(text.GetValue(), "bc");
    EXPECT_STREQ(CConstCaptureString("fixed").GetValue(), "fixed");
}

TEST(CaptureText, NotifiesAlways) {
    CCaptureText plain("x");
    CEventLog log;
    log.WatchCapture(plain);
    plain.SetValue("y");
    plain.SetValue("y");
    EXPECT_EQ(log.Take(), "vv");
}

TEST(CaptureCurve, KeepsClonesAndNotifiesAlways) {
    CCaptureCurve curve;
    CEventLog log;
    log.WatchCapture(curve);
    EXPECT_EQ(curve.GetValue().Evaluate(7), 7);
    curve.SetValue(Math::CConstantFunction(3));
    EXPECT_EQ(curve.GetValue().Evaluate(7), 3);
    // The curve gets its own function as argument, so it must clone it before it lets the old one
    // go.
    curve.SetValue(curve.GetValue());
    EXPECT_EQ(curve.GetValue().Evaluate(7), 3);
    EXPECT_EQ(log.Take(), "vv");

    EXPECT_EQ(CCaptureSurface().GetValue().Evaluate(2, 4), 3);
    const Math::IFunction& shared = Math::FunctionsLibrary::GetSquare();
    // Here the constant curve hands back the very function it was given, not a clone, hence the
    // comparison of addresses.
    EXPECT_EQ(&CConstCaptureCurve(&shared, 0).GetValue(), &shared);
}

TEST(CustomProperty, StartsEmpty) {
    CCaptureCustomProperty property;
    EXPECT_STREQ(property.GetValue().GetTypeId(), "{161949FE-1A10-44e5-80F6-0B946CA65F5B}");
    const std::unique_ptr<IDynamicPropertyValue> made(
        Runtime::CreateObject<IDynamicPropertyValue>("{161949FE-1A10-44e5-80F6-0B946CA65F5B}"));
    ASSERT_NE(made, nullptr);
    EXPECT_TRUE(made->IsEqual(property.GetValue()));
    EXPECT_EQ(made->GetInterface(nullptr), nullptr);
    CEventLog log;
    log.WatchCapture(property);
    property.SetValue(*made);
    EXPECT_EQ(log.Take(), "v");
}

TEST(ConstantAdapter, ReadsTheConstantEachTime) {
    EXPECT_EQ(CConstantToCaptureParamAdapter().GetValue(), 0);
    Math::CConstant constant(1);
    const CConstantToCaptureParamAdapter param(&constant, 0);
    constant.SetValue(2);
    EXPECT_EQ(param.GetValue(), 2);
}

TEST(MTCaptureParamThreads, EveryChangeIsHeard) {
    CMTCaptureParam param;
    param.GetInfo().SetMax(1e6);
    double heard = 0;
    System::CCall listener([&] { heard = param.GetValue(); });
    param.GetValueChangedEvent().Connect(listener);
    // One thread writes the odd numbers from 1 to 3999, the other the even ones from 2 to 4000.
    // All are below the maximum of 1e6, so none is clamped and no two are equal.
    const auto write = [&](int first) {
        for (int i = 0; i < 2000; ++i)
            param.SetValue(first + 2 * i);
    };
    std::thread other(write, 1);
    write(2);
    other.join();
    // Whoever stored last has notified since.
    EXPECT_EQ(heard, param.GetValue());
}

} // namespace
} // namespace Brisk::DataModel::Objects
