/*
 * Wraps the POSIX loader: libraries are opened, searched and closed by handle, and a null handle
 * never reaches it.
 */
#include "core/system/DynamicLibrary.h"

#include "platform/posix/BundleInfo.h"

#include <dlfcn.h>

namespace Brisk::System {

void* LoadDynamicLibrary(const char* path) {
    // An empty name would stand for the host itself.
    if (!path || !*path) return nullptr;
    std::error_code error;
    std::filesystem::path library = path;
    // A bundle is a folder: Foo.vst without a name in its Info.plist gives
    // Foo.vst/Contents/MacOS/Foo.
    if (std::filesystem::is_directory(library, error))
        library = library / "Contents/MacOS" / GetBundleExecutable(library);
    return dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* GetDynamicLibrarySymbol(void* library, const char* name) {
    return library && name ? dlsym(library, name) : nullptr;
}

void FreeDynamicLibrary(void* library) {
    if (library) dlclose(library);
}

void KeepModuleLoaded() {
    Dl_info module;
    // RTLD_NOLOAD finds the module that is already loaded, and RTLD_NODELETE keeps it in memory
    // after its last dlclose.
    if (dladdr(reinterpret_cast<const void*>(&KeepModuleLoaded), &module) != 0)
        dlopen(module.dli_fname, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

std::string GetLastErrorText() {
    const char* const text = dlerror();
    return text ? text : "";
}

} // namespace Brisk::System
