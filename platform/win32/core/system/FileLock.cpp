#include "core/system/FileLock.h"
#include "core/CharString.h"
#include "platform/win32/WindowsApi.h"

#include <algorithm>
#include <cstdint>
#include <string>

namespace Brisk::System {
namespace {

// The same for every way to write the path. Windows takes no '\' in a name and no long names; paths that end
// alike share a lock, which only makes them wait.
std::string GetLockName(const char* path) {
    constexpr size_t MaxLength = 200;
    char full[MAX_PATH];
    const DWORD length = path ? GetFullPathNameA(path, sizeof full, full, nullptr) : 0;
    if (length == 0 || length >= sizeof full) return {};
    CharLowerA(full);
    std::string name(full, length);
    std::replace(name.begin(), name.end(), '\\', '/');
    return "Local\\Brisk file " + name.substr(name.size() - std::min(name.size(), MaxLength));
}

// Only the lower half of a handle is ever in use.
HANDLE ToHandle(int handle) { return reinterpret_cast<HANDLE>(static_cast<intptr_t>(handle)); }

} // namespace

CFileLock::CFileLock(const char* path) : handle_(0) {
    const std::string name = GetLockName(path);
    if (name.empty()) return;
    const HANDLE mutex = CreateMutexA(nullptr, FALSE, name.c_str());
    handle_ = static_cast<int>(reinterpret_cast<intptr_t>(mutex));
    if (mutex) WaitForSingleObject(mutex, INFINITE);
}

CFileLock::~CFileLock() {
    if (!handle_) return;
    ReleaseMutex(ToHandle(handle_));
    CloseHandle(ToHandle(handle_));
}

} // namespace Brisk::System
