#include "tests/support/TemporaryFolder.h"

#include <windows.h>

// The standard library of this compiler takes links for the folders that they lead to.
void TemporaryFolder::Remove(const std::filesystem::path& folder) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        const std::wstring path = entry.path().wstring();
        const DWORD attributes = GetFileAttributesW(path.c_str());
        if (attributes == INVALID_FILE_ATTRIBUTES) continue;
        if ((attributes & FILE_ATTRIBUTE_DIRECTORY) == 0)
            DeleteFileW(path.c_str());
        else if ((attributes & FILE_ATTRIBUTE_REPARSE_POINT) != 0)
            RemoveDirectoryW(path.c_str());
        else
            Remove(path);
    }
    RemoveDirectoryW(folder.wstring().c_str());
}
