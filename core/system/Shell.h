#pragma once

#include <string>

namespace Brisk::System {

// Opens a file, a folder or a web address as a double click does, or with the application if one is given.
// False when that failed. Windows does not tell: there the result is always false.
bool ShellOpen(const std::string& target, const std::string& application);

} // namespace Brisk::System
