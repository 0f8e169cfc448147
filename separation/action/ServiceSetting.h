#pragma once

#include <string>

namespace Morra {

// One of the settings that users and administrators make for the product outside of it, such as "ServerURL":
// on Windows in the registry, on a Mac in the user defaults. Empty when there is none. GUI thread.
std::string ReadServiceSetting(const char* name);
// Where the user sets it.
std::string DescribeServiceSetting(const char* name);

} // namespace Morra
