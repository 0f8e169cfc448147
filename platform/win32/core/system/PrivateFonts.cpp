#include "platform/win32/PrivateFonts.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

bool RegisterPrivateFont(const char* path) { return AddFontResourceExA(path, FR_PRIVATE, nullptr) != 0; }
bool UnregisterPrivateFont(const char* path) { return RemoveFontResourceExA(path, FR_PRIVATE, nullptr); }

} // namespace Brisk::System
