#pragma once

#include <string>

// Files for what only the user may know, such as the keys of his accounts. Where the system has a key of the
// user they are encrypted with it; elsewhere nobody else may read them.
namespace Brisk::System {

// False when there is no such file. One that was not written by WritePrivateFile is read as it is.
bool ReadPrivateFile(const char* path, std::string& text);
// Replaces the file whole or not at all.
bool WritePrivateFile(const char* path, const std::string& text);

} // namespace Brisk::System
