#pragma once

#include "core/Holder.h"

#include <atomic>
#include <cstdint>
#include <utility>

namespace Brisk::Core {

// A shared value that does not change. It starts with one reference, its creator's, and destroys itself and
// the value with the last one. V is the type by which the value is given: `const char*`, a reference or a
// pointer.
template <class V>
class IRefCountItem {
public:
    // Both return the new count.
    virtual int32_t AddRef() = 0;
    virtual int32_t Release() = 0;
    virtual int32_t GetRefCount() const = 0;
    virtual V Get() const = 0;

protected:
    virtual ~IRefCountItem() = default;
};

// Keeps the value in a Holder: CCharString for a text, OwnedPtr for an object.
template <class V, class Holder, class Count>
class TRefCountItem : public virtual IRefCountItem<V> {
public:
    template <class... Arguments>
    explicit TRefCountItem(Arguments&&... arguments) : holder_(std::forward<Arguments>(arguments)...) {}
    TRefCountItem(const TRefCountItem&) = delete;
    TRefCountItem& operator=(const TRefCountItem&) = delete;

    int32_t AddRef() override { return ++count_; }
    int32_t Release() override {
        const int32_t left = --count_;
        if (left == 0) delete this;
        return left;
    }
    int32_t GetRefCount() const override { return count_; }
    V Get() const override { return holder_; }

protected:
    ~TRefCountItem() override = default;

private:
    Holder holder_;
    Count count_{1};
};

// For one thread.
template <class V, class Holder>
using RefCountItem = TRefCountItem<V, Holder, int32_t>;

// Its references may lie with several threads.
template <class V, class Holder>
using MTRefCountItem = TRefCountItem<V, Holder, std::atomic<int32_t>>;

} // namespace Brisk::Core
