#pragma once

#include "core/StringHash.h"

#include <boost/unordered_map.hpp>

namespace Brisk::Containers {

// A key with its hash, which takes longer to compute than the rest of a look-up.
class CHashedText : public Core::CCharString {
public:
    CHashedText(const char* text) : CCharString(text), hash_(CoreUtilities::HashText(GetString())) {}
    size_t GetHash() const { return hash_; }

private:
    size_t hash_;
};

// The same over a text that is only looked up.
struct CTextView {
    explicit CTextView(const char* viewed) : text(viewed), hash(CoreUtilities::HashText(viewed)) {}
    size_t GetHash() const { return hash; }
    const char* GetString() const { return text; }

    const char* text;
    size_t hash;
};

struct CKeyHash {
    template <class Key>
    size_t operator()(const Key& key) const {
        return key.GetHash();
    }
};

struct CKeyEquals {
    template <class A, class B>
    bool operator()(const A& a, const B& b) const {
        return a.GetHash() == b.GetHash() && std::strcmp(a.GetString(), b.GetString()) == 0;
    }
};

// A hash map from texts, which it copies, to values. Look-ups make no copy.
template <class V>
class TStringMap : public boost::unordered_map<CHashedText, V, CKeyHash, CKeyEquals> {
public:
    using Base = boost::unordered_map<CHashedText, V, CKeyHash, CKeyEquals>;
    using Base::Base;

    // The end for a null text.
    typename Base::iterator Find(const char* key) {
        return key ? this->find(CTextView(key), CKeyHash(), CKeyEquals()) : this->end();
    }
    typename Base::const_iterator Find(const char* key) const {
        return key ? this->find(CTextView(key), CKeyHash(), CKeyEquals()) : this->end();
    }
};

} // namespace Brisk::Containers
