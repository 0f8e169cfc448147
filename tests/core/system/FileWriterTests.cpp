/*
 * Checks that a file is replaced as a whole or not at all. Text given to Write stays out of sight
 * until Commit, a writer that goes without committing leaves no trace, and a new writer removes
 * what dead processes left in the folder.
 */
#include "core/system/FileWriter.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

bool Save(const char* path) {
    CFileWriter writer(path);
    return writer.Write("new", 3) && writer.Commit();
}

class FileWriter : public testing::Test {
protected:
    FileWriter() { TemporaryFolder::Write(file_, "old"); }

    const TemporaryFolder temporary_;
    const std::string file_ = (temporary_.path / "file").string();
};

TEST_F(FileWriter, ReplacesWhole) {
    CFileWriter writer(file_.c_str());
    std::string expected;
    for (const size_t size : {1, 100, 70000, 65535, 2}) {
        // Each size gives its own letter, such as 1 % 26 for 'b' and 100 % 26 = 22 for 'w', so
        // lost or swapped parts show.
        const std::string part(size, static_cast<char>('a' + size % 26));
        EXPECT_TRUE(writer.Write(part.data(), part.size()));
        expected += part;
    }
    EXPECT_EQ(TemporaryFolder::Read(file_), "old");
    EXPECT_TRUE(writer.Commit());
    // A writer commits once; the second try fails and leaves the file as it is.
    EXPECT_FALSE(writer.Commit());
    EXPECT_EQ(TemporaryFolder::Read(file_), expected);
}

TEST_F(FileWriter, LeavesNothingBehindUnlessCommitted) {
    {
        CFileWriter writer(file_.c_str());
        EXPECT_TRUE(writer.Write("new", 3));
    }
    EXPECT_EQ(TemporaryFolder::Read(file_), "old");
    for (const std::string& path :
         {std::string(), temporary_.path.string(), std::string("/missing/folder/file")})
        EXPECT_FALSE(Save(path.c_str())) << path;
    EXPECT_FALSE(CFileWriter(nullptr).Commit());
    // Only the fixture's file remains, so neither the abandoned writer nor the failed saves left
    // anything.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(temporary_.path), {}), 1);
}

TEST_F(FileWriter, ClearsAwayWhatKilledProcessesLeft) {
    // No system gives out this number.
    const std::filesystem::path left = temporary_.path / ".save-999999999-0.tmp";
    // These resemble a leftover without carrying a process number, so they must stay.
    const std::filesystem::path others[] = {temporary_.path / ".save-mine.tmp", temporary_.path / "x.tmp"};
    for (const std::filesystem::path& path : {left, others[0], others[1]})
        TemporaryFolder::Write(path, "text");
    CFileWriter first(file_.c_str());
    EXPECT_FALSE(std::filesystem::exists(left));
    for (const std::filesystem::path& path : others)
        EXPECT_TRUE(std::filesystem::exists(path)) << path;

    // This writer clears the same folder, but must spare the unfinished file of first, whose
    // process is still running.
    EXPECT_TRUE(Save((temporary_.path / "second").string().c_str()));
    EXPECT_TRUE(first.Write("first", 5) && first.Commit()) << "it was still being written";
    EXPECT_EQ(TemporaryFolder::Read(file_), "first");
}

} // namespace
} // namespace Brisk::System
