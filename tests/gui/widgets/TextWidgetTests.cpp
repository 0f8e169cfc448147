/*
 * Checks widgets that show a parameter or a string as text: their size follows the text, their
 * color follows their state, and the editable ones write back. Most tests use the widget directly
 * or through a simulated user. The last one needs a window, because a click there opens a dialog
 * that takes the typed text.
 */
#include "gui/widgets/ParamText.h"
#include "gui/widgets/StringViewers.h"

#include "tests/gui/widgets/Graphs.h"
#include "tests/gui/widgets/User.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::DataModel::GUIWidgets;
using PushableWidget::EStateValue;

TEST(ParamText, ShowsTheValueAndLeavesTheMouse) {
    CWatchedParam param(0.5);
    CGUIParamTextWidget widget(param);
    widget.GetViewer().GetDataToText().SetTextTemplate("{value}");
    // A copy, so that it still holds the old size after the longer template has made the widget
    // wider.
    const Core::C2DSize size = widget.GetSize();
    EXPECT_GT(size.width, 0);
    widget.GetViewer().GetDataToText().SetTextTemplate("{value} of a whole");
    EXPECT_GT(widget.GetSize().width, size.width);
    EXPECT_FALSE(widget.IsMouseSensitive());
}

TEST(ParamTextControl, ShowsItsStateAndMovesAsAKnob) {
    CWatchedParam param(0.5);
    CGUIParamTextControl control(param, true);
    CTextControlGraphics& graphics = control.GetGraphics();
    // Each state gets its own grey level, so the red part alone tells which state is being shown.
    const std::pair<EStateValue, Graphics::CRGBColor> colors[] = {{EStateValue::Disabled, {1, 1, 1}},
                                                                  {EStateValue::Normal, {2, 2, 2}},
                                                                  {EStateValue::MouseOver, {3, 3, 3}},
                                                                  {EStateValue::Pushed, {4, 4, 4}}};
    for (const auto& [state, color] : colors)
        graphics.SetStateTextColor(static_cast<int>(state), color);
    const auto getLevel = [&] { return graphics.GetTextDrawer().GetTextColor().red; };
    EXPECT_EQ(getLevel(), 2);
    EXPECT_EQ(control.GetSize(), graphics.GetTextDrawer().GetSize());
    EXPECT_TRUE(control.HitTest({0, 0})) << "through the transparent background";

    CUser user(control);
    user.Move({5, 5});
    EXPECT_EQ(getLevel(), 3);
    user.Press({5, 5});
    EXPECT_EQ(getLevel(), 4);
    control.SetPixelRange(100);
    // From y 5 up to y -20 is 25 pixels. With a range of 100 that adds 0.25 to the 0.5 it started
    // from.
    user.Drag({5, -20});
    EXPECT_DOUBLE_EQ(param.GetValue(), 0.75);
    user.Release({5, 5});
    control.Enable(false);
    EXPECT_EQ(getLevel(), 1);
}

TEST(StringViewer, FollowsItsString) {
    DataModel::Objects::CCaptureString string;
    CGUIStringViewer viewer(string, true);
    EXPECT_TRUE(viewer.IsMouseSensitive());
    const int width = viewer.GetSize().width;
    const Graphics::CWatcher watcher(viewer.GetGraphics());
    string.SetValue("longer");
    EXPECT_GT(viewer.GetSize().width, width);
    EXPECT_FALSE(watcher.invalid.empty());
}

struct EditableString : testing::Test {
    EditableString() {
        string.SetValue("old text");
        string.GetInfo().SetDefaultValue("default");
        // Watched last, so that the values set above leave no entries and a test sees just its own
        // gesture.
        log.WatchCapture(string);
    }

    DataModel::Objects::CCaptureString string;
    DataModel::CEventLog log;
    CGUIStringEditableViewer viewer{string, true};
};

TEST_F(EditableString, ResetsWithTheRightButton) {
    CUser user(viewer);
    user.PressRight();
    EXPECT_STREQ(string.GetValue(), "default");
    EXPECT_EQ(log.Take(), "bve");
}

TEST_F(EditableString, IsTypedIntoADialog) {
    CGui gui;
    // Puts the windowless viewer into a window of its own, which can then be clicked like any
    // other.
    CLightWidgetAdapter host(&viewer, 0);
    ASSERT_TRUE(host.Create(gui.GetParent()));
    host.SetSize({100, 30});
    gui.Click(host, {5, 5});
    gui.Type("new");
    EXPECT_STREQ(string.GetValue(), "new");
    gui.PressKey(EKeyCode::Return);
    gui.Click(host, {9, 5});
    gui.Type("newer");
    // This time no Return is pressed: a click outside the dialog has to be enough to keep what was
    // typed.
    gui.Click(host, {5, 5});
    EXPECT_STREQ(string.GetValue(), "newer");
}

} // namespace
