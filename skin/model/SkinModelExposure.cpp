/*
 * Collects the ids and wildcard patterns that are referred to, and turns them into the flags for
 * registering an object. Patterns are filed by the text after their last star, so that IsExposed
 * matches only those whose ending fits the id. The flag methods ask it about an id and the names
 * derived from it.
 */
#include "skin/model/SkinModelExposure.h"

#include <cstring>
#include <initializer_list>
#include <string>
#include <utility>

namespace Brisk::AppEngine {
namespace {

struct SDerivedName {
    const char* suffix;
    uint32_t flag;
};

// The flags of all names of an object that are exposed.
uint32_t GetFlags(const ISkinModelExposure& exposure, const char* id,
                  std::initializer_list<SDerivedName> derivedNames) {
    if (!id) return 0;
    uint32_t flags = exposure.IsExposed(id) ? uint32_t{ExposeObject} : 0;
    std::string name(id);
    const size_t length = name.size();
    for (const auto& [suffix, flag] : derivedNames) {
        // Replaces the previous suffix in the same buffer: "gain.min" becomes "gain.max".
        name.replace(length, std::string::npos, suffix);
        if (exposure.IsExposed(name.c_str())) flags |= flag;
    }
    return flags;
}

} // namespace

void CSkinModelExposure::AddExposed(const char* text) {
    if (!text || !*text) return;
    const char* const star = std::strrchr(text, '*');
    if (!star) {
        ids_.emplace(text);
        return;
    }
    // The tail of "band*.gain" is ".gain". That of "band*" is empty and fits the end of every id.
    const char* const tail = star + 1;
    patterns_[tail].emplace(text);
    tailLengths_.insert(Core::CCharString::SafeLength(tail));
}

bool CSkinModelExposure::IsExposed(const char* id) const {
    if (!id) return false;
    if (ids_.find(Containers::CTextView(id), Containers::CKeyHash(), Containers::CKeyEquals()) != ids_.end())
        return true;
    const int length = Core::CCharString::SafeLength(id);
    for (const int tailLength : tailLengths_) {
        // Relies on the lengths being in ascending order: all that follow are too long as well.
        if (tailLength > length) break;
        // For "band3.gain", of length 10, and a tail of 5, this looks up ".gain".
        const auto found = patterns_.Find(id + length - tailLength);
        if (found == patterns_.end()) continue;
        // An equal ending is not enough, so the whole pattern is matched.
        for (const Core::CCharString& pattern : found->second)
            if (Core::CCharString::MatchWildcard(id, pattern)) return true;
    }
    return false;
}

uint32_t CSkinModelExposure::GetParamFlags(const char* id) const {
    return GetFlags(*this, id,
                    {{".info", ExposeInfo},
                     {".default", ExposeDefault},
                     {".min", ExposeMin},
                     {".max", ExposeMax},
                     {".unit", ExposeUnit},
                     {".name", ExposeName},
                     {".capturing", ExposeCapturing},
                     {".value_changed", ExposeValueChanged}});
}

uint32_t CSkinModelExposure::GetStringFlags(const char* id) const {
    return GetFlags(*this, id, {{".value_changed", ExposeValueChanged}});
}

uint32_t CSkinModelExposure::GetObjectFlags(const char* id) const { return GetFlags(*this, id, {}); }

uint32_t CSkinModelExposure::GetCurveFlags(const char* id) const {
    // Both axes share one flag, so a reference to either sets it.
    return GetFlags(
        *this, id,
        {{".x_info", ExposeInfo}, {".y_info", ExposeInfo}, {".value_changed", ExposeValueChanged}});
}

uint32_t CSkinModelExposure::GetSurfaceFlags(const char* id) const {
    // The curve's flags cover the id, both axes and the change event; only the third axis is
    // added.
    return GetCurveFlags(id) | GetFlags(*this, id, {{".z_info", ExposeInfo}});
}

} // namespace Brisk::AppEngine
