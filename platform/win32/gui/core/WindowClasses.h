#pragma once

#include "core/system/CriticalSection.h"
#include "platform/win32/WindowsApi.h"

#include <map>
#include <string>

namespace Brisk::GUI {

// The window classes of this module. Their names begin with its address: several modules built on the
// framework share one host. They go when the module is unloaded, so that it can be loaded again. Any thread.
class CWin32WindowClassManager {
public:
    static CWin32WindowClassManager& GetInstance();
    virtual ~CWin32WindowClassManager();
    CWin32WindowClassManager(const CWin32WindowClassManager&) = delete;
    CWin32WindowClassManager& operator=(const CWin32WindowClassManager&) = delete;

    // The full name of the class. The first description of a suffix counts; size, module and name are filled
    // in here. Creating a window fails when the system refused the class.
    const char* RegisterClass(const char* suffix, WNDCLASSEXA description);

    static HINSTANCE GetModule();

private:
    CWin32WindowClassManager() = default;

    System::CCriticalSection lock_;
    // By suffix.
    std::map<std::string, std::string> names_;
};

} // namespace Brisk::GUI
