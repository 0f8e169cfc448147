#pragma once

#include <string>

namespace Brisk::System {

// Text for the wide functions of Windows. Texts come from stored documents in UTF-8 and from Windows in the
// user's code page: what is no UTF-8 is read as the latter. Null is empty.
std::wstring GetWideText(const char* text);
// And back, in UTF-8.
std::string GetNarrowText(const std::wstring& text);
// The same for paths, which the file services take in the user's code page. A path that has no place there
// names no file.
std::string GetNarrowPath(const std::wstring& path);
// For labels of buttons and menu items, where the system takes one & for an underline.
std::string GetLabelText(const char* text);

} // namespace Brisk::System
