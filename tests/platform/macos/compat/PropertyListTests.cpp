/*
 * Puts a binary property list through CoreFoundation's reader and writer and checks that its
 * content survives. Foreign is the shared input: one test reads it, writes the result and reads
 * that again, with ExpectContent judging both lists. The other cuts and alters the same bytes.
 * What the Create functions return is held in TReleased, while what Find returns still belongs to
 * the list.
 */
#include "platform/macos/CFText.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using Brisk::TReleased;

using Data = TReleased<CFDataRef>;
using List = TReleased<CFPropertyListRef>;

// Null when the list can't be written. The reason is lost, since no error is asked for.
Data Write(CFPropertyListRef list) {
    return Data(CFPropertyListCreateData(nullptr, list, kCFPropertyListBinaryFormat_v1_0, 0, nullptr));
}

// CFDataCreate copies the bytes, so a temporary vector will do. Bytes that can't be parsed give
// null.
List Read(const std::vector<uint8_t>& bytes) {
    const Data data(CFDataCreate(nullptr, bytes.data(), static_cast<CFIndex>(bytes.size())));
    return List(
        CFPropertyListCreateWithData(nullptr, data.get(), kCFPropertyListImmutable, nullptr, nullptr));
}

std::vector<uint8_t> GetBytes(CFDataRef data) {
    return {CFDataGetBytePtr(data), CFDataGetBytePtr(data) + CFDataGetLength(data)};
}

// The cast is unchecked: the list must be a dictionary and Ref must fit the value. A missing key
// gives null.
template <class Ref>
Ref Find(const List& list, const char* key) {
    const TReleased<CFStringRef> text(Brisk::MakeText(key));
    return static_cast<Ref>(CFDictionaryGetValue(static_cast<CFDictionaryRef>(list.get()), text.get()));
}

int GetNumber(CFNumberRef number) {
    int value = 0;
    CFNumberGetValue(number, kCFNumberIntType, &value);
    return value;
}

// {"Größe": {"n": -5}, "d": b"0123456789abcdef", "t": "a😀"} as another program writes it.
const std::vector<uint8_t> Foreign = {
    0x62, 0x70, 0x6c, 0x69, 0x73, 0x74, 0x30, 0x30, 0xd3, 0x01, 0x02, 0x03, 0x04, 0x07, 0x08, 0x65,
    0x00, 0x47, 0x00, 0x72, 0x00, 0xf6, 0x00, 0xdf, 0x00, 0x65, 0x51, 0x64, 0x51, 0x74, 0xd1, 0x05,
    0x06, 0x51, 0x6e, 0x13, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xfb, 0x4f, 0x10, 0x10, 0x30,
    0x31, 0x32, 0x33, 0x34, 0x35, 0x36, 0x37, 0x38, 0x39, 0x61, 0x62, 0x63, 0x64, 0x65, 0x66, 0x63,
    0x00, 0x61, 0xd8, 0x3d, 0xde, 0x00, 0x08, 0x0f, 0x1a, 0x1c, 0x1e, 0x21, 0x23, 0x2c, 0x3f, 0x00,
    0x00, 0x00, 0x00, 0x00, 0x00, 0x01, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x09, 0x00,
    0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x46};

// A failed ASSERT leaves only this function, not the test that called it.
void ExpectContent(const List& list) {
    ASSERT_TRUE(list);
    const auto inner = Find<CFDictionaryRef>(list, "Größe");
    ASSERT_TRUE(inner);
    EXPECT_EQ(GetNumber(static_cast<CFNumberRef>(CFDictionaryGetValue(inner, CFSTR("n")))), -5);
    const std::string data = "0123456789abcdef";
    EXPECT_EQ(GetBytes(Find<CFDataRef>(list, "d")), std::vector<uint8_t>(data.begin(), data.end()));
    std::string text;
    EXPECT_TRUE(Brisk::ReadText(Find<CFStringRef>(list, "t"), text));
    EXPECT_EQ(text, "a😀");
}

TEST(PropertyList, HasTheSystemsFormat) {
    const List list = Read(Foreign);
    ExpectContent(list);
    ExpectContent(Read(GetBytes(Write(list.get()).get())));
    // Without callbacks the array holds bare pointers, not CF objects, so it is refused even
    // though it is empty.
    const TReleased<CFArrayRef> array(CFArrayCreateMutable(nullptr, 0, nullptr));
    EXPECT_FALSE(Write(array.get()));
}

TEST(PropertyList, OutlivesDamage) {
    for (size_t length = 0; length < Foreign.size(); ++length)
        EXPECT_FALSE(Read({Foreign.begin(), Foreign.begin() + static_cast<std::ptrdiff_t>(length)}));
    // Every byte may say anything.
    for (size_t i = 0; i < Foreign.size(); ++i)
        for (int value = 0; value < 256; ++value) {
            std::vector<uint8_t> damaged = Foreign;
            damaged[i] = static_cast<uint8_t>(value);
            // Some altered bytes still make a valid list, so the result is ignored: the reader
            // only has to return.
            Read(damaged);
        }
}

} // namespace
