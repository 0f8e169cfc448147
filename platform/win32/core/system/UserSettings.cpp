#include "core/system/UserSettings.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

std::string GetSettingsKeyPath(const std::string& maker, const std::string& product,
                               const std::string& subKey) {
    const std::string key = "SOFTWARE\\" + maker + "\\" + product;
    return subKey.empty() ? key : key + "\\" + subKey;
}

bool SettingsKeyExists(const std::string& keyPath) {
    HKEY key;
    return RegOpenKeyExA(HKEY_CURRENT_USER, keyPath.c_str(), 0, KEY_READ, &key) == ERROR_SUCCESS &&
           RegCloseKey(key) == ERROR_SUCCESS;
}

std::string ReadSettingString(const std::string& keyPath, const std::string& name) {
    char text[255];
    DWORD size = sizeof text;
    const LSTATUS result =
        RegGetValueA(HKEY_CURRENT_USER, keyPath.c_str(), name.c_str(), RRF_RT_REG_SZ, nullptr, text, &size);
    return result == ERROR_SUCCESS ? text : "";
}

} // namespace Brisk::System
