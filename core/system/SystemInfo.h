#pragma once

#include <string>

namespace Brisk::System {

// Name and version of the operating system in the form "Linux/6.1.0"; the name alone when it hides its
// version.
std::string GetSystemVersion();

// The system as skins know it: "Mac" or "Windows". It tells the look of the interface, which is that of macOS
// on every system but Windows.
const char* GetInterfaceFamily();

// Text from a library that speaks UTF-16, in the encoding of all other texts: UTF-8, on Windows the user's
// code page if that has all letters.
std::string GetNarrowText(const char16_t* text);

// Where short-lived files go, without a separator at the end. Other users may share the folder.
std::string GetTemporaryFolder();

// Whether the functions for files can be given the path. Those of Windows know the letters of the user's code
// page.
bool IsPathExpressible(const char* path);

} // namespace Brisk::System
