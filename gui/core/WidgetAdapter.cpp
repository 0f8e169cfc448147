/*
 * Keeps one list of adapters under a lock; releasing it detaches an adapter from its object before
 * deleting it.
 */
#include "gui/core/WidgetAdapter.h"

#include <algorithm>

namespace Brisk::GUI {

CPendingCommandList& CPendingCommandList::GetInstance() {
    static CPendingCommandList list;
    return list;
}

void CPendingCommandList::Add(IObjectAdapter* adapter) {
    const Core::CAutoLock lock(lock_);
    adapters_.push_back(adapter);
}

void CPendingCommandList::Remove(IObjectAdapter* adapter) {
    const Core::CAutoLock lock(lock_);
    // Drops every entry of this adapter; one that is not listed changes nothing.
    adapters_.erase(std::remove(adapters_.begin(), adapters_.end(), adapter), adapters_.end());
}

void CPendingCommandList::ReleaseAll() {
    const Core::CAutoLock lock(lock_);
    // Adapters may take themselves off the list while they go.
    while (!adapters_.empty()) {
        // Off the list before it is deleted, so the loop ends even if its destructor removes
        // nothing.
        IObjectAdapter* const adapter = adapters_.front();
        adapters_.erase(adapters_.begin());
        adapter->DetachObject();
        delete adapter;
    }
}

} // namespace Brisk::GUI
