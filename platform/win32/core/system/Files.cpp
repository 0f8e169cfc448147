#include "core/system/DirectoryWalker.h"
#include "core/system/FilePath.h"
#include "platform/win32/Text.h"
#include "platform/win32/WindowsApi.h"

#include <shlobj.h>

#include <cstdio>
#include <cstring>
#include <iterator>
#include <string>

namespace Brisk::System {
namespace {

// The shell makes folders by their full path only. Empty when there is none.
std::string GetFullPath(const char* path) {
    CFilePath normal(path);
    normal.Normalize();
    char full[MAX_PATH];
    const DWORD length = GetFullPathNameA(normal.GetString(), sizeof full, full, nullptr);
    return length < sizeof full ? std::string(full, length) : std::string();
}

// Opens a file, a folder or a device to ask about it, not to read it.
HANDLE Look(const char* path) {
    constexpr DWORD Anybody = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
    return CreateFileA(path, 0, Anybody, nullptr, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
}

// Behind links, and with long names. Empty when there is no such file, or no way to write its path.
std::string GetFinalPath(const std::string& path) {
    const std::wstring local = LR"(\\?\)", server = LR"(\\?\UNC\)";
    const HANDLE file = Look(path.c_str());
    if (file == INVALID_HANDLE_VALUE) return {};
    wchar_t text[MAX_PATH + 8];
    const DWORD length = GetFinalPathNameByHandleW(file, text, std::size(text), FILE_NAME_NORMALIZED);
    CloseHandle(file);
    if (length == 0 || length >= std::size(text)) return {};
    std::wstring found(text, length);
    if (found.compare(0, server.size(), server) == 0)
        found.replace(0, server.size(), LR"(\\)");
    else if (found.compare(0, local.size(), local) == 0)
        found.erase(0, local.size());
    const std::string narrow = GetNarrowPath(found);
    return narrow.find('?') == std::string::npos ? narrow : "";
}

std::string Join(const char* folder, const char* name) {
    CFilePath path(folder);
    path.Append(name);
    return path.GetString();
}

} // namespace

bool CFilePath::Exists(const char* path) {
    return path && GetFileAttributesA(path) != INVALID_FILE_ATTRIBUTES;
}

bool CFilePath::IsFolder(const char* path) {
    const DWORD attributes = path ? GetFileAttributesA(path) : INVALID_FILE_ATTRIBUTES;
    return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY);
}

bool CFilePath::IsFile(const char* path) {
    const HANDLE file = path && !IsFolder(path) ? Look(path) : INVALID_HANDLE_VALUE;
    if (file == INVALID_HANDLE_VALUE) return false;
    const DWORD type = GetFileType(file);
    CloseHandle(file);
    return type == FILE_TYPE_DISK;
}

std::string CFilePath::Resolve(const char* path) {
    const std::string full = GetFullPath(path);
    CFilePath result(full.c_str());
    // The part that is there, and what may be made in it.
    for (size_t end = full.size(); GetServer(full.c_str()).empty(); end = full.rfind(Separator, end - 1)) {
        if (end == std::string::npos || end == 0) return {};
        std::string known = full.substr(0, end);
        if (known.back() == ':') known += Separator;
        CFilePath found(GetFinalPath(known).c_str());
        if (*found.GetString()) {
            found.RemoveTrailingSeparators();
            result = (found.GetString() + full.substr(end)).c_str();
            break;
        }
        // Whoever writes to a link to nothing makes a file elsewhere.
        if (Exists(known.c_str())) return {};
    }
    result.RemoveTrailingSeparators();
    const std::string text = result.GetString();
    return !text.empty() && text.back() == ':' ? text + Separator : text;
}

bool CFilePath::CreateFolder(const char* path) {
    const int result = SHCreateDirectoryExA(nullptr, GetFullPath(path).c_str(), nullptr);
    // The name may also be taken by a file.
    return result == ERROR_SUCCESS ||
           ((result == ERROR_FILE_EXISTS || result == ERROR_ALREADY_EXISTS) && IsFolder(path));
}

bool CFilePath::CopyFile(const char* source, const char* destination) {
    return source && destination && CopyFileA(source, destination, FALSE);
}

bool CFilePath::CopyFolder(const char* source, const char* destination) {
    // A folder that is copied into itself would never end.
    if (!IsFolder(source) || IsInside(destination, source)) return false;
    CreateFolder(destination);
    if (!IsFolder(destination)) return false;

    bool copied = true;
    CDirectoryWalker walker(source);
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        const char* const name = walker.GetCurrent();
        if (std::strcmp(name, ".") == 0 || std::strcmp(name, "..") == 0) continue;
        const std::string from = Join(source, name), to = Join(destination, name);
        const auto copy = IsFolder(from.c_str()) ? &CopyFolder : &CopyFile;
        copied = copy(from.c_str(), to.c_str()) && copied;
    }
    return copied;
}

bool CFilePath::Delete(const char* path) { return path && std::remove(path) == 0; }

struct CDirectoryWalker::Search {
    explicit Search(const std::string& folderPath)
        : folder(FromCodePage(folderPath)), handle(FindFirstFileW((folder + L'*').c_str(), &entry)) {
        ReadName();
    }
    Search(const Search&) = delete;
    Search& operator=(const Search&) = delete;
    ~Search() {
        if (handle != INVALID_HANDLE_VALUE) FindClose(handle);
    }
    void ReadName() {
        if (handle != INVALID_HANDLE_VALUE) name = GetNarrowName(folder, entry.cFileName);
    }

    const std::wstring folder;
    WIN32_FIND_DATAW entry;
    HANDLE handle;
    std::string name;
};

CDirectoryWalker::CDirectoryWalker(const char* folder) : folder_(folder) {}
CDirectoryWalker::CDirectoryWalker(const CDirectoryWalker& other)
    : CDirectoryWalker(other.folder_.GetString()) {}
CDirectoryWalker::~CDirectoryWalker() = default;

void CDirectoryWalker::Stop() { search_.reset(); }

void CDirectoryWalker::First() {
    search_ = std::make_unique<Search>(Join(folder_.GetString(), ""));
    if (search_->handle == INVALID_HANDLE_VALUE) Stop();
}

void CDirectoryWalker::Next() {
    if (!search_) return;
    if (FindNextFileW(search_->handle, &search_->entry))
        search_->ReadName();
    else
        Stop();
}

const char* CDirectoryWalker::GetCurrent() const { return search_ ? search_->name.c_str() : nullptr; }

} // namespace Brisk::System
