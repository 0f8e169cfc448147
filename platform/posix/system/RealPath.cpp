#include "core/system/RealPath.h"

#include "core/system/FilePath.h"

#include <cerrno>
#include <cstdlib>
#include <memory>
#include <sys/stat.h>

namespace Brisk::System {

std::string GetRealPath(const std::string& path) {
    if (path.empty()) return {};
    if (const std::unique_ptr<char, void (*)(void*)> real(realpath(path.c_str(), nullptr), std::free); real)
        return real.get();
    struct stat status;
    const size_t end = path.rfind('/') + 1;
    if (errno != ENOENT || lstat(path.c_str(), &status) == 0 || end == path.size()) return {};
    const std::string folder = GetRealPath(end ? path.substr(0, end) : ".");
    // Of folders none may be missing.
    if (!CFilePath::IsFolder(folder.c_str())) return {};
    return (folder == "/" ? folder : folder + "/") + path.substr(end);
}

} // namespace Brisk::System
