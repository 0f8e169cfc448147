/*
 * Turns attributes that name files into paths. An attribute with the full name wins, whether or
 * not its file exists; otherwise FindFileAttribute builds variants from shorter names and takes
 * the first that exists and may be read. Existence is looked up through fileCache_, which all
 * searches of a parser share.
 */
#include "skin/parser/SkinParser.h"

#include "core/system/FilePath.h"
#include "core/system/SystemInfo.h"

namespace Brisk::AppEngine {
namespace {

using Parts = std::vector<const char*>;

std::string Join(Parts::const_iterator first, Parts::const_iterator last) {
    std::string text;
    for (; first != last; ++first)
        text += *first;
    return text;
}

} // namespace

bool CSkinParser::FileExists(const char* path) {
    if (!path || !*path) return false;
    const auto known = fileCache_.Find(path);
    if (known != fileCache_.end()) return known->second;
    // A missing file is remembered too, so one created later is found only after ClearFileCache.
    return fileCache_[path] = System::CFilePath::Exists(path);
}

char* CSkinParser::GetFileAttribute(const Containers::IConstNamedAttributes& attributes, const char* name,
                                    const char* suffix, const char* fallback) const {
    const std::string full = std::string(name) + (suffix ? suffix : "");
    std::unique_ptr<char[]> path(GetPathAttribute(attributes, full.c_str()));
    // With the name image, the suffix Hover and the fallback _h, a missing imageHover and an image
    // of a.png give a_h.png. Its existence is not checked.
    if (!path && fallback && attributes.GetValue(name)) {
        System::CFilePath variant;
        variant.Adopt(GetPathAttribute(attributes, name));
        variant.InsertBeforeExtension(fallback);
        path.reset(variant.Detach());
    }
    if (!path) return nullptr;
    const bool mayRead = folders_.MayRead(path.get());
    if (mayRead && System::IsPathExpressible(path.get())) return path.release();
    Log(1, path.get() + std::string(mayRead ? NoLetters : NoAccess));
    // Empty but not null, so FindFileAttribute ends its search here instead of trying variants.
    return new char[1]{};
}

// The existing file that an attribute named by the first parts gives with the others before its extension.
char* CSkinParser::FindExistingFile(const Containers::IConstNamedAttributes& attributes, const Parts& parts) {
    // For the parts image, Hover and Left this tries imageHoverLeft as it is, then imageHover with
    // Left before the extension, then image with HoverLeft. A file that may not be read is passed
    // over without a message.
    for (auto split = parts.end(); split != parts.begin(); --split) {
        const std::string name = Join(parts.begin(), split);
        const std::string variant = Join(split, parts.end());
        System::CFilePath path;
        path.Adopt(GetPathAttribute(attributes, name.c_str()));
        path.InsertBeforeExtension(variant.c_str());
        if (folders_.MayRead(path.GetString()) && FileExists(path.GetString())) return path.Detach();
    }
    return nullptr;
}

char* CSkinParser::FindFileAttribute(const Containers::IConstNamedAttributes& attributes,
                                     const Parts& parts) {
    const std::string name = Join(parts.begin(), parts.end());
    char* path = GetFileAttribute(attributes, name.c_str(), nullptr, nullptr);
    for (Parts rest = parts; !path && !rest.empty(); rest.pop_back())
        path = FindExistingFile(attributes, rest);
    return path;
}

char* CSkinParser::FindFileAttribute(const Containers::IConstNamedAttributes& attributes,
                                     const Parts& baseParts, const Parts& suffixParts) {
    const std::string name =
        Join(baseParts.begin(), baseParts.end()) + Join(suffixParts.begin(), suffixParts.end());
    char* path = GetFileAttribute(attributes, name.c_str(), nullptr, nullptr);
    // With the base A, B and the suffix x, y the order is ABxy, ABy, Axy, Ay: the suffix shrinks
    // from its front before the base loses its last part.
    for (auto base = baseParts.end(); !path && base != baseParts.begin(); --base) {
        for (auto suffix = suffixParts.begin(); !path && suffix != suffixParts.end(); ++suffix) {
            Parts parts(baseParts.begin(), base);
            parts.insert(parts.end(), suffix, suffixParts.end());
            path = FindExistingFile(attributes, parts);
        }
    }
    return path;
}

} // namespace Brisk::AppEngine
