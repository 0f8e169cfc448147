/*
 * Looks up the entry point under the name "main" and checks that it yields an effect.
 */
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

namespace {

TEST(VSTModuleEntryPoints, HasASecondNameForOldHosts) {
    const CUserFolders user;
    const VstModule module(VST_MODULE);
    EXPECT_TRUE(VstHost(module.FindEntryPoint("main")).GetEffect());
}

} // namespace
