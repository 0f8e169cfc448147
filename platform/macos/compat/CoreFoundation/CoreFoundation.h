#pragma once

#include <cstddef>
#include <cstdint>

// The part of Apple's CoreFoundation that our own code calls, for systems that lack it. Callers include it by
// the name it has on a Mac.
typedef const void* CFTypeRef;
typedef const struct CFAllocatorObject* CFAllocatorRef;
typedef const struct CFStringObject* CFStringRef;
typedef const struct CFNumberObject* CFNumberRef;
typedef const struct CFDictionaryObject* CFDictionaryRef;
typedef const struct CFAttributedStringObject* CFAttributedStringRef;
typedef const struct CFURLObject* CFURLRef;
typedef unsigned char Boolean;
typedef long CFIndex;
typedef uint32_t CFStringEncoding;

enum : CFStringEncoding { kCFStringEncodingUTF8 = 0x08000100 };
enum CFNumberType : CFIndex { kCFNumberIntType = 9 };

// Keys and values are always retained: there is nothing to choose.
struct CFDictionaryKeyCallBacks {};
struct CFDictionaryValueCallBacks {};
extern const CFDictionaryKeyCallBacks kCFTypeDictionaryKeyCallBacks;
extern const CFDictionaryValueCallBacks kCFTypeDictionaryValueCallBacks;

CFTypeRef CFRetain(CFTypeRef object);
void CFRelease(CFTypeRef object);

// Null when the text is not valid in its encoding.
CFStringRef CFStringCreateWithCString(CFAllocatorRef, const char* text, CFStringEncoding encoding);
// In bytes, which is enough to make a buffer.
CFIndex CFStringGetLength(CFStringRef string);
CFIndex CFStringGetMaximumSizeForEncoding(CFIndex length, CFStringEncoding encoding);
Boolean CFStringGetCString(CFStringRef string, char* buffer, CFIndex size, CFStringEncoding encoding);

CFNumberRef CFNumberCreate(CFAllocatorRef, CFNumberType type, const void* value);

CFDictionaryRef CFDictionaryCreate(CFAllocatorRef, const void** keys, const void** values, CFIndex count,
                                   const CFDictionaryKeyCallBacks*, const CFDictionaryValueCallBacks*);
CFAttributedStringRef CFAttributedStringCreate(CFAllocatorRef, CFStringRef string,
                                               CFDictionaryRef attributes);

CFURLRef CFURLCreateFromFileSystemRepresentation(CFAllocatorRef, const uint8_t* path, CFIndex length,
                                                 Boolean isDirectory);
