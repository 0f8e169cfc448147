/*
 * Checks, resolves and creates paths and walks through folders with POSIX calls. A walker holds
 * its folder open from First until the entries run out, Stop is called or the walker is destroyed.
 */
#include "core/system/DirectoryWalker.h"
#include "core/system/FilePath.h"

#include <dirent.h>
#include <errno.h>
#include <memory>
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Brisk::System {

bool CFilePath::Exists(const char* path) { return path && access(path, F_OK) == 0; }

bool CFilePath::IsFolder(const char* path) {
    struct stat status;
    return path && stat(path, &status) == 0 && S_ISDIR(status.st_mode);
}

bool CFilePath::IsFile(const char* path) {
    struct stat status;
    return path && stat(path, &status) == 0 && S_ISREG(status.st_mode);
}

// What exists goes through realpath. For a missing name the function calls itself on the folder
// and appends the name: where /a links to /b, /a/new/x gives /b/new/x, even if new is missing too.
std::string CFilePath::Resolve(const char* path) {
    if (!path || !*path) return {};
    if (const std::unique_ptr<char, void (*)(void*)> real(realpath(path, nullptr), std::free); real)
        return real.get();
    // Only a missing name may be completed; after other errors, such as a denied folder, the
    // result is empty.
    if (errno != ENOENT) return {};
    CFilePath missing(path);
    missing.RemoveTrailingSeparators();
    const std::string text = missing.GetString();
    // Without a slash rfind gives npos, and adding 1 wraps it to 0: the whole text is the name,
    // and its folder is the current one.
    const size_t nameStart = text.rfind('/') + 1;
    const std::string name = text.substr(nameStart);
    struct stat status;
    // Whoever writes to a link to nothing makes a file elsewhere.
    if (name == "." || name == ".." || lstat(text.c_str(), &status) == 0) return {};
    const std::string folder = Resolve(nameStart ? text.substr(0, nameStart).c_str() : ".");
    if (folder.empty()) return {};
    return (folder == "/" ? folder : folder + "/") + name;
}

bool CFilePath::CreateFolder(const char* path) {
    if (!path) return false;
    // The name may also be taken by a file.
    return mkdir(path, S_IRWXU) == 0 || (errno == EEXIST && IsFolder(path));
}

struct CDirectoryWalker::Search {
    explicit Search(DIR* openFolder) : folder(openFolder) {}
    Search(const Search&) = delete;
    Search& operator=(const Search&) = delete;
    ~Search() { closedir(folder); }

    DIR* folder;
    const dirent* entry = nullptr;
};

CDirectoryWalker::CDirectoryWalker(const char* folder) : folder_(folder) {}
// A copy takes the folder but not the position; it needs its own First.
CDirectoryWalker::CDirectoryWalker(const CDirectoryWalker& other)
    : CDirectoryWalker(other.folder_.GetString()) {}
CDirectoryWalker::~CDirectoryWalker() = default;

void CDirectoryWalker::Stop() { search_.reset(); }

void CDirectoryWalker::First() {
    Stop();
    DIR* const folder = opendir(folder_.GetString());
    if (!folder) return;
    search_ = std::make_unique<Search>(folder);
    Next();
}

void CDirectoryWalker::Next() {
    if (!search_) return;
    search_->entry = readdir(search_->folder);
    // Closes the folder at once after the last entry, so that GetCurrent gives null from then on.
    if (!search_->entry) Stop();
}

// The text belongs to the open folder, so copy it before the next step. The entries "." and ".."
// come up too.
const char* CDirectoryWalker::GetCurrent() const { return search_ ? search_->entry->d_name : nullptr; }

} // namespace Brisk::System
