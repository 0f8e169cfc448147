#include "gui/graphics/ImageFile.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace Brisk::Graphics {
namespace {

// Nobody writes to the pipe: to open it would never return.
TEST(SpecialFiles, AreNoImages) {
    const TemporaryFolder folder;
    for (const char* const name : {"a.png", "a.bmp"}) {
        const std::string pipe = (folder.path / name).string();
        ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
        EXPECT_EQ(LoadImageFromFile(pipe.c_str(), nullptr), nullptr) << name;
    }
}

} // namespace
} // namespace Brisk::Graphics
