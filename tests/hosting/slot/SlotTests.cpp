#include "tests/hosting/slot/SlotFixture.h"

namespace Brisk::Audio::PluginHost {
namespace {

TEST_F(SlotTest, FollowsItsProperty) {
    ASSERT_TRUE(LoadSlots());
    EXPECT_EQ(GetText("name3"), "No Plug-in");
    SetPlugin("3", "Effect");
    EXPECT_EQ(GetText("name3"), "Test Effect");
    EXPECT_EQ(GetParam("loaded3"), 1);
    SetText("custom3", "Mine");
    EXPECT_EQ(GetText("name3"), "Mine");
    SetPlugin("3", "Missing");
    EXPECT_EQ(GetText("name3"), "Plug-In Missing!");
    EXPECT_EQ(GetParam("loaded3"), 0);
    EXPECT_EQ(GetParam("error3"), 1);
}

} // namespace
} // namespace Brisk::Audio::PluginHost
