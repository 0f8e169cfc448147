#include "core/serialization/Base64.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <limits>
#include <memory>
#include <new>

namespace Brisk::Serialization {
namespace {

constexpr char Alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<uint8_t, 256> MakeCodes() {
    std::array<uint8_t, 256> codes{};
    for (auto& code : codes)
        code = 63;
    for (uint8_t i = 0; i < 64; ++i)
        codes[static_cast<uint8_t>(Alphabet[i])] = i;
    codes['='] = 0;
    return codes;
}
constexpr auto Codes = MakeCodes();

uint32_t CodeOf(char c) { return Codes[static_cast<uint8_t>(c)]; }

size_t GroupSize(const char* group) {
    if (group[3] != '=') return 3;
    return group[2] == '=' ? 1 : 2;
}

// The length of the groups before the first one with a pad, which is usually the last.
size_t GetWholeLength(const char* text, size_t length) {
    const void* const pad = std::memchr(text, '=', length);
    return pad ? static_cast<size_t>(static_cast<const char*>(pad) - text) / 4 * 4 : length;
}

void DecodeGroup(uint8_t* out, const char* text) {
    const uint32_t bits =
        CodeOf(text[0]) << 18 | CodeOf(text[1]) << 12 | CodeOf(text[2]) << 6 | CodeOf(text[3]);
    out[0] = static_cast<uint8_t>(bits >> 16);
    out[1] = static_cast<uint8_t>(bits >> 8);
    out[2] = static_cast<uint8_t>(bits);
}

} // namespace

void Base64EncodeInto(char* out, const void* data, uint64_t size) {
    const auto* in = static_cast<const uint8_t*>(data);
    for (const uint8_t* const end = in + size / 3 * 3; in != end; in += 3, out += 4) {
        const uint32_t bits = uint32_t{in[0]} << 16 | uint32_t{in[1]} << 8 | in[2];
        out[0] = Alphabet[bits >> 18];
        out[1] = Alphabet[bits >> 12 & 63];
        out[2] = Alphabet[bits >> 6 & 63];
        out[3] = Alphabet[bits & 63];
    }
    if (const auto rest = size % 3) {
        const uint32_t bits = uint32_t{in[0]} << 16 | (rest == 2 ? uint32_t{in[1]} << 8 : 0);
        out[0] = Alphabet[bits >> 18];
        out[1] = Alphabet[bits >> 12 & 63];
        out[2] = rest == 2 ? Alphabet[bits >> 6 & 63] : '=';
        out[3] = '=';
    }
}

char* Base64Encode(const void* data, uint64_t size) {
    if (size > std::numeric_limits<size_t>::max() / 2) return nullptr;
    const auto length = static_cast<size_t>(Base64EncodedSize(size));
    char* const text = new (std::nothrow) char[length + 1];
    if (!text) return nullptr;
    Base64EncodeInto(text, data, size);
    text[length] = 0;
    return text;
}

uint64_t Base64DecodedSize(const char* text, size_t length) {
    if (!text || length % 4 != 0) return 0;
    const size_t whole = GetWholeLength(text, length);
    uint64_t size = whole / 4 * 3;
    for (size_t i = whole; i < length; i += 4)
        size += GroupSize(text + i);
    return size;
}

uint64_t Base64DecodeInto(void* buffer, const char* text, size_t length) {
    if (!text || length % 4 != 0) return 0;
    auto* out = static_cast<uint8_t*>(buffer);
    const char* const end = text + length;
    for (const char* const whole = text + GetWholeLength(text, length); text != whole; text += 4, out += 3)
        DecodeGroup(out, text);
    for (; text != end; text += 4) {
        uint8_t bytes[3];
        DecodeGroup(bytes, text);
        out = std::copy_n(bytes, GroupSize(text), out);
    }
    return static_cast<uint64_t>(out - static_cast<uint8_t*>(buffer));
}

char* Base64Decode(const char* text, size_t length, uint64_t& size) {
    if (!text || length % 4 != 0) return nullptr;
    char* const data = new (std::nothrow) char[Base64DecodedSize(text, length)];
    if (data) size = Base64DecodeInto(data, text, length);
    return data;
}

char* Base64Decode(const char* text, size_t length, uint32_t& size) {
    uint64_t decoded = 0;
    std::unique_ptr<char[]> data(Base64Decode(text, length, decoded));
    if (decoded > std::numeric_limits<uint32_t>::max()) {
        data.reset();
        decoded = 0;
    }
    size = static_cast<uint32_t>(decoded);
    return data.release();
}

} // namespace Brisk::Serialization
