#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace Brisk::Serialization {

// Base64 with the standard alphabet, pad characters and no line breaks: how text streams hold binary blocks.
// Returned arrays belong to the caller, who frees them with delete[]. A block too big for the memory gives
// null.

// The text of the bytes with its closing NUL.
char* Base64Encode(const void* data, uint64_t size);

// The length of the text without the NUL.
constexpr uint64_t Base64EncodedSize(uint64_t size) { return (size + 2) / 3 * 4; }

// Encodes into a buffer of Base64EncodedSize characters, without a NUL.
void Base64EncodeInto(char* buffer, const void* data, uint64_t size);

// The number of bytes that the text stands for; 0 when its length is no multiple of 4. Every group of four
// characters may end in pads, not only the last.
uint64_t Base64DecodedSize(const char* text, size_t length);

// Decodes into a buffer of Base64DecodedSize bytes and returns the number of bytes written. Characters
// outside of the alphabet are not refused: they give some byte.
uint64_t Base64DecodeInto(void* buffer, const char* text, size_t length);
inline uint64_t Base64DecodeInto(void* buffer, const char* text) {
    return Base64DecodeInto(buffer, text, text ? std::strlen(text) : 0);
}

// Null when the text is null or its length is no multiple of 4. The 64-bit size then keeps its value, the
// 32-bit one becomes 0.
char* Base64Decode(const char* text, size_t length, uint64_t& size);
char* Base64Decode(const char* text, size_t length, uint32_t& size);
template <class Size>
char* Base64Decode(const char* text, Size& size) {
    return Base64Decode(text, text ? std::strlen(text) : 0, size);
}

} // namespace Brisk::Serialization
