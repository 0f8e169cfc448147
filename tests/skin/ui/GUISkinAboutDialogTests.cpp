/*
 * Runs the about dialog from a skin file, first closing it from within and then by key, and
 * finally checks that a broken file keeps it from being created. Product information and a skin
 * variable are used as sizes in the skin, so the client size shows that they arrived.
 */
#include "skin/ui/GUISkinAboutDialog.h"

#include "tests/support/Gui.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::AppEngine {
namespace {

TEST(GUISkinAboutDialog, ShowsTheProductUntilItIsClosed) {
    const TemporaryFolder folder;
    const std::string file = (folder.path / "about.xml").string();
    CGui gui;
    // The texts make the size.
    TemporaryFolder::Write(file, "<SKIN><PARAM id='grow' type='boolean'/><COLUMN>"
                                 "<WIDGET width='$SOFTWARE_VERSION$' height='$SKIN_HEIGHT$'/>"
                                 "<INVISIBLE_PARAM_BUTTON param_id='more.display' width='40' height='20'/>"
                                 "<CELL id='more' width='40' height='30' display='false'/>"
                                 "<INVISIBLE_ACTION_BUTTON action_id='CloseWindow' width='40' height='20'/>"
                                 "</COLUMN></SKIN>");
    CGUISkinAboutDialog about(file.c_str());
    about.SetProductInfo(DataModel::Objects::CProductInfo("", "Thing", "120", "(c)", nullptr));
    about.SetSkinVariable("SKIN_HEIGHT", "50");
    for (const bool byKey : {false, true}) {
        ASSERT_TRUE(about.Create(gui.GetParent().GetNativeWindow()));
        EXPECT_STREQ(about.GetTitle(), "About Thing");
        // The width is the version, 120. The height is 50 + 20 + 20 = 90 while the cell between
        // the buttons is hidden.
        EXPECT_EQ(about.GetClientSize(), Core::C2DSize(120, 90));
        // Has to be set up first, as RunModal doesn't return until the dialog is closed.
        gui.WhenDialogOpens([&] {
            if (byKey) return gui.PressKey(GUI::EKeyCode::Escape);
            GUI::IWidget& content = *about.GetContentWidget();
            gui.Click(content, {60, 60});
            // The first click showed the cell and added 30, which moved the closing button to 100
            // to 119. The second round starts at 90 again.
            EXPECT_EQ(about.GetClientSize(), Core::C2DSize(120, 120));
            gui.Click(content, {60, 110});
        });
        about.RunModal();
        EXPECT_FALSE(about.IsCreated());
    }

    TemporaryFolder::Write(file, "<SKIN>");
    gui.WhenDialogOpens([&] { gui.PressKey(GUI::EKeyCode::Return); });
    // The file is read anew by Create, so the same object that worked before fails now.
    EXPECT_FALSE(about.Create(gui.GetParent().GetNativeWindow()));
    EXPECT_FALSE(about.IsCreated());
}

} // namespace
} // namespace Brisk::AppEngine
