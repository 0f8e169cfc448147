#pragma once

#include <string>

namespace Brisk::System {

// Name and version of the operating system in the form "Linux/6.1.0"; the name alone when it hides its
// version.
std::string GetSystemVersion();

// Where short-lived files go, without a separator at the end. Other users may share the folder.
std::string GetTemporaryFolder();

} // namespace Brisk::System
