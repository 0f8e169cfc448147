/*
 * Checks how a widget's state is worked out and how graphics turn that state into an image. The
 * first test drives a widget through focus, mouse and push and reads the resulting state. The
 * other two set a state by hand, draw into a tiny surface and compare its pixels, written as one
 * letter each with a dot where nothing was drawn.
 */
#include "gui/widgets/StateGraphics.h"

#include "tests/gui/Geometry.h"
#include "tests/gui/widgets/User.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;
using PushableWidget::EStateValue;

TEST(PushableWidgetState, ShowsWhatMattersMost) {
    std::string events;
    CTestWidget widget('w', {0, 0, 10, 10}, events);
    CPushableWidgetState state(widget);
    const CInactiveWidgetState inactive(widget);
    CUser user(widget);
    EXPECT_EQ(state.GetValue(), EStateValue::Normal);
    user.SetFocus(true);
    EXPECT_EQ(state.GetValue(), EStateValue::Focused);
    user.Move({5, 5});
    EXPECT_EQ(state.GetValue(), EStateValue::MouseOver);

    DataModel::CEventLog log;
    log.Watch(state.GetPushedChangedEvent(), 'p');
    log.Watch(state.GetValueChangedEvent(), 'v');
    state.SetPushed(true);
    state.SetPushed(true);
    // The second call changes nothing and so adds nothing. The one change reports the new value
    // before the new pushed flag.
    EXPECT_EQ(log.Take(), "vp");
    EXPECT_EQ(state.GetValue(), EStateValue::Pushed);
    widget.Enable(false);
    EXPECT_EQ(state.GetValue(), EStateValue::Disabled);
    EXPECT_EQ(inactive.GetValue(), InactiveWidget::EStateValue::Disabled);
    widget.Enable(true);
    // The push outlasted being disabled. From the strongest, the order is disabled, pushed, mouse
    // over, focused, normal.
    EXPECT_EQ(state.GetValue(), EStateValue::Pushed);
    EXPECT_EQ(inactive.GetValue(), InactiveWidget::EStateValue::Normal);
    state.SetPushed(false);
    user.Move({50, 50});
    EXPECT_EQ(state.GetValue(), EStateValue::Focused);
}

TEST(PushableImageWidgetGraphics, ShowsTheImageOfTheState) {
    Core::TValue<EStateValue> state(EStateValue::Normal);
    CPushableImageWidgetGraphics graphics(state);
    graphics.SetImage(1, *Graphics::MakeImage({"rr"}), nullptr);
    graphics.SetAlphaImage(4, *Graphics::MakeImage({"g", "g", "g"}), nullptr, 255);
    graphics.UpdateSize();
    // The images are 2 by 1 and 1 by 3; the size takes the larger width and the larger height,
    // whichever state is shown.
    EXPECT_EQ(graphics.GetSize(), Core::C2DSize(2, 3));
    const auto draw = [&] {
        return Graphics::Draw({2, 3}, [&](auto& surface) { graphics.Draw(surface, nullptr); });
    };
    EXPECT_EQ(draw(), Graphics::CRows({"rr", "..", ".."}));
    EXPECT_FALSE(graphics.IsTransparent());
    EXPECT_TRUE(graphics.HitTest({1, 0}));
    // The image for the normal state has a single row, so a point in the second row misses it
    // although it is inside the widget.
    EXPECT_FALSE(graphics.HitTest({1, 1}));

    std::vector<Core::C2DRectangle> invalidated;
    // A local class can't reach the variables of the test around it, so the list is handed in.
    struct CListener : Core::TIArgCommand<const Core::C2DRectangle&> {
        explicit CListener(std::vector<Core::C2DRectangle>& list) : list(list) {}
        void Execute(const Core::C2DRectangle& area) override { list.push_back(area); }
        std::vector<Core::C2DRectangle>& list;
    } listener(invalidated);
    graphics.GetInvalidateEvent().Connect(listener);
    state.SetValue(EStateValue::Pushed);
    // The whole area is redrawn, not just the new image's one column, or the old second pixel
    // would remain.
    EXPECT_THAT(invalidated, testing::ElementsAre(Core::C2DRectangle(0, 0, 2, 3)));
    EXPECT_EQ(draw(), Graphics::CRows({"g.", "g.", "g."}));
    state.SetValue(EStateValue::Disabled);
    // No image was given for this state, so nothing is drawn and what lies behind has to show.
    EXPECT_EQ(draw(), Graphics::CRows({"..", "..", ".."}));
    EXPECT_TRUE(graphics.IsTransparent());
}

TEST(ParamFilmStripGraphics, ShowsTheFrameOfThePosition) {
    CWatchedParam param;
    DataModel::Controls::CParamViewer viewer(param);
    Core::TValue<InactiveWidget::EStateValue> state(InactiveWidget::EStateValue::Normal);
    CGUIImageParamMeterGraphics graphics(viewer, state);
    graphics.SetFrameCount(4);
    EXPECT_EQ(viewer.GetPositionsCount(), 4);
    graphics.SetStateImage(1, *Graphics::MakeImage({"r", "g", "b", "y"}), nullptr);
    graphics.SetStateImage(0, *Graphics::MakeImage({"w", "w", "w", "."}), nullptr);
    graphics.UpdateSize();
    EXPECT_EQ(graphics.GetSize(), Core::C2DSize(1, 1));

    const auto draw = [&] {
        return Graphics::Draw({1, 1}, [&](auto& surface) { graphics.Draw(surface, nullptr); })[0];
    };
    // Four frames have three steps between them, and the nearest one is shown: 0.16 * 3 = 0.48
    // gives frame 0, 0.17 * 3 = 0.51 gives frame 1, and 0.5 * 3 = 1.5 goes up to frame 2.
    const std::pair<double, const char*> frames[] = {
        {0, "r"}, {0.16, "r"}, {0.17, "g"}, {0.5, "b"}, {1, "y"}};
    for (const auto& [value, frame] : frames) {
        param.SetValue(value);
        EXPECT_EQ(draw(), frame) << value;
    }
    state.SetValue(InactiveWidget::EStateValue::Disabled);
    // The value is still 1 from the loop, so this is the last frame of the strip for the disabled
    // state, its only empty one.
    EXPECT_EQ(draw(), ".");

    // A skin may ask for no images at all.
    graphics.SetFrameCount(0);
    state.SetValue(InactiveWidget::EStateValue::Normal);
    EXPECT_EQ(draw(), "r");
}

} // namespace
