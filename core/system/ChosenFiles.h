#pragma once

#include "core/system/CriticalSection.h"

#include <set>
#include <string>

namespace Brisk::System {

// The files and folders that the user picked on this machine himself, and what lies in them. What a song, a
// preset or a skin names is not used for that alone, since anybody may have written it: it lies in a folder
// for such files, or here. All processes of the user share the list. Any thread.
class CChosenFiles {
public:
    // Where the list is kept; without a file it ends with the object.
    explicit CChosenFiles(std::string listFile = "") : listFile_(std::move(listFile)) {}
    CChosenFiles(const CChosenFiles&) = delete;
    CChosenFiles& operator=(const CChosenFiles&) = delete;

    // What he picked for skins while this module is loaded. It says nothing about what may be run.
    static CChosenFiles& OfThisSession();
    // The folders that he picked for his plug-ins while this module is loaded: the dialog said so.
    static CChosenFiles& PluginFoldersOfThisSession();

    void Add(const char* path);
    bool Has(const char* path) const;
    // Not just a folder that it lies in.
    bool HasItself(const char* path) const;

private:
    // Adds what other processes wrote.
    void Read() const;

    const std::string listFile_;
    mutable CCriticalSection lock_;
    // As CFilePath::Resolve gives them.
    mutable std::set<std::string> files_;
};

// The user's setting that names the folder of his plug-ins, and its older name.
inline constexpr const char* PluginFolderSettings[] = {"vst_plugins_path", "vst_plugins_path_x64"};

// Whether to look at a path that a skin or a state brings. To look at one on the network tells its server who
// the user is, so that takes his choice in this session.
bool MayVisit(const char* path);

} // namespace Brisk::System
