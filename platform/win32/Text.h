#pragma once

#include <string>

namespace Brisk::System {

// Text for the wide functions of Windows. Texts come from stored documents in UTF-8 and from Windows in the
// user's code page: what is no UTF-8 is read as the latter. Null is empty.
std::wstring GetWideText(const char* text);
// And back, in UTF-8.
std::string GetNarrowText(const std::wstring& text);
// The same for paths, which the file services take in the user's code page.
std::string GetNarrowPath(const std::wstring& path);

} // namespace Brisk::System
