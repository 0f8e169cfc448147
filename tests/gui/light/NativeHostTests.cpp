/*
 * Puts one tree of logging light widgets into a real parent view through a CLightWidgetAdapter and
 * checks pixels, input, focus and sizes. The widgets write into one shared string, and each check
 * takes what was written since the last one. The steps build on each other: later coordinates rely
 * on the earlier move of the red widget and on the position of the host.
 */
#include "tests/gui/light/Tree.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using Graphics::GetPaint;

// The tree as a user meets it: in a view of the system.
TEST(NativeLightWidgetHost, ShowsTheTreeAndHandsItTheInput) {
    CGui gui;
    std::string log;
    const auto take = [&] { return std::exchange(log, {}); };
    auto* const root = new CTestWidget('w', {0, 0, 100, 60}, log);
    auto* const red = new CTestWidget('r', {10, 10, 20, 20}, log);
    auto* const blue = new CTestWidget('b', {50, 10, 20, 20}, log);
    root->AddChild(red, 1);
    root->AddChild(blue, 1);
    auto host = std::make_unique<CLightWidgetAdapter>(root, 1);
    host->SetPosition({30, 20});
    ASSERT_TRUE(host->Create(gui.GetParent()));
    gui.Run();
    EXPECT_EQ(gui.GetPixel(*host, {5, 5}), GetPaint('w'));
    EXPECT_EQ(gui.GetPixel(*host, {15, 15}), GetPaint('r'));
    red->tile.SetLetter('g');
    // Red now covers y from 15 to 35, so y = 12 shows the root again and y = 32 shows red.
    red->Offset({0, 5});
    gui.Run();
    EXPECT_EQ(gui.GetPixel(*host, {15, 12}), GetPaint('w'));
    EXPECT_EQ(gui.GetPixel(*host, {15, 32}), GetPaint('g'));

    take();
    gui.Press(*host, {15, 20});
    gui.Drag(*host, {60, 20});
    gui.Release(*host, {60, 20});
    EXPECT_THAT(take(), testing::HasSubstr("rDr+"));
    EXPECT_TRUE(red->HasFocus());
    EXPECT_TRUE(host->HasFocus());
    gui.Type("x");
    EXPECT_EQ(take(), "rKrk");
    gui.Click(*host, {60, 20});
    EXPECT_THAT(take(), testing::AllOf(testing::HasSubstr("bDr-b+"), testing::HasSubstr("bUbC")));

    host->SetSize({80, 50});
    EXPECT_EQ(root->GetSize(), Core::C2DSize(80, 50));
    root->SetSize({90, 50});
    EXPECT_EQ(host->GetSize(), Core::C2DSize(90, 50));

    // The view comes and goes; the tree stays.
    host->Destroy();
    EXPECT_FALSE(blue->HasFocus());
    EXPECT_FALSE(blue->IsMouseOver());
    ASSERT_TRUE(host->Create(gui.GetParent()));
    // The host is destroyed inside the click of its own widget. The point {90, 40} in the parent
    // minus the position {30, 20} is {60, 20}, which lies on blue.
    blue->handler = [&](char event) {
        if (event == 'C') host.reset();
    };
    gui.Click(gui.GetParent(), {90, 40});
    EXPECT_EQ(host, nullptr);
    gui.Run();
}

} // namespace
