/*
 * Checks that a button obeys its 'enabled' parameter, with and without system_widget='true'.
 */
#include "tests/SkinEngine/ui/SkinFixture.h"
namespace Brisk::AppEngine {
namespace {
TEST_F(SkinTest, Scratch) {
    for (const char* r : {"", "system_widget='true'"}) {
    ASSERT_TRUE(Load(std::string("<PARAM id='p' type='boolean'/><TEST_BUTTON id='b' enabled='false' param_id='p' width='20' height='20' ") + r + "/><EXPOSED_OBJECTS object_ids='b.*'/>"));
    gui.Click(*window, {10, 10});
    EXPECT_EQ(GetParam("p"), 0) << r;
    EXPECT_EQ(GetParam("b.enabled"), 0) << r;
    SetParam("b.enabled", 1);
    gui.Click(*window, {10, 10});
    EXPECT_EQ(GetParam("p"), 1) << r;
    // The parameter keeps the 1 from the click before, which shows that a disabled button changes
    // nothing.
    SetParam("b.enabled", 0);
    gui.Click(*window, {10, 10});
    EXPECT_EQ(GetParam("p"), 1) << r;
    }
}
}
}
