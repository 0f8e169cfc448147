/*
 * Takes a CScrollablePane through a table of allowed scrollers and content sizes, and asks its
 * native view which scrollers it really has.
 */
#include "gui/core/ScrollablePane.h"
#include "platform/macos/gui/core/ObjectiveC.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <utility>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using Private::Send;

TEST(Scrollers, AreThereWhileSomethingIsOutOfSight) {
    CGui gui;
    // A scroller needs both permission and content larger than the pane of 100 by 100. With both
    // allowed, content of 50 by 300 gets just the vertical one: 300 exceeds the height, 50 fits
    // the width.
    const struct {
        bool mayHaveVertical, mayHaveHorizontal;
        Core::C2DSize content;
        bool hasVertical, hasHorizontal;
    } cases[] = {{true, false, {50, 50}, false, false},
                 {true, false, {300, 300}, true, false},
                 {false, true, {300, 300}, false, true},
                 {true, true, {50, 300}, true, false},
                 {false, false, {300, 300}, false, false}};
    for (const auto& c : cases) {
        Widgets::CScrollablePane pane;
        pane.SetSize({100, 100});
        ASSERT_TRUE(pane.Create(gui.GetParent()));
        pane.SetHasVerticalScroller(c.mayHaveVertical);
        pane.SetHasHorizontalScroller(c.mayHaveHorizontal);
        auto* const content = new CIsolationWidget;
        content->SetSize(c.content);
        ASSERT_TRUE(content->Create(pane));
        pane.SetContent(content, 1);
        gui.Run();
        const auto has = [&](const char* scroller) {
            return Send<bool>(static_cast<id>(pane.GetNativeHandle()), scroller);
        };
        // The distance of c from the start of the table is the index of the failing case.
        EXPECT_EQ(std::make_pair(has("hasVerticalScroller"), has("hasHorizontalScroller")),
                  std::make_pair(c.hasVertical, c.hasHorizontal))
            << &c - cases;
    }
}

} // namespace
