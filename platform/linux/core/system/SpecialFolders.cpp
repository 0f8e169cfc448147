#include "core/system/SpecialFolders.h"

#include <cstdlib>

namespace Brisk::System {
namespace {

std::string GetAbsolutePath(const char* variable) {
    // Relative folders are to be ignored.
    const char* const path = std::getenv(variable);
    return path && path[0] == '/' ? path : std::string();
}

std::string GetBaseFolder(const char* variable, const char* underHome) {
    const std::string folder = GetAbsolutePath(variable);
    if (!folder.empty()) return folder;
    const std::string home = GetAbsolutePath("HOME");
    return home.empty() ? home : home + underHome;
}

} // namespace

std::string GetUserAppDataFolder() { return GetBaseFolder("XDG_CONFIG_HOME", "/.config"); }

std::string GetUserDocumentsFolder() { return GetBaseFolder("XDG_DATA_HOME", "/.local/share"); }

std::string GetProgramFilesFolder() { return "/opt"; }
std::string GetProgramFiles64Folder() { return GetProgramFilesFolder(); }
std::string GetProgramFiles32Folder() { return GetProgramFilesFolder(); }

} // namespace Brisk::System
