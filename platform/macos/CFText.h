#pragma once

#include "platform/macos/Released.h"

#include <string>

namespace Brisk {

// A new text that the caller releases; null when this one is no UTF-8.
inline CFStringRef MakeText(const char* text) {
    return CFStringCreateWithCString(nullptr, text ? text : "", kCFStringEncodingUTF8);
}

// False when there is no text, or it has no form in UTF-8.
inline bool ReadText(CFStringRef text, std::string& result) {
    if (!text) return false;
    const CFIndex size =
        CFStringGetMaximumSizeForEncoding(CFStringGetLength(text), kCFStringEncodingUTF8) + 1;
    result.resize(static_cast<size_t>(size));
    if (!CFStringGetCString(text, result.data(), size, kCFStringEncodingUTF8)) return false;
    result.resize(result.find('\0'));
    return true;
}

} // namespace Brisk
