#include "core/serialization/XmlDataObject.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>

namespace Brisk::Serialization {
namespace {

// A limit on the size of files acts like a full disk, for the superuser too. Windows has no such limit.
TEST(XmlFileOnAFullDisk, StaysWhole) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "state.preset";
    CXmlDataObject xml("R", 0);
    xml.WriteInt("old", 1);
    ASSERT_TRUE(xml.SaveFile(path.c_str()));
    const std::string old = TemporaryFolder::Read(path);
    xml.WriteData("large", std::string(1000000, 'x').data(), 1000000);

    const auto save = [&] {
        const rlimit limit{100000, 100000};
        std::signal(SIGXFSZ, SIG_IGN);
        std::_Exit(setrlimit(RLIMIT_FSIZE, &limit) == 0 && !xml.SaveFile(path.c_str()) ? 0 : 1);
    };
    EXPECT_EXIT(save(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(TemporaryFolder::Read(path), old);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 1);
}

} // namespace
} // namespace Brisk::Serialization
