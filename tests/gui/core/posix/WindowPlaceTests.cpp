#include "gui/core/GUIUtils.h"

#include <gtest/gtest.h>

// A second screen may lie on any side of the first.
TEST(Screens, AreAllOpenToWindows) {
    using namespace Brisk;
    for (const Core::C2DPoint place : {Core::C2DPoint(-900, 20), Core::C2DPoint(50, 5000)})
        EXPECT_EQ(GUI::GUIUtils::ConstrainWindowPosition({place, Core::C2DSize(300, 200)}), place);
}
