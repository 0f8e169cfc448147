#pragma once

// The Windows interface as this folder uses it: the narrow functions, called by their full names. Its macros
// for the short names would rename our own operations.
#ifndef WIN32_LEAN_AND_MEAN
#define WIN32_LEAN_AND_MEAN
#endif
#include <windows.h>

// Leftovers of 16-bit days.
#undef near
#undef far
#undef NEAR
#undef FAR
#define NEAR
#define FAR

#undef CopyFile
#undef DrawText
