/*
 * Exercises a list of files and folders that is kept in a file on disk. Objects given the same
 * list path see one another's additions, while one built without a path keeps its additions to
 * itself. The tests make real files in a temporary folder, add some and then ask Has, also through
 * a new object that can know them only from the disk.
 */
#include "core/system/ChosenFiles.h"
#include "core/system/FilePath.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Brisk::System {
namespace {

class ChosenFiles : public testing::Test {
protected:
    // With its folders.
    std::string Write(const std::string& name) const {
        const std::filesystem::path path = folder_.path / name;
        std::filesystem::create_directories(path.parent_path());
        TemporaryFolder::Write(path, "content");
        return path.string();
    }

    const TemporaryFolder folder_;
    const std::string list_ = (folder_.path / "chosen.files").string();
};

TEST_F(ChosenFiles, AreThoseOfTheUserInEveryProcess) {
    const std::string first = Write("a/first"), second = Write("b/second"), other = Write("b/other");
    CChosenFiles one(list_), two(list_), forgetful;
    EXPECT_FALSE(one.Has(first.c_str()));
    one.Add(first.c_str());
    // This one has not seen the other's.
    two.Add(second.c_str());
    forgetful.Add(other.c_str());
    const CChosenFiles next(list_);
    for (const CChosenFiles* const files : {&std::as_const(one), &std::as_const(two), &next}) {
        EXPECT_TRUE(files->Has(first.c_str()));
        EXPECT_TRUE(files->Has(second.c_str()));
        // This spells the same file as first by way of the folder b, which Write has made.
        EXPECT_TRUE(files->Has((folder_.path / "b/../a/first").string().c_str()));
        for (const std::string& no : {other, folder_.path.string(), first + "x", std::string()})
            EXPECT_FALSE(files->Has(no.c_str())) << no;
    }
    EXPECT_TRUE(forgetful.Has(other.c_str()));
    EXPECT_FALSE(forgetful.Has(first.c_str()));
}

TEST_F(ChosenFiles, ComeWithAllThatIsInAFolder) {
    const std::string inner = Write("a/inner/first"), other = Write("ab/other");
    CChosenFiles files(list_);
    files.Add((folder_.path / "a").string().c_str());
    const CChosenFiles next(list_);
    EXPECT_TRUE(next.Has(inner.c_str()));
    // "ab" only begins like "a"; comparing bare prefixes would let it in.
    EXPECT_FALSE(next.Has(other.c_str()));
    // The text starts with the chosen folder, but the dots lead out of it.
    EXPECT_FALSE(next.Has((folder_.path / "a/../ab/other").string().c_str()));
}

} // namespace
} // namespace Brisk::System
