/*
 * Checks which folders the system functions name on macOS and which command line ShellOpen builds.
 * The first test points HOME at a folder of its own. The second puts a script called "open" first
 * in PATH, so the arguments are logged instead of anything being opened.
 */
#include "core/system/Shell.h"
#include "core/system/SpecialFolders.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(MacFolders, LieWhereUsersLook) {
    CUserFolders user;
    setenv("HOME", user.path.c_str(), 1);
    EXPECT_EQ(GetUserAppDataFolder(), user.path / "Library/Preferences");
    EXPECT_EQ(GetUserDocumentsFolder(), user.path / "Documents");
    EXPECT_EQ(GetProgramFiles32Folder(), "/Applications");
    user.TakeAway();
    EXPECT_EQ(GetUserDocumentsFolder(), "");
}

TEST(MacShell, OpensWithTheCommandOfTheSystem) {
    const TemporaryFolder folder;
    const std::string log = folder.path / "log", command = folder.path / "open";
    // The brackets show where each argument ends: "/a b" stays one. Each call overwrites the log.
    // The script fails only when its second argument is None, as in the last case.
    TemporaryFolder::Write(command, "#!/bin/sh\nprintf '<%s>' \"$@\" >'" + log + "'\n[ \"$2\" != None ]\n");
    std::filesystem::permissions(command, std::filesystem::perms::owner_all);
    const std::string searched = std::getenv("PATH");
    setenv("PATH", (folder.path.string() + ":" + searched).c_str(), 1);

    // "-e" becomes "./-e", or it would be taken for an option.
    const struct {
        const char *target, *application, *expected;
        bool opens;
    } cases[] = {{"/a \"b\"", "", "</a \"b\">", true},
                 {"-e", "", "<./-e>", true},
                 {"/a b", "Finder", "<-R></a b>", true},
                 {"", "Finder", "<-a><Finder>", true},
                 {"/a", "Text Edit", "<-a><Text Edit></a>", true},
                 {"/a", "None", "<-a><None></a>", false}};
    for (const auto& call : cases) {
        EXPECT_EQ(ShellOpen(call.target, call.application), call.opens);
        EXPECT_EQ(TemporaryFolder::Read(log), call.expected);
    }
    setenv("PATH", searched.c_str(), 1);
}

} // namespace
} // namespace Brisk::System
