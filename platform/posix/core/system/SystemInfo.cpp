/*
 * Describes the system and converts its texts and paths.
 */
#include "core/system/SystemInfo.h"

#include <boost/locale/encoding_utf.hpp>
#include <cstdlib>
#include <sys/utsname.h>

namespace Brisk::System {

std::string GetSystemVersion() {
    utsname system;
    if (uname(&system) != 0) return "Unix";
    const std::string name = system.sysname;
    // Darwin with release 22.1.0 gives OSX/22.1.0: the number is the kernel's, not that of macOS.
    return (name == "Darwin" ? "OSX" : name) + "/" + system.release;
}

const char* GetInterfaceFamily() { return "Mac"; }

std::string GetNarrowText(const char16_t* text) { return boost::locale::conv::utf_to_utf<char>(text); }

std::string GetTemporaryFolder() {
    const char* const folder = std::getenv("TMPDIR");
    // A relative folder would change with the working directory, so it counts as unset.
    return folder && folder[0] == '/' ? folder : "/tmp";
}

bool IsPathExpressible(const char*) { return true; }

} // namespace Brisk::System
