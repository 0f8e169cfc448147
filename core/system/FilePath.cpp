/*
 * Edits paths as text and answers questions about where they lie. The helpers work on views and
 * strings, and the methods copy their results back into path_ or into new arrays. Normalized gives
 * the common form on which going to the parent, making relative, and finding a server rely.
 * IsInside compares resolved paths instead, because text alone does not show where links lead.
 */
#include "core/system/FilePath.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace Brisk::System {
namespace {

constexpr char separator = CFilePath::Separator;
constexpr bool hasDrives = separator == '\\';
constexpr size_t none = std::string_view::npos;

bool EndsWithSeparator(std::string_view path) { return !path.empty() && path.back() == separator; }

char* Copy(std::string_view text) {
    char* const copy = new char[text.size() + 1];
    *std::copy(text.begin(), text.end(), copy) = 0;
    return copy;
}

// Separators at the end are cut first, so "a/b//" gives "b". Without any separator rfind returns
// npos, and npos + 1 wraps to 0, which keeps the whole text. A path of separators alone gives an
// empty view.
std::string_view GetLastComponent(std::string_view path) {
    const size_t last = path.find_last_not_of(separator);
    if (last == none) return {};
    path = path.substr(0, last + 1);
    return path.substr(path.rfind(separator) + 1);
}

// Drops a separator that follows another, so "a//b/" becomes "a/b/". With drives the second
// character is exempt: "//server//x" becomes "\\server\x".
std::string Normalized(std::string_view path) {
    const char foreign = hasDrives ? '/' : '\\';
    std::string result;
    result.reserve(path.size());
    for (char c : path) {
        if (c == foreign) c = separator;
        // A pair at the start names a network path.
        const bool repeated =
            c == separator && EndsWithSeparator(result) && !(hasDrives && result.size() == 1);
        if (!repeated) result += c;
    }
    // The system's own way to write \\?\, which lets a path go to any server and device, too.
    if (hasDrives && result.compare(0, 4, R"(\??\)") == 0) result[1] = separator;
    return result;
}

std::string WithTrailingSeparator(std::string path) {
    if (!EndsWithSeparator(path)) path += separator;
    return path;
}

bool EqualInAnyCase(const std::string& a, const std::string& b) {
    Core::CCharString lowerA(a.c_str()), lowerB(b.c_str());
    lowerA.ToLower();
    lowerB.ToLower();
    return lowerA == lowerB;
}

} // namespace

bool CFilePath::IsAbsolute() const {
    const std::string_view path = GetString();
    if (!hasDrives) return !path.empty() && path[0] == separator;
    const bool network = path.size() > 2 && path[0] == separator && path[1] == separator;
    // "C:\a" is absolute, while "C:\" has just three characters and is not.
    return network || (path.size() > 3 && path[1] == ':' && path[2] == separator);
}

char* CFilePath::GetFolder() const {
    const std::string_view path = GetString();
    return Copy(path.substr(0, path.rfind(separator) + 1));
}

char* CFilePath::GetExtension() const {
    const std::string_view path = GetString();
    // Without a dot, rfind gives npos, for which substr would throw; the minimum turns it into the
    // end of the path, and so into an empty extension.
    return Copy(path.substr(std::min(path.rfind('.'), path.size())));
}

char* CFilePath::GetFileName() const { return Copy(GetLastComponent(GetString())); }

char* CFilePath::GetFileNameWithoutExtension() const {
    const std::string_view name = GetLastComponent(GetString());
    return Copy(name.substr(0, name.rfind('.')));
}

void CFilePath::InsertBeforeExtension(const char* text) {
    std::string path = GetString();
    const size_t dot = path.rfind('.');
    if (dot == none || !text) return;
    path_ = path.insert(dot, text).c_str();
}

void CFilePath::Append(const char* component) {
    // An empty path gets no separator, so the component stays relative instead of moving to the
    // root.
    AddTrailingSeparator();
    path_.Append(component);
}

void CFilePath::AddTrailingSeparator() {
    if (!path_.IsEmpty()) path_ = WithTrailingSeparator(GetString()).c_str();
}

void CFilePath::RemoveTrailingSeparators() {
    const std::string_view path = GetString();
    // A path of separators alone becomes empty, as npos + 1 is 0.
    path_.Truncate(static_cast<int>(path.find_last_not_of(separator) + 1));
}

void CFilePath::ConvertSeparators() {
    std::string path = GetString();
    std::replace(path.begin(), path.end(), '\\', '/');
    path_ = path.c_str();
}

void CFilePath::Normalize() { path_ = Normalized(GetString()).c_str(); }

// Works by text alone, without asking the disk. "a/b" becomes "a" and "a/b/" becomes "a/". A last
// "." names the same folder, so it is removed and the loop goes on: "a/b/." also becomes "a".
void CFilePath::GoToParent() {
    std::string path = Normalized(GetString());
    for (;;) {
        // A separator at the end stays at the end of the parent.
        const bool isFolder = EndsWithSeparator(path);
        const size_t end = path.size() - isFolder;
        const size_t before = end == 0 ? none : path.rfind(separator, end - 1);
        const size_t cut = before == none ? none : before + isFolder;
        const bool hasComponent = !isFolder || before != none;
        // With no separator before it the component starts at 0, because npos + 1 wraps, and the
        // length comes out as end.
        const std::string component = hasComponent ? path.substr(before + 1, end - before - 1) : "";

        // Three cases get ".." added: a last "..", whose removal would lead down instead of up; a
        // cut at 0, which would turn "/a" into an empty path; and a lone name, so that "a" becomes
        // "a/..".
        if (component == ".." || cut == 0 || (cut == none && component != ".")) {
            if (!path.empty()) path = WithTrailingSeparator(path);
            path += "..";
            break;
        }
        // Without a cut only a lone "." gets here. It leaves an empty path, which the next round
        // turns into "..".
        path.resize(cut == none ? 0 : cut);
        if (component != ".") break;
    }
    path_ = path.c_str();
}

bool CFilePath::MakeAbsolute(const char* base) {
    if (IsAbsolute()) return false;
    // The base always ends in a separator here, so a null or empty one puts the path right under a
    // single separator.
    path_ = (WithTrailingSeparator(Normalized(base ? base : "")) + GetString()).c_str();
    return true;
}

bool CFilePath::MakeRelative(const char* base) {
    Normalize();
    const std::string path = GetString();
    // The separator at the end makes the match stop at a whole component: base "a" takes "a/c" but
    // not "ab/c". Doubled ones vanish in Normalized. The path stays normalized even when the
    // answer is false.
    const std::string folder = Normalized(std::string(base ? base : "") + separator);
    if (!EqualInAnyCase(path.substr(0, folder.size()), folder)) return false;
    path_ = path.c_str() + folder.size();
    return true;
}

bool CFilePath::IsInside(const char* path, const char* folder) {
    const std::string inner = Resolve(path), outer = Resolve(folder);
    if (inner.empty() || outer.empty()) return false;
    // Both sides end in a separator, so "/a/b" lies inside itself, but "/a/bc" does not lie in
    // "/a/b": its first five characters are "/a/bc", not "/a/b/".
    const std::string end = WithTrailingSeparator(outer);
    const std::string start = WithTrailingSeparator(inner).substr(0, end.size());
    return hasDrives ? EqualInAnyCase(start, end) : start == end;
}

std::string CFilePath::GetServer(const char* path) {
    const std::string text = Normalized(path ? path : "");
    const bool isOnNetwork = hasDrives && text.size() > 1 && text[0] == separator && text[1] == separator;
    // The search starts behind the two leading separators: "\\server\share" gives "\\server".
    // Without a further separator the whole text is the server.
    return isOnNetwork ? text.substr(0, text.find(separator, 2)) : "";
}

// Tries the folder itself first, and only after a failure makes the parent and tries once more. A
// file that is in the way gives false.
bool CFilePath::CreateFolderRecursive(const char* path) {
    if (Exists(path)) return IsFolder(path);
    CFilePath parent(path);
    parent.Normalize();
    // With a separator at the end GoToParent turns "/a/" into "/"; from "/a" it would make
    // "/a/..".
    parent.AddTrailingSeparator();
    const std::string folder = parent.GetString();
    for (const char* const invalid : {"", ".", ".."})
        if (folder == std::string(invalid) + separator) return false;
    if (folder.empty()) return false;
    if (CreateFolder(path)) return true;

    // A real parent is shorter, as "a/b/" is to "a/b/c/". Text that did not shrink means that ".."
    // was added, and going on would never end.
    parent.GoToParent();
    // The path has no further parent that could be made.
    if (parent.path_.GetLength() >= static_cast<int>(folder.size())) return false;
    return CreateFolderRecursive(parent.GetString()) && CreateFolder(path);
}

} // namespace Brisk::System
