#pragma once

namespace Brisk::System {

// Makes the fonts of a file available to this process only, and takes them back.
bool RegisterPrivateFont(const char* path);
bool UnregisterPrivateFont(const char* path);

} // namespace Brisk::System
