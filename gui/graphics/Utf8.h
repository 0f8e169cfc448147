#pragma once

#include <cstddef>
#include <string>

namespace Brisk::Graphics {

// The length of the text cut to at most `length` bytes without cutting a character.
inline size_t GetWholeCharacters(const std::string& text, size_t length) {
    if (length >= text.size()) return text.size();
    while (length > 0 && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80)
        --length;
    return length;
}

} // namespace Brisk::Graphics
