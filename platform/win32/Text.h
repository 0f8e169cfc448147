#pragma once

#include <string>

namespace Brisk::System {

// Text for the wide functions of Windows. Texts come from stored documents in UTF-8 and from Windows in the
// user's code page: what is no UTF-8 is read as the latter. Null is empty.
std::wstring GetWideText(const char* text);

} // namespace Brisk::System
