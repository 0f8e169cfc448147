/*
 * Checks what saving and creating files does to permissions and links, on a real folder that each
 * test gets anew. Save runs the whole path of a CFileWriter, from writing to Commit, and the tests
 * then look at the file itself.
 */
#include "core/system/FileWriter.h"
#include "core/system/PrivateFile.h"
#include "core/system/TemporaryFile.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

namespace Brisk::System {
namespace {

namespace fs = std::filesystem;

constexpr fs::perms Private = fs::perms::owner_read | fs::perms::owner_write;

class FileRights : public testing::Test {
protected:
    FileRights() {
        TemporaryFolder::Write(file_, "old");
        fs::permissions(file_, Private);
    }
    // Gives the rights back before temporary_ is destroyed, which could not empty a folder without
    // write permission.
    ~FileRights() override { fs::permissions(folder_, fs::perms::owner_all); }

    static bool Save(const fs::path& path) {
        CFileWriter writer(path.c_str());
        return writer.Write("new", 3) && writer.Commit();
    }

    // The order matters: folder_ refers into temporary_, and file_ is built from folder_.
    const TemporaryFolder temporary_;
    const fs::path& folder_ = temporary_.path;
    const fs::path file_ = folder_ / "file";
};

TEST_F(FileRights, SavingKeepsRightsAndLinks) {
    fs::create_symlink("file", folder_ / "link");
    EXPECT_TRUE(Save(folder_ / "link"));
    EXPECT_TRUE(fs::is_symlink(folder_ / "link"));
    EXPECT_EQ(TemporaryFolder::Read(file_), "new");
    EXPECT_EQ(fs::status(file_).permissions(), Private);
    // A name of 250 letters nearly fills the usual limit of 255, so a temporary name made by
    // adding a longer ending would not fit.
    EXPECT_TRUE(Save(folder_ / std::string(250, 'n')));
    EXPECT_FALSE(Save("/dev/null"));
}

// Runs as an ordinary user, whom the permissions of a folder hold back.
TEST_F(FileRights, SavingRespectsTheFolder) {
    fs::permissions(folder_, fs::perms::owner_read | fs::perms::owner_exec | fs::perms::others_read |
                                 fs::perms::others_exec);
    // Only the child gives up its user, as the parent still needs its rights. The child leaves
    // with _exit so that it runs no destructors and does not remove the folder.
    const pid_t user = fork();
    if (user == 0) {
        if (getuid() == 0 && setuid(65534) != 0) _exit(2);
        _exit(Save(file_) ? 1 : 0);
    }
    // Not 0, so a failed waitpid cannot pass for success.
    int status = -1;
    waitpid(user, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(TemporaryFolder::Read(file_), "old");
}

TEST_F(FileRights, PrivateFilesAreForTheUserAlone) {
    // Starts with every right, so writing has to narrow those of an existing file as well as
    // create a new one privately.
    fs::permissions(file_, fs::perms::all);
    for (const fs::path& path : {file_, folder_ / "new"}) {
        EXPECT_TRUE(WritePrivateFile(path.c_str(), "key"));
        EXPECT_EQ(fs::status(path).permissions(), Private);
    }
}

TEST_F(FileRights, TemporaryFilesArePrivate) {
    const std::string path = folder_ / "temporary";
    const CTemporaryFile file(path);
    TemporaryFolder::Write(path, "sound");
    EXPECT_EQ(fs::status(path).permissions(), Private);
}

} // namespace
} // namespace Brisk::System
