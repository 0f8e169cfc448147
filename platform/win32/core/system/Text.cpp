#include "platform/win32/Text.h"

#include "platform/win32/WindowsApi.h"

#include <algorithm>

namespace Brisk::System {

namespace {

std::string GetNarrow(const std::wstring& text, UINT encoding, DWORD flags = 0) {
    const int length = static_cast<int>(text.size());
    const int size = WideCharToMultiByte(encoding, flags, text.data(), length, nullptr, 0, nullptr, nullptr);
    std::string narrow(static_cast<size_t>(size), '\0');
    WideCharToMultiByte(encoding, flags, text.data(), length, narrow.data(), size, nullptr, nullptr);
    return narrow;
}

std::wstring GetWide(const std::string& text, UINT encoding, DWORD flags = 0) {
    const int length = static_cast<int>(text.size());
    const int size = MultiByteToWideChar(encoding, flags, text.data(), length, nullptr, 0);
    std::wstring wide(static_cast<size_t>(size), L'\0');
    MultiByteToWideChar(encoding, flags, text.data(), length, wide.data(), size);
    return wide;
}

} // namespace

std::wstring GetWideText(const char* text) {
    if (!text || !*text) return {};
    const std::wstring wide = GetWide(text, CP_UTF8, MB_ERR_INVALID_CHARS);
    return wide.empty() ? FromCodePage(text) : wide;
}

std::string GetNarrowText(const std::wstring& text) { return GetNarrow(text, CP_UTF8); }

std::string ToCodePage(const std::wstring& text) {
    // Letters that only look alike would name another file. UTF-8 has all and knows no such flag.
    return GetNarrow(text, CP_ACP, GetACP() == CP_UTF8 ? 0 : WC_NO_BEST_FIT_CHARS);
}

std::wstring FromCodePage(const std::string& text) { return GetWide(text, CP_ACP); }
bool IsInCodePage(const std::wstring& text) { return FromCodePage(ToCodePage(text)) == text; }

std::string GetLabelText(const char* text) {
    std::string label;
    for (; text && *text; ++text)
        label.append(*text == '&' ? 2 : 1, *text);
    return label;
}

std::string GetNarrowName(const std::wstring& folder, const std::wstring& name) {
    if (IsInCodePage(name)) return ToCodePage(name);
    // What exists mostly has a second name, of plain letters.
    wchar_t plain[MAX_PATH];
    const DWORD length = GetShortPathNameW((folder + name).c_str(), plain, MAX_PATH);
    const std::wstring path(plain, length < MAX_PATH ? length : 0);
    return ToCodePage(path.empty() ? name : path.substr(path.rfind(L'\\') + 1));
}

std::string GetNarrowPath(const std::wstring& path) {
    std::string narrow;
    for (size_t start = 0; start < path.size();) {
        const size_t end = std::min(path.find(L'\\', start), path.size());
        narrow += GetNarrowName(path.substr(0, start), path.substr(start, end - start));
        if (end < path.size()) narrow += '\\';
        start = end + 1;
    }
    return narrow;
}

} // namespace Brisk::System
