#pragma once

#include "platform/macos/compat/Object.h"

#include <map>
#include <string>

struct CFStringObject : CFObject {
    explicit CFStringObject(std::string t) : text(std::move(t)) {}
    const std::string text;
};

struct CFNumberObject : CFObject {
    explicit CFNumberObject(int v) : value(v) {}
    const int value;
};

struct CFDictionaryObject : CFObject {
    // Keys are the system's constants, which are their own identity.
    std::map<CFTypeRef, TRetained<const CFObject>> values;

    template <class T>
    const T* Find(CFTypeRef key) const {
        const auto found = values.find(key);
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
