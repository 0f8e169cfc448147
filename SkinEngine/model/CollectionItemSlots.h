#pragma once

#include "SkinEngine/model/CollectionItemFactory.h"
#include "datamodel/wrappers/PostedCalls.h"

#include <memory>
#include <vector>

namespace Brisk::AppEngine {

// The items behind an item factory. Derived classes make them.
//
// A button may remove the item that it is in, and is then still running. So an item that goes lives on until
// the thread of the model is free, cut off from everything.
class CCollectionItemSlots : public virtual ISkinCollectionItemFactory {
public:
    // Without an invoker items die at once.
    explicit CCollectionItemSlots(System::IThreadInvoker* invoker)
        : canWait_(invoker), posted_(invoker, this) {}

    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    void BeginResize(int32_t delta) override {
        if (delta > 0) items_.resize(items_.size() + static_cast<size_t>(delta));
    }
    void DeleteItem(int32_t index) override;
    ISkinCollectionItem* GetItem(int32_t index) override { return items_[static_cast<size_t>(index)].get(); }
    void EndResize(int32_t delta) override {
        if (delta < 0) items_.resize(items_.size() - static_cast<size_t>(-delta));
    }

protected:
    // Link items never run, so they die at once.
    void SetItem(int32_t index, std::unique_ptr<ISkinCollectionItem> item, bool isLinkItem);

private:
    void DestroyRemoved() { std::exchange(removed_, {}).clear(); }

    std::vector<std::unique_ptr<ISkinCollectionItem>> items_;
    const ISkinCollectionItem* linkItem_ = nullptr;
    std::vector<std::unique_ptr<ISkinCollectionItem>> removed_;
    bool canWait_;
    DataModel::TPostedCalls<CCollectionItemSlots> posted_;
};

} // namespace Brisk::AppEngine
