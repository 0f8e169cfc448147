/*
 * Fills and empties the numbered slots of a collection, and puts off the destruction of a removed
 * item until a posted call runs.
 */
#include "SkinEngine/model/CollectionItemSlots.h"

namespace Brisk::AppEngine {

void CCollectionItemSlots::SetItem(int32_t index, std::unique_ptr<ISkinCollectionItem> item,
                                   bool isLinkItem) {
    if (isLinkItem) linkItem_ = item.get();
    items_[static_cast<size_t>(index)] = std::move(item);
}

void CCollectionItemSlots::DeleteItem(int32_t index) {
    std::unique_ptr<ISkinCollectionItem> item = std::move(items_[static_cast<size_t>(index)]);
    if (!item || !canWait_ || item.get() == linkItem_) return;
    // One posted call destroys the whole batch, so only its first item posts one.
    if (removed_.empty()) posted_.Post(&CCollectionItemSlots::DestroyRemoved);
    removed_.push_back(std::move(item));
}

} // namespace Brisk::AppEngine
