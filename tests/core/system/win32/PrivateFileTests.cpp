/*
 * Writes a short text through WritePrivateFile and reads the raw file back, to check that the text
 * isn't there in plain form.
 */
#include "core/system/PrivateFile.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

TEST(PrivateFile, IsEncrypted) {
    const TemporaryFolder folder;
    const std::string path = (folder.path / "keys").string();
    ASSERT_TRUE(WritePrivateFile(path.c_str(), "sesame"));
    EXPECT_EQ(TemporaryFolder::Read(path).find("sesame"), std::string::npos);
}

} // namespace
} // namespace Brisk::System
