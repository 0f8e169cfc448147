#pragma once

#include "core/Value.h"

#include <type_traits>

namespace Brisk::Core {

// How a caller owns a copy of a value that is passed as T: a text as a new[] array, an object as a pointer
// from new.
template <class T>
struct TCopyOf {
    using Type = std::remove_const_t<std::remove_reference_t<T>>*;
};
template <>
struct TCopyOf<const char*> {
    using Type = char*;
};
template <class T>
using TCopy = typename TCopyOf<T>::Type;

// A value that changes on several threads: readers get copies and never the value itself.
template <class T>
class TIConstValueFactory : public virtual IValueChangedEventProvider {
public:
    // A new copy that the caller owns; null when there is no value.
    virtual TCopy<T> CreateValue() const = 0;
};

template <class T>
class TIValueFactory : public virtual TIConstValueFactory<T> {
public:
    // Copies the value.
    virtual void SetValue(T value) = 0;
};

} // namespace Brisk::Core
