/*
 * Moves the mouse over a widget and measures the native tooltip window that appears. Its text is
 * not read: the same width stands for the same text, and a longer text must give a wider window.
 */
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "tests/skin/ui/SkinFixture.h"

namespace Brisk::AppEngine {
namespace {

using namespace GUI::Private;

class TooltipTest : public SkinTest {
protected:
    // The width of the tooltip that comes up under the mouse.
    double Show(const std::string& tooltip) {
        EXPECT_TRUE(Load("<STRING id='s' default='Some help'/><PARAM id='p' default='0.5'/>"
                         "<WIDGET width='50' height='50' mouse_sensitive='true'><ROW>" +
                         tooltip + "</ROW></WIDGET>"));
        // Starts outside the 50 by 50 widget, so that the next move enters it anew after each
        // Load.
        gui.MoveMouse(gui.GetParent(), {300, 200});
        gui.MoveMouse(*window, {20, 20});
        double width = 0;
        // Without a tooltip the wait ends after some seconds and the result is 0.
        gui.RunUntil([&] { return (width = GetShownWidth()) > 0; });
        return width;
    }
    static double GetShownWidth() {
        const id windows = Send<id>(GetApplication(), "windows");
        for (long i = 0; i < Send<long>(windows, "count"); ++i) {
            const id window = Send<id>(windows, "objectAtIndex:", i);
            // The tooltip's window is known by TT in its class name; the first visible one counts.
            const std::string kind = GetClassName(object_getClass(window));
            if (kind.find("TT") != std::string::npos && Send<bool>(window, "isVisible"))
                return Send<NSRect>(window, "frame").width;
        }
        return 0;
    }
};

TEST_F(TooltipTest, ShowsWhatItsElementSays) {
    const double width = Show("<TOOLTIP text='Some help'/>");
    EXPECT_GT(width, 20);
    // string_id wins over text, or the width would be that of "no".
    EXPECT_EQ(Show("<TOOLTIP string_id='s' text='no' tip_style='balloon'/>"), width);
    EXPECT_EQ(Show("<PARAM_TOOLTIP param_id='p' content='Some help'/>"), width);
    EXPECT_GT(Show("<PARAM_TOOLTIP param_id='p' content='Some help for {value}' value_format='.3'/>"), width);
}

} // namespace
} // namespace Brisk::AppEngine
