#include "core/runtime/DynamicObject.h"

namespace Brisk::Runtime {

bool CDynamicObject::Add(std::unique_ptr<IEntry> entry, const char* interfaceId) {
    if (!interfaceId || !*interfaceId) return false;
    return interfaces_.emplace(interfaceId, std::move(entry)).second;
}

void* CDynamicObject::Find(const char* interfaceId) const {
    const auto found = interfaces_.Find(interfaceId);
    return found == interfaces_.end() ? nullptr : found->second->Get();
}

} // namespace Brisk::Runtime
