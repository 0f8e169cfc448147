/*
 * Checks where a joystick draws its thumb, where it can be hit and how it follows the mouse. Two
 * parameters place the thumb, x from left to right and y from bottom to top, and margins narrow
 * the way of its centre. The fixture uses a 3x3 thumb in a 9x7 field, with a plain image at rest
 * and a striped one under the mouse, so that a picture shows both place and state.
 */
#include "gui/widgets/ImageParamJoystick.h"

#include "gui/graphics/Region.h"
#include "tests/gui/Geometry.h"
#include "tests/gui/widgets/User.h"

#include <gtest/gtest.h>

#include <climits>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;
using Core::C2DPoint;
using Graphics::CRows;

struct Joystick : testing::Test {
    Joystick() {
        joystick.GetGraphics().SetImage(1, *Graphics::MakeImage({"www", "www", "www"}), nullptr);
        joystick.GetGraphics().SetImage(3, *Graphics::MakeImage({"rgb", "rgb", "rgb"}), nullptr);
        joystick.SetSize({9, 7});
    }
    CRows Draw(const Graphics::ISimple2DRegion* region = nullptr) {
        return Graphics::Draw({9, 7}, [&](auto& surface) { joystick.GetGraphics().Draw(surface, region); });
    }

    // The joystick refers to the parameters and the user to the joystick, so this order of members
    // matters.
    CWatchedParam x, y, z;
    CGUIImageParamJoystick joystick{x, y, z};
    CUser user{joystick};
};

TEST_F(Joystick, StandsWhereItsParametersSay) {
    CImageJoystickGraphics& graphics = joystick.GetGraphics();
    // Without margins the centre of the thumb runs over the whole field, from {0, 7} here, and the
    // thumb sticks out by its half of 1 pixel.
    EXPECT_EQ(graphics.ComputeThumbPosition(), C2DPoint(-1, 6)) << "bottom left";
    graphics.SetHMargin(1);
    graphics.SetVMargin(1);
    EXPECT_EQ(graphics.ComputeThumbPosition(), C2DPoint(0, 5));
    x.SetValue(1);
    y.SetValue(1);
    // With margins of 1 the centre ends at {9 - 1, 1}, which puts the top left pixel at {7, 0}.
    EXPECT_EQ(graphics.ComputeThumbPosition(), C2DPoint(7, 0));
    x.SetValue(0.5);
    y.SetValue(0.5);
    EXPECT_EQ(Draw(), CRows({".........", ".........", ".........", "....www..", "....www..", "....www..",
                             "........."}));
    EXPECT_TRUE(graphics.HitTest({4, 3}));
    EXPECT_FALSE(graphics.HitTest({3, 3}));

    user.Move({5, 4});
    const Graphics::CSimple2DRegion region(Core::C2DRectangle(5, 4, 4, 1));
    // The thumb covers columns 4 to 6 and the region starts at 5, so r is cut off and gb remains.
    EXPECT_EQ(Draw(&region), CRows({".........", ".........", ".........", ".........", ".....gb..",
                                    ".........", "........."}));
    joystick.Enable(false);
    EXPECT_FALSE(graphics.HitTest({4, 3})) << "no image";
}

TEST_F(Joystick, FollowsTheMouse) {
    // The margins leave 108 - 2 * 4 = 100 and 56 - 2 * 3 = 50 pixels of travel, so one pixel is
    // 0.01 of x and 0.02 of y.
    joystick.SetSize({108, 56});
    joystick.GetGraphics().SetHMargin(4);
    joystick.GetGraphics().SetVMargin(3);
    x.SetValue(0.5);
    y.SetValue(0.5);
    const C2DPoint start = joystick.GetGraphics().ComputeThumbPosition();
    user.Press(start);
    user.Drag(start + Core::C2DVector(20, -12));
    user.Release(start + Core::C2DVector(20, -12));
    EXPECT_EQ(joystick.GetGraphics().ComputeThumbPosition(), start + Core::C2DVector(20, -12));
}

TEST_F(Joystick, SurvivesExtremeMargins) {
    joystick.SetPosition({100, 100});
    // Neither 2 * INT_MAX nor 9 - INT_MIN fits an int. Drawing and dragging must cope with both,
    // at either end of the values.
    for (const int margin : {INT_MAX, INT_MIN}) {
        joystick.GetGraphics().SetHMargin(margin);
        joystick.GetGraphics().SetVMargin(margin);
        for (const double value : {0.0, 1.0}) {
            x.SetValue(value);
            y.SetValue(value);
            EXPECT_EQ(Draw()[0], ".........");
            user.Press({5, 5});
            user.Drag({9, 9});
            user.Release({9, 9});
        }
    }
}

} // namespace
