#pragma once

#include <string>

namespace Brisk::System {

// Libraries that are loaded while the program runs. Null arguments are allowed and give null. Any thread.

// Null when the library cannot be loaded; GetLastErrorText then tells why. A macOS bundle is a library, too.
void* LoadDynamicLibrary(const char* path);
void* GetDynamicLibrarySymbol(void* library, const char* name);
void FreeDynamicLibrary(void* library);
// The module that contains this code stays until the program ends, whoever unloads it.
void KeepModuleLoaded();

// The system's text for the last failure on this thread; empty when there was none.
std::string GetLastErrorText();

} // namespace Brisk::System
