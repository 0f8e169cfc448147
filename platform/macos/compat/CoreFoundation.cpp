/*
 * Implements strings, numbers, data, arrays, dictionaries, attributed strings and URLs as
 * reference-counted C++ objects behind a C interface. A Create function that succeeds hands the
 * caller one reference, to be ended with CFRelease. Dictionaries and attributed strings take
 * references of their own to what they are given, while arrays store bare pointers. Dictionaries
 * are indexed by the text of a key, so two string objects with equal text reach the same entry.
 * Allocators, encodings, number types, capacities and callbacks are accepted and ignored.
 */
#include "platform/macos/compat/FoundationObjects.h"

#include <cstring>
#include <mutex>

// Empty, since the dictionary functions below do not look at their callback arguments.
const CFDictionaryKeyCallBacks kCFTypeDictionaryKeyCallBacks{};
const CFDictionaryValueCallBacks kCFTypeDictionaryValueCallBacks{};

namespace {

// Goes from lead byte to lead byte; the lead gives the length and the bytes after it must look
// like 10xxxxxx. For C3 A9 the lead gives 2 and A9 & C0 is 80, so the pair passes. An empty text
// passes too.
bool IsUtf8(const std::string& text) {
    for (size_t i = 0; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i]);
        // 80 to BF can only continue a character, C0 and C1 would begin overlong forms, and leads
        // from F5 on would exceed U+10FFFF. They give 0, which is refused below.
        const size_t length = lead < 0x80   ? 1
                              : lead < 0xC2 ? 0
                              : lead < 0xE0 ? 2
                              : lead < 0xF0 ? 3
                              : lead < 0xF5 ? 4
                                            : 0;
        // Must come before the inner loop, which would otherwise read past a text that is cut off
        // within its last character.
        if (length == 0 || i + length > text.size()) return false;
        for (size_t k = 1; k < length; ++k)
            if ((text[i + k] & 0xC0) != 0x80) return false;
        i += length;
    }
    return true;
}

} // namespace

// The cast from a void pointer adjusts nothing, so CFObject has to lie at the very start of every
// object passed here. Null is not allowed.
CFTypeRef CFRetain(CFTypeRef object) {
    static_cast<const CFObject*>(object)->Retain();
    return object;
}

void CFRelease(CFTypeRef object) { static_cast<const CFObject*>(object)->Release(); }

CFTypeID CFGetTypeID(CFTypeRef object) { return static_cast<const CFObject*>(object)->GetTypeID(); }

CFStringRef CFStringMakeConstant(const char* text) {
    static std::mutex lock;
    static std::map<std::string, CFStringObject> constants;
    const std::lock_guard guard(lock);
    // Equal texts share one object. The nodes of a map do not move when others are inserted, so
    // pointers handed out earlier stay good.
    return &constants.try_emplace(text, text).first->second;
}

CFTypeID CFStringGetTypeID() { return CFStringObject::TypeID; }

CFStringRef CFStringCreateWithCString(CFAllocatorRef, const char* text, CFStringEncoding) {
    return IsUtf8(text) ? new CFStringObject(text) : nullptr;
}

CFIndex CFStringGetLength(CFStringRef string) { return static_cast<CFIndex>(string->text.size()); }

CFIndex CFStringGetMaximumSizeForEncoding(CFIndex length, CFStringEncoding) { return length; }

Boolean CFStringGetCString(CFStringRef string, char* buffer, CFIndex size, CFStringEncoding) {
    // The terminator needs a byte beyond the length: "abc" fits from size 4 on. On failure the
    // buffer is left untouched.
    if (size <= CFStringGetLength(string)) return false;
    std::memcpy(buffer, string->text.c_str(), string->text.size() + 1);
    return true;
}

CFNumberRef CFNumberCreate(CFAllocatorRef, CFNumberType, const void* value) {
    // Both number types that the header offers are read as an int, so value must point to one.
    return new CFNumberObject(*static_cast<const int*>(value));
}

Boolean CFNumberGetValue(CFNumberRef number, CFNumberType, void* value) {
    *static_cast<int*>(value) = number->value;
    return true;
}

CFTypeID CFNumberGetTypeID() { return CFNumberObject::TypeID; }

CFDataRef CFDataCreate(CFAllocatorRef, const uint8_t* bytes, CFIndex length) {
    return new CFDataObject({bytes, bytes + length});
}

const uint8_t* CFDataGetBytePtr(CFDataRef data) { return data->bytes.data(); }

CFIndex CFDataGetLength(CFDataRef data) { return static_cast<CFIndex>(data->bytes.size()); }

CFTypeID CFDataGetTypeID() { return CFDataObject::TypeID; }

CFMutableArrayRef CFArrayCreateMutable(CFAllocatorRef, CFIndex, const CFArrayCallBacks*) {
    return new CFArrayObject;
}

void CFArrayAppendValue(CFMutableArrayRef array, const void* value) { array->values.push_back(value); }

CFIndex CFArrayGetCount(CFArrayRef array) { return static_cast<CFIndex>(array->values.size()); }

const void* CFArrayGetValueAtIndex(CFArrayRef array, CFIndex index) {
    // There is no range check: index must be at least 0 and less than the count.
    return array->values[static_cast<size_t>(index)];
}

CFDictionaryRef CFDictionaryCreate(CFAllocatorRef, const void** keys, const void** values, CFIndex count,
                                   const CFDictionaryKeyCallBacks*, const CFDictionaryValueCallBacks*) {
    auto* const dictionary = new CFDictionaryObject;
    // Pairs are stored in order, so of two equal keys the later value wins.
    for (CFIndex i = 0; i < count; ++i)
        CFDictionarySetValue(dictionary, keys[i], values[i]);
    return dictionary;
}

CFMutableDictionaryRef CFDictionaryCreateMutable(CFAllocatorRef, CFIndex, const CFDictionaryKeyCallBacks*,
                                                 const CFDictionaryValueCallBacks*) {
    return new CFDictionaryObject;
}

void CFDictionarySetValue(CFMutableDictionaryRef dictionary, const void* key, const void* value) {
    // The key's text is used, not the key object, which may go afterwards. A value already stored
    // under that text is replaced and loses the dictionary's reference.
    dictionary->values[static_cast<CFStringRef>(key)->text] =
        TRetained<const CFObject>(static_cast<const CFObject*>(value));
}

const void* CFDictionaryGetValue(CFDictionaryRef dictionary, const void* key) {
    const auto found = dictionary->values.find(static_cast<CFStringRef>(key)->text);
    return found == dictionary->values.end() ? nullptr : found->second.Get();
}

CFTypeID CFDictionaryGetTypeID() { return CFDictionaryObject::TypeID; }

// Builds new objects all the way down, so the copy shares none with the original. The options have
// no effect.
CFPropertyListRef CFPropertyListCreateDeepCopy(CFAllocatorRef, CFPropertyListRef list,
                                               CFPropertyListMutabilityOptions options) {
    switch (CFGetTypeID(list)) {
    case CFStringObject::TypeID:
        return new CFStringObject(static_cast<CFStringRef>(list)->text);
    case CFNumberObject::TypeID:
        return new CFNumberObject(static_cast<CFNumberRef>(list)->value);
    case CFDataObject::TypeID:
        return new CFDataObject(static_cast<CFDataRef>(list)->bytes);
    case CFDictionaryObject::TypeID:
        break;
    default:
        return nullptr;
    }
    auto* const copy = new CFDictionaryObject;
    for (const auto& [key, value] : static_cast<CFDictionaryRef>(list)->values) {
        const CFPropertyListRef item = CFPropertyListCreateDeepCopy(nullptr, value.Get(), options);
        // An entry that cannot be copied, such as an array, is left out with its key; the rest of
        // the dictionary is still copied.
        if (!item) continue;
        copy->values[key] = TRetained<const CFObject>(static_cast<const CFObject*>(item));
        // The dictionary has taken its own reference, so the one from creation must be given up or
        // the item would leak.
        CFRelease(item);
    }
    return copy;
}

CFAttributedStringRef CFAttributedStringCreate(CFAllocatorRef, CFStringRef string,
                                               CFDictionaryRef attributes) {
    // Both parts are shared, not copied: later changes to a mutable attribute dictionary show here
    // as well.
    auto* const result = new CFAttributedStringObject;
    result->string = TRetained<const CFStringObject>(string);
    result->attributes = TRetained<const CFDictionaryObject>(attributes);
    return result;
}

CFURLRef CFURLCreateFromFileSystemRepresentation(CFAllocatorRef, const uint8_t* path, CFIndex length,
                                                 Boolean) {
    // Takes exactly length bytes, so the path needs no terminator.
    return new CFURLObject(std::string(reinterpret_cast<const char*>(path), static_cast<size_t>(length)));
}

Boolean CFURLGetFileSystemRepresentation(CFURLRef url, Boolean, uint8_t* buffer, CFIndex size) {
    // As with strings, room for the terminator is required: "/tmp" needs a size of at least 5.
    if (size <= static_cast<CFIndex>(url->path.size())) return false;
    std::memcpy(buffer, url->path.c_str(), url->path.size() + 1);
    return true;
}
