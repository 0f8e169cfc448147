#pragma once

#include <string>

namespace Brisk::System {

// The folders in which the system wants files, without a separator at the end. They may not exist yet, except
// on Windows, which makes them; the empty text means that there is none. Any thread.

// What programs remember: ~/.config on Linux, ~/Library/Preferences on a Mac.
std::string GetUserAppDataFolder();
// What the user made with programs, such as presets: ~/.local/share on Linux, ~/Documents on a Mac.
std::string GetUserDocumentsFolder();

// Whether the path leads there. The keys of the user's accounts are there, too, so it is for no skin to read,
// wherever that lies. Some users also have plug-ins there: what is in a skin's own folder is no setting.
bool IsUserSetting(const char* path, const char* skinFolder);

// Where programs are installed: /opt on Linux, /Applications on a Mac. The second and third are for 64-bit
// and 32-bit programs; only Windows keeps them apart.
std::string GetProgramFilesFolder();
std::string GetProgramFiles64Folder();
std::string GetProgramFiles32Folder();

// What programs remember for all users. Only on Windows.
std::string GetCommonAppDataFolder();

} // namespace Brisk::System
