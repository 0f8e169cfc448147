/*
 * Decides by folder whether a skin may name a file. Each query resolves its path first and
 * compares it with places that are worked out at the first query and kept from then on. The skin's
 * own folder is judged more strictly when the user's settings lie inside it.
 */
#include "core/system/SkinFolders.h"

#include "core/system/FilePath.h"
#include "core/system/ModuleLocation.h"
#include "core/system/SpecialFolders.h"

#include <algorithm>
#include <memory>

namespace Brisk::System {
namespace {

// Copies the text and frees the array, which the caller hands over.
std::string Take(char* text) { return std::unique_ptr<char[]>(text).get(); }

std::string GetName(const std::string& path) { return Take(CFilePath(path.c_str()).GetFileName()); }

std::string GetParent(const std::string& path) {
    CFilePath parent(path.c_str());
    parent.RemoveTrailingSeparators();
    parent.Adopt(parent.GetFolder());
    parent.RemoveTrailingSeparators();
    return parent.GetString();
}

bool Holds(const std::string& folder, const std::string& path) {
    return CFilePath::IsInside(path.c_str(), folder.c_str());
}

} // namespace

// /A/X.app/Contents/MacOS/X gives "/A/X.app/Contents/Resources/X data"; /opt/x/y.so gives
// "/opt/x/y data".
std::string GetDataFolder(const std::string& modulePath) {
    const std::string folder = GetParent(modulePath), contents = GetParent(folder);
    const bool isInBundle = GetName(folder) == "MacOS" && GetName(contents) == "Contents";
    CFilePath path(isInBundle ? contents.c_str() : folder.c_str());
    if (isInBundle) path.Append("Resources");
    if (!folder.empty())
        path.Append((Take(CFilePath(modulePath.c_str()).GetFileNameWithoutExtension()) + " data").c_str());
    return path.GetString();
}

const CSkinFolders::CPlaces& CSkinFolders::GetPlaces() const {
    if (places_) return *places_;
    const std::string own = CFilePath::Resolve(folder_.c_str());
    const std::string parent = Take(CFilePath(own.c_str()).GetFolder());
    const std::string settings = GetUserAppDataFolder(), documents = GetUserDocumentsFolder();
    // The flag is set when the settings folder lies inside the skin's own, as when a skin lies
    // directly in the home folder.
    places_ = {own, Holds(own, settings), {}};
    // Around a skin on the desktop lies all that the user has.
    if (!Holds(parent, settings) && !Holds(settings, parent) && !Holds(parent, documents))
        places_->others.push_back(parent);
    places_->others.push_back(GetDataFolder(CModuleLocation(nullptr).GetPath()));
    return *places_;
}

// Of a folder that it shares with all programs a skin has what lies beside it.
bool CSkinFolders::IsOwnFile(const std::string& file) const {
    const CPlaces& places = GetPlaces();
    if (!Holds(places.own, file)) return false;
    // In a shared folder /home/u, /home/u/a.png passes, while /home/u/b/a.png and /home/u/.a do
    // not.
    return !places.isOwnShared || (GetParent(file) == places.own && GetName(file)[0] != '.');
}

bool CSkinFolders::IsOwn(const char* path) const { return IsOwnFile(CFilePath::Resolve(path)); }

bool CSkinFolders::MayRead(const char* path) const {
    const std::string file = CFilePath::Resolve(path);
    const std::vector<std::string>& others = GetPlaces().others;
    // A file refused as the skin's own can still pass through one of the other folders.
    return IsOwnFile(file) || std::any_of(others.begin(), others.end(),
                                          [&](const std::string& folder) { return Holds(folder, file); });
}

} // namespace Brisk::System
