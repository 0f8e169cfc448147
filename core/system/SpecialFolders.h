#pragma once

#include <string>

namespace Brisk::System {

// The folders in which the system wants a user's files, without a separator at the end. They may not exist
// yet; the empty text means that the user has none. Any thread.

// What programs remember: ~/.config on Linux.
std::string GetUserAppDataFolder();
// What the user made with programs, such as presets: ~/.local/share on Linux.
std::string GetUserDocumentsFolder();

} // namespace Brisk::System
