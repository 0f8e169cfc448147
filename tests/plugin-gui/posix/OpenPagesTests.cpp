/*
 * Checks which pages and files the editor opens, with an opener that notes the target instead of
 * showing it. A skin's action opens something only during a call marked as the user's, while the
 * items of the menu need no such mark.
 */
#include "core/LateDestruction.h"
#include "tests/plugin-gui/EditorFixture.h"
#include "tests/support/posix/UrlOpener.h"

namespace Brisk::Audio::Plugin {
namespace {

TEST_F(EditorTest, OpensPagesAndFiles) {
    const UrlOpener opener;
    for (const char* const file : {"manual.pdf", "Legal"})
        TemporaryFolder::Write(folder.path / file, "");
    WriteSkin("Skins/default.xml", "OpenMenu OpenManual OpenWebsite");
    ASSERT_TRUE(Open());
    const std::string manual = "<" + (folder.path / "manual.pdf").string() + ">";
    const std::string website = "<https://ploveraudio.example/?plugin>";
    // The first pair is spelled out, because the type of the list is deduced from it.
    for (const auto& [action, target] : {std::pair("OpenManual", manual), {"OpenWebsite", website}}) {
        Run(action);
        EXPECT_EQ(opener.Take(), "nothing") << "by the skin alone";
        // Lasts until the end of this round, so the next action starts without a click again.
        const Core::CCallFromOutside click(Core::CCallFromOutside::ByUser);
        Run(action);
        EXPECT_EQ(opener.Take(), target);
    }

    // The same and more from the menu, below the settings.
    const std::pair<int, std::string> items[] = {
        {10, manual},
        {11, website},
        {12, "<https://ploveraudio.example/Skins/?plugin>"},
        {14, "<" + (folder.path / "Legal").string() + ">"},
    };
    for (const auto& [item, target] : items) {
        gui.ChooseFromMenu(item);
        Run("OpenMenu");
        EXPECT_EQ(opener.Take(), target);
    }
}

} // namespace
} // namespace Brisk::Audio::Plugin
