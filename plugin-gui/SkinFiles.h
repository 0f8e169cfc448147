#pragma once

#include "core/containers/Folder.h"

#include <string>

namespace Brisk::Audio::Plugin {

struct SkinFile {
    // As menus show it.
    std::string name;
    std::string path;
};
using CSkinFolder = Containers::Folder<SkinFile>;

// Adds the skins in a folder of the disk and, if asked, in the folders right below it. One of these with a
// single skin stands for that skin. Returns the number of skins.
int ScanSkinFolder(const std::string& path, CSkinFolder& folder, bool withSubFolders);

} // namespace Brisk::Audio::Plugin
