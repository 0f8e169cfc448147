#pragma once

#include "core/CharString.h"

#include <boost/container_hash/hash_fwd.hpp>

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace Brisk::CoreUtilities {

// FNV-1a over the text, its upper half folded into the lower.
inline size_t HashText(const char* text) {
    uint64_t h = 0xcbf29ce484222325u;
    for (; *text; ++text)
        h = (h ^ static_cast<unsigned char>(*text)) * 0x100000001b3u;
    return static_cast<size_t>(h ^ (h >> 32));
}

// The functors that every string-keyed map of the system is built with.
struct CCharHash {
    size_t operator()(const char* text) const { return HashText(text); }
};

struct CCharEquals {
    virtual ~CCharEquals() = default;
    virtual bool operator()(const char* a, const char* b) const { return std::strcmp(a, b) == 0; }
};

struct CCharStringHash {
    size_t operator()(const Core::CCharString& text) const { return HashText(text.GetString()); }
};

struct CCharStringEquals {
    bool operator()(const Core::CCharString& a, const Core::CCharString& b) const {
        return std::strcmp(a.GetString(), b.GetString()) == 0;
    }
};

} // namespace Brisk::CoreUtilities

// For maps with plain C strings as keys.
template <>
struct boost::hash<char*> {
    size_t operator()(const char* text) const { return Brisk::CoreUtilities::HashText(text); }
};
