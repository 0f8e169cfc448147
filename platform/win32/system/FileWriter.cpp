#include "core/system/FileWriter.h"
#include "platform/win32/WindowsApi.h"

#include <atomic>
#include <cstdio>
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
        char linked[MAX_PATH];
        const DWORD length = GetFinalPathNameByHandleA(file, linked, sizeof linked, 0);
        target = length < sizeof linked ? std::string(linked, length) : std::string();
    }
    CloseHandle(file);
    return target;
}

// Creates a file that nobody else has. Its name is short, so that a long target name stays valid beside it.
std::FILE* CreateBeside(const std::string& target, std::string& path) {
    static std::atomic<unsigned> counter{0};
    const std::string folder = target.substr(0, target.find_last_of("\\/:") + 1);
    int file = -1;
    do {
        path = folder + ".save-" + std::to_string(GetCurrentProcessId()) + "-" + std::to_string(counter++) +
               ".tmp";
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
    native.file = CreateBeside(native.target, native.path);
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
