#include "core/system/SystemInfo.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

// To a host without a manifest Windows names an older version than it has.
std::string GetSystemVersion() {
    OSVERSIONINFOA version{};
    version.dwOSVersionInfoSize = sizeof version;
    if (!GetVersionExA(&version)) return "Windows";
    return "Windows/" + std::to_string(version.dwMajorVersion) + "." + std::to_string(version.dwMinorVersion);
}

const char* GetInterfaceFamily() { return "Windows"; }

std::string GetNarrowText(const char16_t* text) {
    const auto* const wide = reinterpret_cast<const wchar_t*>(text);
    const int size = WideCharToMultiByte(CP_ACP, 0, wide, -1, nullptr, 0, nullptr, nullptr);
    if (size <= 0) return {};
    std::string narrow(static_cast<size_t>(size), 0);
    WideCharToMultiByte(CP_ACP, 0, wide, -1, narrow.data(), size, nullptr, nullptr);
    narrow.pop_back();
    return narrow;
}

std::string GetTemporaryFolder() {
    char path[MAX_PATH + 1];
    DWORD length = GetTempPathA(sizeof path, path);
    if (length >= sizeof path) return {};
    while (length > 0 && path[length - 1] == '\\')
        --length;
    return std::string(path, length);
}

} // namespace Brisk::System
