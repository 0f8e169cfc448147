#include "core/system/DynamicLibrary.h"
#include "core/system/ModuleLocation.h"
#include "platform/win32/ActivationContext.h"
#include "platform/win32/Text.h"

namespace Brisk::System {
namespace {

HMODULE FindModule(const void* code) {
    MEMORY_BASIC_INFORMATION region;
    const bool found = VirtualQuery(code, &region, sizeof region) != 0;
    return found ? static_cast<HMODULE>(region.AllocationBase) : nullptr;
}

std::string GetModulePath(HMODULE module) {
    wchar_t path[2048];
    const DWORD length = GetModuleFileNameW(module, path, std::size(path));
    return length < std::size(path) ? GetNarrowPath({path, length}) : std::string();
}

void ReplaceAll(std::string& text, const std::string& from, const std::string& to) {
    for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

} // namespace

CModuleLocation::CModuleLocation()
    : baseAddress_(GetModuleHandleA(nullptr)), path_(GetModulePath(nullptr).c_str()) {}

CModuleLocation::CModuleLocation(const void* code)
    : baseAddress_(FindModule(code ? code : reinterpret_cast<const void*>(&FindModule))),
      path_(GetModulePath(static_cast<HMODULE>(GetHandle())).c_str()) {}

void* LoadDynamicLibrary(const char* path) {
    const CActivationContext context;
    return path && *path ? LoadLibraryA(path) : nullptr;
}

void* GetDynamicLibrarySymbol(void* library, const char* name) {
    return library && name ? reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(library), name))
                           : nullptr;
}

void FreeDynamicLibrary(void* library) {
    if (library) FreeLibrary(static_cast<HMODULE>(library));
}

void KeepModuleLoaded() {
    HMODULE module;
    GetModuleHandleExA(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_PIN,
                       reinterpret_cast<LPCSTR>(&FindModule), &module);
}

std::string GetLastErrorText() {
    const DWORD error = GetLastError();
    char* message = nullptr;
    if (error != 0)
        FormatMessageA(FORMAT_MESSAGE_ALLOCATE_BUFFER | FORMAT_MESSAGE_IGNORE_INSERTS |
                           FORMAT_MESSAGE_FROM_SYSTEM,
                       nullptr, error, MAKELANGID(LANG_NEUTRAL, SUBLANG_DEFAULT),
                       reinterpret_cast<char*>(&message), 0, nullptr);
    std::string text = message ? message : "";
    LocalFree(message);
    // Windows leaves the place for the library's name open.
    ReplaceAll(text, "%1", "module");
    ReplaceAll(text, "\r\n", "");
    return text;
}

} // namespace Brisk::System
