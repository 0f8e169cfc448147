/*
 * Finds the path of the running program, or of the module that holds a given address. The second
 * constructor asks dladdr for the module and falls back to the program's path when there is no
 * answer.
 */
#include "core/system/ModuleLocation.h"

#include <dlfcn.h>

#include <filesystem>
#include <string>

#ifdef __APPLE__
#include <mach-o/dyld.h>
#else
#include <sys/auxv.h>
#include <unistd.h>
#endif

namespace Brisk::System {
namespace {

#ifdef __APPLE__

std::string GetExecutablePath() {
    uint32_t size = 0;
    // This call fails for want of room but stores the size needed, closing null included. That
    // null stays in the string until the constructors pass it on through c_str().
    _NSGetExecutablePath(nullptr, &size);
    std::string path(size, 0);
    return _NSGetExecutablePath(path.data(), &size) == 0 ? path : std::string();
}

bool IsExecutable(const Dl_info&) { return false; }

#else

std::string GetExecutablePath() {
    std::string path(256, 0);
    for (;;) {
        const ssize_t length = readlink("/proc/self/exe", path.data(), path.size());
        if (length < 0) return {};
        // readlink cuts a long path without an error, so a full buffer counts as cut: 256 bytes of
        // 256 lead to another try with 512.
        if (static_cast<size_t>(length) < path.size()) return path.substr(0, static_cast<size_t>(length));
        path.resize(path.size() * 2);
    }
}

// The loader knows the program only by the name that it was called with.
bool IsExecutable(const Dl_info& module) {
    Dl_info program;
    // The program headers lie within the program itself, so their address leads to its base.
    return dladdr(reinterpret_cast<void*>(getauxval(AT_PHDR)), &program) != 0 &&
           program.dli_fbase == module.dli_fbase;
}

#endif

// A library that was loaded by a relative path is known by that path.
std::string GetLibraryPath(const Dl_info& module) {
    std::error_code error;
    const std::filesystem::path path = module.dli_fname;
    return path.is_absolute() ? path : std::filesystem::absolute(path, error).lexically_normal();
}

} // namespace

CModuleLocation::CModuleLocation() : path_(GetExecutablePath().c_str()) {}

CModuleLocation::CModuleLocation(const void* code) {
    Dl_info module;
    // Null stands for the module that this code is linked into.
    const void* const address = code ? code : reinterpret_cast<const void*>(&GetExecutablePath);
    const bool found = dladdr(address, &module) != 0 && module.dli_fname;
    if (found) baseAddress_ = module.dli_fbase;
    path_ = (found && !IsExecutable(module) ? GetLibraryPath(module) : GetExecutablePath()).c_str();
}

} // namespace Brisk::System
