/*
 * Checks the Windows lookups for settings, special folders and system data against the registry
 * and the environment. Tests that touch the user's part first create a CUserFolders, whose path is
 * where the application data and documents folders are then expected. Values are written with the
 * plain registry API, so that reading is tested on its own.
 */
#include "core/system/SpecialFolders.h"
#include "core/system/SystemInfo.h"
#include "core/system/UserSettings.h"
#include "tests/support/UserFolders.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <windows.h>

namespace Brisk::System {
namespace {

// The added 1 stores the terminating zero as well, so 254 characters take 255 bytes.
void SetValue(const std::string& key, const char* name, DWORD type, const std::string& data) {
    ASSERT_EQ(RegSetKeyValueA(HKEY_CURRENT_USER, key.c_str(), name, type, data.c_str(),
                              static_cast<DWORD>(data.size() + 1)),
              ERROR_SUCCESS);
}

TEST(UserSettings, ComeFromTheRegistry) {
    const CUserFolders user;
    const std::string key = GetSettingsKeyPath("stellwerk", "quell", "");
    EXPECT_EQ(key, "SOFTWARE\\stellwerk\\quell");
    EXPECT_EQ(GetSettingsKeyPath("stellwerk", "quell", "sub"), key + "\\sub");
    EXPECT_FALSE(SettingsKeyExists(key));
    EXPECT_EQ(ReadSettingString(key, "ServerURL"), "");

    // RegSetKeyValueA creates a missing key, so this first write is also what makes
    // SettingsKeyExists turn true.
    SetValue(key, "ServerURL", REG_SZ, "https://a/?b=c");
    SetValue(key, "Longest", REG_SZ, std::string(254, 'x'));
    // One character more than the longest text that can be read: the result is empty, not cut.
    SetValue(key, "TooLong", REG_SZ, std::string(255, 'x'));
    SetValue(key, "Binary", REG_BINARY, "abc");
    EXPECT_TRUE(SettingsKeyExists(key));
    EXPECT_EQ(ReadSettingString(key, "ServerURL"), "https://a/?b=c");
    EXPECT_EQ(ReadSettingString(key, "Longest"), std::string(254, 'x'));
    for (const char* const name : {"TooLong", "Binary", "Missing"})
        EXPECT_EQ(ReadSettingString(key, name), "") << name;
}

TEST(SpecialFolders, AreThoseOfTheShellAndMadeWhenMissing) {
    const CUserFolders user;
    const struct {
        std::string folder, expected;
    } cases[] = {{GetUserAppDataFolder(), (user.path / "config").string()},
                 {GetUserDocumentsFolder(), (user.path / "data").string()},
                 {GetCommonAppDataFolder(), std::getenv("ProgramData")},
                 {GetProgramFilesFolder(), std::getenv("ProgramFiles")},
                 {GetProgramFiles64Folder(), std::getenv("ProgramW6432")},
                 {GetProgramFiles32Folder(), std::getenv("ProgramFiles(x86)")}};
    for (const auto& [folder, expected] : cases) {
        EXPECT_EQ(folder, expected);
        EXPECT_TRUE(std::filesystem::is_directory(folder)) << folder;
    }
}

TEST(SystemInfo, NamesWindowsAndItsTemporaryFolder) {
    EXPECT_THAT(GetSystemVersion(), testing::MatchesRegex("Windows/\\d+\\.\\d+"));
    // The trailing backslash must be gone from the result.
    setenv("TMPDIR", "C:\\windows\\temp\\", 1);
    EXPECT_EQ(GetTemporaryFolder(), "C:\\windows\\temp");
}

} // namespace
} // namespace Brisk::System
