#pragma once

#include <string>

namespace Brisk::System {

// A file that only this user can open, removed with the object. Temporary folders are shared with other
// users, so it is made before anything is written to it; whoever then writes to the path keeps its access
// rights.
class CTemporaryFile {
public:
    // Fails when something of that name is there already.
    explicit CTemporaryFile(const std::string& path);
    ~CTemporaryFile();
    CTemporaryFile(const CTemporaryFile&) = delete;
    CTemporaryFile& operator=(const CTemporaryFile&) = delete;

    // False when the file could not be made; nothing is then removed.
    bool IsCreated() const { return isCreated_; }
    const std::string& GetPath() const { return path_; }

private:
    const std::string path_;
    const bool isCreated_;
};

} // namespace Brisk::System
