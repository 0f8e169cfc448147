/*
 * Creates numbers and a character through the object factory, where the id of a plain type serves
 * as class and interface id at once.
 */
#include "core/runtime/PlainTypes.h"

#include <gtest/gtest.h>

#include <memory>

namespace Brisk::Runtime {
namespace {

TEST(PlainTypes, AreMadeByTheirOwnIdOnly) {
    const char* const doubleId = "{78341601-E4A6-4c98-88F4-79B2619C9AE1}";
    const char* const floatId = "{D7393EC0-18C1-4733-B0B0-26C5E5CBFBE9}";
    const char* const charId = "{48317915-FFB3-43b3-BE98-21A9441D79C3}";
    const std::unique_ptr<double> real(static_cast<double*>(CreateObject(doubleId, doubleId)));
    const std::unique_ptr<float> single(static_cast<float*>(CreateObject(floatId, floatId)));
    const std::unique_ptr<char> character(static_cast<char*>(CreateObject(charId, charId)));
    ASSERT_TRUE(real && single && character);
    // A new object starts at zero and not with whatever the memory held.
    EXPECT_EQ(*real, 0);
    EXPECT_EQ(*single, 0);
    EXPECT_EQ(*character, 0);
    EXPECT_EQ(CreateObject(doubleId, floatId), nullptr);
    // Pins the place of one id in the table.
    EXPECT_STREQ(kPlainTypeIds[14], "{A4DF3AE3-ED5B-4804-9290-FDBC9350A708}");
}

} // namespace
} // namespace Brisk::Runtime
