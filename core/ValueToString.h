#pragma once

#include "core/CharString.h"

#include <charconv>
#include <type_traits>

namespace Brisk::Core {

// Writes an integer in decimal, the same in every locale.
template <class T>
void ValueToString(T value, CCharString& text) {
    static_assert(std::is_integral_v<T>);
    char digits[24];
    *std::to_chars(digits, digits + sizeof digits - 1, value).ptr = 0;
    text = digits;
}

} // namespace Brisk::Core
