/*
 * Checks links that copy from a source to a target in one direction, for parameters, strings,
 * curves and custom properties, and then cycles and whole networks of them. A value passes through
 * the mapping and is clamped by the target's range, and gestures are handed on as b and e.
 * Enabling, ending a pause or changing an option normally brings the target up to date at once;
 * relative links and those that trigger on modification are the exceptions. Where links form a
 * cycle, the tests check that a change dies out and that a gesture is neither doubled nor cut
 * short.
 */
#include "core/LateDestruction.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/links/CaptureParamConnection.h"
#include "datamodel/links/CaptureParamLink.h"
#include "math/Constant.h"
#include "math/FunctionsLibrary.h"
#include "tests/datamodel/MarkedValue.h"
#include "tests/datamodel/links/Objects.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel::Objects {
namespace {

// The log mixes the target's events with an s for each change of the enabled state, which makes
// their order testable.
class Link : public testing::Test {
protected:
    Link() {
        log.WatchCapture(target);
        log.Watch(link.GetEnableChangedEvent(), 's');
    }

    CRangeParam source{0, 1, 0.5}, target, other{0, 1, 0.25};
    CCaptureParamLink link{&source, &target};
    CEventLog log;
};

TEST_F(Link, CopiesWhileItIsEnabledAndNotPaused) {
    EXPECT_EQ(target.GetValue(), 0);
    link.Enable(true);
    // The value is copied before the change of state is reported, so a listener to s finds the
    // target up to date.
    EXPECT_EQ(log.Take(), "vs");
    link.Enable(true);
    EXPECT_EQ(log.Take(), "");
    source.SetValue(0.75);
    EXPECT_EQ(target.GetValue(), 0.75);
    link.Pause(true);
    source.SetValue(1);
    EXPECT_EQ(target.GetValue(), 0.75);
    // The source moved to 1 during the pause, and the target catches up now.
    link.Pause(false);
    EXPECT_EQ(target.GetValue(), 1);
    link.SetLinkedObject(&other);
    EXPECT_EQ(target.GetValue(), 0.25);
    source.SetValue(0);
    EXPECT_EQ(target.GetValue(), 0.25);
    link.Disconnect();
    // A link without objects can still be enabled; it merely has nothing to copy.
    link.Enable(true);
    other.SetValue(0);
    EXPECT_TRUE(link.IsEnabled());
    EXPECT_EQ(target.GetValue(), 0.25);
}

TEST_F(Link, PassesGesturesOn) {
    source.BeginCapture();
    link.Enable(true);
    // The source is already held, so the gesture is opened before the value is written. Otherwise
    // the v would lie outside it.
    EXPECT_EQ(log.Take(), "bvs");
    link.Enable(false);
    EXPECT_EQ(log.Take(), "es");
    link.Enable(true);
    link.Pause(true);
    // There is no v this time, because the target already has the source's value.
    EXPECT_EQ(log.Take(), "bs");
    // The end is held back by the pause and delivered after it. A connection, in contrast, passes
    // both ends of a gesture during a pause.
    source.EndCapture();
    EXPECT_TRUE(target.IsCaptured());
    link.Pause(false);
    EXPECT_EQ(log.Take(), "e");
}

// Whatever takes the source away in the middle of a gesture, the target's gesture ends.
TEST_F(Link, LeavesNoGestureOpen) {
    const auto capture = [&](CCaptureParamLink& of) {
        of.SetTargetObject(&target);
        of.SetLinkedObject(&source);
        of.Enable(true);
        source.BeginCapture();
        EXPECT_TRUE(target.IsCaptured());
    };
    // The target is read before the source is released, since the release could end the target's
    // gesture and hide a link that had left it open.
    const auto isOver = [&] {
        const bool over = !target.IsCaptured();
        source.EndCapture();
        return over;
    };
    capture(link);
    link.SetLinkedObject(&other);
    EXPECT_TRUE(isOver());
    capture(link);
    link.Disconnect();
    EXPECT_TRUE(isOver());
    {
        // The destructor has to end the gesture while the source is still held.
        CCaptureParamLink shortLived(nullptr, nullptr);
        capture(shortLived);
    }
    EXPECT_TRUE(isOver());
}

TEST_F(Link, CycleLeavesTheUsersOwnGestureAlone) {
    // With a link in each direction, the gesture on the source could come back to it through the
    // target. Switching either link off and on must then neither end the user's gesture nor open a
    // second one.
    CCaptureParamLink back(&target, &source);
    link.Enable(true);
    back.Enable(true);
    CEventLog sourceLog;
    sourceLog.WatchCapture(source);
    source.BeginCapture();
    back.Enable(false);
    back.Enable(true);
    link.Pause(true);
    link.Pause(false);
    source.SetValue(1);
    source.EndCapture();
    EXPECT_EQ(sourceLog.Take(), "bve");
    EXPECT_FALSE(target.IsCaptured());
}

TEST_F(Link, TriggersOnModifyOnly) {
    // In this mode enabling, a new target and new options copy nothing, so the target stays at 0
    // until the source really changes.
    link.SetTriggerOnModify(true);
    link.Enable(true);
    link.SetTargetObject(&target);
    link.SetReverse(true);
    link.SetNormalized(true);
    EXPECT_EQ(target.GetValue(), 0);
    source.SetValue(0.75);
    // 0.75 reversed in the range from 0 to 1 is 0.25.
    EXPECT_EQ(target.GetValue(), 0.25);
    target.SetValue(0);
    // Sends the event without a change of the value. The event's own type does not offer this,
    // hence the cast, which throws if it does not fit.
    dynamic_cast<Core::INotify&>(source.GetValueChangedEvent()).Notify();
    EXPECT_EQ(target.GetValue(), 0) << "the same value again is no change";
}

TEST(ParamLink, MapsValues) {
    using Math::FunctionsLibrary::GetSquare;
    const struct {
        bool normalized, reverse;
        const Math::IFunction* function;
        double sourceMax, value, expected;
    } Cases[] = {
        {false, false, nullptr, 200, 120, 120}, {false, false, nullptr, 200, 20, 100},
        {false, true, nullptr, 200, 120, 180},  {false, false, &GetSquare(), 200, 11, 121},
        {true, false, nullptr, 10, 2, 120},     {true, true, nullptr, 10, 2, 180},
        {true, true, nullptr, 10, 5, 150},      {true, false, &GetSquare(), 10, 5, 125},
        {true, false, nullptr, 0, 0, 100},
    };
    for (const auto& c : Cases) {
        CRangeParam source(0, c.sourceMax, c.value), target(100, 200);
        CCaptureParamLink link(&source, &target);
        link.SetNormalized(c.normalized);
        link.SetReverse(c.reverse);
        // The square belongs to the library and is shared, so the link gets a clone.
        link.SetFunction(c.function ? c.function->Clone() : nullptr, 1);
        link.Enable(true);
        // The difference of the pointers is the number of the failing row.
        EXPECT_DOUBLE_EQ(target.GetValue(), c.expected) << &c - Cases;
    }
}

TEST(ParamLink, AppliesItsOptionsAtOnce) {
    CRangeParam source(0, 1, 0.5), target;
    CCaptureParamLink link(&source, &target);
    CEventLog log;
    log.Watch(link.GetReverseChangedEvent(), 'r');
    link.SetResponseCurve(EParamValueCurve::Square);
    EXPECT_EQ(target.GetValue(), 0.25) << "even while disabled";
    link.SetReverse(true);
    link.SetReverse(true);
    EXPECT_EQ(log.Take(), "r");
    // The curve comes first and the reversal after it: 1 minus 0.25 is 0.75. The other order would
    // give 0.25 again.
    EXPECT_EQ(target.GetValue(), 0.75);
    link.SetNormalized(true);
    // A disabled link does not follow the target's range, so the value stays although 0.75 is no
    // longer its relative position.
    target.GetInfo().SetMax(2);
    EXPECT_EQ(target.GetValue(), 0.75);
    link.Enable(true);
    target.GetInfo().SetMax(4);
    // Enabled, it does follow: 0.75 of the new maximum 4 is 3.
    EXPECT_EQ(target.GetValue(), 3);
    source.GetInfo().SetMax(2);
    // A new range of the source alone moves nothing, although 0.5 is now a smaller part of it.
    EXPECT_EQ(target.GetValue(), 3);
}

TEST(ParamLink, RelativeMovesByTheChange) {
    CRangeParam source(0, 1, 0.25), target(0, 10, 5.1);
    CCaptureParamLink link(&source, &target);
    link.SetRelative(true);
    link.Enable(true);
    // The target keeps its own value when the link is enabled, and 5.1 must come through without
    // rounding.
    EXPECT_EQ(target.GetValue(), 5.1);
    source.SetValue(0.5);
    EXPECT_DOUBLE_EQ(target.GetValue(), 5.35);
    link.Pause(true);
    source.SetValue(1);
    // What the source does during a pause is lost to a relative link: the step from 0.5 to 1 is
    // not made up for.
    link.Pause(false);
    EXPECT_DOUBLE_EQ(target.GetValue(), 5.35);
    // Back in absolute mode the target takes the source's value, 1, at once.
    link.SetRelative(false);
    EXPECT_EQ(target.GetValue(), 1);
}

TEST(ParamToStringLink, ShowsValueAndUnit) {
    CRangeParam source(0, 100, 5);
    source.GetInfo().SetUnit("Hz");
    CCaptureString target;
    CCaptureParamToStringLink link(nullptr, nullptr);
    link.SetLinkedObject(&source);
    link.SetTargetObject(&target);
    // Connecting alone writes nothing while the link is disabled.
    EXPECT_STREQ(target.GetValue(), "");
    link.Enable(true);
    EXPECT_STREQ(target.GetValue(), "5.00 Hz");
    link.Enable(false);
    // Changes of the unit or the template rewrite the text even while the link is disabled, but
    // the new value 6 below does not.
    source.GetInfo().SetUnit("dB");
    EXPECT_STREQ(target.GetValue(), "5.00 dB");
    link.GetDataToText().SetTextTemplate("{value}");
    EXPECT_STREQ(target.GetValue(), "5.0");
    source.SetValue(6);
    EXPECT_STREQ(target.GetValue(), "5.0");
}

// Although curves notify every assignment.
TEST(CurveLink, CyclesEnd) {
    CCaptureCurve curves[3];
    // Six links, one for each ordered pair of curves. A list builds them in place and never moves
    // them, so they keep their addresses.
    std::list<CCaptureCurveLink> links;
    for (auto& from : curves)
        for (auto& to : curves)
            if (&from != &to) links.emplace_back(&from, &to).Enable(true);
    CEventLog log;
    log.WatchCapture(curves[0]);
    curves[0].SetValue(Math::CConstantFunction(3));
    for (const auto& curve : curves)
        EXPECT_EQ(curve.GetValue().Evaluate(7), 3);
    // The value reaches the first curve again through the others. It must not be assigned a second
    // time, or the cycle would go on.
    EXPECT_EQ(log.Take(), "v");
    curves[0].BeginCapture();
    curves[0].EndCapture();
    EXPECT_EQ(log.Take(), "be");
}

// A dozen parameters of different ranges, each of which is connected with all others.
TEST(ParamConnections, AgreeButForRounding) {
    std::list<CRangeParam> params;
    // The ranges drift apart with the index, from 0 to 10 for the first, so that mapping between
    // them is inexact and rounding errors arise.
    for (int i = 0; i < 12; ++i)
        params.emplace_back(-i / 3.0, 10 + i / 7.0);
    int stops = 0;
    // Counts how often a connection calls its restless command. It is declared before the
    // connections and so outlives them.
    System::CCall stop([&] { ++stops; });
    std::list<CCaptureParamConnection> connections;
    // Takes each pair once, which makes 66 connections among 12 parameters, and so very many ways
    // for a value to return.
    for (auto first = params.begin(); first != params.end(); ++first)
        for (auto second = std::next(first); second != params.end(); ++second) {
            auto& connection = connections.emplace_back(&*second, &*first);
            connection.SetRestlessCommand(&stop);
            connection.SetNormalized(true);
            connection.SetConstraint(true);
            connection.Enable(true);
        }
    CRangeParam& last = params.back();
    const double min = last.GetInfo().GetMin(), max = last.GetInfo().GetMax();
    for (int i = 1; i < 100; ++i) {
        params.front().SetValue(i * 0.0231);
        // The first range is 10 wide, so i times 0.0231 is the relative position i times 0.00231,
        // which is then mapped to the last range. A small tolerance allows for the rounding.
        EXPECT_NEAR(last.GetValue(), min + i * 0.00231 * (max - min), 1e-9);
        last.SetValue(i * 0.0213);
        // The parameter that was set must keep its value to the last bit: the rounded values that
        // come back through the constrained connections may not replace it.
        EXPECT_EQ(last.GetValue(), i * 0.0213);
    }
    // The rounding errors must die out by themselves, without a single call of the command.
    EXPECT_EQ(stops, 0);
}

// As a meter does for minutes while a link has opened a dialog.
TEST_F(Link, GoesOnWhileADialogIsOpen) {
    CRangeParam meter{0, 1, 0}, shown{0, 1, 0};
    CCaptureParamLink meterLink(&meter, &shown);
    meterLink.Enable(true);
    link.Enable(true);
    // Runs inside the notification of the target, so the link's own call is still unfinished while
    // the meter changes 20000 times.
    System::CCall dialog([&] {
        for (int tick = 0; tick < 20000; ++tick) {
            const Core::CCallFromOutside call(Core::CCallFromOutside::ByItself);
            // Alternates, so that each round is a real change and passes through the link.
            meter.SetValue(tick % 2 ? 0.25 : 0.75);
        }
    });
    target.GetValueChangedEvent().Connect(dialog);
    source.SetValue(1);
    // The last round left 0.25, so this is a change again. It arrives only if the many nested
    // calls have not worn out the meter's link.
    meter.SetValue(1);
    EXPECT_EQ(shown.GetValue(), 1);
}

TEST(CopyingLinks, CopyStringsAndProperties) {
    CCaptureString text, textCopy;
    CCaptureStringLink link(&text, &textCopy);
    link.Enable(true);
    text.SetValue("abc");
    EXPECT_STREQ(textCopy.GetValue(), "abc");

    CCaptureCustomProperty property, propertyCopy;
    CEventLog log;
    log.WatchCapture(propertyCopy);
    CCaptureCustomPropertyLink propertyLink(&property, &propertyCopy);
    propertyLink.Enable(true);
    // The marked value is a temporary and is gone after this line, so what the link passes on must
    // be a copy that keeps its actual type.
    property.SetValue(CMarkedValue());
    EXPECT_EQ(log.Take(), "v");
    EXPECT_STREQ(propertyCopy.GetValue().GetTypeId(), "marked");
}

} // namespace
} // namespace Brisk::DataModel::Objects
