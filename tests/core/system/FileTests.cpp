/*
 * Checks path editing, folder handling, directory walking, module lookup and the reading of whole
 * files. The path tests are tables of inputs and expected texts, mostly written with '/' and
 * turned into the system's separator by Native, so that one table serves every system. Take frees
 * the arrays that the path getters hand out. Tests that need real files build them in a temporary
 * folder and compare the answers with what they put there.
 */
#include "core/system/DirectoryWalker.h"
#include "core/system/FilePath.h"
#include "core/system/FileReader.h"
#include "core/system/ModuleLocation.h"
#include "core/system/SpecialFolders.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace Brisk::System {
namespace {

std::string Take(char* text) {
    // The caller owns the array. The returned string is built before owned goes out of scope, so
    // it copies the text in time.
    const std::unique_ptr<char[]> owned(text);
    return text;
}

// Written with '/', whatever the system's separator.
std::string Native(std::string path) {
    std::replace(path.begin(), path.end(), '/', CFilePath::Separator);
    return path;
}

TEST(FilePath, Parts) {
    const struct {
        const char *path, *folder, *name, *stem, *extension;
    } cases[] = {
        {"/a/b.c/d.tar.gz", "/a/b.c/", "d.tar.gz", "d.tar", ".gz"},
        {"/a.b/c", "/a.b/", "c", "c", ".b/c"},
        {"a/b.c/", "a/b.c/", "b.c", "b", ".c/"},
        {"file", "", "file", "file", ""},
        {"/", "/", "", "", ""},
        {"", "", "", "", ""},
    };
    for (const auto& c : cases) {
        const CFilePath path(Native(c.path).c_str());
        EXPECT_EQ(Take(path.GetFolder()), Native(c.folder)) << c.path;
        EXPECT_EQ(Take(path.GetFileName()), c.name) << c.path;
        EXPECT_EQ(Take(path.GetFileNameWithoutExtension()), c.stem) << c.path;
        // The extension runs from the last dot of the whole path, even one in a folder's name:
        // "/a.b/c" gives ".b/c". That is why it can hold separators and needs Native, unlike the
        // name and the stem.
        EXPECT_EQ(Take(path.GetExtension()), Native(c.extension)) << c.path;
    }
}

TEST(FilePath, LinksAndDotsAreFollowed) {
    const TemporaryFolder temporary;
    const std::filesystem::path folder = temporary.path / "folder";
    std::filesystem::create_directories(folder / "inner");
    std::filesystem::create_directories(temporary.path / "folder2");
    TemporaryFolder::Write((temporary.path / "other").string(), "");
    // Many of these do not exist, since a path must be judged before its file is made. In
    // "none/../../folder2/a" the first ".." cancels "none" and the second leaves the folder.
    // "folder2" also begins with the folder's own name, which must not be enough.
    std::vector<std::pair<const char*, bool>> cases = {{"new", true},
                                                       {"inner", true},
                                                       {"inner/../new", true},
                                                       {"./inner/", true},
                                                       {"", true},
                                                       {".", true},
                                                       {"./inner//none/a", true},
                                                       {"../other", false},
                                                       {"inner/../../other", false},
                                                       {"../folder2/a", false},
                                                       {"none/../../folder2/a", false},
                                                       {"../folder/new", true}};
    std::error_code error;
    // With an error code this does not throw, so the other cases are still checked where links are
    // refused.
    std::filesystem::create_symlink(temporary.path / "other", folder / "link", error);
    // Windows does not let everybody make links.
    if (!error) {
        // A link whose target is missing still leads outside, since writing through it would make
        // the file there.
        std::filesystem::create_symlink(temporary.path / "missing", folder / "broken");
        std::filesystem::create_directory_symlink(temporary.path, folder / "out");
        for (const char* const link : {"link", "broken", "broken/", "broken/a", "out/new", "out"})
            cases.push_back({link, false});
        // "out" leads to the folder's parent, so going on to "folder" comes back inside.
        cases.push_back({"out/folder/new", true});
    }
    for (const auto& [path, isInside] : cases)
        EXPECT_EQ(CFilePath::IsInside((folder.string() + Native("/") + Native(path)).c_str(),
                                      folder.string().c_str()),
                  isInside)
            << path;
    const std::string behindLink = (folder / "out").string();
    // Links in the folder's own path are followed too: "out" stands for the parent, which holds
    // "new". Without links "out" is just a missing name beside "new", and the answer is no.
    EXPECT_EQ(CFilePath::IsInside((folder / "new").string().c_str(), behindLink.c_str()), !error);
    EXPECT_FALSE(CFilePath::IsInside((folder / "new").string().c_str(), ""));
    EXPECT_FALSE(CFilePath::IsInside("", folder.string().c_str()));
}

TEST(FilePath, NormalizeAndParent) {
    const struct {
        // Normalize merges repeated separators but keeps a trailing one and the dots. The parent
        // is found by cutting the last part where there is one to cut, as "a/b/" gives "a/";
        // otherwise ".." is added, as "abc" gives "abc/..".
        const char *path, *normal, *parent;
    } cases[] = {
        {"a//b\\\\c", "a/b/c", "a/b"},
        {"a/b/", "a/b/", "a/"},
        {"/x/", "/x/", "/"},
        {"/x", "/x", "/x/.."},
        {"abc", "abc", "abc/.."},
        {"", "", ".."},
        {".", ".", ".."},
        {"a/b/.", "a/b/.", "a"},
        {"..", "..", "../.."},
        {"a/./", "a/./", "a/.."},
        {"a/..", "a/..", "a/../.."},
        {"/", "/", "/.."},
    };
    for (const auto& c : cases) {
        CFilePath path(c.path);
        path.Normalize();
        EXPECT_EQ(path.GetString(), Native(c.normal)) << c.path;
        // GoToParent starts from the raw text again, so it must cope with doubled separators by
        // itself.
        path = CFilePath(c.path);
        path.GoToParent();
        EXPECT_EQ(path.GetString(), Native(c.parent)) << c.path;
    }
}

TEST(FilePath, Edits) {
    CFilePath path;
    // An empty path stays empty; a separator would turn it into the root.
    path.AddTrailingSeparator();
    EXPECT_STREQ(path.GetString(), "");
    path.Append("a");
    // "a" has no extension, so nothing is inserted, as the missing "_1" in the expected text
    // shows.
    path.InsertBeforeExtension("_1");
    path.Append("b.txt");
    path.InsertBeforeExtension("_2");
    EXPECT_EQ(path.GetString(), Native("a/b_2.txt"));
    path.AddTrailingSeparator();
    // The second call adds nothing, because a separator is already there.
    path.AddTrailingSeparator();
    EXPECT_EQ(path.GetString(), Native("a/b_2.txt/"));
    path.Append("c");
    // This goes from the system's separator to '/', so the expected text needs no Native.
    path.ConvertSeparators();
    EXPECT_STREQ(path.GetString(), "a/b_2.txt/c");
    CFilePath ends(Native("a//").c_str());
    ends.RemoveTrailingSeparators();
    EXPECT_STREQ(ends.GetString(), "a");
}

constexpr bool HasDrives = CFilePath::Separator == '\\';
// Where there are drives, a path needs one to be absolute.
constexpr const char* root = HasDrives ? "C:" : "";

TEST(FilePath, RelativeAndAbsolute) {
    // The doubled separator is deliberate: the base need not be normalized by the caller.
    const std::string base = Native(root + std::string("/Users/Me//Skins"));
    const struct {
        const char* path;
        // Case is ignored when matching the base but kept in the rest, so "/users/me/skins/A.xml"
        // gives "A.xml". The base itself does not count as lying in the base, nor does "Skins2".
        const char* relative; // null when it lies elsewhere
    } cases[] = {
        {"/users/me/skins/A.xml", "A.xml"},
        {"/Users/Me/Skins/sub//b.xml", "sub/b.xml"},
        {"/Users/Me/Skins2/a.xml", nullptr},
        {"/Users/Me/Skins", nullptr},
    };
    for (const auto& c : cases) {
        CFilePath path((root + std::string(c.path)).c_str());
        EXPECT_EQ(path.MakeRelative(base.c_str()), c.relative != nullptr) << c.path;
        // After a failure the path still names the same file, with the system's separators.
        EXPECT_EQ(path.GetString(), Native(c.relative ? c.relative : root + std::string(c.path)));
    }

    CFilePath path("a.xml");
    EXPECT_TRUE(path.MakeAbsolute(base.c_str()));
    EXPECT_EQ(path.GetString(), Native(root + std::string("/Users/Me/Skins/a.xml")));
    EXPECT_TRUE(path.IsAbsolute());
    // A path that is already absolute is refused.
    EXPECT_FALSE(path.MakeAbsolute(base.c_str()));
}

struct Files : testing::Test {
    std::string Get(const std::string& name) const { return (folder / name).string(); }

    const TemporaryFolder temporary;
    // This refers to a member of temporary, which therefore has to be declared first.
    const std::filesystem::path& folder = temporary.path;
};

TEST_F(Files, CreateFolder) {
    std::ofstream(Get("file")).put('x');
    const struct {
        const char* name;
        // The result of both creating and asking. Making a folder that exists succeeds, but a file
        // of that name stands in the way.
        bool folder;
    } cases[] = {{"new", true}, {"new", true}, {"file", false}};
    for (const auto& c : cases) {
        EXPECT_EQ(CFilePath::CreateFolder(Get(c.name).c_str()), c.folder) << c.name;
        EXPECT_EQ(CFilePath::IsFolder(Get(c.name).c_str()), c.folder) << c.name;
        EXPECT_TRUE(CFilePath::Exists(Get(c.name).c_str())) << c.name;
    }
    EXPECT_FALSE(CFilePath::Exists(Get("missing").c_str()));
    // With the parent missing, this succeeds only on systems with drives; CreateFolderRecursive
    // makes parents everywhere.
    EXPECT_EQ(CFilePath::CreateFolder(Get("missing/sub").c_str()), HasDrives);
    EXPECT_TRUE(CFilePath::CreateFolderRecursive(Get("x//y/z/").c_str()));
    EXPECT_TRUE(CFilePath::IsFolder(Get("x/y/z").c_str()));
    // No parent of these can be made.
    for (const std::string& path : {Get("file/sub"), std::string(300, 'x'), std::string()})
        EXPECT_FALSE(CFilePath::CreateFolderRecursive(path.c_str())) << path;
}

TEST_F(Files, DirectoryWalker) {
    std::ofstream(Get("a")).put('x');
    std::filesystem::create_directory(Get("b"));
    CDirectoryWalker walker(folder.string().c_str());
    // A new walker stands at the end until First is called.
    EXPECT_TRUE(walker.IsEnd());
    // The second walk shows that First starts over after a finished one.
    for (int walk = 0; walk < 2; ++walk) {
        std::vector<std::string> names;
        for (walker.First(); !walker.IsEnd(); walker.Next())
            names.push_back(walker.GetCurrent());
        EXPECT_THAT(names, testing::UnorderedElementsAre(".", "..", "a", "b"));
        // Going on past the end is allowed and leaves no current name.
        walker.Next();
        EXPECT_EQ(walker.GetCurrent(), nullptr);
    }
    walker.First();
    walker.Stop();
    EXPECT_TRUE(walker.IsEnd());
    CDirectoryWalker missing(Get("missing").c_str());
    missing.First();
    // A missing folder looks like an empty walk, not like an error.
    EXPECT_TRUE(missing.IsEnd());
}

TEST(ModuleLocation, FindsTheProgram) {
    const CModuleLocation program;
    const CModuleLocation self(nullptr);
    EXPECT_THAT(program.GetFileName(), testing::StartsWith("core_system_tests"));
    EXPECT_TRUE(CFilePath(program.GetPath()).IsAbsolute());
    EXPECT_STREQ(self.GetPath(), program.GetPath());
    EXPECT_NE(self.GetBaseAddress(), nullptr);
}

TEST(FileReader, ReadsWholeFiles) {
    const TemporaryFolder temporary;
    std::string content = "old";
    const auto read = [&](const std::filesystem::path& path) {
        return ReadFile(path.string().c_str(), content);
    };
    // The length is given because the text holds a null character. It must come back byte for
    // byte, with "\r\n" unchanged.
    const std::string text("a\r\n\0b", 5);
    TemporaryFolder::Write(temporary.path / "text", text);
    TemporaryFolder::Write(temporary.path / "empty", "");
    EXPECT_TRUE(read(temporary.path / "text"));
    EXPECT_EQ(content, text);
    EXPECT_TRUE(read(temporary.path / "empty"));
    // Reading replaces the old content instead of adding to it.
    EXPECT_EQ(content, "");
    EXPECT_FALSE(read(temporary.path / "missing"));
    EXPECT_FALSE(read(temporary.path));
    EXPECT_FALSE(ReadFile(nullptr, content));
}

} // namespace
} // namespace Brisk::System
