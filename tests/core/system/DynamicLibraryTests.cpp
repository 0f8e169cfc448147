/*
 * Checks that loading an unknown, null or empty name gives null, that the reason for a failure is
 * a single line of text, and that a null library is tolerated.
 */
#include "core/system/DynamicLibrary.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(DynamicLibrary, TellsWhyItCannotBeLoaded) {
    EXPECT_EQ(LoadDynamicLibrary("no such library"), nullptr);
    const std::string reason = GetLastErrorText();
    EXPECT_FALSE(reason.empty());
    EXPECT_EQ(reason.find_first_of("\r\n"), reason.npos);
    EXPECT_EQ(LoadDynamicLibrary(nullptr), nullptr);
    EXPECT_EQ(LoadDynamicLibrary(""), nullptr);
    EXPECT_EQ(GetDynamicLibrarySymbol(nullptr, "f"), nullptr);
    FreeDynamicLibrary(nullptr);
}

} // namespace
} // namespace Brisk::System
