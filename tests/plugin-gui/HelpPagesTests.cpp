/*
 * Checks the about text, the about window and the presets menu entry that sets the channel for
 * program changes. Dialogs and menus block the action that opens them, so each test registers its
 * answer first and then runs the action.
 */
#include "plugin-gui/AboutText.h"
#include "tests/plugin-gui/EditorFixture.h"

namespace Brisk::Audio::Plugin {
namespace {

TEST(AboutText, TellsAboutProductAndSkin) {
    const std::string maker = std::string("\nby Plover Audio (") + MakerWebsite + ")\n";
    // Without a product a general name stands in, and the empty skin fields leave no lines behind.
    EXPECT_EQ(GetAboutText(nullptr, {"", "", "", "2.1"}),
              "This Plug-in" + maker + "\nSkinning engine version: 2.1");
    const DSP::CFilterProductInfo product("Maker", "Quell", "1.2", "Maker 2020", "", 2, "");
    EXPECT_EQ(GetAboutText(&product, {"Dark", "Ann", "For the night", "2.1"}),
              "Quell (v1.2)" + maker +
                  "\nSkin: Dark\nSkin design: Ann\nSkin comment: For the night\nSkinning engine version: 2.1"
                  "\n\nCopyright Maker 2020");
}

TEST_F(EditorTest, ASkinTellsAboutTheProduct) {
    WriteSkin("Skins/default.xml", "DisplayAbout");
    TemporaryFolder::Write(
        folder.path / "about.xml",
        "<SKIN><ROW><INVISIBLE_ACTION_BUTTON action_id='CloseWindow' width='30' height='20'/>"
        "<TEXT value='$SOFTWARE_NAME$ $SKIN_NAME$ $SKIN_AUTHOR$'/></ROW></SKIN>");
    ASSERT_TRUE(Open());
    std::string title;
    gui.WhenDialogOpens([&] {
        title = gui.GetActiveWindow()->GetTitle();
        // The point {10, 10} lies inside the 30 by 20 button, whose action closes the window and
        // lets Run return.
        gui.Click(*gui.GetActiveWindow()->GetContentWidget(), {10, 10});
    });
    Run("DisplayAbout");
    EXPECT_EQ(title, "About Delay");

    // Without it there is a box of the system.
    std::filesystem::remove(folder.path / "about.xml");
    bool isOpen = false;
    gui.WhenDialogOpens([&] {
        isOpen = true;
        gui.PressKey(GUI::EKeyCode::Return);
    });
    Run("DisplayAbout");
    EXPECT_TRUE(isOpen);
}

TEST_F(EditorTest, AChannelIsChosenForProgramChanges) {
    WriteSkin("Skins/default.xml", "OpenPresetsMenu");
    ASSERT_TRUE(Open());
    IAudioPluginDefaultSettings& defaults = settings.GetDefaultSettings();
    // "(None)", a line, "MIDI Program Change". Each choice is saved.
    for (const int channel : {3, 16, 0, -1}) {
        // The submenu is the third entry, index 2. Its own entries start at channel -1, so channel
        // 3 is entry 4 and -1 is entry 0.
        gui.ChooseFromMenu({2, channel + 1});
        Run("OpenPresetsMenu");
        // 7 is none of the tried channels. The expected value can therefore only come from what
        // Load reads back.
        defaults.SetProgramChangeChannel(7);
        defaults.Load();
        EXPECT_EQ(defaults.GetProgramChangeChannel(), channel);
    }
}

} // namespace
} // namespace Brisk::Audio::Plugin
