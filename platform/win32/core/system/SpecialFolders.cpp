#include "core/system/SpecialFolders.h"
#include "platform/win32/Text.h"
#include "platform/win32/WindowsApi.h"

#include <shlobj.h>

namespace Brisk::System {
namespace {

// Makes the folder when it is missing.
std::string GetFolder(int kind) {
    wchar_t path[MAX_PATH] = L"";
    const HRESULT result = SHGetFolderPathW(nullptr, kind | CSIDL_FLAG_CREATE, nullptr, 0, path);
    return result == S_OK ? GetNarrowPath(path) : "";
}

} // namespace

std::string GetCommonAppDataFolder() { return GetFolder(CSIDL_COMMON_APPDATA); }
std::string GetUserAppDataFolder() { return GetFolder(CSIDL_APPDATA); }
std::string GetUserDocumentsFolder() { return GetFolder(CSIDL_PERSONAL); }
std::string GetProgramFilesFolder() { return GetFolder(CSIDL_PROGRAM_FILES); }
std::string GetProgramFiles64Folder() { return GetProgramFilesFolder(); }
std::string GetProgramFiles32Folder() { return GetFolder(CSIDL_PROGRAM_FILESX86); }

} // namespace Brisk::System
