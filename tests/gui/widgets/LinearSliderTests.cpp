/*
 * Checks how linear meters draw their bar and thumb and how a slider turns mouse positions into
 * values. SetImages gives bar and thumb one colour each, updates their sizes and then fits the
 * whole drawer to them, so a picture shows the lit length letter by letter. The margins at both
 * ends of the bar hold no values: the position moves between them. Tests that change direction or
 * size set the images again or resize before they draw or press.
 */
#include "gui/widgets/LinearSlider.h"

#include "gui/widgets/ImageMeters.h"
#include "tests/gui/Geometry.h"
#include "tests/gui/widgets/User.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;
using Core::C2DPoint;
using Core::C2DSize;
using Graphics::CRows;

CRows Fill(char letter, C2DSize size) {
    return CRows(static_cast<size_t>(size.height), std::string(static_cast<size_t>(size.width), letter));
}

// Lit r, unlit b, thumb w, for every state.
void SetImages(CLinearMeterGraphicsBase& graphics, C2DSize bar, C2DSize thumb) {
    for (int state = 0; state < 4; ++state) {
        graphics.GetBar().GetLitCatalog().SetImage(state, *Graphics::MakeImage(Fill('r', bar)), nullptr);
        graphics.GetBar().GetUnlitCatalog().SetImage(state, *Graphics::MakeImage(Fill('b', bar)), nullptr);
        // An empty size leaves the thumb as it is: none on a new meter, the earlier one if there
        // was any.
        if (thumb != C2DSize())
            graphics.GetThumb().GetCatalog().SetImage(state, *Graphics::MakeImage(Fill('w', thumb)), nullptr);
    }
    // The drawer's own size is computed from bar and thumb, so both have to be updated first.
    graphics.GetBar().UpdateSize();
    graphics.GetThumb().UpdateSize();
    graphics.SetSize(graphics.ComputeSize());
}

CRows DrawAll(Graphics::I2DGraphics& graphics) {
    return Graphics::Draw(graphics.GetSize(), [&](auto& surface) { graphics.Draw(surface, nullptr); });
}

TEST(LinearMeter, LightsUpToThePosition) {
    // Between margins of 2 lie 10 - 4 = 6 pixels. Half gives 2 + 3 = 5 lit ones, 0.01 just the
    // margin, and 0.99 gives 7.94, rounded to 8. The ends are special: 0 lights nothing and 1
    // lights the margins as well.
    const struct {
        bool reverse;
        double value;
        const char* bar;
    } cases[] = {{false, 0, "bbbbbbbbbb"},
                 {false, 0.5, "rrrrrbbbbb"},
                 {false, 0.01, "rrbbbbbbbb"},
                 {false, 0.99, "rrrrrrrrbb"},
                 {false, 1, "rrrrrrrrrr"},
                 // The position is reversed, too.
                 {true, 0.25, "bbbbbbbrrr"},
                 {true, 0, "bbbbbbbbbb"},
                 {true, 1, "rrrrrrrrrr"}};
    for (const auto& c : cases) {
        CWatchedParam param;
        CGUIImageParamLinearMeter meter(param);
        CLinearMeterGraphicsBase& graphics = meter.GetGraphics();
        graphics.GetBar().SetHorizontal(true);
        graphics.GetBar().SetMarginBefore(2);
        graphics.GetBar().SetMarginAfter(2);
        SetImages(graphics, {10, 1}, {});
        meter.GetParamViewer().SetReverse(c.reverse);
        param.SetValue(c.value);
        EXPECT_EQ(DrawAll(graphics), CRows({c.bar})) << c.value << c.reverse;
        EXPECT_FALSE(meter.IsMouseSensitive());

        // The same from the bottom up.
        graphics.GetBar().SetHorizontal(false);
        SetImages(graphics, {1, 10}, {});
        std::string column;
        // Rows come from the top, and putting each before the last makes the bottom pixel the
        // first letter, as the left one is in the cases.
        for (const std::string& row : DrawAll(graphics))
            column.insert(0, row);
        EXPECT_EQ(column, c.bar) << c.value << c.reverse;
    }
}

TEST(LinearMeter, KeepsTheThumbWhole) {
    CWatchedParam param;
    CGUIImageParamLinearMeter meter(param);
    CLinearMeterGraphicsBase& graphics = meter.GetGraphics();
    graphics.GetBar().SetHorizontal(true);
    graphics.GetBar().SetMarginAfter(1);
    SetImages(graphics, {6, 1}, {3, 3});
    // The thumb is wider than the start of the bar allows, so the drawer grows to 7 pixels and the
    // bar begins at column 1. The thumb then stays complete at both ends.
    EXPECT_EQ(DrawAll(graphics), CRows({"www....", "wwwbbbb", "www...."}));
    param.SetValue(1);
    EXPECT_EQ(DrawAll(graphics), CRows({"....www", ".rrrwww", "....www"}));
    // Above and below the bar the background shows through.
    EXPECT_TRUE(graphics.IsTransparent());

    graphics.GetBar().SetHorizontal(false);
    SetImages(graphics, {1, 6}, {3, 3});
    // Upright, the spare pixel is at the bottom, where the values begin, and the bar takes rows 0
    // to 5.
    EXPECT_EQ(DrawAll(graphics), CRows({"www", "www", "www", ".r.", ".r.", ".r.", "..."}));
    param.SetValue(0);
    EXPECT_EQ(DrawAll(graphics), CRows({".b.", ".b.", ".b.", ".b.", "www", "www", "www"}));
}

TEST(LinearMeter, ShowsItsState) {
    CWatchedParam param;
    CGUIImageParamLinearMeter meter(param);
    CMultiBitmapLinearDrawer& bar = meter.GetGraphics().GetBar();
    // Image 0 is for the disabled state and 1 for the normal one. The focus has no image of its
    // own here and keeps showing b.
    bar.GetUnlitCatalog().SetImage(0, *Graphics::MakeImage({"w"}), nullptr);
    bar.GetUnlitCatalog().SetImage(1, *Graphics::MakeImage({"b"}), nullptr);
    bar.UpdateSize();
    meter.SetSize({1, 1});
    EXPECT_EQ(DrawAll(meter.GetGraphics()), CRows({"b"}));
    CUser user(meter);
    user.SetFocus(true);
    EXPECT_EQ(DrawAll(meter.GetGraphics()), CRows({"b"}));
    meter.Enable(false);
    EXPECT_EQ(DrawAll(meter.GetGraphics()), CRows({"w"}));
}

struct Slider : testing::Test {
    Slider() {
        // The direction has to be known before the images are set, since the size computed there
        // depends on it.
        slider.SetHorizontal(true);
        slider.GetGraphics().GetBar().SetMarginBefore(10);
        slider.GetGraphics().GetBar().SetMarginAfter(10);
        SetImages(slider.GetGraphics(), {100, 10}, {11, 10});
    }

    CWatchedParam param;
    CSkinLinearParamSlider slider{param};
    CUser user{slider};
};

TEST_F(Slider, JumpsToThePressAndFollowsTheMouse) {
    // The value 0 lies at x = 10, after the margin, and half of the 11 pixel thumb goes to the
    // left of it.
    EXPECT_EQ(slider.GetGraphics().GetThumbOrigin(), C2DPoint(5, 0));
    // The values span 100 - 2 * 10 = 80 pixels, so x = 50 means 40 / 80. Dragging on to 70 gives
    // 60 / 80.
    user.Press({50, 5});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.5);
    user.Drag({70, 5});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.75);
    user.Release({70, 5});
    EXPECT_EQ(param.Take(), "bvve");

    const int thumb = slider.GetGraphics().GetThumbOrigin().x;
    // A press on the thumb takes hold of it without a jump, even at its first pixel, so no value
    // is sent.
    user.Click({thumb, 5});
    EXPECT_EQ(param.Take(), "be") << "on the thumb";
    // x = 1 is within the margin and is limited to 0.
    user.Click({1, 5});
    EXPECT_EQ(param.GetValue(), 0);
    user.modifiers = {EModifier::Alt};
    user.Click({90, 5});
    EXPECT_EQ(param.GetValue(), 0.25);
}

TEST_F(Slider, AdaptsItsDragsToTheBar) {
    // This range has no effect on the slider: with 10 pixels for all values, the drag below would
    // reach 1 and not 0.5.
    slider.SetPixelRange(10);
    slider.SetSize({60, 10});
    // The narrower bar leaves 60 - 20 = 40 pixels, so x = 20 means 10 / 40.
    user.Press({20, 5});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.25);
    user.Drag({30, 5});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.5);
    user.Release({30, 5});

    slider.SetHorizontal(false);
    slider.GetGraphics().GetBar().SetMarginBefore(0);
    SetImages(slider.GetGraphics(), {10, 100}, {});
    // Upright, the margin after the bar is at the top, so y = 10 is already the highest value. The
    // other 90 pixels hold the values, and y = 55 is 45 / 90 from the bottom.
    user.Press({5, 10});
    EXPECT_DOUBLE_EQ(param.GetValue(), 1);
    user.Drag({5, 55});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.5);
}

} // namespace
