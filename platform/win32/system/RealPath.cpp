/*
 * Resolves a path to the name that the system reports for the opened file or folder, with links
 * followed. What exists is opened and asked directly. For a file that is still to be made, its
 * folder is resolved and the last name put back behind it. An empty result means that this failed.
 */
#include "core/system/RealPath.h"

#include "core/system/FilePath.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

namespace {

// Empty without a file.
std::string GetFinalPath(const std::string& path) {
    // Asks for no access to the contents, just for the name; the backup flag is what lets
    // CreateFileA open folders, too.
    const HANDLE file = CreateFileA(path.c_str(), 0, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE,
                                    nullptr, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
    if (file == INVALID_HANDLE_VALUE) return {};
    char real[MAX_PATH + 8];
    const DWORD length = GetFinalPathNameByHandleA(file, real, sizeof real, 0);
    CloseHandle(file);
    if (length == 0 || length >= sizeof real) return {};
    // The plain form, as other functions take it. Shares have none that is as short.
    const std::string text(real, length), prefix = R"(\\?\)";
    // "\\?\C:\a" has its colon at 5, right behind the drive letter, and becomes "C:\a";
    // "\\?\UNC\server\share" has none there and stays whole.
    const bool isPlain = text.rfind(prefix, 0) == 0 && text.find(':') == prefix.size() + 1;
    return isPlain ? text.substr(prefix.size()) : text;
}

} // namespace

std::string GetRealPath(const std::string& path) {
    if (path.empty()) return {};
    // A link to nothing is there itself.
    if (CFilePath::Exists(path.c_str())) return GetFinalPath(path);
    char full[MAX_PATH];
    const DWORD length = GetFullPathNameA(path.c_str(), sizeof full, full, nullptr);
    if (length == 0 || length >= sizeof full) return {};
    const std::string text(full, length);
    const size_t end = text.rfind(CFilePath::Separator) + 1;
    const std::string folder = GetFinalPath(text.substr(0, end));
    if (end == text.size() || !CFilePath::IsFolder(folder.c_str())) return {};
    CFilePath real(folder.c_str());
    real.Append(text.c_str() + end);
    return real.GetString();
}

} // namespace Brisk::System
