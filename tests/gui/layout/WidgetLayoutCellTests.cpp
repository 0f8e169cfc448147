/*
 * Ties layout cells to widgets and checks that size, position and visibility pass from the cells
 * to the widgets. The fixture builds two trees of the same shape, outer with inner inside it and a
 * cell for each, under a column with margins of 5. The tests change the cells and read the results
 * from the widgets.
 */
#include "gui/layout/WidgetLayoutCell.h"

#include "gui/core/Widget.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/light/LightWidgets.h"
#include "tests/gui/Geometry.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Layout::CGroupLayoutCell;
using Layout::ELayoutType;

class WidgetLayoutCell : public testing::Test {
protected:
    struct CWidget : LightWidgets::CGraphicsLightWidget {
        explicit CWidget(C2DSize size) : CGraphicsLightWidget(new Graphics::CColorDrawer({}, true), 1) {
            SetSize(size);
        }
        C2DRectangle GetPlace() const { return {GetPosition(), GetSize()}; }
    };

    WidgetLayoutCell() {
        outer.AddChild(&inner, 0);
        cell.InsertCell(&innerCell, {}, 0);
        column.InsertCell(&cell, {}, 0);
    }

    // The widgets are declared before the cells that refer to them, so they are destroyed after
    // them. Nothing here is owned by its parent, hence the 0 given to AddChild and InsertCell.
    CWidget outer{{40, 30}};
    CWidget inner{{10, 10}};
    CGroupLayoutCell column{0, 0, 5, 5, 0, ELayoutType::Vertical};
    CLightWidgetLayoutCell cell{outer, 0, 0, 0, ELayoutType::Vertical};
    CLightWidgetLayoutCell innerCell{inner, 0, 0, 0, ELayoutType::Vertical};
};

TEST_F(WidgetLayoutCell, PlacesWidgetsInTheirParents) {
    column.LayoutAt({100, 0});
    EXPECT_EQ(column.GetSize(), C2DSize(50, 40));
    EXPECT_EQ(outer.GetPlace(), C2DRectangle(105, 5, 40, 30));
    // Widgets are placed relative to their parent: inner is centred in outer at (40 - 10) / 2 =
    // 15, without the 105 of outer.
    EXPECT_EQ(inner.GetPlace(), C2DRectangle(15, 0, 10, 10));
    cell.SetOffset({3, 4});
    EXPECT_EQ(outer.GetPlace(), C2DRectangle(108, 9, 40, 30));
    EXPECT_EQ(inner.GetPlace(), C2DRectangle(15, 0, 10, 10)) << "it moves with its parent";
}

TEST_F(WidgetLayoutCell, TakesTheSizeOfTheWidgetOnce) {
    column.SetLayoutActive(true);
    inner.SetSize({20, 20});
    // The cell has its own size by now and puts it back over the 20 by 20 set on the widget.
    innerCell.Relayout();
    EXPECT_EQ(inner.GetSize(), C2DSize(10, 10));
    innerCell.SetPreferredSize({12, 13});
    EXPECT_EQ(inner.GetSize(), C2DSize(12, 13));

    // The first size that is given counts more than that of the widget.
    CWidget late({7, 7});
    CLightWidgetLayoutCell lateCell(late, 0, 0, 0, ELayoutType::Vertical);
    lateCell.SetLayoutActive(false);
    // The negative width ends up as 0, not as the 7 of the widget.
    lateCell.SetPreferredSize({-3, 9});
    column.InsertCell(&lateCell, {}, 0);
    EXPECT_EQ(late.GetSize(), C2DSize(0, 9));
}

TEST_F(WidgetLayoutCell, ShowsWhatIsDisplayed) {
    column.SetLayoutActive(true);
    cell.SetDisplay(false);
    EXPECT_FALSE(outer.IsVisible());
    EXPECT_FALSE(inner.IsVisible());
    innerCell.SetVisible(true);
    EXPECT_FALSE(inner.IsVisible());
    cell.SetDisplay(true);
    EXPECT_TRUE(inner.IsVisible());
    innerCell.SetVisible(false);
    EXPECT_FALSE(inner.IsVisible());
    // A new layout must not show again what was hidden through its own cell.
    column.Relayout();
    EXPECT_FALSE(inner.IsVisible());
    EXPECT_TRUE(outer.IsVisible());
}

TEST_F(WidgetLayoutCell, LeavesRoomForTheFrameOfNativeWidgets) {
    struct CFramed : CIsolationWidget {
        C2DRectangle GetClientRect() const override {
            return {2, 3, GetSize().width - 6, GetSize().height - 8};
        }
    } widget;
    widget.SetSize({50, 50});
    CWidgetLayoutCell framed(widget, 1, 1, 0, ELayoutType::Vertical);
    framed.SetAutoSize(true);
    framed.InsertCell(&innerCell, {}, 0);
    // The frame takes 2 and 4 at the sides, 3 and 5 above and below. The expected size is the
    // content, two margins of 1 and the right or lower part of the frame: 16 by 17. Repeating the
    // layout must not add the frame again.
    for (int pass = 0; pass < 3; ++pass) {
        framed.Relayout();
        framed.LayoutAt({6, 7});
        EXPECT_EQ(widget.GetSize(), C2DSize(10 + 2 + 4, 10 + 2 + 5));
        EXPECT_EQ(widget.GetPosition(), C2DPoint(6, 7));
    }
}

} // namespace
