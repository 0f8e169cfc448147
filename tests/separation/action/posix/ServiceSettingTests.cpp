#include "separation/action/ServiceSetting.h"

#include "tests/support/UserFolders.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

namespace Morra {
namespace {

// As in a host with the libraries of the system.
bool ReadsUserDefaults() {
    return dlopen("libgnustep-base.so.1.28", RTLD_NOW) &&
           ReadServiceSetting("ServerURL") == "https://defaults/" &&
           ReadServiceSetting("Number") == "from the file" && ReadServiceSetting("HostsOwn").empty();
}

// The libraries stay loaded: they get a process of their own.
TEST(ServiceSettingDeathTest, ComesFromTheUserDefaultsOfTheProductBeforeTheFile) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    const CUserFolders user;
    EXPECT_EQ(ReadServiceSetting("ServerURL"), "");
    CUserFolders::Write(user.path / "config/stellwerk/quell.conf",
                        "ServerURL=https://file/\nNumber=from the file\n");
    EXPECT_EQ(ReadServiceSetting("ServerURL"), "https://file/");

    const std::filesystem::path defaults = user.path / "defaults", config = user.path / "GNUstep.conf";
    CUserFolders::Write(defaults / "com.stellwerk.quell.plist",
                        "{ServerURL = \"https://defaults/\"; Number = (1);}");
    CUserFolders::Write(defaults / "NSGlobalDomain.plist", "{HostsOwn = \"https://host/\";}");
    CUserFolders::Write(config, "GNUSTEP_USER_DEFAULTS_DIR=" + defaults.string() + "\n");
    setenv("GNUSTEP_CONFIG_FILE", config.c_str(), 1);
    EXPECT_EXIT(std::_Exit(ReadsUserDefaults() ? 0 : 1), testing::ExitedWithCode(0), "");
    unsetenv("GNUSTEP_CONFIG_FILE");
}

} // namespace
} // namespace Morra
