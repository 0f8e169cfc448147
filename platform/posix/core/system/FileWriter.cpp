#include "core/system/FileWriter.h"

#include "core/system/DirectoryWalker.h"

#include <algorithm>
#include <atomic>
#include <cctype>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <string>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace Brisk::System {
namespace {

constexpr size_t BufferSize = 64 * 1024;
constexpr mode_t Everybody = 0666;
constexpr mode_t UserOnly = 0600;

std::string ResolveLinks(const char* path) {
    char* const resolved = ::realpath(path, nullptr);
    const std::string result = resolved ? resolved : path;
    std::free(resolved);
    return result;
}

std::string GetFolder(const std::string& path) {
    const size_t separator = path.rfind('/');
    return separator == std::string::npos ? "./" : path.substr(0, separator + 1);
}

constexpr const char* NewFileStart = ".save-";
constexpr const char* NewFileEnd = ".tmp";

bool IsNewFile(const std::string& name) {
    const std::string start = NewFileStart, end = NewFileEnd;
    return name.size() > start.size() + end.size() && name.compare(0, start.size(), start) == 0 &&
           name.compare(name.size() - end.size(), end.size(), end) == 0 &&
           std::isdigit(static_cast<unsigned char>(name[start.size()]));
}

// Writers keep their new file locked. One that is not was left by a process that was killed.
void RemoveLeftovers(const std::string& folder) {
    CDirectoryWalker walker(folder.c_str());
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        if (!IsNewFile(walker.GetCurrent())) continue;
        const std::string path = folder + walker.GetCurrent();
        const int file = ::open(path.c_str(), O_WRONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
        if (file < 0) continue;
        if (::flock(file, LOCK_EX | LOCK_NB) == 0) ::unlink(path.c_str());
        ::close(file);
    }
}

// False when somebody took the file for a leftover before it was locked.
bool LockNew(int file) {
    if (::flock(file, LOCK_EX) != 0 && errno == EINTR) return false;
    struct stat status {};
    return ::fstat(file, &status) != 0 || status.st_nlink > 0;
}

// Each try can fail by chance, but on a sound file system not that often.
constexpr int MaxTries = 100;

// Creates a file that nobody else has. Its name is short, so that a long target name stays valid beside it.
int CreateBeside(const std::string& folder, mode_t rights, std::string& path) {
    static std::atomic<unsigned> counter{0};
    for (int i = 0; i < MaxTries; ++i) {
        path =
            folder + NewFileStart + std::to_string(::getpid()) + "-" + std::to_string(counter++) + NewFileEnd;
        const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, rights);
        if (file >= 0) {
            if (LockNew(file)) return file;
            ::unlink(path.c_str());
            ::close(file);
        } else if (errno != EEXIST && errno != EINTR) {
            break;
        }
    }
    return -1;
}

bool WriteAll(int file, const char* data, size_t size) {
    while (size > 0) {
        const ssize_t written = ::write(file, data, std::min<size_t>(size, INT_MAX / 2));
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        data += written;
        size -= static_cast<size_t>(written);
    }
    return true;
}

// Some file systems cannot synchronise; that is no failed write.
bool Sync(int file) {
    int result = 0;
    do {
        result = ::fsync(file);
    } while (result != 0 && errno == EINTR);
    return result == 0 || errno == EINVAL || errno == ENOTSUP;
}

} // namespace

struct CFileWriter::Native {
    std::string target;
    std::string path;
    std::string buffer;
    int file = -1;
    bool ok = false;

    bool Open(const char* name, mode_t rights) {
        if (!name || !*name) return false;
        target = ResolveLinks(name);
        struct stat old {};
        const bool exists = ::stat(target.c_str(), &old) == 0;
        if (exists && (!S_ISREG(old.st_mode) || ::access(target.c_str(), W_OK) != 0)) return false;
        const std::string folder = GetFolder(target);
        RemoveLeftovers(folder);
        file = CreateBeside(folder, rights, path);
        if (file < 0) return false;
        return !exists || KeepAccess(old, rights);
    }

    // The new file opens for whom the old one did. Only the superuser can give a file away; for anybody else
    // it was theirs or becomes theirs.
    bool KeepAccess(const struct stat& old, mode_t rights) const {
        const bool sameOwner = ::fchown(file, old.st_uid, old.st_gid) == 0;
        const mode_t kept = rights == UserOnly ? UserOnly : sameOwner ? 07777 : 0777;
        return ::fchmod(file, old.st_mode & kept) == 0;
    }

    bool Flush() {
        ok = ok && WriteAll(file, buffer.data(), buffer.size());
        buffer.clear();
        return ok;
    }

    // Some file systems tell only when a file is closed that it could not be written. It stays open, and so
    // locked, until it has its name.
    bool PutInPlace() {
        const int copy = ::dup(file);
        if (copy >= 0 && ::close(copy) != 0 && errno != EINTR) return false;
        if (::rename(path.c_str(), target.c_str()) != 0) return false;
        path.clear();
        return true;
    }
};

CFileWriter::CFileWriter(const char* path, EReaders readers) : native_(std::make_unique<Native>()) {
    native_->ok = native_->Open(path, readers == EReaders::User ? UserOnly : Everybody);
    native_->buffer.reserve(BufferSize);
}

CFileWriter::~CFileWriter() {
    if (native_->file < 0) return;
    if (!native_->path.empty()) ::unlink(native_->path.c_str());
    ::close(native_->file);
}

bool CFileWriter::Write(const char* data, size_t size) {
    auto& native = *native_;
    if (native.buffer.size() + size > BufferSize) native.Flush();
    if (!native.ok) return false;
    if (size >= BufferSize)
        native.ok = WriteAll(native.file, data, size);
    else
        native.buffer.append(data, size);
    return native.ok;
}

bool CFileWriter::Commit() {
    auto& native = *native_;
    if (native.file < 0) return false;
    const bool written = native.Flush() && Sync(native.file);
    native.ok = false;
    if (!written || !native.PutInPlace()) return false;
    ::close(std::exchange(native.file, -1));

    // The new file is in place. Its name reaches the disk at once where the folder can be synchronised.
    const int folder = ::open(GetFolder(native.target).c_str(), O_RDONLY | O_CLOEXEC);
    if (folder >= 0) {
        Sync(folder);
        ::close(folder);
    }
    return true;
}

} // namespace Brisk::System
