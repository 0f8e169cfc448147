/*
 * Checks connections that keep two parameters in step in both directions, with mapping,
 * constraint, relative movement and pause. A change on either side travels to the other through
 * the mapping or its inverse. When a connection is enabled, the parameter given second to the
 * constructor sets the value of the one given first.
 */
#include "datamodel/links/CaptureParamConnection.h"
#include "tests/datamodel/links/Objects.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel::Objects {
namespace {

TEST(ParamConnection, MapsBothWays) {
    CRangeParam first(0, 10, 2), second(100, 200);
    CCaptureParamConnection connection(&second, &first);
    connection.SetNormalized(true);
    connection.SetReverse(true);
    connection.Enable(true);
    // 2 is 0.2 of the range up to 10. Reversed this is 0.8, which is 180 between 100 and 200.
    EXPECT_EQ(second.GetValue(), 180);
    second.SetValue(150);
    EXPECT_EQ(first.GetValue(), 5);
    first.SetValue(2);
    EXPECT_EQ(second.GetValue(), 180);

    connection.SetReverse(false);
    connection.SetResponseCurve(EParamValueCurve::Square);
    first.SetValue(5);
    // 0.5 squared is 0.25, hence 125. The way back needs the root: 164 is 0.64, and its root 0.8
    // gives 8.
    EXPECT_EQ(second.GetValue(), 125);
    second.SetValue(164);
    EXPECT_DOUBLE_EQ(first.GetValue(), 8);
}

TEST(ParamConnection, ConstraintPushesBack) {
    for (const bool constraint : {false, true}) {
        CRangeParam first, second(0, 0.25);
        CCaptureParamConnection connection(&second, &first);
        connection.SetConstraint(constraint);
        connection.Enable(true);
        first.SetValue(0.5);
        EXPECT_EQ(second.GetValue(), 0.25);
        // The second parameter can take no more than 0.25. With the constraint the first is pulled
        // back to that, without it the two differ.
        EXPECT_EQ(first.GetValue(), constraint ? 0.25 : 0.5);
        // The second does not change any more, and still holds the first.
        first.SetValue(0.75);
        EXPECT_EQ(first.GetValue(), constraint ? 0.25 : 0.75);
    }
}

TEST(ParamConnection, RelativeMovesByTheChange) {
    CRangeParam first(0, 1, 0.25), second(0, 10, 5);
    CCaptureParamConnection connection(&second, &first);
    connection.SetConstraint(true);
    // Enabling moves nothing in this mode, so the second keeps its 5. After that only differences
    // are passed on: from 0.25 to 0.5 adds 0.25.
    connection.SetRelative(true);
    connection.Enable(true);
    EXPECT_EQ(second.GetValue(), 5);
    first.SetValue(0.5);
    EXPECT_EQ(second.GetValue(), 5.25);
    second.SetValue(5);
    EXPECT_EQ(first.GetValue(), 0.25);
    // Leaving the mode copies the value itself at once.
    connection.SetRelative(false);
    EXPECT_EQ(second.GetValue(), 0.25);
}

TEST(ParamConnection, PauseStopsValuesNotGestures) {
    CRangeParam first, second;
    CCaptureParamConnection connection(nullptr, nullptr);
    connection.Enable(true);
    connection.SetParam1(&first);
    connection.SetParam2(&second);
    connection.Pause(true);
    CEventLog log;
    log.WatchCapture(second);
    first.BeginCapture();
    first.SetValue(1);
    first.EndCapture();
    // The gesture goes through during the pause while its value is withheld. The value follows
    // when the pause ends.
    EXPECT_EQ(log.Take(), "be");
    connection.Pause(false);
    EXPECT_EQ(log.Take(), "v");
}

TEST(ParamConnection, GestureEndsWithTheConnectionAndStaysInTheHand) {
    CRangeParam params[2];
    CCaptureParamConnection connection(&params[0], &params[1]);
    // Runs with either side in the user's hand, on the same connection, so that state left over
    // from the first round would disturb the second.
    for (const int hand : {0, 1}) {
        CRangeParam& held = params[hand];
        CRangeParam& other = params[1 - hand];
        held.BeginCapture();
        connection.Enable(true);
        EXPECT_TRUE(other.IsCaptured());
        held.EndCapture();
        held.BeginCapture();
        EXPECT_TRUE(other.IsCaptured());
        connection.Enable(false);
        EXPECT_FALSE(other.IsCaptured());
        // Only the gesture that the connection opened is closed; the one on the held parameter
        // belongs to the user.
        EXPECT_TRUE(held.IsCaptured());
        held.EndCapture();
    }
}

} // namespace
} // namespace Brisk::DataModel::Objects
