#include "core/MessageLog.h"

#include <algorithm>

namespace Brisk::CoreUtilities {

void CMemMessageLog::AddMessage(uint32_t type, const char* message, uint32_t level) {
    if (level <= maxLevel_) entries_.push_back({type, message, level});
}

void CMemMessageLog::RemoveMessages(uint32_t type) {
    const auto isOfType = [type](const Entry& entry) { return entry.type == type; };
    entries_.erase(std::remove_if(entries_.begin(), entries_.end(), isOfType), entries_.end());
}

int32_t CMemMessageLog::GetCount(uint32_t type) const {
    const auto isOfType = [type](const Entry& entry) { return entry.type == type; };
    return static_cast<int32_t>(std::count_if(entries_.begin(), entries_.end(), isOfType));
}

} // namespace Brisk::CoreUtilities
