/*
 * Returns the file name as a pointer into the stored path, not a copy.
 */
#include "core/system/ModuleLocation.h"

#include "core/system/FilePath.h"

namespace Brisk::System {

const char* CModuleLocation::GetFileName() const {
    return GetPath() + (path_.ReverseFind(CFilePath::Separator) + 1);
}

} // namespace Brisk::System
