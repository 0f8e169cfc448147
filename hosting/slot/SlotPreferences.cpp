#include "hosting/slot/SlotPreferences.h"

#include "datamodel/CaptureValues.h"

#include <cstring>

namespace Brisk::Audio::PluginHost {

using DataModel::Objects::ICaptureString;

struct CSlotPreferences::CSource {
    const char* GetText() {
        if (proxy) text = proxy->GetValue();
        return text.GetString();
    }

    // Null once the settings are gone.
    std::unique_ptr<const ICaptureString> proxy;
    Core::CCharString text;
};

class CSlotPreferences::CString : public DataModel::Objects::CCaptureString {
public:
    explicit CString(std::shared_ptr<CSource> source) : source_(std::move(source)) {}
    const char* GetValue() const override { return source_->GetText(); }

private:
    const std::shared_ptr<CSource> source_;
};

CSlotPreferences::~CSlotPreferences() {
    for (const auto& [id, source] : sources_) {
        source->GetText();
        source->proxy.reset();
    }
}

void* CSlotPreferences::CreateObject(const char* id, const char* interfaceId) {
    if (!id || !interfaceId || std::strcmp(interfaceId, ICaptureString::InterfaceId) != 0) return nullptr;
    std::shared_ptr<CSource>& source = sources_[id];
    if (!source) {
        source = std::make_shared<CSource>();
        source->proxy.reset(static_cast<ICaptureString*>(proxies_.CreateObject(id, interfaceId)));
    }
    return source->proxy ? static_cast<ICaptureString*>(new CString(source)) : nullptr;
}

} // namespace Brisk::Audio::PluginHost
