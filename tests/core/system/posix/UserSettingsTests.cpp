/*
 * Checks how settings are found and parsed in the configuration folder, using a folder of its own
 * in place of the user's. HOME and XDG_CONFIG_HOME decide where the lookup goes, so they are
 * changed between the reads.
 */
#include "core/system/UserSettings.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(UserSettings, ComeFromTheConfigurationFolder) {
    const CUserFolders user;
    const auto read = [](const char* subKey, const char* name) {
        return ReadSettingString(GetSettingsKeyPath("maker", "product", subKey), name);
    };
    // Only the first equals sign separates name and value, and the blanks and carriage return
    // around the value do not belong to it.
    CUserFolders::Write(user.path / ".config/maker/product.conf",
                        "[General]\nOther=1\n ServerURL = https://a/?b=c \r\n");
    CUserFolders::Write(user.path / ".config/maker/product/sub.conf", "ServerURL=sub");
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    setenv("HOME", user.path.c_str(), 1);
    unsetenv("XDG_CONFIG_HOME");
    EXPECT_EQ(read("", "ServerURL"), "https://a/?b=c");
    EXPECT_EQ(read("sub", "ServerURL"), "sub");
    EXPECT_EQ(read("", "Server"), "");
    // A key exists if its file does: sub.conf was written above, other.conf was not.
    EXPECT_TRUE(SettingsKeyExists(GetSettingsKeyPath("maker", "product", "sub")));
    EXPECT_FALSE(SettingsKeyExists(GetSettingsKeyPath("maker", "product", "other")));
    // An absolute path takes the place of .config below HOME even if nothing is there, while a
    // relative one is ignored.
    setenv("XDG_CONFIG_HOME", (user.path / "none").c_str(), 1);
    EXPECT_EQ(read("", "ServerURL"), "");
    setenv("XDG_CONFIG_HOME", "relative", 1);
    EXPECT_EQ(read("", "ServerURL"), "https://a/?b=c");
    setenv("HOME", home.c_str(), 1);
}

} // namespace
} // namespace Brisk::System
