/*
 * Checks what widgets do with no native view behind them, and how they hold cursors. Setters write
 * to state in the widget, getters answer from it, and events are told only when a value really
 * changes. For a widget that isn't opaque, the hit test is left to the drawer that GetGraphics
 * returns. The cursor test makes a CGui, the others do without.
 */
#include "gui/core/Widget.h"

#include "gui/core/GUIUtils.h"
#include "gui/graphics/SimpleDrawers.h"
#include "tests/datamodel/EventLog.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using DataModel::CEventLog;

TEST(Widget, AnswersFromItsStateBeforeCreation) {
    CIsolationWidget widget;
    widget.SetSize({30, 20});
    widget.SetPosition({5, 6});
    // (5, 6) + (1, -1) = (6, 5), which both position getters must answer.
    widget.Offset({1, -1});

    EXPECT_FALSE(widget.IsCreated());
    EXPECT_EQ(widget.GetSize(), Core::C2DSize(30, 20));
    EXPECT_EQ(widget.GetClientRect(), Core::C2DRectangle(0, 0, 30, 20));
    EXPECT_EQ(widget.GetPosition(), Core::C2DPoint(6, 5));
    EXPECT_EQ(widget.GetNativePosition(), Core::C2DPoint(6, 5));
    EXPECT_TRUE(widget.IsShown());
    EXPECT_FALSE(widget.HasFocus());
    EXPECT_EQ(widget.GetParent(), nullptr);
    EXPECT_EQ(widget.GetNativeWindow(), nullptr);
    EXPECT_FALSE(widget.IsInvokerThread());
    const std::unique_ptr<Containers::IIterator<IWidget>> children(widget.GetChildren());
    // There is an iterator even when there are no children; it is at its end right after First.
    children->First();
    EXPECT_TRUE(children->IsEnd());
}

TEST(Widget, NotifiesChangesOnly) {
    CIsolationWidget widget;
    CEventLog log;
    log.Watch(widget.GetEnableChangedEvent(), 'e');
    log.Watch(widget.GetVisibilityChangedEvent(), 'v');
    log.Watch(widget.GetAlphaChangedEvent(), 'a');

    widget.Enable(true);
    widget.SetVisible(true);
    widget.SetAlpha(1);
    // 1.5 is cut to 1, the value it already has, so no event follows. Below, -1 is cut to 0, which
    // is a change.
    widget.SetAlpha(1.5f);
    EXPECT_EQ(log.Take(), "");
    widget.Enable(false);
    widget.SetVisible(false);
    widget.SetAlpha(-1);
    EXPECT_EQ(log.Take(), "eva");
    EXPECT_FALSE(widget.IsEnabled());
    EXPECT_FALSE(widget.IsVisible());
    EXPECT_EQ(widget.GetAlpha(), 0);
}

class DrawnWidget : public CCustomWidget {
public:
    explicit DrawnWidget(bool hit) : CCustomWidget(true), drawer({}, hit) {}
    Graphics::I2DGraphics* GetGraphics() const override { return &drawer; }

    // GetGraphics is const but hands out a pointer through which the drawer can be changed, hence
    // mutable.
    mutable Graphics::CColorDrawer drawer;
};

TEST(Widget, TakesTheMouseWhereItsDrawingDoes) {
    DrawnWidget hit(true), missed(false);
    EXPECT_TRUE(hit.IsPointInside({1, 1}));
    // An opaque widget hides what is below it.
    EXPECT_TRUE(missed.IsPointInside({1, 1}));
    // At half alpha the widgets are no longer opaque, so the drawer's answer counts.
    hit.SetAlpha(0.5f);
    missed.SetAlpha(0.5f);
    EXPECT_TRUE(hit.IsPointInside({1, 1}));
    EXPECT_FALSE(missed.IsPointInside({1, 1}));
    hit.SetMouseSensitive(false);
    EXPECT_FALSE(hit.IsPointInside({1, 1}));

    hit.SetSize({12, 13});
    // The widget passes its size on to its drawer.
    EXPECT_EQ(hit.drawer.GetSize(), Core::C2DSize(12, 13));
}

TEST(Cursor, ClonesShareTheCursorOfTheSystem) {
    const CGui gui;
    CIsolationWidget widget;
    EXPECT_NE(widget.GetCursor()->GetNativeHandle(), nullptr);

    auto cursor = std::make_unique<CCursor>(GUIUtils::GetSystemCursor(12));
    const NativeHandle text = cursor->GetNativeHandle();
    widget.SetCursor(cursor.get());
    // The widget holds a clone. Neither a new handle in the original nor its deletion may change
    // what the widget shows.
    cursor->SetNativeHandle(GUIUtils::GetSystemCursor(1));
    EXPECT_NE(cursor->GetNativeHandle(), text);
    cursor.reset();
    EXPECT_EQ(widget.GetCursor()->GetNativeHandle(), text);
    // The held cursor is cloned before it goes.
    widget.SetCursor(widget.GetCursor());
    EXPECT_EQ(widget.GetCursor()->GetNativeHandle(), text);
    widget.SetCursor(nullptr);
    EXPECT_EQ(widget.GetCursor(), nullptr);
}

} // namespace
