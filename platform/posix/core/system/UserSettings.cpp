#include "core/system/UserSettings.h"

#include "core/system/SpecialFolders.h"

#include <fstream>

namespace Brisk::System {
namespace {

std::string Trim(const std::string& text) {
    constexpr const char* kBlanks = " \t\r";
    const size_t first = text.find_first_not_of(kBlanks);
    return first == text.npos ? std::string()
                              : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

} // namespace

std::string GetSettingsKeyPath(const std::string& maker, const std::string& product,
                               const std::string& subKey) {
    const std::string folder = GetUserAppDataFolder();
    if (folder.empty()) return {};
    const std::string key = folder + "/" + maker + "/" + product;
    return (subKey.empty() ? key : key + "/" + subKey) + ".conf";
}

bool SettingsKeyExists(const std::string& keyPath) { return std::ifstream(keyPath).is_open(); }

std::string ReadSettingString(const std::string& keyPath, const std::string& name) {
    std::ifstream file(keyPath);
    for (std::string line; std::getline(file, line);) {
        const size_t separator = line.find('=');
        if (separator != line.npos && Trim(line.substr(0, separator)) == name) {
            return Trim(line.substr(separator + 1));
        }
    }
    return {};
}

} // namespace Brisk::System
