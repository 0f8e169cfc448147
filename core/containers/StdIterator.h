#pragma once

#include "core/Iterator.h"

#include <iterator>
#include <utility>

namespace Brisk::Core {

// What an iterator gives out is the element itself, or what the element points to.
struct TElement {
    template <class T>
    T& operator()(T& element) const {
        return element;
    }
};

struct TPointerToRefConverter {
    template <class P>
    auto& operator()(const P& pointer) const {
        return *pointer;
    }
};

} // namespace Brisk::Core

namespace Brisk::Containers {

// Walks a standard container, which it does not own, and gives each element through a converter. At the end
// until First.
template <class Interface, class Container, class Converter>
class TStdIterator : public Interface {
public:
    explicit TStdIterator(Container& container, Converter converter = Converter())
        : container_(container), position_(container.end()), converter_(std::move(converter)) {}

    bool IsEnd() const override { return position_ == container_.end(); }
    void Stop() override { position_ = container_.end(); }
    void First() override { position_ = container_.begin(); }
    void Next() override {
        if (!IsEnd()) ++position_;
    }
    decltype(std::declval<Interface&>().GetCurrent()) GetCurrent() const override {
        return converter_(*position_);
    }

private:
    Container& container_;
    decltype(std::declval<Container&>().begin()) position_;
    Converter converter_;
};

template <class V, class Container, class Converter = Core::TElement>
using TStdConstValueIterator = TStdIterator<IConstValueIterator<V>, const Container, Converter>;
template <class T, class Container, class Converter = Core::TElement>
using TStdConstIterator = TStdIterator<IConstIterator<T>, const Container, Converter>;

// Walks in both directions, also backwards off the first element. The container lives as long as the walk.
template <class T, class Container, class Converter = Core::TElement>
class TStd2WaysIterator : public I2WaysIterator<T> {
public:
    explicit TStd2WaysIterator(Container& container, Converter converter = Converter())
        : container_(container), position_(container.end()), converter_(std::move(converter)) {}

    bool IsDone() const override { return position_ == container_.end(); }
    void First() override { position_ = container_.begin(); }
    void Next() override {
        if (!IsDone()) ++position_;
    }
    void Last() override { position_ = container_.empty() ? container_.end() : std::prev(container_.end()); }
    void Previous() override {
        if (!IsDone()) position_ = position_ == container_.begin() ? container_.end() : std::prev(position_);
    }
    T& Current() const override { return converter_(*position_); }

private:
    Container& container_;
    decltype(std::declval<Container&>().begin()) position_;
    Converter converter_;
};

} // namespace Brisk::Containers
