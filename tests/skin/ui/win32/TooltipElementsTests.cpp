/*
 * Loads a skin with a tooltip and asks the native control, by its own messages, for the colours
 * and times that the element set.
 */
#include "platform/win32/WindowsApi.h"
#include "tests/skin/ui/SkinFixture.h"

#include <commctrl.h>

namespace Brisk::AppEngine {
namespace {

TEST_F(SkinTest, TooltipsLookAsTheirElementSays) {
    ASSERT_TRUE(Load("<WIDGET width='50' height='50'><TOOLTIP text='Help' background_color='#102030' "
                     "text_color='#405060' delay_ms='120' show_time_ms='4000'/></WIDGET>"));
    HWND tooltip = nullptr;
    // Gets the address of `tooltip` as its LPARAM, since a system callback cannot capture it.
    // Returning true goes on to the next window, so the last match stays.
    const auto find = [](HWND window, LPARAM found) -> BOOL {
        char name[32];
        GetClassNameA(window, name, sizeof name);
        if (lstrcmpiA(name, TOOLTIPS_CLASSA) == 0) *reinterpret_cast<HWND*>(found) = window;
        return true;
    };
    EnumThreadWindows(GetCurrentThreadId(), find, reinterpret_cast<LPARAM>(&tooltip));
    ASSERT_TRUE(tooltip);
    const auto get = [&](UINT message, WPARAM kind = 0) { return SendMessageA(tooltip, message, kind, 0); };
    EXPECT_EQ(get(TTM_GETTIPBKCOLOR), RGB(0x10, 0x20, 0x30));
    EXPECT_EQ(get(TTM_GETTIPTEXTCOLOR), RGB(0x40, 0x50, 0x60));
    EXPECT_EQ(get(TTM_GETDELAYTIME, TTDT_INITIAL), 120);
    EXPECT_EQ(get(TTM_GETDELAYTIME, TTDT_AUTOPOP), 4000);
}

} // namespace
} // namespace Brisk::AppEngine
