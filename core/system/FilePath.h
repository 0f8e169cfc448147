#pragma once

#include "core/CharString.h"

#include <filesystem>
#include <string>

namespace Brisk::System {

// A path as text, with the separator of the system: '/', on Windows '\'. Texts returned as `char*` are new
// arrays that the caller frees with delete[]. Null arguments read as empty.
class CFilePath {
public:
    static constexpr char Separator = static_cast<char>(std::filesystem::path::preferred_separator);

    CFilePath(const char* path = nullptr) : path_(path) {}

    // As the operations of CCharString.
    void Adopt(char* path) { path_.Adopt(path); }
    char* Detach() { return path_.Detach(); }
    const char* GetString() const { return path_.GetString(); }

    // On Windows a bare drive root is relative.
    bool IsAbsolute() const;

    // Everything up to the last separator, which is included.
    char* GetFolder() const;
    // From the last dot of the path on, the dot included, even when that dot belongs to a folder.
    char* GetExtension() const;
    // The last component; a separator at the end is skipped.
    char* GetFileName() const;
    char* GetFileNameWithoutExtension() const;

    // Nothing happens when the path has no dot.
    void InsertBeforeExtension(const char* text);
    void Append(const char* component);
    void AddTrailingSeparator();
    void RemoveTrailingSeparators();
    // To '/' on every system: the form in which paths are stored.
    void ConvertSeparators();

    // Uses the system's separators and drops empty components. Dots stay.
    void Normalize();
    // Normalizes and removes the last component, or adds ".." when there is none to remove.
    void GoToParent();
    // Puts the base folder before a relative path; false when the path is absolute.
    bool MakeAbsolute(const char* base);
    // Normalizes and removes the base folder, whatever its letter case; false when the path lies elsewhere.
    bool MakeRelative(const char* base);

    // A file or a folder.
    static bool Exists(const char* path);
    static bool IsFolder(const char* path);
    // An ordinary one. To read a device or a pipe may take forever.
    static bool IsFile(const char* path);
    // True also when the folder exists already. The parent must exist, except on Windows.
    static bool CreateFolder(const char* path);
    static bool CreateFolderRecursive(const char* path);
    // The absolute path behind links and dots. The last components may be missing, as those of a new file.
    // Empty when there is no telling, and for a link to nothing. Network paths are not looked at, for that
    // would sign in at a server of anybody's choice.
    static std::string Resolve(const char* path);
    // The folder itself or something in it, wherever links lead.
    static bool IsInside(const char* path, const char* folder);
    // With which a network path starts: \\server. Empty for others, and where the system has no such paths.
    static std::string GetServer(const char* path);
    // Only Windows has the rest. The first two replace an existing destination.
    static bool CopyFile(const char* source, const char* destination);
    static bool CopyFolder(const char* source, const char* destination);
    static bool Delete(const char* path);

private:
    Core::CCharString path_;
};

} // namespace Brisk::System
