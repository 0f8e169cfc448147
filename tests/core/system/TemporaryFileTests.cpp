/*
 * Checks that a temporary file is created only where none exists, and is removed with the object
 * that made it.
 */
#include "core/system/TemporaryFile.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(TemporaryFile, IsMadeOnceAndGoes) {
    const TemporaryFolder folder;
    const std::string path = (folder.path / "file").string();
    {
        const CTemporaryFile file(path);
        ASSERT_TRUE(file.IsCreated());
        TemporaryFolder::Write(path, "sound");
        // Somebody else's file is neither used nor removed.
        EXPECT_FALSE(CTemporaryFile(path).IsCreated());
        // The refused object is already gone, so its destructor has left the file alone.
        EXPECT_EQ(TemporaryFolder::Read(path), "sound");
    }
    EXPECT_FALSE(std::filesystem::exists(path));
}

} // namespace
} // namespace Brisk::System
