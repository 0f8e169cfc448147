#pragma once

#include <string>

namespace Brisk::System {

// Settings that a user or an administrator makes outside the program, read-only here. Any thread.

// Where a product keeps them, to be handed to ReadSettingString: on Windows a registry key, on Linux a file
// of lines "name=value" in the user's configuration folder, ~/.config/maker/product.conf. A sub-key is
// optional.
std::string GetSettingsKeyPath(const std::string& maker, const std::string& product,
                               const std::string& subKey);
bool SettingsKeyExists(const std::string& keyPath);
// The empty text when there is no such setting, and on Windows also when it is no plain text or one of 255
// bytes and more.
std::string ReadSettingString(const std::string& keyPath, const std::string& name);

} // namespace Brisk::System
