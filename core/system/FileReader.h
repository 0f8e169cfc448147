#pragma once

#include <string>

namespace Brisk::System {

// The whole file. False, with an empty text, when it cannot be read or is no ordinary file.
bool ReadFile(const char* path, std::string& content);

} // namespace Brisk::System
