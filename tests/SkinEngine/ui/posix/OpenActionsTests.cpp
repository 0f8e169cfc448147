/*
 * Clicks a button for each way of writing an open action and compares what a script in place of
 * xdg-open was given.
 */
#include "tests/SkinEngine/ui/SkinFixture.h"

namespace Brisk::AppEngine {
namespace {

TEST_F(SkinTest, OpensAddressesAndFolders) {
    const std::string log = folder.path / "log";
    const std::string opener = folder.path / "xdg-open";
    // Writes its first argument to the log without a line break, so the log can be compared as it
    // is.
    TemporaryFolder::Write(opener, "#!/bin/sh\nprintf '%s' \"$1\" >'" + log + "'\n");
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    // Copied, because setenv may invalidate what getenv returned.
    const std::string searched = std::getenv("PATH");
    // The folder comes first in the search path, so its script is found before an installed
    // xdg-open.
    setenv("PATH", (folder.path.string() + ":" + searched).c_str(), 1);

    const std::string inside = folder.path.string();
    // An application or OpenDirectory turns a file into its folder; the script itself serves as
    // such a file.
    const struct {
        std::string attributes;
        std::string opened;
    } cases[] = {
        {"type='OpenUrl' url='http://a.b/c'", "http://a.b/c"},
        {"type='OpenUrl' url='http://a.b/c' url_string_id='text'", "http://d.e/"},
        {"type='OpenUrl' url='" + inside + "/a' application='Finder'", inside},
        {"type='OpenUrl' application_string_id='text' application=''", ""},
        {"type='OpenUrl' url='/x' url_string_id='none'", "/x"},
        {"type='OpenUrl'", ""},
        {"type='OpenDirectory' url='" + inside + "'", inside},
        {"type='OpenDirectory' url='" + opener + "'", inside},
        {"type='OpenDirectory'", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.attributes);
        // Emptied each time, so an expected empty text means that this case passed no address on.
        TemporaryFolder::Write(log, "");
        // An unknown string is an error in the log, which the skin does not survive.
        const bool isWhole = c.attributes.find("none") == std::string::npos;
        ASSERT_EQ(Load("<STRING id='text' default='http://d.e/'/><ACTION id='run' " + c.attributes +
                       "/><INVISIBLE_ACTION_BUTTON action_id='run' width='40' height='20'/>"),
                  isWhole);
        if (!isWhole) continue;
        gui.Click(*window, {10, 10});
        EXPECT_EQ(TemporaryFolder::Read(log), c.opened);
    }
    setenv("PATH", searched.c_str(), 1);
}

} // namespace
} // namespace Brisk::AppEngine
