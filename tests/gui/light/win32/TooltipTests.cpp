/*
 * Shows a tooltip first for one light widget and then for a whole host, and checks it on the
 * system's own tooltip window. The real cursor and the simulated mouse are moved together, then
 * the test waits until a visible tooltip of its thread turns up. One tooltip object serves both
 * parts, so their order matters, and destroying the host ends the second part.
 */
#include "gui/core/Tooltip.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/light/LightWidgets.h"
#include "platform/win32/WindowsApi.h"
#include "tests/support/Gui.h"

#include <commctrl.h>

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;

class Area : public LightWidgets::CGraphicsLightWidget {
public:
    explicit Area(Core::C2DSize size) : CGraphicsLightWidget(new Graphics::CColorDrawer({0, 0, 0}, true), 1) {
        SetSize(size);
    }
};

// The tooltip of this program that is on the screen, or null.
HWND FindTooltip() {
    HWND window = nullptr;
    // Each search goes on behind the last window found, which passes over hidden tooltips and
    // those of other threads. The loop ends with null when no window is left.
    while ((window = FindWindowExA(nullptr, window, TOOLTIPS_CLASSA, nullptr)))
        if (IsWindowVisible(window) && GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId())
            break;
    return window;
}

std::string GetTextOf(HWND tooltip) {
    char text[80] = "";
    TTTOOLINFOA tool{};
    tool.cbSize = TTTOOLINFOA_V1_SIZE;
    tool.lpszText = text;
    // The first message fills in which tool is current, and the second needs that to find the
    // text.
    SendMessageA(tooltip, TTM_GETCURRENTTOOLA, 0, reinterpret_cast<LPARAM>(&tool));
    SendMessageA(tooltip, TTM_GETTEXTA, 0, reinterpret_cast<LPARAM>(&tool));
    return text;
}

TEST(SystemTooltip, ShowsWhileTheMouseRestsOnItsWidget) {
    CGui gui;
    Area root({200, 100}), part({50, 50});
    root.AddChild(&part, 0);
    CLightWidgetAdapter host(&root, 0);
    ASSERT_TRUE(host.Create(gui.GetParent()));
    Widgets::CTooltip tooltip(true);
    tooltip.SetText("Tip");
    const auto point = [&](CGui::Point at) {
        POINT onScreen = {at.x, at.y};
        ClientToScreen(static_cast<HWND>(host.GetNativeHandle()), &onScreen);
        SetCursorPos(onScreen.x, onScreen.y);
        gui.MoveMouse(host, at);
    };
    const auto waitForTip = [&] { return gui.RunUntil([] { return FindTooltip() != nullptr; }); };

    ASSERT_TRUE(tooltip.CreateOnLightWidget(part));
    tooltip.SetDelay(1);
    point({20, 20});
    ASSERT_TRUE(waitForTip());
    EXPECT_EQ(GetTextOf(FindTooltip()), "Tip");
    tooltip.SetText("Changed");
    EXPECT_EQ(GetTextOf(FindTooltip()), "Changed");
    // The part is 50 wide, so x = 100 is still on the root but off the part.
    point({100, 20});
    EXPECT_EQ(FindTooltip(), nullptr);
    point({20, 20});
    ASSERT_TRUE(waitForTip());
    gui.Press(host, {20, 20});
    EXPECT_EQ(FindTooltip(), nullptr);
    gui.Release(host, {20, 20});

    ASSERT_TRUE(tooltip.CreateOnParent(host));
    tooltip.SetDelay(1);
    tooltip.SetBackgroundColor({1, 2, 3});
    EXPECT_EQ(tooltip.GetBackgroundColor(), Graphics::CRGBColor(1, 2, 3));
    // This point is outside the part, so a tip here belongs to the host.
    point({150, 20});
    ASSERT_TRUE(waitForTip());
    host.Destroy();
    EXPECT_EQ(FindTooltip(), nullptr);
    EXPECT_FALSE(tooltip.CreateOnParent(host));
    tooltip.SetText("later");
}

} // namespace
