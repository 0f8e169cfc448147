#pragma once

#include "skin/model/NamedObjectsMTProxyFactory.h"

#include <map>
#include <memory>
#include <string>

namespace Brisk::Audio::PluginHost {

// Strings of the user's settings for the values of slots. Values are copied, into saved states for example,
// and may outlive the settings: each string then keeps the text that it had last. One thread, but for the
// strings.
class CSlotPreferences : public virtual Runtime::INamedObjectsFactory {
public:
    // The model outlives this object.
    explicit CSlotPreferences(AppEngine::ISkinModel& model) : proxies_(model, nullptr) {}
    CSlotPreferences(const CSlotPreferences&) = delete;
    CSlotPreferences& operator=(const CSlotPreferences&) = delete;
    ~CSlotPreferences() override;

    // Null for all but strings.
    void* CreateObject(const char* id, const char* interfaceId) override;

private:
    class CString;
    class CSource;

    AppEngine::CAppNamedObjectsMTProxyFactory proxies_;
    std::map<std::string, std::shared_ptr<CSource>> sources_;
};

} // namespace Brisk::Audio::PluginHost
