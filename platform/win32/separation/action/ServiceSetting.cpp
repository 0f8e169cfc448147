/*
 * Reads a named text setting from the user's settings and words its place for people to read.
 */
#include "separation/action/ServiceSetting.h"

#include "core/system/UserSettings.h"

namespace Morra {

std::string ReadServiceSetting(const char* name) {
    using namespace Brisk::System;
    return ReadSettingString(GetSettingsKeyPath("stellwerk", "quell", ""), name);
}

std::string DescribeServiceSetting(const char* name) {
    // Written out by hand, so it has to change together with the key parts in ReadServiceSetting.
    return std::string(name) + " IN HKCU\\SOFTWARE\\stellwerk\\quell";
}

} // namespace Morra
