/*
 * Checks links that move a target towards its source over time, and an animation that does the
 * same for a single parameter. Time passes only when a test ticks the timers, so in the tests of
 * the link a movement can be followed step by step. The recurring question is when a gesture, the
 * span between b and e in the log, may end: the user lets go of the source at once, but the target
 * is still on its way. The tests therefore join the events from before the ticks with those of the
 * ticks.
 */
#include "datamodel/links/CaptureParamAnimation.h"
#include "tests/datamodel/links/Objects.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace Brisk::DataModel::Objects {
namespace {

// The log starts after the link is enabled, so it holds nothing from the set-up. The members are
// destroyed in reverse order, which keeps the timers and both parameters alive until the link is
// gone.
class TimeLink : public testing::Test {
protected:
    TimeLink() {
        link.Enable(true);
        log.WatchCapture(target);
    }
    std::string Tick(int times = 1) {
        timers.Tick(times);
        return log.Take();
    }

    CClockedTimers timers;
    CRangeParam source{0, 10}, target{0, 10};
    CClockedTimeLink link{timers, &source, &target};
    CEventLog log;
};

TEST_F(TimeLink, MovesInAStraightLine) {
    source.SetValue(10);
    EXPECT_EQ(target.GetValue(), 0);
    // A movement takes five ticks, so a way of 10 advances by 2 per tick. The sixth tick must not
    // carry the target beyond the end.
    for (const double expected : {2, 4, 6, 8, 10, 10}) {
        Tick();
        EXPECT_DOUBLE_EQ(target.GetValue(), expected);
    }
    source.SetValue(0);
    // Three of five ticks bring the target from 10 down to 4.
    Tick(3);
    // The way back starts here, and takes the whole time.
    source.SetValue(9);
    // From 4 to 9 in five ticks is 1 per tick, hence 5.
    Tick();
    EXPECT_DOUBLE_EQ(target.GetValue(), 5);
    // Without a duration the running movement is completed at once, and later values are copied
    // directly.
    link.SetDuration(0);
    EXPECT_EQ(target.GetValue(), 9);
    source.SetValue(1);
    EXPECT_EQ(target.GetValue(), 1);

    // While it is paused, the target goes on but does not jump.
    link.SetDuration(250);
    source.SetValue(6);
    link.Pause(true);
    link.SetDuration(0);
    EXPECT_EQ(target.GetValue(), 1);
}

// The host records a gesture for each move, and nothing may be left of it.
TEST_F(TimeLink, EveryMoveLandsExactlyInOneGesture) {
    for (int from = 0; from <= 100; ++from) {
        for (int to = 0; to <= 100; ++to) {
            // With no duration the target jumps to the start value, so a round begins at rest.
            // Take then drops the events of this preparation.
            link.SetDuration(0);
            source.SetValue(from * 0.1);
            link.SetDuration(250);
            log.Take();

            source.BeginCapture();
            source.SetValue(to * 0.1);
            source.EndCapture();
            const std::string events = log.Take() + Tick(5);
            // Compares exactly, since a sum of five steps could miss the end by a rounding error.
            // This also covers equal start and end, where the gesture must open and close without
            // a movement.
            ASSERT_EQ(target.GetValue(), to * 0.1) << from << " to " << to;
            ASSERT_EQ(std::count(events.begin(), events.end(), 'b'), 1) << from << " to " << to;
            ASSERT_EQ(std::count(events.begin(), events.end(), 'e'), 1) << from << " to " << to;
            ASSERT_EQ(events.front(), 'b');
            ASSERT_EQ(events.back(), 'e');
        }
    }
}

TEST_F(TimeLink, GestureEndsThoughTheTargetClamps) {
    target.GetInfo().SetMax(4);
    source.BeginCapture();
    source.SetValue(8);
    source.EndCapture();
    // The steps are 1.6, 3.2 and 4.8, the last of which is clamped to 4. The remaining two ticks
    // change nothing, so there are three v, and the end cannot depend on the target reaching 8.
    EXPECT_EQ(log.Take() + Tick(5), "bvvve");
    EXPECT_EQ(target.GetValue(), 4);
}

TEST_F(TimeLink, NextGestureWaitsForTheArrival) {
    source.BeginCapture();
    source.SetValue(10);
    source.EndCapture();
    source.BeginCapture();
    // The second gesture begins before the first has arrived. It is held back until the e, so that
    // the two do not merge or nest. By then nothing is moving, and its own end passes at once.
    EXPECT_EQ(log.Take() + Tick(5), "bvvvvveb");
    source.EndCapture();
    EXPECT_EQ(log.Take(), "e");
}

// The source goes on without the user, as in a playback.
TEST_F(TimeLink, GestureDoesNotWaitForLaterMovements) {
    source.BeginCapture();
    source.SetValue(1);
    source.EndCapture();
    // Each new value starts another movement, so the target keeps travelling. The gesture still
    // closes on the fifth tick after the user's value, four of which happen in this loop.
    for (int i = 2; i < 6; ++i) {
        Tick();
        source.SetValue(i);
    }
    EXPECT_TRUE(target.IsCaptured());
    EXPECT_EQ(Tick(), "ve");
}

TEST_F(TimeLink, CyclesComeToRest) {
    // Now each parameter is the source of the other, and both links take their time. The pair must
    // settle on exactly equal values and stop sending events, instead of chasing each other.
    CClockedTimeLink back(timers, &target, &source);
    back.Enable(true);
    log.Take();
    source.BeginCapture();
    source.SetValue(7);
    source.EndCapture();
    log.WatchCapture(source);
    Tick(200);
    EXPECT_EQ(Tick(10), "");
    EXPECT_EQ(source.GetValue(), target.GetValue());
    EXPECT_FALSE(source.IsCaptured() || target.IsCaptured());
}

TEST_F(TimeLink, LeavesNoGestureOpen) {
    CRangeParam other(0, 10);
    // Opens a gesture that is waiting for the arrival, breaks the link in the given way and
    // expects the gesture to end at once. The duration of 0 while connecting brings both
    // parameters together first, and 10 minus the value ensures a way to go.
    const auto leave = [&](auto how) {
        link.SetDuration(0);
        link.SetLinkedObject(&source);
        link.SetTargetObject(&target);
        link.SetDuration(250);
        source.BeginCapture();
        source.SetValue(10 - source.GetValue());
        source.EndCapture();
        Tick();
        EXPECT_TRUE(target.IsCaptured());
        how();
        EXPECT_FALSE(target.IsCaptured());
        // A gesture of the user that comes in before the arrival is not cut off by it.
        target.BeginCapture();
        Tick(5);
        EXPECT_TRUE(target.IsCaptured());
        target.EndCapture();
    };
    leave([&] { link.SetLinkedObject(&other); });
    leave([&] { link.Disconnect(); });
    leave([&] {
        link.Enable(false);
        link.Enable(true);
    });
}

TEST_F(TimeLink, KeepsItsTimer) {
    EXPECT_EQ(timers.GetPeriod(), 50);
    link.SetRefreshTime(20);
    EXPECT_EQ(timers.GetPeriod(), 20);
    EXPECT_EQ(link.GetRefreshTime(), 20);
    {
        // A link holds a timer even without a source or target, and gives it back when it is
        // destroyed.
        const CClockedTimeLink shortLived(timers, nullptr, nullptr);
        EXPECT_EQ(timers.timers.size(), 2u);
    }
    EXPECT_EQ(timers.timers.size(), 1u);
}

class ParamAnimation : public testing::Test {
protected:
    // Long enough that no test sees the end.
    static constexpr int Long = 1'000'000'000;

    System::CManualTimers timers;
    CRangeParam param{0, 1, 0.25};
    CCaptureParamAnimation animation{&timers, &param};
};

TEST_F(ParamAnimation, StartsWhereTheParameterStands) {
    EXPECT_EQ(animation.GetValue(), 0.25);
    EXPECT_EQ(animation.GetInfo().GetMax(), 1);
    // The animation shows the parameter's own info, so a changed range is visible without
    // reconnecting.
    param.GetInfo().SetMax(2);
    EXPECT_EQ(animation.GetInfo().GetMax(), 2);
    CRangeParam other(0, 5, 4);
    animation.Connect(other);
    EXPECT_EQ(animation.GetValue(), 4);
    EXPECT_EQ(animation.GetInfo().GetMax(), 5);
    param.SetValue(0);
    EXPECT_EQ(animation.GetValue(), 4);
    animation.Disconnect();
    // Nothing is connected any more, so the value must not reach the parameter that was left last.
    animation.SetValue(1);
    timers.Tick();
    EXPECT_EQ(other.GetValue(), 4);
}

TEST_F(ParamAnimation, MovesTheParameterInOneGesture) {
    CEventLog log;
    log.Watch(param.GetBeginCaptureEvent(), 'b');
    log.Watch(param.GetEndCaptureEvent(), 'e');
    animation.SetDuration(Long);
    animation.BeginCapture();
    animation.SetValue(1);
    animation.EndCapture();
    // The animation already reports its goal, while the parameter has hardly moved. The gesture
    // stays open until the parameter gets there.
    EXPECT_EQ(animation.GetValue(), 1);
    timers.Tick();
    EXPECT_LT(param.GetValue(), 0.5);
    EXPECT_EQ(log.Take(), "b");
    animation.SetDuration(1);
    // The number of ticks is not fixed here, so the loop waits for the exact goal.
    while (param.GetValue() != 1)
        timers.Tick();
    EXPECT_EQ(log.Take(), "e");

    // Disabled, the animation passes values straight on.
    animation.Enable(false);
    animation.SetValue(0.5);
    EXPECT_EQ(param.GetValue(), 0.5);
    EXPECT_EQ(animation.GetValue(), 0.5);
}

TEST_F(ParamAnimation, YieldsToOthers) {
    animation.SetDuration(Long);
    animation.SetValue(1);
    timers.Tick();
    // Someone else sets the parameter during the movement. The animation takes over 0.75 and gives
    // up its goal of 1; a leftover movement would show up at the tick with duration 0.
    param.SetValue(0.75);
    EXPECT_EQ(animation.GetValue(), 0.75);
    animation.SetDuration(0);
    timers.Tick();
    EXPECT_EQ(param.GetValue(), 0.75);
}

} // namespace
} // namespace Brisk::DataModel::Objects
