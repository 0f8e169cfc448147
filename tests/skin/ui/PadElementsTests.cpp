/*
 * Moves the mouse over two-dimensional pads and reads back the parameters that they control. The
 * fixture loads one pad at the corner of the window, so mouse positions are also positions in the
 * pad, and y grows upwards while pixels count downwards. Some pads move by the distance dragged
 * and others go to the place of the mouse, which decides the numbers each test expects.
 */
#include "tests/skin/ui/ElementFixture.h"

namespace Brisk::AppEngine {
namespace {

// A pad of 100 x 100 pixels on parameters from 0 to 100.
class PadTest : public ElementTest {
protected:
    // All seven parameters exist in every skin and start at 50, but only those named in the
    // attributes are connected. That 50 is also what a reset has to bring back.
    bool LoadPad(const std::string& element, const std::string& attributes) {
        std::string model = "<EXPOSED_OBJECTS object_ids='pad.*'/>";
        for (const char* const id : {"x", "y", "z", "x_zoom", "y_zoom", "x_offset", "y_offset"})
            model += std::string("<PARAM id='") + id + "' max='100' default='50'/>";
        return Load(model + "<" + element + " id='pad' width='100' height='100' " + attributes + "/>");
    }
    void Drag(Core::C2DPoint from, Core::C2DPoint to) {
        gui.Press(*window, from);
        gui.Drag(*window, to);
        gui.Release(*window, to);
    }
    static constexpr const char* All = "x_param_id='x' y_param_id='y' z_param_id='z' ";
};

TEST_F(PadTest, ScratchPadMovesItsParameters) {
    ASSERT_TRUE(LoadPad("XYZ_PARAM_SCRATCH_PAD", std::string(All) + "x_pixel_range='100'"));
    EXPECT_EQ(GetParam("pad.x_pixel_range"), 100);
    EXPECT_EQ(GetParam("pad.y_pixel_range"), 40);
    // The fraction is cut off: 20 pixels up out of 200 are 10 percent, so y goes from 50 to
    // exactly 60. With x, 20 of 100 pixels give 70.
    SetParam("pad.y_pixel_range", 200.9);
    Drag({50, 50}, {70, 30});
    EXPECT_DOUBLE_EQ(GetParam("x"), 70);
    EXPECT_DOUBLE_EQ(GetParam("y"), 60);
    EXPECT_EQ(GetParam("z"), 50);
    gui.Wheel(*window, {50, 50}, 1);
    EXPECT_GT(GetParam("z"), 50);
    // The pad's own value runs from 0 to 1, so 0.1 is 10 on the parameter.
    SetParam("pad.x_value", 0.1);
    EXPECT_EQ(GetParam("x"), 10);
    gui.Click(*window, {50, 50}, CGui::Button::Right);
    EXPECT_EQ(GetParam("x"), 50);
}

TEST_F(PadTest, JoystickKeepsToItsAxes) {
    WritePicture("stick.png", 'r', {11, 11});
    const std::string stick = "thumb_image='stick.png' h_margin='5' v_margin='5' ";
    ASSERT_TRUE(LoadPad("XYZ_IMAGE_PARAM_JOYSTICK", All + stick));
    EXPECT_EQ(Look({{50, 50}, {20, 20}}), "r.");
    Drag({50, 50}, {20, 20});
    // The margins leave 90 pixels of travel. Pixel 20 is 15 into them, so x is 16.7 and y, counted
    // from below, 83.3.
    EXPECT_NEAR(GetParam("x"), 17, 1);
    EXPECT_NEAR(GetParam("y"), 83, 1);
    EXPECT_EQ(Look({{50, 50}, {20, 20}}), ".r");
    SetParam("pad.x_enabled", 0);
    Drag({20, 20}, {50, 50});
    EXPECT_NEAR(GetParam("x"), 17, 1);
    EXPECT_NEAR(GetParam("y"), 50, 1);

    // With neither y nor z connected, the wheel has nothing to turn, and the thumb must stay where
    // it is.
    ASSERT_TRUE(LoadPad("XYZ_IMAGE_PARAM_JOYSTICK", stick + "x_param_id='x'"));
    const std::string before = Look({{50, 0}, {50, 50}, {50, 99}});
    gui.Wheel(*window, {50, 50}, 1);
    gui.Wheel(*window, {50, 90}, 1);
    EXPECT_EQ(Look({{50, 0}, {50, 50}, {50, 99}}), before);
}

TEST_F(PadTest, CoordinatesFollowTheMouse) {
    ASSERT_TRUE(LoadPad("XY_PARAM_PAD", All));
    gui.MoveMouse(*window, {1, 2});
    EXPECT_NEAR(GetParam("x"), 1, 0.1);
    EXPECT_NEAR(GetParam("y"), 98, 0.1);
    // Pixel 99 is the last of 100 and has to reach the ends of both ranges exactly.
    gui.MoveMouse(*window, {99, 99});
    EXPECT_EQ(GetParam("x"), 100);
    EXPECT_EQ(GetParam("y"), 0);
}

TEST_F(PadTest, ZoomsIntoWhatIsSelected) {
    ASSERT_TRUE(LoadPad("XY_ZOOM_SELECT_PAD",
                        std::string(All) +
                            "x_zoom_param_id='x_zoom' y_zoom_param_id='y_zoom' x_offset_param_id='x_offset' "
                            "y_offset_param_id='y_offset' color='#00FF00'"));
    gui.Press(*window, {25, 25});
    gui.Drag(*window, {75, 75});
    // Only the frame of the selection is drawn: its left edge is green, its middle stays empty.
    EXPECT_EQ(Look({{25, 50}, {50, 50}}), "g.");
    gui.Release(*window, {75, 75});
    EXPECT_NE(GetParam("x_zoom"), 50);
    EXPECT_NE(GetParam("y_zoom"), 50);
    gui.Click(*window, {50, 50}, CGui::Button::Right);
    for (const char* const id : {"x_zoom", "y_zoom", "x_offset", "y_offset"})
        EXPECT_EQ(GetParam(id), 50) << id;
}

TEST_F(PadTest, WarnWithoutAParameter) {
    // z alone is enough for the scratch pad but not for XY_PARAM_PAD, and the zoom pad never
    // complains here.
    const struct {
        const char* element;
        const char* warning;
    } cases[] = {
        {"<XYZ_PARAM_SCRATCH_PAD z_param_id='z'/>", ""},
        {"<XYZ_PARAM_SCRATCH_PAD param_id='z'/>",
         "XYZ_PARAM_SCRATCH_PAD, not connected to any parameter (x, y or z)\n"},
        {"<XYZ_IMAGE_PARAM_JOYSTICK/>",
         "XYZ_IMAGE_PARAM_JOYSTICK, not connected to any parameter (x, y or z)\n"},
        {"<XY_PARAM_PAD z_param_id='z'/>", "XY_PARAM_PAD, not connected to any parameter (x or y)\n"},
        {"<XY_ZOOM_SELECT_PAD/>", ""},
    };
    for (const auto& [element, warning] : cases)
        EXPECT_EQ(GetMessages(element), warning) << element;
    // A missing connection is only a warning, and the skin still loads.
    EXPECT_TRUE(LoadPad("XYZ_PARAM_SCRATCH_PAD", ""));
}

} // namespace
} // namespace Brisk::AppEngine
