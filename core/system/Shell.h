#pragma once

#include <string>

namespace Brisk::System {

// Opens a file, a folder or a web address as a double click does, or with the application if one is given.
// The target stays one argument, whatever it holds. Nobody waits for the end of what it starts. False when
// that could not be started. Windows does not tell: there the result is always false.
bool ShellOpen(const std::string& target, const std::string& application);

// Whether that is the application that shows where its target lies, and does nothing else with it.
bool IsFileManager(const std::string& application);

} // namespace Brisk::System
