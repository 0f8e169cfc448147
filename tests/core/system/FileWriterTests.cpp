#include "core/system/FileWriter.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

namespace Brisk::System {
namespace {

namespace fs = std::filesystem;

class FileWriter : public testing::Test {
protected:
    FileWriter() {
        fs::create_directories(folder_);
        std::ofstream(file_) << "old";
    }
    ~FileWriter() override {
        fs::permissions(folder_, fs::perms::owner_all);
        fs::remove_all(folder_);
    }

    static bool Save(const fs::path& path, const std::string& text) {
        CFileWriter writer(path.c_str());
        return writer.Write(text.data(), text.size()) && writer.Commit();
    }
    static std::string Read(const fs::path& path) {
        std::stringstream content;
        content << std::ifstream(path).rdbuf();
        return content.str();
    }

    const fs::path folder_ = fs::temp_directory_path() / ("file-writer-" + std::to_string(getpid()));
    const fs::path file_ = folder_ / "file";
};

TEST_F(FileWriter, ReplacesWhole) {
    fs::permissions(file_, fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("file", folder_ / "link");
    {
        CFileWriter writer(file_.c_str());
        std::string expected;
        for (const size_t size : {1, 100, 70000, 65535, 2}) {
            const std::string part(size, static_cast<char>('a' + size % 26));
            EXPECT_TRUE(writer.Write(part.data(), part.size()));
            expected += part;
        }
        EXPECT_EQ(Read(file_), "old");
        EXPECT_TRUE(writer.Commit());
        EXPECT_FALSE(writer.Commit());
        EXPECT_EQ(Read(file_), expected);
    }
    EXPECT_TRUE(Save(folder_ / "link", "new"));
    EXPECT_TRUE(fs::is_symlink(folder_ / "link"));
    EXPECT_EQ(Read(file_), "new");
    EXPECT_EQ(fs::status(file_).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_TRUE(Save(folder_ / std::string(250, 'n'), "new"));
}

TEST_F(FileWriter, LeavesNothingBehindUnlessCommitted) {
    {
        CFileWriter writer(file_.c_str());
        EXPECT_TRUE(writer.Write("new", 3));
    }
    EXPECT_EQ(Read(file_), "old");
    for (const char* const path : {"", "/dev/null", folder_.c_str(), "/missing/folder/file"})
        EXPECT_FALSE(Save(path, "new")) << path;
    EXPECT_FALSE(CFileWriter(nullptr).Commit());
    EXPECT_EQ(std::distance(fs::directory_iterator(folder_), {}), 1);
}

// Runs as an ordinary user, whom the permissions of a folder hold back.
TEST_F(FileWriter, RespectsPermissions) {
    fs::permissions(folder_, fs::perms::owner_read | fs::perms::owner_exec | fs::perms::others_read |
                                 fs::perms::others_exec);
    const pid_t user = fork();
    if (user == 0) {
        if (getuid() == 0 && setuid(65534) != 0) _exit(2);
        _exit(Save(file_, "new") ? 1 : 0);
    }
    int status = -1;
    waitpid(user, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(Read(file_), "old");
}

} // namespace
} // namespace Brisk::System
