#include "core/system/SpecialFolders.h"

#include "core/system/FilePath.h"

namespace Brisk::System {

bool IsUserSetting(const char* path, const char* skinFolder) {
    const std::string settings = GetUserAppDataFolder();
    // A folder around all settings is nobody's own.
    const bool isOwn =
        CFilePath::IsInside(path, skinFolder) && !CFilePath::IsInside(settings.c_str(), skinFolder);
    return !isOwn && CFilePath::IsInside(path, settings.c_str());
}

} // namespace Brisk::System
