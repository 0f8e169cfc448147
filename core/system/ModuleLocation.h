#pragma once

#include "core/CharString.h"

namespace Brisk::System {

// Finds the file of a loaded program or library, beside which its resources lie.
class CModuleLocation {
public:
    // The running program: inside a plug-in that is the host. Its base address is 0, except on Windows.
    CModuleLocation();
    // The module that contains this code; null means the module of the caller.
    explicit CModuleLocation(const void* code);

    // Where the module was loaded.
    const void* GetBaseAddress() const { return baseAddress_; }
    // The full path, or an empty text.
    const char* GetPath() const { return path_.GetString(); }
    // The last part of the path.
    const char* GetFileName() const;
    // As the system's calls take it: the HMODULE of Windows.
    void* GetHandle() const { return const_cast<void*>(baseAddress_); }

private:
    const void* baseAddress_ = nullptr;
    Core::CCharString path_;
};

} // namespace Brisk::System
