#include "core/serialization/Base64.h"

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
        code = 255;
    for (uint8_t i = 0; i < 64; ++i)
        codes[static_cast<uint8_t>(Alphabet[i])] = i;
    codes['='] = 64;
    return codes;
}
constexpr auto Codes = MakeCodes();

uint8_t CodeOf(char c) { return Codes[static_cast<uint8_t>(c)]; }

size_t GroupSize(const char* group) {
    if (group[3] != '=') return 3;
    return group[2] == '=' ? 1 : 2;
}

uint64_t DecodeInto(uint8_t* out, const char* text, size_t length) {
    const uint8_t* const begin = out;
    if (length % 4 != 0) return 0;
    for (const char* const end = text + length; text != end; text += 4) {
        const uint32_t a = CodeOf(text[0]), b = CodeOf(text[1]), c = CodeOf(text[2]), d = CodeOf(text[3]);
        const uint8_t bytes[] = {static_cast<uint8_t>(a << 2 | (b >> 4 & 3)),
                                 static_cast<uint8_t>((b & 15) << 4 | (c >> 2 & 15)),
                                 static_cast<uint8_t>((c & 3) << 6 | (d & 63))};
        const size_t count = GroupSize(text);
        out[0] = bytes[0];
        if (count > 1) out[1] = bytes[1];
        if (count > 2) out[2] = bytes[2];
        out += count;
    }
    return static_cast<uint64_t>(out - begin);
}

} // namespace

char* Base64Encode(const void* data, uint64_t size) {
    if (size > std::numeric_limits<size_t>::max() / 2) return nullptr;
    char* const text = new (std::nothrow) char[(size + 2) / 3 * 4 + 1];
    if (!text) return nullptr;

    const auto* in = static_cast<const uint8_t*>(data);
    char* out = text;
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
        out += 4;
    }
    *out = 0;
    return text;
}

uint64_t Base64DecodedSize(const char* text, size_t length) {
    if (!text || length % 4 != 0) return 0;
    uint64_t size = 0;
    for (const char* const end = text + length; text != end; text += 4)
        size += GroupSize(text);
    return size;
}

uint64_t Base64DecodeInto(void* buffer, const char* text) {
    return text ? DecodeInto(static_cast<uint8_t*>(buffer), text, std::strlen(text)) : 0;
}

char* Base64Decode(const char* text, uint64_t& size) {
    const size_t length = text ? std::strlen(text) : 1;
    if (length % 4 != 0) return nullptr;
    const uint64_t decoded = Base64DecodedSize(text, length);
    char* const data = new (std::nothrow) char[decoded];
    if (data) size = DecodeInto(reinterpret_cast<uint8_t*>(data), text, length);
    return data;
}

char* Base64Decode(const char* text, uint32_t& size) {
    uint64_t decoded = 0;
    std::unique_ptr<char[]> data(Base64Decode(text, decoded));
    if (decoded > std::numeric_limits<uint32_t>::max()) {
        data.reset();
        decoded = 0;
    }
    size = static_cast<uint32_t>(decoded);
    return data.release();
}

} // namespace Brisk::Serialization
