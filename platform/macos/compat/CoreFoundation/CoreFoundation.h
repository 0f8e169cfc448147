#pragma once

#include <cstddef>
#include <cstdint>

// The part of Apple's CoreFoundation that our own code calls, for systems that lack it. Callers include it by
// the name it has on a Mac.
typedef const void* CFTypeRef;
typedef uintptr_t CFTypeID;
typedef const struct CFAllocatorObject* CFAllocatorRef;
typedef const struct CFStringObject* CFStringRef;
typedef const struct CFNumberObject* CFNumberRef;
typedef const struct CFDictionaryObject* CFDictionaryRef;
typedef struct CFDictionaryObject* CFMutableDictionaryRef;
typedef const struct CFArrayObject* CFArrayRef;
typedef struct CFArrayObject* CFMutableArrayRef;
typedef const struct CFDataObject* CFDataRef;
// A dictionary of texts, numbers, data and further dictionaries.
typedef CFTypeRef CFPropertyListRef;
typedef const struct CFAttributedStringObject* CFAttributedStringRef;
typedef const struct CFURLObject* CFURLRef;
typedef struct CFBundleObject* CFBundleRef;
typedef int CFBundleRefNum;
typedef struct CFErrorObject* CFErrorRef;
typedef struct __CFRunLoop* CFRunLoopRef;
typedef unsigned char Boolean;
typedef long CFIndex;
typedef uint32_t CFStringEncoding;

enum : CFStringEncoding { kCFStringEncodingUTF8 = 0x08000100 };
enum CFNumberType : CFIndex { kCFNumberSInt32Type = 3, kCFNumberIntType = 9 };
enum CFPropertyListMutabilityOptions : unsigned long { kCFPropertyListImmutable = 0 };
enum CFPropertyListFormat : CFIndex { kCFPropertyListBinaryFormat_v1_0 = 200 };

// Keys and values are always retained: there is nothing to choose. Keys are texts.
struct CFDictionaryKeyCallBacks {};
struct CFDictionaryValueCallBacks {};
// The elements of an array are never retained.
struct CFArrayCallBacks {};
extern const CFDictionaryKeyCallBacks kCFTypeDictionaryKeyCallBacks;
extern const CFDictionaryValueCallBacks kCFTypeDictionaryValueCallBacks;

CFTypeRef CFRetain(CFTypeRef object);
void CFRelease(CFTypeRef object);
CFTypeID CFGetTypeID(CFTypeRef object);

// A text that lives as long as the module. Never released.
#define CFSTR(text) CFStringMakeConstant("" text "")
CFStringRef CFStringMakeConstant(const char* text);
CFTypeID CFStringGetTypeID();
// Null when the text is not valid in its encoding.
CFStringRef CFStringCreateWithCString(CFAllocatorRef, const char* text, CFStringEncoding encoding);
// In bytes, which is enough to make a buffer.
CFIndex CFStringGetLength(CFStringRef string);
CFIndex CFStringGetMaximumSizeForEncoding(CFIndex length, CFStringEncoding encoding);
Boolean CFStringGetCString(CFStringRef string, char* buffer, CFIndex size, CFStringEncoding encoding);

CFNumberRef CFNumberCreate(CFAllocatorRef, CFNumberType type, const void* value);
Boolean CFNumberGetValue(CFNumberRef number, CFNumberType type, void* value);
CFTypeID CFNumberGetTypeID();

CFDataRef CFDataCreate(CFAllocatorRef, const uint8_t* bytes, CFIndex length);
const uint8_t* CFDataGetBytePtr(CFDataRef data);
CFIndex CFDataGetLength(CFDataRef data);
CFTypeID CFDataGetTypeID();

CFMutableArrayRef CFArrayCreateMutable(CFAllocatorRef, CFIndex capacity, const CFArrayCallBacks*);
void CFArrayAppendValue(CFMutableArrayRef array, const void* value);
CFIndex CFArrayGetCount(CFArrayRef array);
const void* CFArrayGetValueAtIndex(CFArrayRef array, CFIndex index);

CFDictionaryRef CFDictionaryCreate(CFAllocatorRef, const void** keys, const void** values, CFIndex count,
                                   const CFDictionaryKeyCallBacks*, const CFDictionaryValueCallBacks*);
CFMutableDictionaryRef CFDictionaryCreateMutable(CFAllocatorRef, CFIndex capacity,
                                                 const CFDictionaryKeyCallBacks*,
                                                 const CFDictionaryValueCallBacks*);
void CFDictionarySetValue(CFMutableDictionaryRef dictionary, const void* key, const void* value);
// Null when there is none. It stays the dictionary's.
const void* CFDictionaryGetValue(CFDictionaryRef dictionary, const void* key);
CFTypeID CFDictionaryGetTypeID();
// What a module made goes with its code: who unloads the module keeps such a copy. Null for other objects.
CFPropertyListRef CFPropertyListCreateDeepCopy(CFAllocatorRef, CFPropertyListRef list,
                                               CFPropertyListMutabilityOptions options);

// In the system's binary format. Null when the list holds anything else than a property list may.
CFDataRef CFPropertyListCreateData(CFAllocatorRef, CFPropertyListRef list, CFPropertyListFormat format,
                                   unsigned long options, CFErrorRef* error);
// Null when the data are no such list. Reports neither format nor error.
CFPropertyListRef CFPropertyListCreateWithData(CFAllocatorRef, CFDataRef data,
                                               CFPropertyListMutabilityOptions options,
                                               CFPropertyListFormat* format, CFErrorRef* error);

CFAttributedStringRef CFAttributedStringCreate(CFAllocatorRef, CFStringRef string,
                                               CFDictionaryRef attributes);

CFURLRef CFURLCreateFromFileSystemRepresentation(CFAllocatorRef, const uint8_t* path, CFIndex length,
                                                 Boolean isDirectory);
// False when the buffer is too small.
Boolean CFURLGetFileSystemRepresentation(CFURLRef url, Boolean resolve, uint8_t* buffer, CFIndex size);

// Null when there is no such folder.
CFBundleRef CFBundleCreate(CFAllocatorRef, CFURLRef url);
// What Info.plist says, if that is a text. It stays the bundle's.
CFTypeRef CFBundleGetValueForInfoDictionaryKey(CFBundleRef bundle, CFStringRef key);
// Opens the resource file that is named like the bundle's executable, for the Resource Manager. Negative when
// there is none.
CFBundleRefNum CFBundleOpenBundleResourceMap(CFBundleRef bundle);
void CFBundleCloseBundleResourceMap(CFBundleRef bundle, CFBundleRefNum map);

// That of the GUI thread. Programs link it where they have an interface.
CFRunLoopRef CFRunLoopGetMain();
// Modes make no difference.
extern const CFStringRef kCFRunLoopDefaultMode;
