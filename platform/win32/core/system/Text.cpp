#include "platform/win32/Text.h"

#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

namespace {

std::string GetNarrow(const std::wstring& text, UINT encoding, DWORD flags = 0) {
    const int length = static_cast<int>(text.size());
    const int size = WideCharToMultiByte(encoding, flags, text.data(), length, nullptr, 0, nullptr, nullptr);
    std::string narrow(static_cast<size_t>(size), '\0');
    WideCharToMultiByte(encoding, flags, text.data(), length, narrow.data(), size, nullptr, nullptr);
    return narrow;
}

} // namespace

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

std::string GetNarrowText(const std::wstring& text) { return GetNarrow(text, CP_UTF8); }

std::string GetLabelText(const char* text) {
    std::string label;
    for (; text && *text; ++text)
        label.append(*text == '&' ? 2 : 1, *text);
    return label;
}

std::string GetNarrowPath(const std::wstring& path) {
    // Letters that only look alike would name another file. UTF-8 has all and knows no such flag.
    const DWORD flags = GetACP() == CP_UTF8 ? 0 : WC_NO_BEST_FIT_CHARS;
    const std::string narrow = GetNarrow(path, CP_ACP, flags);
    if (narrow.find('?') == std::string::npos) return narrow;
    // What exists mostly has a second name, of plain letters.
    wchar_t plain[MAX_PATH];
    const DWORD length = GetShortPathNameW(path.c_str(), plain, MAX_PATH);
    return length > 0 && length < MAX_PATH ? GetNarrow(plain, CP_ACP, flags) : narrow;
}

} // namespace Brisk::System
