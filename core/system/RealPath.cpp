/*
 * Resolves both paths before it compares them as text.
 */
#include "core/system/RealPath.h"

#include "core/system/FilePath.h"
#include "core/system/SpecialFolders.h"

namespace Brisk::System {

bool LeadsInto(const std::string& path, const std::string& folder) {
    const std::string inner = GetRealPath(path);
    CFilePath outer(GetRealPath(folder).c_str());
    if (!CFilePath::IsFolder(outer.GetString())) return false;
    // With the separator, /a/skin does not count as the start of /a/skins/x; the test for a longer
    // size leaves out the folder itself.
    outer.AddTrailingSeparator();
    const std::string start = outer.GetString();
    return inner.size() > start.size() && inner.compare(0, start.size(), start) == 0;
}

bool IsUserSetting(const std::string& path) { return LeadsInto(path, GetUserAppDataFolder()); }

} // namespace Brisk::System
