#pragma once

#include "core/containers/Vector.h"

#include <memory>

namespace Brisk::CoreUtilities {

// Owned elements of class C or of classes derived from it, seen as a vector of I. They never move.
template <class C, class I = C, class Interface = Containers::IConstVector<I>>
class TCollection : public virtual Interface {
public:
    template <class D = C, class... Arguments>
    D& Emplace(Arguments&&... arguments) {
        auto item = std::make_unique<D>(std::forward<Arguments>(arguments)...);
        D& added = *item;
        items_.push_back(std::move(item));
        return added;
    }

    // These override what Interface has; for an IVector that is the writable access, too.
    int32_t GetCount() const { return static_cast<int32_t>(items_.size()); }
    const C& GetAt(int32_t index) const { return *items_[static_cast<size_t>(index)]; }
    C& GetAt(int32_t index) { return *items_[static_cast<size_t>(index)]; }

private:
    std::vector<std::unique_ptr<C>> items_;
};

// Elements held by value in a vector that the owner sizes and fills, seen as a vector of I. Elements that
// cannot be copied go into a TNCDynamicVector, sized once.
template <class C, class I = C, class Interface = Containers::IVector<I>,
          class Items = Core::TDynamicVector<C, Core::CStepGrowthStrategy, Core::TEqualOperatorCopier>>
class TDynamicCollection : public virtual Interface {
public:
    void SetSize(int32_t size) { items_.SetSize(size, true); }
    Items& GetItems() { return items_; }
    const Items& GetItems() const { return items_; }

    // As above.
    int32_t GetCount() const { return items_.GetSize(); }
    const C& GetAt(int32_t index) const { return items_[index]; }
    C& GetAt(int32_t index) { return items_[index]; }

private:
    Items items_;
};

} // namespace Brisk::CoreUtilities
