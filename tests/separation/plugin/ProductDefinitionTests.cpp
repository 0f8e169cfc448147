/*
 * Checks both plug-in codes as 32-bit numbers, so that their byte order stays fixed.
 */
#include "separation/plugin/ProductDefinition.h"

#include <gtest/gtest.h>

TEST(ProductDefinition, CodesHaveTheirFirstCharacterInTheHighestByte) {
    EXPECT_EQ(Brisk::Audio::Plugin::GetPluginUniqueId(), 0x51554C33u);
    EXPECT_EQ(Brisk::Audio::Plugin::GetPluginManufacturerId(), 0x4F524221u);
}
