/*
 * Finds skin files on the disk for the menus and reads the skin paths from the global settings.
 * ScanSkinFolder walks one folder and passes each subfolder to AddSubFolder, which calls it again
 * without subfolders, so the search ends one level down.
 */
#include "plugin-gui/SkinFiles.h"

#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "core/system/DirectoryWalker.h"
#include "core/system/FilePath.h"

#include <memory>

namespace Brisk::Audio::Plugin {

using System::CFilePath;

namespace {

// The name is changed in place in an array that is owned here: "blue.xml" is shown as "Blue".
std::string GetDisplayName(const CFilePath& path) {
    const std::unique_ptr<char[]> name(path.GetFileNameWithoutExtension());
    Core::CCharString::ToUpperFirst(name.get());
    return name.get();
}

// The comparison is exact, with the dot and in lower case.
bool IsSkin(const CFilePath& path) {
    return std::string(std::unique_ptr<char[]>(path.GetExtension()).get()) == ".xml";
}

// Scans into a folder of its own first, because the count decides the form. "Dark" with only
// main.xml becomes one item "Dark" with the path of that file; with two skins it becomes a
// submenu, filled by a second scan; with none it adds nothing.
int AddSubFolder(const std::string& path, const std::string& name, CSkinFolder& folder) {
    CSkinFolder found(name.c_str());
    const int count = ScanSkinFolder(path, found, false);
    if (count == 1) folder.AddItem({name, found.GetItems().GetAt(0).path});
    if (count > 1) ScanSkinFolder(path, folder.AddFolder(name.c_str()), false);
    return count;
}

std::string Take(const IAudioPluginDefaultSettings* settings,
                 void (IAudioPluginDefaultSettings::*get)(char*&) const) {
    char* text = nullptr;
    if (settings) (settings->*get)(text);
    // The getter hands over an array that must be freed here. The result is copied from it before
    // `owned` goes.
    const std::unique_ptr<char[]> owned(text);
    return text ? text : "";
}

} // namespace

int ScanSkinFolder(const std::string& path, CSkinFolder& folder, bool withSubFolders) {
    if (path.empty()) return 0;
    int count = 0;
    System::CDirectoryWalker walker(path.c_str());
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        const std::string name = walker.GetCurrent();
        // These entries stand for the folder itself and its parent, which would otherwise be
        // scanned as subfolders.
        if (name == "." || name == "..") continue;
        CFilePath entry(path.c_str());
        entry.Append(name.c_str());
        if (withSubFolders && CFilePath::IsFolder(entry.GetString())) {
            count += AddSubFolder(entry.GetString(), GetDisplayName(entry), folder);
        } else if (IsSkin(entry)) {
            folder.AddItem({GetDisplayName(entry), entry.GetString()});
            ++count;
        }
    }
    return count;
}

std::string GetGlobalSkinFile(const IAudioPluginDefaultSettings* settings) {
    return Take(settings, &IAudioPluginDefaultSettings::GetSkinFile);
}

std::string GetDefaultSkinFile(const IAudioPluginDefaultSettings* settings) {
    return Take(settings, &IAudioPluginDefaultSettings::GetDefaultSkinFile);
}

} // namespace Brisk::Audio::Plugin
