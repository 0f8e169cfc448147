#pragma once

#include <string>

// Where paths lead that come from others, such as a skin.
namespace Brisk::System {

// The absolute path behind links and dots. Only the last component may be missing; empty when others are, and
// for a link to nothing.
std::string GetRealPath(const std::string& path);
// Whether the path leads to something in the folder; the folder itself is not in it.
bool LeadsInto(const std::string& path, const std::string& folder);
// Whether it leads to what programs remember of the user, the keys of his accounts among it. That is for no
// skin to read, wherever it lies.
bool IsUserSetting(const std::string& path);

} // namespace Brisk::System
