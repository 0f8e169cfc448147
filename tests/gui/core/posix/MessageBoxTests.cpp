#include "gui/core/GUIUtils.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

// Only macOS has boxes that close by themselves.
TEST(NativeMessageBox, ClosesWithoutAnAnswer) {
    CGui gui;
    Brisk::GUI::CMessageBoxDescription box;
    box.buttons[box.buttonCount++] = "Button";
    box.timeout = 1;
    EXPECT_EQ(Brisk::GUI::GUIUtils::ShowMessageBox(box), -1);
}
