/*
 * Builds the user's folders from HOME and gives one fixed folder for programs of either word size.
 */
#include "core/system/SpecialFolders.h"

#include <cstdlib>

namespace Brisk::System {
namespace {

std::string GetFolderOfUser(const char* underHome) {
    const char* const home = std::getenv("HOME");
    // Without an absolute path in HOME the result is empty; /Users/x gives /Users/x/Documents for
    // the documents.
    return home && home[0] == '/' ? std::string(home) + underHome : std::string();
}

} // namespace

std::string GetUserAppDataFolder() { return GetFolderOfUser("/Library/Preferences"); }
std::string GetUserDocumentsFolder() { return GetFolderOfUser("/Documents"); }

std::string GetProgramFilesFolder() { return "/Applications"; }
std::string GetProgramFiles64Folder() { return GetProgramFilesFolder(); }
std::string GetProgramFiles32Folder() { return GetProgramFilesFolder(); }

} // namespace Brisk::System
