#pragma once

#include "core/LateDestruction.h"
#include "skin/model/CollectionItemFactory.h"

#include <memory>
#include <vector>

namespace Brisk::AppEngine {

// The items behind an item factory. Derived classes make them.
class CCollectionItemSlots : public virtual ISkinCollectionItemFactory {
public:
    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    void BeginResize(int32_t delta) override {
        if (delta > 0) items_.resize(items_.size() + static_cast<size_t>(delta));
    }
    // A button may remove the item that it is in, and is then still running.
    void DeleteItem(int32_t index) override {
        Core::DestroyLater(std::move(items_[static_cast<size_t>(index)]));
    }
    ISkinCollectionItem* GetItem(int32_t index) override { return items_[static_cast<size_t>(index)].get(); }
    void EndResize(int32_t delta) override {
        if (delta < 0) items_.resize(items_.size() - static_cast<size_t>(-delta));
    }

protected:
    void SetItem(int32_t index, std::unique_ptr<ISkinCollectionItem> item) {
        items_[static_cast<size_t>(index)] = std::move(item);
    }

private:
    std::vector<std::unique_ptr<ISkinCollectionItem>> items_;
};

} // namespace Brisk::AppEngine
