#include "core/system/DirectoryWalker.h"
#include "core/system/FileLock.h"
#include "core/system/FilePath.h"
#include "core/system/FileWriter.h"
#include "core/system/Shell.h"
#include "core/system/Thread.h"
#include "platform/win32/PrivateFonts.h"
#include "tests/support/UserFolders.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <windows.h>

#include <thread>

namespace Brisk::System {
namespace {

namespace fs = std::filesystem;

TEST(WindowsFilePath, KnowsDrivesAndNetworkPaths) {
    const struct {
        const char* path;
        bool isAbsolute;
    } cases[] = {{"\\\\server\\share", true}, {"C:\\a", true}, {"C:\\", false}, {"C:a", false}, {"\\a", false}};
    for (const auto& [path, isAbsolute] : cases)
        EXPECT_EQ(CFilePath(path).IsAbsolute(), isAbsolute) << path;
    CFilePath network("//srv//x");
    network.Normalize();
    EXPECT_STREQ(network.GetString(), "\\\\srv\\x");
}

// Paths are in the code page of the system, files are found by what they are called there.
std::string ToCodePage(const std::wstring& text) {
    std::string result(4 * text.size(), 0);
    const int size = WideCharToMultiByte(CP_ACP, 0, text.data(), static_cast<int>(text.size()), result.data(),
                                         static_cast<int>(result.size()), nullptr, nullptr);
    return result.substr(0, static_cast<size_t>(size));
}

TEST(WindowsFilePath, SpacesAndAccentsWorkInEveryOperation) {
    const CUserFolders user;
    const std::wstring name = L"Beyonc\u00e9 & \u00dcber 100%";
    const std::string narrow = ToCodePage(name);
    CFilePath folder(user.path.string().c_str());
    folder.Append(narrow.c_str());
    CFilePath file(folder.GetString());
    file.Append((narrow + ".txt").c_str());

    ASSERT_TRUE(CFilePath::CreateFolderRecursive(folder.GetString()));
    {
        const CFileLock lock(file.GetString());
        CFileWriter writer(file.GetString());
        ASSERT_TRUE(writer.Write("text", 4) && writer.Commit());
    }
    EXPECT_EQ(CUserFolders::Read(user.path / name / (name + L".txt")), "text");

    const std::string copy = folder.GetString() + std::string(" copy");
    EXPECT_TRUE(CFilePath::CopyFolder(folder.GetString(), copy.c_str()));
    CDirectoryWalker walker(copy.c_str());
    std::vector<std::string> names;
    for (walker.First(); !walker.IsEnd(); walker.Next())
        names.push_back(walker.GetCurrent());
    EXPECT_THAT(names, testing::UnorderedElementsAre(".", "..", narrow + ".txt"));
    EXPECT_TRUE(CFilePath::Delete(file.GetString()));
    EXPECT_FALSE(CFilePath::Exists(file.GetString()));
    EXPECT_FALSE(CFilePath::Delete(file.GetString()));
}

TEST(WindowsFilePath, CopiesReplaceAndGoOnAfterAFailure) {
    const CUserFolders user;
    CUserFolders::Write(user.path / "from/a", "new a");
    CUserFolders::Write(user.path / "from/sub/b", "new b");
    CUserFolders::Write(user.path / "to/a", "old");
    // Stands where a folder has to go.
    CUserFolders::Write(user.path / "blocked/sub", "file");
    const std::string from = (user.path / "from").string();
    const auto copy = [&](const char* to) {
        return CFilePath::CopyFolder(from.c_str(), (user.path / to).string().c_str());
    };
    EXPECT_TRUE(copy("to"));
    EXPECT_EQ(CUserFolders::Read(user.path / "to/a"), "new a");
    EXPECT_EQ(CUserFolders::Read(user.path / "to/sub/b"), "new b");
    EXPECT_FALSE(copy("blocked"));
    EXPECT_EQ(CUserFolders::Read(user.path / "blocked/a"), "new a");
    EXPECT_FALSE(copy("from/sub/inner"));
    EXPECT_FALSE(fs::exists(user.path / "from/sub/inner"));
    EXPECT_FALSE(CFilePath::CopyFolder((user.path / "missing").string().c_str(), from.c_str()));
}

// The counter is written by one at a time only, or a step would be lost.
TEST(FileLockThreads, LetsOneThreadIn) {
    const CUserFolders user;
    const std::string path = (user.path / "file").string();
    int count = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int step = 0; step < 200; ++step) {
                const CFileLock lock(path.c_str());
                const int before = count;
                std::this_thread::yield();
                count = before + 1;
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(count, 800);
}

TEST(SystemThreads, PrioritiesHaveSevenLevels) {
    const struct {
        double priority;
        int level;
    } cases[] = {{-3, THREAD_PRIORITY_IDLE},     {0.2, THREAD_PRIORITY_LOWEST}, {0.5, THREAD_PRIORITY_NORMAL},
                 {0.99, THREAD_PRIORITY_HIGHEST}, {1, THREAD_PRIORITY_TIME_CRITICAL},
                 {7, THREAD_PRIORITY_TIME_CRITICAL}};
    std::thread([&] {
        for (const auto& [priority, level] : cases) {
            EXPECT_TRUE(CThread::SetThreadPriority(CThread::GetCurrentThreadId(), priority));
            EXPECT_EQ(GetThreadPriority(GetCurrentThread()), level) << priority;
        }
    }).join();
    EXPECT_FALSE(CThread::SetThreadPriority(0, 0.5));
}

TEST(Shell, GivesTheQuotedTargetToAnApplication) {
    const CUserFolders user;
    const fs::path log = user.path / "log";
    const fs::path program = user.path / "record.bat";
    CUserFolders::Write(program, "@echo %*>\"" + log.string() + ".new\"\r\n@move \"" + log.string() + ".new\" \"" +
                                     log.string() + "\" >nul\r\n");
    EXPECT_FALSE(ShellOpen("C:\\a b\\c.txt", program.string()));
    // The shell does not wait for it.
    for (int i = 0; i < 3000 && !fs::exists(log); ++i)
        Sleep(10);
    EXPECT_EQ(CUserFolders::Read(log), "\"C:\\a b\\c.txt\"\r\n");
}

TEST(PrivateFonts, RefuseWhatIsNoFont) {
    const CUserFolders user;
    CUserFolders::Write(user.path / "a.ttf", "text");
    EXPECT_FALSE(RegisterPrivateFont((user.path / "a.ttf").string().c_str()));
    EXPECT_FALSE(UnregisterPrivateFont((user.path / "a.ttf").string().c_str()));
}

} // namespace
} // namespace Brisk::System
