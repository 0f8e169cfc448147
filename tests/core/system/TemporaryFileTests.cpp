#include "core/system/TemporaryFile.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(TemporaryFile, IsMadeOnceAndGoes) {
    const CUserFolders user;
    const std::string path = (user.path / "file").string();
    {
        const CTemporaryFile file(path);
        ASSERT_TRUE(file.IsCreated());
        CUserFolders::Write(path, "sound");
        // Somebody else's file is neither used nor removed.
        EXPECT_FALSE(CTemporaryFile(path).IsCreated());
        EXPECT_EQ(CUserFolders::Read(path), "sound");
    }
    EXPECT_FALSE(std::filesystem::exists(path));
}

} // namespace
} // namespace Brisk::System
