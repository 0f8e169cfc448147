/*
 * Checks encoding and decoding in both directions, the size computed beforehand, and the treatment
 * of damaged or cut input. Decoded bytes are compared with their length, because they may contain
 * zeros.
 */
#include "core/serialization/Base64.h"

#include <gtest/gtest.h>

#include <cstring>
#include <memory>
#include <string>

namespace Brisk::Serialization {
namespace {

using Text = std::unique_ptr<char[]>;

TEST(Base64, KeepsBytes) {
    const struct {
        std::string bytes, text;
    } cases[] = {
        {"", ""},        {"f", "Zg=="},          {"fo", "Zm8="},
        {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {std::string("\xff\xfe\x00\x3f\xbf", 5), "//4AP78="}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_STREQ(Text(Base64Encode(bytes.data(), bytes.size())).get(), text.c_str());
        EXPECT_EQ(Base64DecodedSize(text.data(), text.size()), bytes.size()) << text;
        // Starts with a wrong number, so a size that is not written shows up.
        uint64_t size = 99;
        const Text decoded(Base64Decode(text.c_str(), size));
        ASSERT_TRUE(decoded) << text;
        EXPECT_EQ(std::string(decoded.get(), size), bytes);
    }
}

TEST(Base64, DecodesDamagedText) {
    const struct {
        const char* text;
        std::string bytes;
    } cases[] = {{"Zg==Zm8=Zm9v", "ffofoo"}, // every group may end in pads
                 {"Zm=v", "f`/"},            // a pad before a character counts as 64
                 {"Z\x80\n?", "g\xff\xff"},
                 {"====", std::string(1, '\0')}};
    for (const auto& [text, bytes] : cases) {
        uint32_t size = 0;
        const Text decoded(Base64Decode(text, size));
        ASSERT_TRUE(decoded) << text;
        // Characters outside the alphabet count with all six bits set: Z is 25, so the first byte
        // of the third case is 25 * 4 + 3 = 103, a g.
        EXPECT_EQ(std::string(decoded.get(), size), bytes) << text;
    }
}

TEST(Base64, RefusesCutText) {
    for (const char* const text : {static_cast<const char*>(nullptr), "Zm9vY", "Zg=", "Z"}) {
        uint64_t size = 7;
        uint32_t narrow = 7;
        char buffer[8];
        EXPECT_EQ(Base64Decode(text, size), nullptr);
        // On failure the 64-bit size keeps its old value, while the 32-bit one is set to 0.
        EXPECT_EQ(size, 7u);
        EXPECT_EQ(Base64Decode(text, narrow), nullptr);
        EXPECT_EQ(narrow, 0u);
        EXPECT_EQ(Base64DecodeInto(buffer, text), 0u);
        EXPECT_EQ(Base64DecodedSize(text, text ? std::strlen(text) : 0), 0u);
    }
}

} // namespace
} // namespace Brisk::Serialization
