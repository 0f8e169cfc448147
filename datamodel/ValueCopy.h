#pragma once

#include "core/CharString.h"
#include "core/ValueFactory.h"

#include <memory>

// Copies of texts and objects with an owner. T is the type by which the value is passed.
namespace Brisk::DataModel {

template <class T>
struct TOwnedCopyOf {
    using Type = std::unique_ptr<std::remove_pointer_t<Core::TCopy<T>>>;
};
template <>
struct TOwnedCopyOf<const char*> {
    using Type = std::unique_ptr<char[]>;
};
template <class T>
using TOwnedCopy = typename TOwnedCopyOf<T>::Type;

// A null text gives an empty one.
template <class T>
TOwnedCopy<T> CreateOwnedCopy(T value) {
    if constexpr (std::is_same_v<T, const char*>)
        return TOwnedCopy<T>(Core::CCharString(value).CreateCopy());
    else
        return TOwnedCopy<T>(value.Clone());
}

// As the value is passed. Only a text may be missing.
template <class T>
T GetCopiedValue(const TOwnedCopy<T>& copy) {
    if constexpr (std::is_same_v<T, const char*>)
        return copy.get();
    else
        return *copy;
}

} // namespace Brisk::DataModel
