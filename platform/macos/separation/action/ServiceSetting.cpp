#include "separation/action/ServiceSetting.h"

#include "core/system/UserSettings.h"
#include "platform/macos/gui/core/Text.h"

namespace Morra {
namespace {

using namespace Brisk::GUI::Private;

// Asks for nothing but the suite: hosts may have a key of the same name among their own.
std::string ReadUserDefaultsString(const char* suite, const char* key) {
    const CAutoreleasePool pool;
    const CRetained suiteName = MakeNSString(suite);
    const CRetained keyName = MakeNSString(key);
    const id defaults = SendClass("NSUserDefaults", "standardUserDefaults");
    return GetText(Send<id>(Send<id>(defaults, "persistentDomainForName:", suiteName.Get()),
                            "objectForKey:", keyName.Get()));
}

} // namespace

std::string ReadServiceSetting(const char* name) {
    using namespace Brisk::System;
    const std::string value = ReadUserDefaultsString("com.stellwerk.quell", name);
    // Hosts without the libraries of the system have no user defaults.
    return value.empty() ? ReadSettingString(GetSettingsKeyPath("stellwerk", "quell", ""), name) : value;
}

std::string DescribeServiceSetting(const char* name) {
#ifdef __APPLE__
    return std::string("IT WITH: defaults write com.stellwerk.quell ") + name + " ADDRESS";
#else
    return std::string(name) + " IN ~/.config/stellwerk/quell.conf";
#endif
}

} // namespace Morra
