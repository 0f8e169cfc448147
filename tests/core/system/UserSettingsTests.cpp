/*
 * Checks that settings are read from files below the user's configuration folder, and that
 * temporary files are private and vanish with their object. Each test gets a fresh folder from the
 * fixture, which removes it afterwards. The settings test points HOME and XDG_CONFIG_HOME there,
 * which affects the whole process.
 */
#include "core/system/TemporaryFile.h"
#include "core/system/UserSettings.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace Brisk::System {
namespace {

class UserSettingsTest : public testing::Test {
protected:
    UserSettingsTest() {
        std::string folder = (std::filesystem::temp_directory_path() / "settings-XXXXXX").string();
        // mkdtemp replaces the X letters in place, so it needs a writable buffer.
        folder_ = mkdtemp(folder.data());
    }
    ~UserSettingsTest() override { std::filesystem::remove_all(folder_); }

    std::filesystem::path folder_;
};

#ifndef _WIN32
TEST_F(UserSettingsTest, ComeFromTheConfigurationFolder) {
    const auto read = [](const char* subKey, const char* name) {
        return ReadSettingString(GetSettingsKeyPath("maker", "product", subKey), name);
    };
    std::filesystem::create_directories(folder_ / ".config/maker/product");
    // The value is split off at the first equals sign only, as it contains another, and the blanks
    // around it and the carriage return are dropped.
    std::ofstream(folder_ / ".config/maker/product.conf")
        << "[General]\nOther=1\n ServerURL = https://a/?b=c \r\n";
    std::ofstream(folder_ / ".config/maker/product/sub.conf") << "ServerURL=sub";
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    setenv("HOME", folder_.c_str(), 1);
    unsetenv("XDG_CONFIG_HOME");
    EXPECT_EQ(read("", "ServerURL"), "https://a/?b=c");
    EXPECT_EQ(read("sub", "ServerURL"), "sub");
    // A name has to match as a whole, not just as the start of ServerURL.
    EXPECT_EQ(read("", "Server"), "");
    setenv("XDG_CONFIG_HOME", (folder_ / "none").c_str(), 1);
    EXPECT_EQ(read("", "ServerURL"), "");
    // A relative path is ignored, so the folder below HOME counts again.
    setenv("XDG_CONFIG_HOME", "relative", 1);
    EXPECT_EQ(read("", "ServerURL"), "https://a/?b=c");
    unsetenv("XDG_CONFIG_HOME");
    setenv("HOME", home.c_str(), 1);
}
#endif

TEST_F(UserSettingsTest, TemporaryFilesArePrivateAndGo) {
    const std::string path = (folder_ / "file").string();
    {
        const CTemporaryFile file(path);
        ASSERT_TRUE(file.IsCreated());
        std::ofstream(path) << "sound";
        EXPECT_EQ(std::filesystem::status(path).permissions(),
                  std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
        // Somebody else's file is neither used nor removed.
        EXPECT_FALSE(CTemporaryFile(path).IsCreated());
        // The refused object is already destroyed here, and its destructor has left the file
        // alone.
        EXPECT_TRUE(std::filesystem::exists(path));
    }
    EXPECT_FALSE(std::filesystem::exists(path));
}

} // namespace
} // namespace Brisk::System
