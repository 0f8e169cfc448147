#include "platform/win32/gui/core/WindowClasses.h"

#include "core/Lock.h"
#include "core/system/ModuleLocation.h"
#include "platform/win32/ActivationContext.h"

#include <cstdio>

namespace Brisk::GUI {

CWin32WindowClassManager& CWin32WindowClassManager::GetInstance() {
    static CWin32WindowClassManager manager;
    return manager;
}

CWin32WindowClassManager::~CWin32WindowClassManager() {
    const System::CActivationContext context;
    for (const auto& [suffix, name] : names_)
        UnregisterClassA(name.c_str(), GetModule());
}

HINSTANCE CWin32WindowClassManager::GetModule() {
    static const auto module = static_cast<HINSTANCE>(System::CModuleLocation(nullptr).GetHandle());
    return module;
}

const char* CWin32WindowClassManager::RegisterClass(const char* suffix, WNDCLASSEXA description) {
    const Core::CAutoLock lock(lock_);
    const auto [entry, isNew] = names_.try_emplace(suffix);
    std::string& name = entry->second;
    if (!isNew) return name.c_str();
    char address[32];
    std::snprintf(address, sizeof address, "%p", static_cast<void*>(GetModule()));
    name = std::string(address) + suffix;
    description.cbSize = sizeof description;
    description.hInstance = GetModule();
    description.lpszClassName = name.c_str();
    const System::CActivationContext context;
    RegisterClassExA(&description);
    return name.c_str();
}

} // namespace Brisk::GUI
