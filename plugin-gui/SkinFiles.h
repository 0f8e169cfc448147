#pragma once

#include "core/containers/Folder.h"

#include <string>

namespace Brisk::Audio::Plugin {

class IAudioPluginDefaultSettings;

struct SkinFile {
    // As menus show it.
    std::string name;
    std::string path;
};
using CSkinFolder = Containers::Folder<SkinFile>;

// Adds the skins in a folder of the disk and, if asked, in the folders right below it. One of these with a
// single skin stands for that skin. Returns the number of skins.
int ScanSkinFolder(const std::string& path, CSkinFolder& folder, bool withSubFolders);

// The skin that the user chose for all instances, and the one that comes with the product; "" without
// settings.
std::string GetGlobalSkinFile(const IAudioPluginDefaultSettings* settings);
std::string GetDefaultSkinFile(const IAudioPluginDefaultSettings* settings);

} // namespace Brisk::Audio::Plugin
