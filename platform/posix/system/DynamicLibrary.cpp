#include "core/system/DynamicLibrary.h"

#include <dlfcn.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>

namespace Brisk::System {
namespace {

// A macOS bundle is a folder that names the library in it.
std::string GetBundleLibrary(const std::filesystem::path& bundle) {
    std::ifstream file(bundle / "Contents/Info.plist");
    const std::string info((std::istreambuf_iterator<char>(file)), {});
    const std::regex entry("<key>CFBundleExecutable</key>\\s*<string>([^<]*)</string>");
    std::smatch match;
    const std::string name = std::regex_search(info, match, entry) ? match.str(1) : bundle.stem().string();
    return bundle / "Contents/MacOS" / name;
}

} // namespace

void* LoadDynamicLibrary(const char* path) {
    if (!path) return nullptr;
    std::error_code error;
    const std::string library = std::filesystem::is_directory(path, error) ? GetBundleLibrary(path) : path;
    return dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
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
