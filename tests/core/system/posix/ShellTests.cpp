#include "core/system/Shell.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <sys/stat.h>
#include <sys/wait.h>

namespace Brisk::System {
namespace {

TEST(Shell, HandsTheTargetOverUnread) {
    const TemporaryFolder folder;
    // Whoever reads from it waits for the program, which in turn waits until somebody reads.
    const std::string log = folder.path / "log";
    ASSERT_EQ(mkfifo(log.c_str(), 0600), 0);
    const std::string opener = folder.path / "xdg-open";
    TemporaryFolder::Write(opener, "#!/bin/sh\nprintf '%s %s' \"$#\" \"$1\" >'" + log + "'\n");
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    const std::string searched = std::getenv("PATH");
    setenv("PATH", (folder.path.string() + ":" + searched).c_str(), 1);

    const std::string target = "/a b/\"$(c)' &", shown = folder.path / "a b";
    std::filesystem::create_directory(shown);
    const struct {
        std::string target, application, expected;
    } cases[] = {{target, "", "1 " + target},
                 {"--help", "", "1 ./--help"},
                 {shown + "/c.xml", "Finder", "1 " + shown},
                 {"", opener, "0 "}};
    for (const auto& call : cases) {
        EXPECT_TRUE(ShellOpen(call.target, call.application));
        EXPECT_EQ(TemporaryFolder::Read(log), call.expected);
    }
    EXPECT_FALSE(ShellOpen(target, "no-such-program"));
    // A file is shown, never opened.
    EXPECT_FALSE(ShellOpen(opener + "/c", "Finder"));
    // Nothing is left for the host to wait for.
    EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1);
    EXPECT_EQ(errno, ECHILD);
    setenv("PATH", searched.c_str(), 1);
}

} // namespace
} // namespace Brisk::System
