/*
 * Holds the data behind the CoreFoundation types: plain C++ values that are mostly fixed at
 * construction, counted by their common base. Dictionaries and attributed strings retain what they
 * hold and release it when they go.
 */
#pragma once

#include "platform/macos/compat/Object.h"

#include <map>
#include <string>
#include <vector>

// An object that tells its type, as the same number in all modules.
template <CFTypeID Type>
struct TTypedObject : CFObject {
    static constexpr CFTypeID TypeID = Type;
    CFTypeID GetTypeID() const override { return Type; }
};

struct CFStringObject : TTypedObject<1> {
    explicit CFStringObject(std::string t) : text(std::move(t)) {}
    const std::string text;
};

struct CFNumberObject : TTypedObject<2> {
    explicit CFNumberObject(int v) : value(v) {}
    const int value;
};

struct CFDataObject : TTypedObject<3> {
    explicit CFDataObject(std::vector<uint8_t> b) : bytes(std::move(b)) {}
    const std::vector<uint8_t> bytes;
};

// The pointers are plain: this type neither retains nor releases them.
struct CFArrayObject : CFObject {
    std::vector<const void*> values;
};

struct CFDictionaryObject : TTypedObject<4> {
    std::map<std::string, TRetained<const CFObject>> values;

    // Keys are compared by text. A missing key and a value of another type both give null, and the
    // result is not retained for the caller.
    template <class T>
    const T* Find(CFStringRef key) const {
        const auto found = values.find(key->text);
        return found == values.end() ? nullptr : dynamic_cast<const T*>(found->second.Get());
    }
};

struct CFAttributedStringObject : CFObject {
    TRetained<const CFStringObject> string;
    TRetained<const CFDictionaryObject> attributes;
};

struct CFURLObject : CFObject {
    explicit CFURLObject(std::string p) : path(std::move(p)) {}
    const std::string path;
};
