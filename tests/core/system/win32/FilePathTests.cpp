/*
 * Checks paths, files, threads, the shell and fonts against a real Windows system. Much of it
 * concerns names: the program handles paths as narrow text, while the file system stores wide
 * characters, so a name that the code page lacks needs another form that still leads to the same
 * file. The tests therefore create files by their wide names, reach them through the narrow
 * functions and compare the contents. Others show that copying, replacing and locking hold up when
 * something is in the way.
 */
#include "core/system/ChosenFiles.h"
#include "core/system/DirectoryWalker.h"
#include "core/system/FileLock.h"
#include "core/system/FilePath.h"
#include "core/system/FileWriter.h"
#include "core/system/ModuleLocation.h"
#include "core/system/Shell.h"
#include "core/system/SpecialFolders.h"
#include "core/system/SystemInfo.h"
#include "core/system/Thread.h"
#include "platform/win32/PrivateFonts.h"
#include "tests/support/UserFolders.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <windows.h>

#include <algorithm>
#include <fstream>
#include <thread>

namespace Brisk::System {
namespace {

namespace fs = std::filesystem;

TEST(WindowsFilePath, KnowsDrivesAndNetworkPaths) {
    const struct {
        const char* path;
        bool isAbsolute;
    } cases[] = {
        {"\\\\server\\share", true}, {"C:\\a", true}, {"C:\\", false}, {"C:a", false}, {"\\a", false}};
    for (const auto& [path, isAbsolute] : cases)
        EXPECT_EQ(CFilePath(path).IsAbsolute(), isAbsolute) << path;
    // The two leading separators mark a network path and stay, while the doubled one further on
    // shrinks to one.
    CFilePath network("//srv//x");
    network.Normalize();
    EXPECT_STREQ(network.GetString(), "\\\\srv\\x");
}

TEST(WindowsFilePath, ComparesWhereFilesLie) {
    const TemporaryFolder folder;
    const std::string base = folder.path.string();
    std::string upper = base;
    std::transform(upper.begin(), upper.end(), upper.begin(),
                   [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; });
    // The file does not exist, so the answer must not depend on opening it. Case and the kind of
    // slash make no difference.
    EXPECT_TRUE(CFilePath::IsInside((upper + "/new/a.dll").c_str(), base.c_str()));
    // These are compared by their text alone.
    EXPECT_TRUE(CFilePath::IsInside("//nobody/share/Skins/a.xml", "\\\\nobody\\share\\skins\\"));
    // The step up is resolved before comparing: the path means share\a.xml, which is outside
    // skins.
    EXPECT_FALSE(CFilePath::IsInside("\\\\nobody\\share\\skins\\..\\a.xml", "\\\\nobody\\share\\skins"));
    EXPECT_FALSE(CFilePath::IsInside("//nobody/share/a.xml", base.c_str()));
    // NUL is a device that can be opened in any folder, but it is not a file.
    EXPECT_FALSE(CFilePath::IsFile("NUL"));
    // The system's own names lead anywhere.
    for (const char* const path : {R"(\\?\UNC\nobody\share)", R"(\??\UNC\nobody\share)", "/\?\?/C:/a"}) {
        EXPECT_EQ(CFilePath::GetServer(path), R"(\\?)") << path;
        EXPECT_FALSE(MayVisit(path)) << path;
        EXPECT_FALSE(CFilePath::IsInside(path, "C:\\")) << path;
    }
    // Windows takes either slash, so each mix of two at the start leads to a server and must be
    // recognized.
    for (const char* const path : {"\\\\nobody\\share\\a", "//nobody/share/a", "/\\nobody/share"}) {
        EXPECT_EQ(CFilePath::GetServer(path), "\\\\nobody") << path;
        EXPECT_FALSE(MayVisit(path)) << path;
    }
    EXPECT_TRUE(MayVisit(base.c_str()));
}

// Paths are in the code page of the system, files are found by what they are called there.
std::string ToCodePage(const std::wstring& text) {
    // Room for four bytes per character. The length is passed explicitly, so no terminating zero
    // is written and the returned size is exactly that of the text.
    std::string result(4 * text.size(), 0);
    const int size = WideCharToMultiByte(CP_ACP, 0, text.data(), static_cast<int>(text.size()), result.data(),
                                         static_cast<int>(result.size()), nullptr, nullptr);
    return result.substr(0, static_cast<size_t>(size));
}

TEST(WindowsFilePath, SpacesAndAccentsWorkInEveryOperation) {
    const TemporaryFolder temporary;
    // Both accented letters and characters with a meaning to a shell or a format string.
    const std::wstring name = L"Beyonc\u00e9 & \u00dcber 100%";
    const std::string narrow = ToCodePage(name);
    CFilePath folder(temporary.path.string().c_str());
    folder.Append(narrow.c_str());
    CFilePath file(folder.GetString());
    file.Append((narrow + ".txt").c_str());

    ASSERT_TRUE(CFilePath::CreateFolderRecursive(folder.GetString()));
    {
        // The lock is held on the very path that is replaced, so it must not keep its own holder
        // from writing.
        const CFileLock lock(file.GetString());
        CFileWriter writer(file.GetString());
        ASSERT_TRUE(writer.Write("text", 4) && writer.Commit());
    }
    // Reads by the wide name, which proves that the file is called so on disk and not only in the
    // code page.
    EXPECT_EQ(TemporaryFolder::Read(temporary.path / name / (name + L".txt")), "text");

    const std::string copy = folder.GetString() + std::string(" copy");
    EXPECT_TRUE(CFilePath::CopyFolder(folder.GetString(), copy.c_str()));
    CDirectoryWalker walker(copy.c_str());
    std::vector<std::string> names;
    for (walker.First(); !walker.IsEnd(); walker.Next())
        names.push_back(walker.GetCurrent());
    EXPECT_THAT(names, testing::UnorderedElementsAre(".", "..", narrow + ".txt"));
    EXPECT_TRUE(CFilePath::Delete(file.GetString()));
    EXPECT_FALSE(CFilePath::Exists(file.GetString()));
    // Deleting what is no longer there counts as a failure.
    EXPECT_FALSE(CFilePath::Delete(file.GetString()));
}

// Neither may stand for the other, whose name is the nearest that the code page has.
TEST(WindowsFilePath, KeepsNamesApartThatTheCodePageLacks) {
    const TemporaryFolder temporary;
    const fs::path folder = temporary.path / L"\x3A3";
    const std::pair<const wchar_t*, const char*> files[] = {{L"\x3A9.txt", "omega"}, {L"O.txt", "O"}};
    for (const auto& [name, content] : files)
        TemporaryFolder::Write(folder / name, content);

    CDirectoryWalker above(temporary.path.string().c_str());
    above.First();
    // Passes over the entries for the folder itself and its parent. The folder created above is
    // the only other one.
    while (above.GetCurrent()[0] == '.')
        above.Next();
    const std::string base = (temporary.path / above.GetCurrent()).string();
    std::vector<std::string> contents;
    CDirectoryWalker walker(base.c_str());
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        // The walker may return a substitute for a name that the code page lacks. It has to lead
        // to the right file once it is joined to the folder and resolved.
        const std::string path = CFilePath::Resolve((base + "\\" + walker.GetCurrent()).c_str());
        if (!CFilePath::IsFile(path.c_str())) continue;
        EXPECT_TRUE(CFilePath::IsInside(path.c_str(), temporary.path.string().c_str()));
        contents.push_back(TemporaryFolder::Read(path));
    }
    // If both names had become O.txt, the same content would be read twice and the other never.
    EXPECT_THAT(contents, testing::UnorderedElementsAre("omega", "O"));

    // As a skin has them.
    const std::string omega = GetNarrowText(u"\x3A9.png");
    // These two bytes are the UTF-8 form of the letter, used because the code page has none for
    // it.
    EXPECT_EQ(omega, "\xCE\xA9.png");
    // One byte in the code page followed by UTF-8 cannot be read as either, so the mixed path is
    // refused. The name alone, converted as a whole, is fine.
    EXPECT_FALSE(IsPathExpressible(("C:\\Beyonc\xE9\\" + omega).c_str()));
    EXPECT_TRUE(IsPathExpressible(("C:\\" + GetNarrowText(u"Beyonc\xE9")).c_str()));
}

// Letters that the code page lacks, letters that it has only look-alikes of, and a name whose bytes there
// could be UTF-8, as those of many Chinese ones.
TEST(WindowsFilePath, FoldersOfTheSystemMayHaveAnyLetters) {
    const CUserFolders user;
    const std::wstring oldTemporary = fs::temp_directory_path();
    // The second name is split because the hexadecimal escape would otherwise take in the letter
    // d. The four characters of the third become the bytes CF B5 CD B3, which are also valid UTF-8
    // for two other letters.
    for (const wchar_t* const name : {L"\x418\x432\x430\x43D",
                                      L"\x141\xF3"
                                      "d\x17A",
                                      L"\xCF\xB5\xCD\xB3"}) {
        const fs::path folder = user.path / name;
        TemporaryFolder::Write(folder / "file", "here");
        const auto check = [](const std::string& found) {
            const std::string file = found + "\\file";
            EXPECT_TRUE(CFilePath::IsFile(file.c_str())) << file;
            EXPECT_TRUE(IsPathExpressible(file.c_str())) << file;
            // A file that is yet to be created has to be expressible too, so this cannot depend on
            // finding it.
            EXPECT_TRUE(IsPathExpressible((found + "\\missing").c_str())) << file;
        };
        SetEnvironmentVariableW(L"TMP", folder.c_str());
        check(GetTemporaryFolder());
        // Put back at once, as other code in the process asks for the temporary folder too.
        SetEnvironmentVariableW(L"TMP", oldTemporary.c_str());

        // The size is in bytes and includes the terminating zero, hence the added 1.
        RegSetKeyValueW(HKEY_CURRENT_USER,
                        LR"(Software\Microsoft\Windows\CurrentVersion\Explorer\User Shell Folders)",
                        L"AppData", REG_SZ, folder.c_str(),
                        static_cast<DWORD>((folder.native().size() + 1) * sizeof(wchar_t)));
        check(GetUserAppDataFolder());

        wchar_t program[MAX_PATH];
        GetModuleFileNameW(nullptr, program, MAX_PATH);
        // The running test program serves as a module that is certain to exist and to load. Its
        // copy gives CModuleLocation a path inside the folder with the unusual name.
        fs::copy_file(program, folder / "module.exe");
        const HMODULE module = LoadLibraryW((folder / "module.exe").c_str());
        ASSERT_TRUE(module);
        const std::string path = CModuleLocation(module).GetPath();
        check(path.substr(0, path.rfind('\\')));
        // A loaded module cannot be deleted, so it has to go before the folder is removed.
        FreeLibrary(module);
    }
}

TEST(WindowsFilePath, CopiesReplaceAndGoOnAfterAFailure) {
    const TemporaryFolder temporary;
    TemporaryFolder::Write(temporary.path / "from/a", "new a");
    TemporaryFolder::Write(temporary.path / "from/sub/b", "new b");
    TemporaryFolder::Write(temporary.path / "to/a", "old");
    // Stands where a folder has to go.
    TemporaryFolder::Write(temporary.path / "blocked/sub", "file");
    const std::string from = (temporary.path / "from").string();
    const auto copy = [&](const char* to) {
        return CFilePath::CopyFolder(from.c_str(), (temporary.path / to).string().c_str());
    };
    EXPECT_TRUE(copy("to"));
    EXPECT_EQ(TemporaryFolder::Read(temporary.path / "to/a"), "new a");
    EXPECT_EQ(TemporaryFolder::Read(temporary.path / "to/sub/b"), "new b");
    // The file in the way makes the copy of sub fail, yet a must still arrive. The result reports
    // the failure, not that nothing was copied.
    EXPECT_FALSE(copy("blocked"));
    EXPECT_EQ(TemporaryFolder::Read(temporary.path / "blocked/a"), "new a");
    // A target inside the source would be copied into itself over and over, so it is refused
    // before anything is created.
    EXPECT_FALSE(copy("from/sub/inner"));
    EXPECT_FALSE(fs::exists(temporary.path / "from/sub/inner"));
    EXPECT_FALSE(CFilePath::CopyFolder((temporary.path / "missing").string().c_str(), from.c_str()));
}

TEST(FileWriterThreads, WaitsForWhoeverReadsTheOldFile) {
    const TemporaryFolder temporary;
    const std::string path = (temporary.path / "file").string();
    TemporaryFolder::Write(path, "old");
    // While this stream is open, Windows does not let the file be replaced. Commit therefore has
    // to try again until the other thread closes it, about 50 ms later.
    std::ifstream reader(path);
    CFileWriter writer(path.c_str());
    EXPECT_TRUE(writer.Write("new", 3));
    std::thread closing([&] {
        Sleep(50);
        reader.close();
    });
    EXPECT_TRUE(writer.Commit());
    closing.join();
    EXPECT_EQ(TemporaryFolder::Read(path), "new");
}

// The counter is written by one at a time only, or a step would be lost.
TEST(FileLockThreads, LetsOneThreadIn) {
    const TemporaryFolder temporary;
    const std::string path = (temporary.path / "file").string();
    int count = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int step = 0; step < 200; ++step) {
                // Each step makes its own lock object, so the exclusion comes from the path they
                // share and not from a common object.
                const CFileLock lock(path.c_str());
                const int before = count;
                // Invites another thread in between reading and writing. Without the lock two
                // threads would store the same number, and the sum would stay below 4 * 200 = 800.
                std::this_thread::yield();
                count = before + 1;
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(count, 800);
}

TEST(SystemThreads, PrioritiesHaveSevenLevels) {
    // The range is 0 to 1, and values outside it are cut off: -3 acts as 0 and 7 as 1. Only the
    // very top is time critical, as 0.99 still gives the level below.
    const struct {
        double priority;
        int level;
    } cases[] = {{-3, THREAD_PRIORITY_IDLE},         {0.2, THREAD_PRIORITY_LOWEST},
                 {0.5, THREAD_PRIORITY_NORMAL},      {0.99, THREAD_PRIORITY_HIGHEST},
                 {1, THREAD_PRIORITY_TIME_CRITICAL}, {7, THREAD_PRIORITY_TIME_CRITICAL}};
    // Runs on a thread of its own, so the changed priority ends with it and does not stay with the
    // other tests.
    std::thread([&] {
        for (const auto& [priority, level] : cases) {
            EXPECT_TRUE(CThread::SetThreadPriority(CThread::GetCurrentThreadId(), priority));
            EXPECT_EQ(GetThreadPriority(GetCurrentThread()), level) << priority;
        }
    }).join();
    // No thread has the id 0, so there is nothing to open.
    EXPECT_FALSE(CThread::SetThreadPriority(0, 0.5));
}

TEST(Shell, GivesTheQuotedTargetToAnApplication) {
    const TemporaryFolder temporary;
    const fs::path log = temporary.path / "log";
    const fs::path program = temporary.path / "record.bat";
    // The batch file writes under another name and then moves the result, so a log that exists is
    // also complete.
    TemporaryFolder::Write(program, "@echo %*>\"" + log.string() + ".new\"\r\n@move \"" + log.string() +
                                        ".new\" \"" + log.string() + "\" >nul\r\n");
    // A quote inside the target would end the quoted argument early and turn the rest into a
    // second one.
    EXPECT_FALSE(ShellOpen("C:\\a b\\c.txt\" more", program.string()));
    // The shell does not wait for it.
    for (int i = 0; i < 3000 && !fs::exists(log); ++i)
        Sleep(10);
    // It is one argument. The batch file takes the percent sign for one of its own.
    const std::string argument = TemporaryFolder::Read(log);
    EXPECT_EQ(argument.find("\"C:\\a b\\c.txt"), 0u);
    // After the closing quote only the carriage return and line feed of echo may follow, which
    // puts it third from the end.
    EXPECT_EQ(argument.find('"', 1), argument.size() - 3);
}

TEST(PrivateFonts, RefuseWhatIsNoFont) {
    const TemporaryFolder temporary;
    TemporaryFolder::Write(temporary.path / "a.ttf", "text");
    EXPECT_FALSE(RegisterPrivateFont((temporary.path / "a.ttf").string().c_str()));
    // Nothing was registered, so there is nothing to take back.
    EXPECT_FALSE(UnregisterPrivateFont((temporary.path / "a.ttf").string().c_str()));
}

} // namespace
} // namespace Brisk::System
