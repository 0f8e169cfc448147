#include "core/system/FileWriter.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <string>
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

// Creates a file that nobody else has. Its name is short, so that a long target name stays valid beside it.
int CreateBeside(const std::string& folder, mode_t rights, std::string& path) {
    static std::atomic<unsigned> counter{0};
    int file = -1;
    do {
        path = folder + ".save-" + std::to_string(::getpid()) + "-" + std::to_string(counter++) + ".tmp";
        file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, rights);
    } while (file < 0 && (errno == EEXIST || errno == EINTR));
    return file;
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
        file = CreateBeside(GetFolder(target), rights, path);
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

    bool Close() {
        const int closing = std::exchange(file, -1);
        return ::close(closing) == 0 || errno == EINTR;
    }
};

CFileWriter::CFileWriter(const char* path, EReaders readers) : native_(std::make_unique<Native>()) {
    native_->ok = native_->Open(path, readers == EReaders::User ? UserOnly : Everybody);
    native_->buffer.reserve(BufferSize);
}

CFileWriter::~CFileWriter() {
    if (native_->file >= 0) native_->Close();
    if (!native_->path.empty()) ::unlink(native_->path.c_str());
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
    if (!native.Close() || !written) return false;
    if (::rename(native.path.c_str(), native.target.c_str()) != 0) return false;
    native.path.clear();

    // The new file is in place. Its name reaches the disk at once where the folder can be synchronised.
    const int folder = ::open(GetFolder(native.target).c_str(), O_RDONLY | O_CLOEXEC);
    if (folder >= 0) {
        Sync(folder);
        ::close(folder);
    }
    return true;
}

} // namespace Brisk::System
