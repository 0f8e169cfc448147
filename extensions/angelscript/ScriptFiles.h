#pragma once

#include "core/system/SkinFolders.h"

#include <string>

namespace AngelScript {
class asIScriptEngine;
class CScriptFile;
} // namespace AngelScript

namespace Brisk::AngelScriptEngine {

// The files that the scripts of a skin can reach: those that the skin may name, and what the user chose for
// the skin in a dialog.
class CScriptFiles {
public:
    // Without one there are none of the former.
    void SetFolder(const std::string& folder) { folders_ = System::CSkinFolders(folder); }
    bool HasFolder() const { return !folders_.GetFolder().empty(); }

    enum class EUse { Read, Write };
    // The file behind a path, which may start at the folder. Empty for one that is out of reach, or no
    // ordinary file. The file itself may be missing. To write, it lies in the skin's own folder, or the user
    // chose this very file.
    std::string Find(const std::string& path, EUse use) const;
    // The path of what a script includes. Paths need not be UTF-8.
    static std::string GetIncludePath(const char* script, const char* name);

    // The script type "file", whose objects open what Find gives. This object outlives the engine.
    bool Register(AngelScript::asIScriptEngine& engine);

private:
    int Open(AngelScript::CScriptFile& file, const std::string& path, const std::string& mode);

    System::CSkinFolders folders_;
};

} // namespace Brisk::AngelScriptEngine
