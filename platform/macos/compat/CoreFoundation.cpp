#include "platform/macos/compat/FoundationObjects.h"

#include <cstring>

const CFDictionaryKeyCallBacks kCFTypeDictionaryKeyCallBacks{};
const CFDictionaryValueCallBacks kCFTypeDictionaryValueCallBacks{};

namespace {

bool IsUtf8(const std::string& text) {
    for (size_t i = 0; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i]);
        const size_t length = lead < 0x80   ? 1
                              : lead < 0xC2 ? 0
                              : lead < 0xE0 ? 2
                              : lead < 0xF0 ? 3
                              : lead < 0xF5 ? 4
                                            : 0;
        if (length == 0 || i + length > text.size()) return false;
        for (size_t k = 1; k < length; ++k)
            if ((text[i + k] & 0xC0) != 0x80) return false;
        i += length;
    }
    return true;
}

} // namespace

CFTypeRef CFRetain(CFTypeRef object) {
    static_cast<const CFObject*>(object)->Retain();
    return object;
}

void CFRelease(CFTypeRef object) { static_cast<const CFObject*>(object)->Release(); }

CFStringRef CFStringCreateWithCString(CFAllocatorRef, const char* text, CFStringEncoding) {
    return IsUtf8(text) ? new CFStringObject(text) : nullptr;
}

CFIndex CFStringGetLength(CFStringRef string) { return static_cast<CFIndex>(string->text.size()); }

CFIndex CFStringGetMaximumSizeForEncoding(CFIndex length, CFStringEncoding) { return length; }

Boolean CFStringGetCString(CFStringRef string, char* buffer, CFIndex size, CFStringEncoding) {
    if (size <= CFStringGetLength(string)) return false;
    std::memcpy(buffer, string->text.c_str(), string->text.size() + 1);
    return true;
}

CFNumberRef CFNumberCreate(CFAllocatorRef, CFNumberType, const void* value) {
    return new CFNumberObject(*static_cast<const int*>(value));
}

CFDictionaryRef CFDictionaryCreate(CFAllocatorRef, const void** keys, const void** values, CFIndex count,
                                   const CFDictionaryKeyCallBacks*, const CFDictionaryValueCallBacks*) {
    auto* const dictionary = new CFDictionaryObject;
    for (CFIndex i = 0; i < count; ++i)
        dictionary->values[keys[i]] = TRetained<const CFObject>(static_cast<const CFObject*>(values[i]));
    return dictionary;
}

CFAttributedStringRef CFAttributedStringCreate(CFAllocatorRef, CFStringRef string,
                                               CFDictionaryRef attributes) {
    auto* const result = new CFAttributedStringObject;
    result->string = TRetained<const CFStringObject>(string);
    result->attributes = TRetained<const CFDictionaryObject>(attributes);
    return result;
}

CFURLRef CFURLCreateFromFileSystemRepresentation(CFAllocatorRef, const uint8_t* path, CFIndex length,
                                                 Boolean) {
    return new CFURLObject(std::string(reinterpret_cast<const char*>(path), static_cast<size_t>(length)));
}
