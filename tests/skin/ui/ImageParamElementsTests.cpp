/*
 * Drives image controls for one parameter with the mouse and checks the value, the picture shown
 * and the window size. LoadControl puts a single control "c" on parameter "p" and exposes its
 * properties, and the fixture writes pictures whose colours tell frames, states and parts apart.
 * Pictures for hovering and selection are found by the suffix of their name. Look moves the mouse
 * and the focus away first, so a test that wants the hover picture has to call the Look of the
 * base class.
 */
#include "tests/skin/ui/ElementFixture.h"

namespace Brisk::AppEngine {
namespace {

using Button = CGui::Button;

// One control of the parameter "p" in the corner of the window.
class ImageParamTest : public ElementTest {
protected:
    ImageParamTest() {
        // Three frames, and one of them in another state.
        WritePicture("strip.png", Stack({'r', 'g', 'b'}));
        WritePicture("strip_hover.png", Stack({'y', 'y', 'y'}));
        WritePicture("bar.png", 'b', {100, 10});
        WritePicture("bar_selected.png", 'g', {100, 10});
        // Odd sizes give the thumb a middle pixel, at 5 and 10.
        WritePicture("thumb.png", 'r', {11, 21});
    }
    static Graphics::CRows Stack(const std::vector<char>& letters) {
        Graphics::CRows rows;
        // Frames lie below each other, so three letters give a picture of 20 by 60.
        for (const char letter : letters)
            rows.insert(rows.end(), 20, std::string(20, letter));
        return rows;
    }
    bool LoadControl(const std::string& element, const std::string& attributes,
                     const std::string& param = "max='10'") {
        // The range ends at 10 unless a test says otherwise. White behind the control differs from
        // the colours of its pictures.
        return Load("<PARAM id='p' " + param + "/><EXPOSED_OBJECTS object_ids='c.*'/><" + element +
                        " id='c' param_id='p' " + attributes + "/>",
                    "background_color='#FFFFFF'");
    }
    // Without the mouse over it.
    char Look(Core::C2DPoint point = {2, 2}) {
        // The far corner of the parent keeps the hover picture from showing. This moves the mouse
        // for the calls that follow as well.
        gui.MoveMouse(gui.GetParent(), {390, 290});
        window->SetFocus(false);
        return ElementTest::Look({point})[0];
    }
};

TEST_F(ImageParamTest, ButtonsStepThroughTheirImages) {
    ASSERT_TRUE(LoadControl("IMAGE_PARAM_BUTTON", "image='strip.png' images_count='3'"));
    EXPECT_EQ(window->GetSize(), Core::C2DSize(20, 20));
    EXPECT_EQ(Look(), 'r');
    gui.MoveMouse(*window, {5, 5});
    gui.Click(*window, {5, 5});
    // Three images split 0 to 10 into the values 0, 5 and 10, so a click steps by 5.
    EXPECT_EQ(GetParam("p"), 5);
    EXPECT_EQ(ElementTest::Look({{2, 2}}), "y") << "under the mouse";
    EXPECT_EQ(Look(), 'g');
    gui.Click(*window, {5, 5});
    gui.Click(*window, {5, 5});
    // The two clicks went to 10 and then around to 0.
    EXPECT_EQ(GetParam("p"), 0);
    SetParam("c.loop", 0);
    for (int i = 0; i < 3; ++i)
        gui.Click(*window, {5, 5});
    // Without looping the third click stays at the end.
    EXPECT_EQ(GetParam("p"), 10);
    // A value other than zero turns looping on again, even a small one.
    SetParam("c.loop", 0.2);
    gui.Click(*window, {5, 5});
    EXPECT_EQ(GetParam("p"), 0);

    // Just 'false' switches looping off, and 'no' leaves it on like a missing attribute.
    for (const auto& [attributes, loops] :
         {std::pair("loop='false'", 0), std::pair("loop='no'", 1), std::pair("", 1)})
        for (const char* const element : {"IMAGE_PARAM_BUTTON", "INVISIBLE_PARAM_BUTTON"}) {
            ASSERT_TRUE(LoadControl(element, attributes));
            EXPECT_EQ(GetParam("c.loop"), loops) << attributes;
        }
    // Frames side by side.
    WritePicture("row.png", Graphics::CRows(20, std::string(20, 'r') + std::string(20, 'g')));
    // The picture of 40 by 20 is taken as two frames without a count being given, and the default
    // of 10 shows the second one.
    ASSERT_TRUE(LoadControl("IMAGE_PARAM_BUTTON", "image='row.png' image_orientation='horizontal'",
                            "max='10' default='10'"));
    EXPECT_EQ(window->GetSize(), Core::C2DSize(20, 20));
    EXPECT_EQ(Look(), 'g');
    // A count of zero must not keep the skin from loading.
    ASSERT_TRUE(LoadControl("IMAGE_PARAM_BUTTON", "image='strip.png' images_count='0'"));
}

TEST_F(ImageParamTest, ClicksWithAKeyResetToTheDefault) {
    for (const char* const element : {"IMAGE_PARAM_KNOB", "IMAGE_PARAM_BUTTON", "IMAGE_PARAM_SLIDER"}) {
        const auto click = [&](const std::string& attributes, GUI::EModifier key) {
            EXPECT_TRUE(LoadControl(element, "image='strip.png' " + attributes, "max='10' default='4'"));
            // Moves away from the default, so that a reset can be told from a click that does
            // nothing.
            SetParam("p", 10);
            gui.Click(*window, {10, 10}, Button::Left, 1, {key});
            return GetParam("p");
        };
        EXPECT_EQ(click("reset_modifier_key='ctrl'", GUI::EModifier::Control), 4) << element;
        // Key names are case sensitive. The click then does what is usual for the element, which
        // differs between the three, so just the missing reset is checked.
        EXPECT_NE(click("reset_modifier_key='CTRL'", GUI::EModifier::Control), 4) << element;
        EXPECT_EQ(click("", GUI::EModifier::Alt), 4) << element;
    }
}

TEST_F(ImageParamTest, KnobsFollowDrags) {
    // The start at (5, 15) is fixed, so each end gives the distance: 15 pixels up are a quarter of
    // the range by default, which makes it 60 pixels long. With pixel_range 20, 10 pixels are half
    // of it. Horizontal drags ignore the way up, and reverse makes the way down count.
    const auto drag = [&](const std::string& attributes, Core::C2DPoint end) {
        EXPECT_TRUE(LoadControl("IMAGE_PARAM_KNOB", "image='strip.png' positions_count='101' " + attributes));
        gui.Press(*window, {5, 15});
        EXPECT_EQ(GetParam("c.pushed"), 1);
        gui.Drag(*window, end);
        gui.Release(*window, end);
        return GetParam("p");
    };
    EXPECT_EQ(drag("", {5, 0}), 2.5);
    EXPECT_EQ(drag("pixel_range='20'", {5, 5}), 5);
    EXPECT_EQ(drag("pixel_range='20' orientation='horizontal'", {15, 0}), 5);
    EXPECT_EQ(drag("pixel_range='20' reverse='true'", {5, 25}), 5);
}

TEST_F(ImageParamTest, SlidersMoveTheirThumbToTheMouse) {
    const std::string images = "image='bar.png' thumb_image='thumb.png' ";
    const std::string horizontal = images + "orientation='horizontal' ";
    const struct {
        std::string attributes;
        Core::C2DSize size;
    } sizes[] = {
        {horizontal, {110, 21}},
        {horizontal + "margin_before='5' margin_after='5'", {100, 21}},
        {horizontal + "margin_before='8' margin_after='2'", {103, 21}},
        {horizontal + "thumb_v_center='0'", {110, 25}},
        {horizontal + "width='200'", {200, 21}},
        {horizontal + "height='40'", {110, 40}},
        {images, {100, 30}},
        {"image='bar.png'", {100, 10}},
    };
    // Where the thumb's centre can reach the end of the bar, 5 pixels stick out on each side, so
    // 100 becomes 110. Margins take that away: 8 before is more than enough, and 2 after leaves 3,
    // hence 103. With its centre at row 0 the thumb hangs from the middle of the bar, 4 + 21 = 25.
    for (const auto& [attributes, size] : sizes) {
        ASSERT_TRUE(LoadControl("IMAGE_PARAM_SLIDER", attributes));
        EXPECT_EQ(window->GetSize(), size) << attributes;
    }

    ASSERT_TRUE(LoadControl("IMAGE_PARAM_SLIDER", horizontal));
    // The bar starts at 5, so this is 50 of its 100 pixels.
    gui.Click(*window, {55, 10});
    EXPECT_EQ(GetParam("p"), 5);
    // Row 2 is above the bar, where just the thumb reaches.
    EXPECT_EQ(Look({55, 2}), 'r') << "the thumb";
    EXPECT_EQ(Look({10, 10}), 'g');
    EXPECT_EQ(Look({100, 10}), 'b');
    gui.Press(*window, {55, 10});
    gui.Drag(*window, {75, 10});
    gui.Release(*window, {75, 10});
    EXPECT_EQ(GetParam("p"), 7);
    // This property runs from 0 to 1 whatever the range of the parameter is.
    SetParam("c.value", 0.25);
    EXPECT_EQ(GetParam("p"), 2.5);

    ASSERT_TRUE(LoadControl("IMAGE_PARAM_SLIDER", horizontal + "pixel_range='40'"));
    gui.Press(*window, {5, 10});
    // With 40 pixels for the whole range, a drag of 20 gives half of it instead of a fifth.
    gui.Drag(*window, {25, 10});
    gui.Release(*window, {25, 10});
    EXPECT_EQ(GetParam("p"), 5);
}

TEST_F(ImageParamTest, MetersFollowTheirParameter) {
    ASSERT_TRUE(LoadControl("IMAGE_PARAM_METER", "image='strip.png' images_count='3'"));
    EXPECT_EQ(Look(), 'r');
    SetParam("p", 10);
    EXPECT_EQ(Look(), 'b');
    EXPECT_EQ(GetParam("c.value"), 1);
    // A meter's value can be read but not set, and it takes no notice of the mouse either.
    EXPECT_FALSE(Find<DataModel::Objects::ICaptureParam>("c.value"));
    gui.MoveMouse(*window, {5, 5});
    EXPECT_EQ(GetParam("c.mouse_over"), 0);

    ASSERT_TRUE(LoadControl("IMAGE_PARAM_LINEAR_METER", "image='bar.png' orientation='horizontal'"));
    EXPECT_EQ(window->GetSize(), Core::C2DSize(100, 10));
    SetParam("p", 5);
    // At half the range the selected picture covers the left 50 pixels.
    EXPECT_EQ(Look({45, 5}), 'g');
    EXPECT_EQ(Look({55, 5}), 'b');
}

TEST_F(ImageParamTest, SwitchesAndMenusComeWithAndWithoutImages) {
    const std::string image = "image='strip.png' ";
    const std::string area = "width='20' height='30' ";
    for (const auto& [element, attributes] :
         {std::pair("IMAGE_PARAM_TOGGLE_SWITCH", image), std::pair("INVISIBLE_PARAM_TOGGLE_SWITCH", area)}) {
        SCOPED_TRACE(element);
        ASSERT_TRUE(LoadControl(element, attributes, "type='boolean'"));
        // The switch is on just while it is held, so press and release are separate steps here.
        gui.Press(*window, {5, 5});
        EXPECT_EQ(GetParam("p"), 1);
        EXPECT_EQ(GetParam("c.pushed"), 1);
        gui.Release(*window, {5, 5});
        EXPECT_EQ(GetParam("p"), 0);
    }
    for (const auto& [element, attributes] :
         {std::pair("IMAGE_PARAM_MENU_BUTTON", image), std::pair("INVISIBLE_PARAM_MENU_BUTTON", area)}) {
        SCOPED_TRACE(element);
        ASSERT_TRUE(LoadControl(element, attributes, "type='integer' max='4'"));
        // The choice is prepared before the click that opens the menu.
        gui.ChooseFromMenu(3);
        gui.Click(*window, {5, 5});
        EXPECT_EQ(GetParam("p"), 3);
    }
    // What is invisible covers what lies in it.
    ASSERT_TRUE(Load("<PARAM id='p' type='boolean'/><INVISIBLE_PARAM_BUTTON param_id='p'>"
                     "<IMAGE image='bar.png'/></INVISIBLE_PARAM_BUTTON>"));
    EXPECT_EQ(window->GetSize(), Core::C2DSize(100, 10));
    // The button has no size of its own and takes that of the picture, so a click near the right
    // end still hits it.
    gui.Click(*window, {90, 5});
    EXPECT_EQ(GetParam("p"), 1);
}

} // namespace
} // namespace Brisk::AppEngine
