#pragma once

#include <cstdint>

typedef uint8_t UInt8;
typedef int16_t SInt16;
typedef uint16_t UInt16;
typedef int32_t SInt32;
typedef uint32_t UInt32;
typedef uint64_t UInt64;
typedef float Float32;
typedef double Float64;
typedef unsigned char Boolean;
// 0 for success.
typedef SInt32 OSStatus;
typedef SInt16 OSErr;
// Four characters, the first one in the highest byte.
typedef UInt32 OSType;
// The system's movable memory.
typedef char** Handle;

enum : OSStatus { noErr = 0, paramErr = -50, memFullErr = -108, fnfErr = -43 };
