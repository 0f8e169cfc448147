#include "core/system/SystemInfo.h"

#include <cstdlib>
#include <sys/utsname.h>

namespace Brisk::System {

std::string GetSystemVersion() {
    utsname system;
    return uname(&system) == 0 ? std::string(system.sysname) + "/" + system.release : "Unix";
}

std::string GetTemporaryFolder() {
    const char* const folder = std::getenv("TMPDIR");
    return folder && folder[0] == '/' ? folder : "/tmp";
}

} // namespace Brisk::System
