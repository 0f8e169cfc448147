/*
 * Collects the real paths of chosen files and folders in one set that lives as long as the module
 * and is guarded by its own lock. Paths are turned into real ones both when they are added and
 * when they are asked for, so the two sides compare in the same form.
 */
#include "core/system/ChosenPaths.h"

#include "core/Lock.h"
#include "core/system/CriticalSection.h"
#include "core/system/RealPath.h"

#include <algorithm>
#include <set>

namespace Brisk::System {

namespace {

struct CChosenPaths {
    CCriticalSection lock;
    std::set<std::string> paths;
};

CChosenPaths& GetChosen() {
    static CChosenPaths chosen;
    return chosen;
}

} // namespace

void AddChosenPath(const char* path) {
    const Core::CAutoLock lock(GetChosen().lock);
    const std::string real = GetRealPath(path);
    // Dropping an empty result keeps the set free of an entry that stands for no place.
    if (!real.empty()) GetChosen().paths.insert(real);
}

bool IsChosenPath(const char* path) {
    const std::string real = GetRealPath(path);
    const Core::CAutoLock lock(GetChosen().lock);
    const auto& paths = GetChosen().paths;
    // The exact match is a quick lookup; only when it fails is each entry tried as a folder.
    return paths.count(real) || std::any_of(paths.begin(), paths.end(), [&](const std::string& folder) {
               return LeadsInto(real, folder);
           });
}

} // namespace Brisk::System
