#include "platform/macos/compat/FoundationObjects.h"
#include "platform/macos/compat/ResourceFile.h"
#include "platform/posix/BundleInfo.h"

using namespace Brisk::System;

struct CFBundleObject : CFObject {
    explicit CFBundleObject(std::filesystem::path p) : path(std::move(p)) {
        for (const auto& [key, value] : ReadBundleInfo(path))
            info.emplace(key, value);
    }

    const std::filesystem::path path;
    std::map<std::string, CFStringObject> info;
};

CFBundleRef CFBundleCreate(CFAllocatorRef, CFURLRef url) {
    std::error_code error;
    return std::filesystem::is_directory(url->path, error) ? new CFBundleObject(url->path) : nullptr;
}

CFTypeRef CFBundleGetValueForInfoDictionaryKey(CFBundleRef bundle, CFStringRef key) {
    const auto found = bundle->info.find(key->text);
    return found == bundle->info.end() ? nullptr : &found->second;
}

CFBundleRefNum CFBundleOpenBundleResourceMap(CFBundleRef bundle) {
    return OpenResourceFile(bundle->path / "Contents/Resources" /
                            (GetBundleExecutable(bundle->path) + ".rsrc"));
}

void CFBundleCloseBundleResourceMap(CFBundleRef, CFBundleRefNum map) { CloseResourceFile(map); }
