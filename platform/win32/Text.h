#pragma once

#include <string>

namespace Brisk::System {

// Text for the wide functions of Windows. Texts come from stored documents in UTF-8 and from Windows in the
// user's code page: what is no UTF-8 is read as the latter. Null is empty.
std::wstring GetWideText(const char* text);
// And back, in UTF-8.
std::string GetNarrowText(const std::wstring& text);

// The file services take paths in the user's code page. '?' stands for a letter that has no place there.
std::string ToCodePage(const std::wstring& text);
std::wstring FromCodePage(const std::string& text);
bool IsInCodePage(const std::wstring& text);
// A path for them, or one part of it, with what stands before. With a '?' it names no file.
std::string GetNarrowPath(const std::wstring& path);
std::string GetNarrowName(const std::wstring& folder, const std::wstring& name);

// For labels of buttons and menu items, where the system takes one & for an underline.
std::string GetLabelText(const char* text);

} // namespace Brisk::System
