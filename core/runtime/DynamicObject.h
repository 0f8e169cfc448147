#pragma once

#include "core/Ownership.h"
#include "core/containers/StringMap.h"

#include <memory>

namespace Brisk::Runtime {

// An object that is asked for its interfaces by id. The interfaces stay the object's own.
class IDynamicObject {
public:
    virtual ~IDynamicObject() = default;
    // Null for an interface that the object lacks, and for a null id.
    virtual void* GetInterface(const char* interfaceId) = 0;
    virtual const void* GetConstInterface(const char* interfaceId) const = 0;
};

template <class I>
I* GetInterface(IDynamicObject& object) {
    return static_cast<I*>(object.GetInterface(I::InterfaceId));
}

template <class I>
const I* GetInterface(const IDynamicObject& object) {
    return static_cast<const I*>(object.GetConstInterface(I::InterfaceId));
}

// A table of interfaces. One thread at a time.
class CDynamicObject : public virtual IDynamicObject {
public:
    explicit CDynamicObject(int expectedCount = 0) : interfaces_(static_cast<size_t>(expectedCount)) {}

    // Takes over the holder in any case, and what the holder owns with it. False when the id is null, empty
    // or taken; the first holder then stays.
    template <class I>
    bool AddInterface(Core::TOwnership<I>* holder, const char* interfaceId = I::InterfaceId) {
        return Add(std::make_unique<TEntry<I>>(holder), interfaceId);
    }

    void* GetInterface(const char* interfaceId) override { return Find(interfaceId); }
    const void* GetConstInterface(const char* interfaceId) const override { return Find(interfaceId); }

    size_t GetBucketCount() const { return interfaces_.bucket_count(); }

private:
    struct IEntry {
        virtual ~IEntry() = default;
        virtual void* Get() const = 0;
    };

    template <class I>
    struct TEntry : IEntry {
        explicit TEntry(Core::TOwnership<I>* owned) : holder(owned) {}
        void* Get() const override { return const_cast<std::remove_const_t<I>*>(holder->Get()); }
        std::unique_ptr<Core::TOwnership<I>> holder;
    };

    bool Add(std::unique_ptr<IEntry> entry, const char* interfaceId);
    void* Find(const char* interfaceId) const;

    Containers::TStringMap<std::unique_ptr<IEntry>> interfaces_;
};

} // namespace Brisk::Runtime
