#pragma once

// What the user chose for a skin in a dialog, while this module is loaded. Scripts of skins reach files in
// other places only there. Any thread.
namespace Brisk::System {

// A file, or a folder with all that is in it.
void AddChosenPath(const char* path);
bool IsChosenPath(const char* path);

} // namespace Brisk::System
