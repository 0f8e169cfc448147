#include "platform/win32/Text.h"

#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

std::wstring GetWideText(const char* text) {
    if (!text || !*text) return {};
    UINT encoding = CP_UTF8;
    int size = MultiByteToWideChar(encoding, MB_ERR_INVALID_CHARS, text, -1, nullptr, 0);
    if (size == 0) size = MultiByteToWideChar(encoding = CP_ACP, 0, text, -1, nullptr, 0);
    std::wstring wide(static_cast<size_t>(size), L'\0');
    MultiByteToWideChar(encoding, 0, text, -1, wide.data(), size);
    // The zero at the end.
    if (!wide.empty()) wide.pop_back();
    return wide;
}

} // namespace Brisk::System
