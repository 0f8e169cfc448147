#include "core/system/FileWriter.h"
#include "core/system/DirectoryWalker.h"
#include "platform/win32/Text.h"
#include "platform/win32/WindowsApi.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <io.h>
#include <string>
#include <sys/stat.h>
#include <utility>

namespace Brisk::System {
namespace {

constexpr size_t BufferSize = 64 * 1024;

// Opens the old file to see that it may be written; behind a link it is the one to replace. Empty when
// something is there that cannot be replaced.
std::string FindTarget(const char* path) {
    const HANDLE file =
        CreateFileA(path, GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
                    OPEN_EXISTING, 0, nullptr);
    if (file == INVALID_HANDLE_VALUE) return GetLastError() == ERROR_FILE_NOT_FOUND ? path : "";
    std::string target = GetFileType(file) == FILE_TYPE_DISK ? path : "";
    if (!target.empty() && (GetFileAttributesA(path) & FILE_ATTRIBUTE_REPARSE_POINT)) {
        wchar_t linked[MAX_PATH];
        const DWORD length = GetFinalPathNameByHandleW(file, linked, MAX_PATH, 0);
        target = length < MAX_PATH ? GetNarrowPath(std::wstring(linked, length)) : "";
    }
    CloseHandle(file);
    return target;
}

constexpr const char* NewFileStart = ".save-";
constexpr const char* NewFileEnd = ".tmp";

// The process whose number a new file has in its name; 0 for other files.
DWORD GetWriter(const std::string& name) {
    const std::string start = NewFileStart, end = NewFileEnd;
    if (name.compare(0, start.size(), start) != 0 || name.size() <= start.size() + end.size() ||
        name.compare(name.size() - end.size(), end.size(), end) != 0)
        return 0;
    return std::strtoul(name.c_str() + start.size(), nullptr, 10);
}

bool IsRunning(DWORD id) {
    const HANDLE process = OpenProcess(SYNCHRONIZE, FALSE, id);
    if (!process) return GetLastError() != ERROR_INVALID_PARAMETER;
    const bool isRunning = WaitForSingleObject(process, 0) == WAIT_TIMEOUT;
    CloseHandle(process);
    return isRunning;
}

// New files of processes that were killed. One that another computer has open cannot be deleted.
void RemoveLeftovers(const std::string& folder) {
    CDirectoryWalker walker(folder.empty() ? "." : folder.c_str());
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        const DWORD writer = GetWriter(walker.GetCurrent());
        if (writer != 0 && !IsRunning(writer)) DeleteFileA((folder + walker.GetCurrent()).c_str());
    }
}

// Creates a file that nobody else has. Its name is short, so that a long target name stays valid beside it.
std::FILE* CreateBeside(const std::string& folder, std::string& path) {
    static std::atomic<unsigned> counter{0};
    int file = -1;
    do {
        path = folder + NewFileStart + std::to_string(GetCurrentProcessId()) + "-" +
               std::to_string(counter++) + NewFileEnd;
        file = _open(path.c_str(), _O_WRONLY | _O_CREAT | _O_EXCL | _O_BINARY | _O_NOINHERIT,
                     _S_IREAD | _S_IWRITE);
    } while (file < 0 && errno == EEXIST);
    return file < 0 ? nullptr : _fdopen(file, "wb");
}

// Windows replaces no file that somebody reads just now, such as another module or a virus scanner. They are
// soon done.
bool Replace(const char* target, const char* path) {
    constexpr int Tries = 100;
    constexpr DWORD PauseMs = 10;
    for (int i = 0; i < Tries; ++i) {
        if (i > 0) Sleep(PauseMs);
        if (MoveFileExA(path, target, MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH)) return true;
        const DWORD error = GetLastError();
        if (error != ERROR_SHARING_VIOLATION && error != ERROR_ACCESS_DENIED) return false;
    }
    return false;
}

} // namespace

struct CFileWriter::Native {
    std::string target;
    std::string path;
    std::FILE* file = nullptr;
    bool ok = false;
};

CFileWriter::CFileWriter(const char* path, EReaders) : native_(std::make_unique<Native>()) {
    auto& native = *native_;
    if (path && *path) native.target = FindTarget(path);
    if (native.target.empty()) return;
    const std::string folder = native.target.substr(0, native.target.find_last_of("\\/:") + 1);
    RemoveLeftovers(folder);
    native.file = CreateBeside(folder, native.path);
    native.ok = native.file && std::setvbuf(native.file, nullptr, _IOFBF, BufferSize) == 0;
}

CFileWriter::~CFileWriter() {
    if (native_->file) std::fclose(native_->file);
    if (!native_->path.empty()) DeleteFileA(native_->path.c_str());
}

bool CFileWriter::Write(const char* data, size_t size) {
    auto& native = *native_;
    native.ok = native.ok && std::fwrite(data, 1, size, native.file) == size;
    return native.ok;
}

bool CFileWriter::Commit() {
    auto& native = *native_;
    if (!native.file) return false;
    const bool written = native.ok && std::fflush(native.file) == 0 && _commit(_fileno(native.file)) == 0;
    native.ok = false;
    if (std::fclose(std::exchange(native.file, nullptr)) != 0 || !written) return false;
    if (!Replace(native.target.c_str(), native.path.c_str())) return false;
    native.path.clear();
    return true;
}

} // namespace Brisk::System
