#include "core/system/DynamicLibrary.h"

#include <dlfcn.h>

namespace Brisk::System {

void* LoadDynamicLibrary(const char* path) {
    return path ? dlopen(path, RTLD_NOW | RTLD_LOCAL) : nullptr;
}

void* GetDynamicLibrarySymbol(void* library, const char* name) {
    return library && name ? dlsym(library, name) : nullptr;
}

void FreeDynamicLibrary(void* library) {
    if (library) dlclose(library);
}

std::string GetLastErrorText() {
    const char* const text = dlerror();
    return text ? text : "";
}

} // namespace Brisk::System
