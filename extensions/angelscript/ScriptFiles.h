#pragma once

#include <string>

namespace AngelScript {
class asIScriptEngine;
class CScriptFile;
} // namespace AngelScript

namespace Brisk::AngelScriptEngine {

// The files that the scripts of a skin can reach: those in the skin's own folder, wherever links lead, and
// what the user chose for the skin in a dialog.
class CScriptFiles {
public:
    // Without one there are no files but the chosen ones.
    void SetFolder(const std::string& folder) { folder_ = folder; }
    bool HasFolder() const { return !folder_.empty(); }

    // The file behind a path, which may start at the folder. Empty for one that is out of reach, or no
    // ordinary file. The file itself may be missing.
    std::string Find(const std::string& path) const;

    // The script type "file", whose objects open what Find gives. This object outlives the engine.
    bool Register(AngelScript::asIScriptEngine& engine);

private:
    int Open(AngelScript::CScriptFile& file, const std::string& path, const std::string& mode);

    std::string folder_;
};

} // namespace Brisk::AngelScriptEngine
