#pragma once

#include <string>

namespace Brisk::System {

// The folders in which the system wants files, without a separator at the end. They may not exist yet, except
// on Windows, which makes them; the empty text means that there is none. Any thread.

// What programs remember: ~/.config on Linux, ~/Library/Preferences on a Mac.
std::string GetUserAppDataFolder();
// What the user made with programs, such as presets: ~/.local/share on Linux, ~/Documents on a Mac.
std::string GetUserDocumentsFolder();

// Where programs are installed: /opt on Linux, /Applications on a Mac. The second and third are for 64-bit
// and 32-bit programs; only Windows keeps them apart.
std::string GetProgramFilesFolder();
std::string GetProgramFiles64Folder();
std::string GetProgramFiles32Folder();

// What programs remember for all users. Only on Windows.
std::string GetCommonAppDataFolder();

} // namespace Brisk::System
