#include "core/system/FilePath.h"
#include "core/system/FileReader.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace Brisk::System {
namespace {

// The pipe has no writer and the device no end: reading either would never return.
TEST(SpecialFiles, AreNotRead) {
    const TemporaryFolder folder;
    const std::string pipe = (folder.path / "pipe").string(), link = (folder.path / "link").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    std::filesystem::create_symlink("/dev/zero", link);
    std::string text;
    for (const std::string& path : {pipe, link, std::string("/dev/zero"), folder.path.string()}) {
        text = "old";
        EXPECT_FALSE(ReadFile(path.c_str(), text)) << path;
        EXPECT_EQ(text, "");
    }
}

} // namespace
} // namespace Brisk::System
