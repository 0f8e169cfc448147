#include "core/system/FileLock.h"

#include <cerrno>
#include <fcntl.h>
#include <string>
#include <sys/file.h>
#include <unistd.h>

namespace Brisk::System {

// The lock lies on the folder, for saving puts a new file in the place of the old one.
CFileLock::CFileLock(const char* path) {
    const std::string file = path ? path : "";
    const std::string folder = file.substr(0, file.rfind('/') + 1);
    handle_ = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    while (handle_ >= 0 && ::flock(handle_, LOCK_EX) != 0 && errno == EINTR) {
    }
}

CFileLock::~CFileLock() {
    if (handle_ >= 0) ::close(handle_);
}

} // namespace Brisk::System
