#include "core/system/SystemInfo.h"
#include "core/system/FilePath.h"
#include "platform/win32/Text.h"
#include "platform/win32/WindowsApi.h"

#include <sstream>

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
    const std::wstring wide(reinterpret_cast<const wchar_t*>(text));
    return IsInCodePage(wide) ? ToCodePage(wide) : GetNarrowText(wide);
}

std::string GetTemporaryFolder() {
    wchar_t path[MAX_PATH + 1];
    DWORD length = GetTempPathW(std::size(path), path);
    if (length >= std::size(path)) return {};
    while (length > 0 && path[length - 1] == '\\')
        --length;
    return GetNarrowPath({path, length});
}

bool IsPathExpressible(const char* path) {
    // Each name has its own encoding.
    std::istringstream names(path ? path : "");
    for (std::string name, folder; std::getline(names, name, '\\'); folder += name + '\\') {
        // One in the code page may look like UTF-8: what is there shows which it is.
        if (!IsInCodePage(GetWideText(name.c_str())) && !CFilePath::Exists((folder + name).c_str()))
            return false;
    }
    return true;
}

} // namespace Brisk::System
