#pragma once

#include "core/system/CriticalSection.h"

#include <set>
#include <string>

namespace Brisk::System {

// The files that the user picked on this machine himself. What a song or a preset names is not loaded for
// that alone, since anybody may have written it: it lies in a folder for such files, or here. All processes
// of the user share the list. Any thread.
class CChosenFiles {
public:
    // Where the list is kept; without a file it ends with the object.
    explicit CChosenFiles(std::string listFile = "") : listFile_(std::move(listFile)) {}
    CChosenFiles(const CChosenFiles&) = delete;
    CChosenFiles& operator=(const CChosenFiles&) = delete;

    void Add(const char* path);
    bool Has(const char* path) const;

private:
    // Adds what other processes wrote.
    void Read() const;

    const std::string listFile_;
    mutable CCriticalSection lock_;
    // As CFilePath::Resolve gives them.
    mutable std::set<std::string> files_;
};

} // namespace Brisk::System
