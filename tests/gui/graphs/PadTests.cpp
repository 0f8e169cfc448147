/*
 * Plays mouse, wheel and keyboard input on three pads and checks the parameters they change,
 * together with a log of what was reported for each. In that log, b and e stand for the begin and
 * end of a gesture and v for a changed value. Taking the log also empties it, so tests take it
 * after setting up and after each step. A fake user sends the input and keeps modifiers until they
 * are changed, which makes the order of cases matter. Many cases interrupt a gesture and require
 * that it is still closed exactly once.
 */
#include "gui/graphs/XYZoomSelector.h"
#include "gui/widgets/ScratchPad.h"

#include "tests/gui/widgets/Graphs.h"
#include "tests/gui/widgets/User.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

using namespace Brisk;
using namespace Brisk::DataModel;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;

TEST(MouseCoordinates, FollowTheMouseWithoutAGesture) {
    CWatchedParam x, y;
    CGUIParamMouseCoordinates pad(x, y);
    pad.SetSize({101, 101});
    CUser user(pad);
    const struct {
        Core::C2DPoint point;
        double x, y;
    } cases[] = {{{0, 100}, 0, 0},
                 {{100, 0}, 1, 1},
                 {{50, 50}, 0.5, 0.5},
                 {{101, 50}, 0.5, 0.5},
                 {{20, -1}, 0.5, 0.5}};
    for (const auto& c : cases) {
        user.Move(c.point);
        EXPECT_EQ(x.GetValue(), c.x);
        EXPECT_EQ(y.GetValue(), c.y);
    }
    user.Press({50, 50});
    user.Drag({25, 75});
    EXPECT_EQ(x.GetValue(), 0.25) << "with a button held, too";
    EXPECT_EQ(y.GetValue(), 0.25);
    user.Release({25, 75});
    // Following the mouse must not open or close a gesture, even while a button is held.
    EXPECT_EQ((x.Take() + y.Take()).find_first_of("be"), std::string::npos);
    x.SetValue(0.5);
    // One pixel of width has no distance to divide by. The value of x stays as it is, while y goes
    // on following.
    pad.SetSize({1, 101});
    user.Move({0, 9});
    user.Move({0, 0});
    EXPECT_EQ(x.GetValue(), 0.5);
    EXPECT_EQ(y.GetValue(), 1);
}

struct ScratchPad : testing::Test {
    ScratchPad() { pad.SetSize({100, 100}); }
    void SetValues(double value) {
        for (CWatchedParam* param : {&x, &y, &z}) {
            param->SetValue(value);
            // Throws away the entries of this change, so that the next log shows only what the pad
            // did.
            param->Take();
        }
    }
    std::string Take() { return x.Take() + "," + y.Take() + "," + z.Take(); }

    // The parameters come before the pad, and the pad before its user, so that neither outlives
    // what it refers to.
    CWatchedParam x, y, z;
    CParamScratchPad pad{x, y, z};
    CUser user{pad};
};

TEST_F(ScratchPad, FollowsTheDragInTwoDirections) {
    user.Press({10, 50});
    user.Drag({30, 30});
    EXPECT_DOUBLE_EQ(x.GetValue(), 0.5);
    EXPECT_DOUBLE_EQ(y.GetValue(), 0.5);
    user.modifiers = {EModifier::Shift};
    // Pressing Shift without moving must not shift the value. The finer scale counts from this
    // point on, where 4 pixels are worth 0.01.
    user.Drag({30, 30});
    EXPECT_DOUBLE_EQ(x.GetValue(), 0.5) << "no jump";
    user.Drag({34, 34});
    EXPECT_DOUBLE_EQ(x.GetValue(), 0.51);
    EXPECT_DOUBLE_EQ(y.GetValue(), 0.49);
    user.modifiers = {};
    user.Release({34, 34});
    // One gesture covers the whole drag on both axes. It holds two changes, since the drag that
    // went nowhere reported none, and z is not involved.
    EXPECT_EQ(Take(), "bvve,bvve,");
    user.Drag({99, 0});
    EXPECT_EQ(Take(), ",,");

    // With a range of 80 pixels, a drag of 20 adds 20 / 80 = 0.25. A range of 0 switches the
    // direction off: y keeps its value, though its gesture is still begun and ended.
    pad.SetXPixelRange(80);
    pad.SetYPixelRange(0);
    EXPECT_EQ(pad.GetXPixelRange(), 80);
    SetValues(0.5);
    user.Press({10, 50});
    user.Drag({30, 30});
    EXPECT_DOUBLE_EQ(x.GetValue(), 0.75);
    EXPECT_DOUBLE_EQ(y.GetValue(), 0.5);
    user.SetFocus(false);
    EXPECT_EQ(Take(), "bve,be,") << "the release may reach another widget";
    user.Drag({60, 30});
    EXPECT_EQ(Take(), ",,");

    // Two ways to lose a drag: the pad is disabled, or the mouse moves without a button because
    // the release went elsewhere. Both must end the gesture at once, and the drag that follows
    // must change nothing.
    const std::vector<std::function<void()>> interruptions = {[&] { pad.Enable(false); },
                                                              [&] {
                                                                  user.Move({10, 51});
                                                              }};
    for (const auto& interrupt : interruptions) {
        user.Press({10, 50});
        interrupt();
        user.Drag({30, 30});
        EXPECT_EQ(Take(), "be,be,");
        pad.Enable(true);
    }
}

TEST_F(ScratchPad, ResetsAllThree) {
    // The first way leaves Alt set, so the second clears the modifiers before it clicks.
    const std::vector<std::function<void()>> ways = {
        [&] { user.modifiers = {EModifier::Alt}, user.Click(); },
        [&] { user.modifiers = {}, user.PressRight(), user.ReleaseRight(); }};
    for (const auto& reset : ways) {
        // Starts away from the default of 0.25, so that the reset is a real change in each
        // parameter.
        SetValues(1);
        reset();
        EXPECT_EQ(Take(), "bve,bve,bve");
        EXPECT_EQ(z.GetValue(), 0.25);
    }
}

TEST_F(ScratchPad, MovesByStepsOfWheelAndKeys) {
    for (Controls::CParamControl* control : {&pad.GetXControl(), &pad.GetYControl()})
        control->SetPositionsCount(21);
    user.SetFocus(true);
    using Key = EKeyCode;
    const struct {
        std::function<void()> act;
        double x, y, z;
    } cases[] = {{[&] { user.Type(Key::Up); }, 0.5, 0.55, 0.5},
                 {[&] { user.Type(Key::Left); }, 0.45, 0.5, 0.5},
                 {[&] { user.Type(Key::PageDown); }, 0.5, 0.25, 0.5},
                 {[&] { user.Type('+'); }, 0.5, 0.5, 0.525},
                 {[&] { user.Turn(-2); }, 0.5, 0.5, 0.45},
                 {[&] { user.modifiers = {EModifier::Shift}, user.Turn(2); }, 0.5, 0.5, 0.505}};
    for (const auto& c : cases) {
        SetValues(0.5);
        c.act();
        EXPECT_DOUBLE_EQ(x.GetValue(), c.x);
        EXPECT_DOUBLE_EQ(y.GetValue(), c.y);
        EXPECT_DOUBLE_EQ(z.GetValue(), c.z);
        // The logs are joined, so this also proves that the other two parameters reported nothing.
        EXPECT_EQ(x.Take() + y.Take() + z.Take(), "bve");
    }
    EXPECT_FALSE(pad.GetZControl().IsFineMode());
    EXPECT_FALSE(user.PressKey(Key::Shift)) << "left to others";
    // The key is not released, so its gesture remains open until the focus goes.
    user.PressKey(Key::Up);
    y.Take();
    user.SetFocus(false);
    EXPECT_EQ(y.Take(), "e");
}

// A listener may destroy the pad while the pad is still handling the input that changed the value.
// Each way has to change x or z, where the listener waits, and the pad may not use its own members
// once that change has been sent.
TEST_F(ScratchPad, MayEndWithAChangeOfAParameter) {
    const std::vector<std::function<void(CUser&)>> ways = {[](CUser& other) { other.PressRight(); },
                                                           [](CUser& other) { other.Turn(1); },
                                                           [](CUser& other) {
                                                               other.Press({5, 5}), other.Drag({9, 9});
                                                           },
                                                           [](CUser& other) { other.PressKey('d'); }};
    for (const auto& act : ways) {
        SetValues(0.5);
        auto doomed = std::make_unique<CParamScratchPad>(x, y, z);
        doomed->SetSize({100, 100});
        CUser other(*doomed);
        other.SetFocus(true);
        // Connected only after the values are set and the pad is ready, so the setup itself does
        // not destroy it.
        System::CCall end([&] { doomed.reset(); });
        x.GetValueChangedEvent().Connect(end);
        z.GetValueChangedEvent().Connect(end);
        act(other);
        EXPECT_FALSE(doomed);
        // The parameters outlive the call object, so it has to be disconnected before it goes out
        // of scope.
        x.GetValueChangedEvent().DisconnectAll(&end);
        z.GetValueChangedEvent().DisconnectAll(&end);
    }
}

struct ZoomSelector : testing::Test {
    // A zoom runs from 1, where the full range is visible, to 100. The log is emptied so that
    // tests begin with no entries.
    struct CZoom : CWatchedParam {
        CZoom() : CWatchedParam(1, 1) {
            GetInfo().SetMin(1);
            GetInfo().SetMax(100);
            SetValue(1);
            Take();
        }
    };

    ZoomSelector() { pad.SetSize({200, 100}); }
    void Select(Core::C2DPoint from, Core::C2DPoint to) {
        user.Press(from);
        user.Drag(to);
        user.Release(to);
    }

    CWatchedParam x, y, xOffset{0, 0}, yOffset{0, 0};
    CZoom xZoom, yZoom;
    CGUIXYZoomSelector pad{x, y, xZoom, xOffset, yZoom, yOffset};
    CUser user{pad};
};

TEST_F(ZoomSelector, FillsTheViewWithTheSelection) {
    Select({50, 20}, {150, 70});
    // The selection is 100 of 200 pixels wide and 50 of 100 high, which makes both zooms 2.
    EXPECT_DOUBLE_EQ(xZoom.GetValue(), 2);
    EXPECT_DOUBLE_EQ(yZoom.GetValue(), 2);
    // The offset moves the middle of the selection to the middle of the view: (zoom * middle -
    // 0.5) / (zoom - 1), with the middle at 100 / 199. The divisor is 1 at zoom 2, and 0.5 at the
    // limit of 1.5 further down.
    EXPECT_DOUBLE_EQ(xOffset.GetValue(), 2 * 100 / 199.0 - 0.5);
    EXPECT_DOUBLE_EQ(yOffset.GetValue(), 2 * (1 - 45 / 99.0) - 0.5);
    // x and y themselves keep following the mouse while a selection is made.
    EXPECT_DOUBLE_EQ(x.GetValue(), 150 / 199.0);
    for (CWatchedParam* param :
         {static_cast<CWatchedParam*>(&xZoom), static_cast<CWatchedParam*>(&yZoom), &xOffset, &yOffset})
        EXPECT_EQ(param->Take(), "bve");

    // The other way round, with less zoom to be had.
    xZoom.GetInfo().SetMax(1.5);
    Select({150, 70}, {50, 20});
    EXPECT_DOUBLE_EQ(xZoom.GetValue(), 1.5);
    EXPECT_DOUBLE_EQ(xOffset.GetValue(), (1.5 * 100 / 199 - 0.5) / 0.5);
}

// As the skin binds the axes of the graph to the parameters.
TEST_F(ZoomSelector, GoesOnFromAZoomedView) {
    // At zoom 2 and offset 0.25 the view begins at 0.125 and is 0.5 wide. Points on the pad have
    // to be translated into the full range through this view before a new zoom and offset are
    // worked out.
    for (Controls::CParamControl* axis : {&pad.GetXControl(), &pad.GetYControl()}) {
        axis->SetZoom(2);
        axis->SetOffset(0.25);
    }
    xZoom.SetValue(2);
    yZoom.SetValue(2);
    user.Click({100, 50});
    EXPECT_DOUBLE_EQ(xZoom.GetValue(), 2) << "a click keeps the zoom";
    EXPECT_DOUBLE_EQ(xOffset.GetValue(), 0.25 + 100 / 199.0 - 0.5) << "and comes to the middle";
    EXPECT_DOUBLE_EQ(yOffset.GetValue(), 0.25 + 1 - 50 / 99.0 - 0.5);

    // The whole range ends a quarter of the pad before its left edge and three quarters behind its right one.
    Select({0, 50}, {-1000, 50});
    // The drag is cut off where the range ends, 49 pixels to the left, instead of at the edge of
    // the pad.
    EXPECT_DOUBLE_EQ(xZoom.GetValue(), 2 * 200 / 49.0);
    Select({100, 0}, {100, 1000});
    // Downwards the range goes on below the pad, which allows 124 pixels of selection. That is
    // more than the pad is high, so the result is less zoom than before.
    EXPECT_DOUBLE_EQ(yZoom.GetValue(), 2 * 100 / 124.0);
}

// Hosts record a change only inside a gesture.
TEST_F(ZoomSelector, ChangesNothingOutsideOfAGesture) {
    user.Press({50, 20});
    user.PressRight();
    user.ReleaseRight();
    user.Drag({150, 70});
    user.Release({150, 70});
    // The right button ends the selection's gesture, and its release resets in a second one. The
    // left drag that continues has no gesture any more and must stay without effect.
    EXPECT_EQ(xZoom.Take(), "bebve");
    user.PressRight();
    Select({50, 20}, {150, 70});
    xZoom.Take();
    user.ReleaseRight();
    // A selection made while the right button is down does not stop the reset that comes with its
    // release.
    EXPECT_EQ(xZoom.Take(), "bve");
}

// A skin may bind the view to any parameter.
TEST_F(ZoomSelector, SurvivesAViewFarOutside) {
    pad.GetXControl().SetZoom(2);
    // At such offsets the ends of the range are far beyond any pixel. The zoom must stay within
    // its limits and the gesture must be closed.
    for (const double offset : {-1e300, 1e300}) {
        pad.GetXControl().SetOffset(offset);
        Select({50, 20}, {150, 70});
        EXPECT_GE(xZoom.GetValue(), 1);
        EXPECT_FALSE(xZoom.IsCaptured());
    }
}

TEST_F(ZoomSelector, ShowsWhatIsBeingSelected) {
    pad.SetSize({6, 4});
    const Graphics::CWatcher watcher(pad.GetGraphics());
    user.Press({4, 3});
    user.Drag({1, 0});
    // The frame is put in order when dragged towards the upper left. It covers columns 1 to 3 and
    // rows 0 to 2, so the far corner at (4, 3) is just outside, as it is in the invalidated area.
    EXPECT_EQ(Show(pad.GetGraphics()), Graphics::CRows({".www..", ".w.w..", ".www..", "......"}));
    EXPECT_EQ(watcher.invalid.back(), Core::C2DRectangle(1, 0, 3, 3));
    user.Release({1, 0});
    EXPECT_EQ(Show(pad.GetGraphics()), Graphics::CRows(4, "......"));
}

TEST_F(ZoomSelector, ShowsEverythingAgain) {
    const std::vector<std::function<void()>> ways = {
        [&] { user.PressRight(), user.ReleaseRight(); },
        [&] {
            user.modifiers = {EModifier::Alt}, user.Click({50, 50});
        }};
    for (const auto& reset : ways) {
        xZoom.SetValue(3);
        yOffset.SetValue(0.5);
        xZoom.Take();
        reset();
        // Both ways bring zoom and offset back to the full view, in a single gesture for the zoom.
        EXPECT_EQ(xZoom.GetValue(), 1);
        EXPECT_EQ(yOffset.GetValue(), 0);
        EXPECT_EQ(xZoom.Take(), "bve");
    }
}

} // namespace
