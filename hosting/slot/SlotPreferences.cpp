/*
 * Hands out strings that follow a setting while the settings exist and keep its last text
 * afterwards. All strings with the same id share one source, which reads the setting through a
 * proxy under a lock. When the factory goes, it detaches the sources, while the strings keep them
 * alive.
 */
#include "hosting/slot/SlotPreferences.h"

#include "core/system/CriticalSection.h"
#include "datamodel/CaptureValues.h"

#include <cstring>
#include <set>

namespace Brisk::Audio::PluginHost {

using DataModel::Objects::ICaptureString;

// Values are read on the GUI thread and wherever a state is saved, at once.
class CSlotPreferences::CSource {
public:
    explicit CSource(const ICaptureString* proxy) : proxy_(proxy) {}

    // The text lives as long as this object, also when another one has come.
    const char* GetText() {
        const Core::CAutoLock lock(lock_);
        return Refresh();
    }
    // The settings are going.
    void Detach() {
        const Core::CAutoLock lock(lock_);
        // One last reading before the proxy goes, so that strings return the final text from now
        // on.
        Refresh();
        proxy_.reset();
    }
    bool IsAttached() const { return proxy_ != nullptr; }

private:
    const char* Refresh() {
        // A std::set does not move its elements, so pointers given out earlier stay valid when
        // texts are added. A text that comes back uses its old entry.
        if (proxy_) last_ = texts_.insert(Core::CCharString(proxy_->GetValue()).GetString()).first->c_str();
        return last_;
    }

    System::CCriticalSection lock_;
    std::unique_ptr<const ICaptureString> proxy_;
    std::set<std::string> texts_;
    const char* last_ = "";
};

class CSlotPreferences::CString : public DataModel::Objects::CCaptureString {
public:
    explicit CString(std::shared_ptr<CSource> source) : source_(std::move(source)) {}
    const char* GetValue() const override { return source_->GetText(); }

private:
    const std::shared_ptr<CSource> source_;
};

CSlotPreferences::~CSlotPreferences() {
    // The proxies are members and are destroyed after this body, so the sources can still read
    // them here.
    for (const auto& [id, source] : sources_)
        source->Detach();
}

void* CSlotPreferences::CreateObject(const char* id, const char* interfaceId) {
    if (!id || !interfaceId || std::strcmp(interfaceId, ICaptureString::InterfaceId) != 0) return nullptr;
    std::shared_ptr<CSource>& source = sources_[id];
    if (!source)
        source =
            std::make_shared<CSource>(static_cast<ICaptureString*>(proxies_.CreateObject(id, interfaceId)));
    // Without a proxy the source stays in the map and each later request for this id gives null as
    // well. The cast comes before the change to void*, so that the caller gets the address of the
    // interface.
    return source->IsAttached() ? static_cast<ICaptureString*>(new CString(source)) : nullptr;
}

} // namespace Brisk::Audio::PluginHost
