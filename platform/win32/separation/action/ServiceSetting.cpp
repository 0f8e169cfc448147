#include "separation/action/ServiceSetting.h"

#include "core/system/UserSettings.h"

namespace Morra {

std::string ReadServiceSetting(const char* name) {
    using namespace Brisk::System;
    return ReadSettingString(GetSettingsKeyPath("stellwerk", "quell", ""), name);
}

} // namespace Morra
