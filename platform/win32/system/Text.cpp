/*
 * Converts text between UTF-16 and the narrow encodings. Each conversion calls Windows twice:
 * first without a buffer, to learn the size, then to fill a string of that size.
 */
#include "platform/win32/Text.h"

#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

namespace {

std::string GetNarrow(const std::wstring& text, UINT encoding) {
    const int length = static_cast<int>(text.size());
    // An empty text has length 0, for which Windows returns 0, so the result is empty as well.
    const int size = WideCharToMultiByte(encoding, 0, text.data(), length, nullptr, 0, nullptr, nullptr);
    std::string narrow(static_cast<size_t>(size), '\0');
    WideCharToMultiByte(encoding, 0, text.data(), length, narrow.data(), size, nullptr, nullptr);
    return narrow;
}

} // namespace

std::wstring GetWideText(const char* text) {
    if (!text || !*text) return {};
    UINT encoding = CP_UTF8;
    int size = MultiByteToWideChar(encoding, MB_ERR_INVALID_CHARS, text, -1, nullptr, 0);
    // The strict UTF-8 attempt gives 0 for invalid bytes; such text is then read in the ANSI code
    // page, and the second call must use the same one.
    if (size == 0) size = MultiByteToWideChar(encoding = CP_ACP, 0, text, -1, nullptr, 0);
    std::wstring wide(static_cast<size_t>(size), L'\0');
    MultiByteToWideChar(encoding, 0, text, -1, wide.data(), size);
    // The zero at the end.
    if (!wide.empty()) wide.pop_back();
    return wide;
}

std::string GetNarrowText(const std::wstring& text) { return GetNarrow(text, CP_UTF8); }
std::string GetNarrowPath(const std::wstring& path) { return GetNarrow(path, CP_ACP); }

} // namespace Brisk::System
