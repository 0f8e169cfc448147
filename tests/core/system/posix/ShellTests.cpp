#include "core/system/Shell.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(Shell, HandsTheTargetOverUnread) {
    const TemporaryFolder folder;
    const std::string log = folder.path / "log";
    const std::string opener = folder.path / "xdg-open";
    TemporaryFolder::Write(opener, "#!/bin/sh\nprintf '%s %s' \"$#\" \"$1\" >'" + log + "'\n");
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    const std::string searched = std::getenv("PATH");
    setenv("PATH", (folder.path.string() + ":" + searched).c_str(), 1);

    const std::string target = "/a b/\"$(c)' &";
    EXPECT_TRUE(ShellOpen(target, ""));
    EXPECT_EQ(TemporaryFolder::Read(log), "1 " + target);
    EXPECT_TRUE(ShellOpen("--help", ""));
    EXPECT_EQ(TemporaryFolder::Read(log), "1 ./--help");
    EXPECT_TRUE(ShellOpen("/a b/c.xml", "Finder"));
    EXPECT_EQ(TemporaryFolder::Read(log), "1 /a b");
    EXPECT_TRUE(ShellOpen("", opener));
    EXPECT_EQ(TemporaryFolder::Read(log), "0 ");
    EXPECT_FALSE(ShellOpen(target, "false"));
    EXPECT_FALSE(ShellOpen(target, "no-such-program"));
    setenv("PATH", searched.c_str(), 1);
}

} // namespace
} // namespace Brisk::System
