#pragma once

#include "core/DynamicVector.h"
#include "core/containers/Count.h"

#include <vector>

namespace Brisk::Containers {

// Elements by index, given as the interface I. Indices are not checked: callers stay below the count.
template <class I>
class IConstVector : public virtual IConstCount {
public:
    virtual const I& GetAt(int32_t index) const = 0;
};

template <class I>
class IVector : public virtual IConstVector<I> {
public:
    using IConstVector<I>::GetAt;
    virtual I& GetAt(int32_t index) = 0;
};

// The same for values, which are handed over as V: double, const char*, or a constant reference.
template <class V>
class IConstValueVector : public virtual IConstCount {
public:
    virtual V GetValue(int32_t index) const = 0;
};

template <class V>
class IValueVector : public virtual IConstValueVector<V> {
public:
    virtual void SetValue(int32_t index, V value) = 0;
};

// Elements of class C. A change of the count copies those that remain and makes new ones with their default.
template <class I, class C = I>
class Vector : public virtual IVector<I>, public virtual ICount {
public:
    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    void SetCount(int32_t count) override { items_.resize(static_cast<size_t>(count)); }
    const I& GetAt(int32_t index) const override { return items_[static_cast<size_t>(index)]; }
    I& GetAt(int32_t index) override { return items_[static_cast<size_t>(index)]; }

    void Add(C item) { items_.push_back(std::move(item)); }

private:
    std::vector<C> items_;
};

// Values kept in holders: const char* in a CCharString, an object in a Core::WrappedPtr.
template <class V, class Holder = V>
class ValueVector : public virtual IValueVector<V>, public virtual ICount {
public:
    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    void SetCount(int32_t count) override { items_.resize(static_cast<size_t>(count)); }
    V GetValue(int32_t index) const override { return items_[static_cast<size_t>(index)]; }
    void SetValue(int32_t index, V value) override { items_[static_cast<size_t>(index)] = value; }

private:
    std::vector<Holder> items_;
};

// A list of pointers to objects that it does not own, seen as the objects.
template <class I>
class TPointersValueVector : public Core::TDynamicVector<const I*, Core::CStepGrowthStrategy>,
                             public virtual IConstValueVector<const I&> {
public:
    int32_t GetCount() const override { return this->GetSize(); }
    const I& GetValue(int32_t index) const override { return *(*this)[index]; }
};

// Two vectors in a row. Neither is owned.
template <class I>
class TConstVectorMux : public virtual IConstVector<I> {
public:
    TConstVectorMux(const IConstVector<I>& first, const IConstVector<I>& second)
        : first_(first), second_(second) {}

    int32_t GetCount() const override { return first_.GetCount() + second_.GetCount(); }
    const I& GetAt(int32_t index) const override {
        const int32_t firstCount = first_.GetCount();
        return index < firstCount ? first_.GetAt(index) : second_.GetAt(index - firstCount);
    }

private:
    const IConstVector<I>& first_;
    const IConstVector<I>& second_;
};

// A part of another vector, whose elements it gives as another interface I. The source is an IVector or
// anything with begin and end, and is not owned; a count of -1 follows it to its end.
template <class I, class Source, class Interface = IConstVector<I>>
class TConstVectorAdapter : public virtual Interface {
public:
    using Interface::GetAt;

    explicit TConstVectorAdapter(Source& source, int32_t first = 0, int32_t count = -1)
        : source_(source), first_(first), count_(count) {}

    int32_t GetCount() const override {
        if (count_ != -1) return count_;
        if constexpr (IsVector)
            return source_.GetCount() - first_;
        else
            return static_cast<int32_t>(source_.end() - source_.begin()) - first_;
    }
    const I& GetAt(int32_t index) const override { return GetElement(index); }

protected:
    decltype(auto) GetElement(int32_t index) const {
        if constexpr (IsVector)
            return source_.GetAt(first_ + index);
        else
            return source_.begin()[first_ + index];
    }

private:
    static constexpr bool IsVector = std::is_base_of_v<IConstCount, Source>;

    Source& source_;
    int32_t first_;
    int32_t count_;
};

template <class I, class Source>
class TVectorAdapter : public TConstVectorAdapter<I, Source, IVector<I>> {
public:
    using Base = TConstVectorAdapter<I, Source, IVector<I>>;
    using Base::Base;
    using Base::GetAt;
    I& GetAt(int32_t index) override { return this->GetElement(index); }
};

} // namespace Brisk::Containers
