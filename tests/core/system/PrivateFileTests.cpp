/*
 * Writes texts to a private file and reads them back, also over a file that was there before, and
 * checks that a missing file or folder is a failure.
 */
#include "core/system/PrivateFile.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(PrivateFile, GivesBackWhatWasWritten) {
    const TemporaryFolder folder;
    const std::string path = (folder.path / "keys").string();
    std::string text;
    EXPECT_FALSE(ReadPrivateFile(path.c_str(), text));
    // From before it was private.
    TemporaryFolder::Write(path, "open");
    EXPECT_TRUE(ReadPrivateFile(path.c_str(), text));
    EXPECT_EQ(text, "open");
    // The empty text comes second, so nothing of the longer one may remain.
    for (const std::string written : {"sesame", ""}) {
        EXPECT_TRUE(WritePrivateFile(path.c_str(), written));
        EXPECT_TRUE(ReadPrivateFile(path.c_str(), text));
        EXPECT_EQ(text, written);
    }
    EXPECT_FALSE(WritePrivateFile((folder.path / "missing" / "keys").string().c_str(), "sesame"));
}

} // namespace
} // namespace Brisk::System
