#pragma once

#include <cstddef>
#include <cstdint>

namespace Brisk::Serialization {

// Base64 with the standard alphabet, pad characters and no line breaks: how text streams hold binary blocks.
// Returned arrays belong to the caller, who frees them with delete[]. A block too big for the memory gives
// null.

// The text of the bytes with its closing NUL.
char* Base64Encode(const void* data, uint64_t size);

// The number of bytes that the text stands for; 0 when its length is no multiple of 4. Every group of four
// characters may end in pads, not only the last.
uint64_t Base64DecodedSize(const char* text, size_t length);

// Decodes into a buffer of Base64DecodedSize bytes and returns the number of bytes written. Characters
// outside of the alphabet are not refused: they give some byte.
uint64_t Base64DecodeInto(void* buffer, const char* text);

// Null when the text is null or its length is no multiple of 4. The 64-bit size then keeps its value, the
// 32-bit one becomes 0.
char* Base64Decode(const char* text, uint64_t& size);
char* Base64Decode(const char* text, uint32_t& size);

} // namespace Brisk::Serialization
