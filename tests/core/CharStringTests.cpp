/*
 * Pins down the behaviour of the character string and its helpers: how the buffer grows and
 * changes hands, editing, searching, number reading, wildcards, splitting into fields and hashing.
 * Most tests walk a table of cases, and many targets start with old content so that a result left
 * unwritten would show. Edge cases such as null, empty text, places past the end and a string
 * edited with its own text are part of the expected behaviour that callers may rely on.
 */
#include "core/CharString.h"

#include "core/CharStringTokenizer.h"
#include "core/StringHash.h"
#include "core/ValueToString.h"
#include "tests/support/CommaLocale.h"

#include <cmath>
#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace {

using Brisk::Core::CCharString;
using Brisk::Core::CCharStringTokenizer;

TEST(CharString, GrowsByHalfAndShrinksOnlyWhenAllowed) {
    CCharString text;
    EXPECT_EQ(text.GetSize(), 0);
    text.Append("abc");
    EXPECT_EQ(text.GetCapacity(), 4);
    // Capacity counts the terminator: five characters need 6 places, and the buffer goes from 4 to
    // 8.
    text.Append("de");
    EXPECT_STREQ(text, "abcde");
    EXPECT_EQ(text.GetCapacity(), 8);

    text.Reserve(99);
    EXPECT_EQ(text.GetCapacity(), 100);
    EXPECT_EQ(text.GetLength(), 5);
    // The second argument decides whether a shorter text may give up the large buffer.
    text.SetString("x", false);
    EXPECT_EQ(text.GetCapacity(), 100);
    text.SetString("x", true);
    EXPECT_EQ(text.GetCapacity(), 4);
    // Null drops the buffer altogether, yet the string still reads as "" and not as a null
    // pointer.
    text = nullptr;
    EXPECT_EQ(text.GetCapacity(), 0);
    EXPECT_STREQ(text, "");
}

TEST(CharString, HandsBuffersInAndOut) {
    CCharString text("first");
    // The copy outlives the temporary it came from and belongs to the caller until Adopt takes it
    // over without copying. After Detach it is the caller's again, to be freed with delete[].
    char* const buffer = CCharString("second").CreateCopy();
    text.Adopt(buffer);
    EXPECT_EQ(text.GetBuffer(), buffer);
    CCharString moved(std::move(text));
    EXPECT_STREQ(moved, "second");
    EXPECT_STREQ(text, "");
    char* const detached = moved.Detach();
    EXPECT_EQ(detached, buffer);
    EXPECT_EQ(moved.Detach(), nullptr);
    delete[] detached;
}

TEST(CharString, EditsWithItsOwnText) {
    CCharString text("abcd");
    // The source is the string's own buffer, which must not be freed or overwritten before it has
    // been read. The edits below repeat this with pointers into the middle of the text.
    text.Append(text);
    EXPECT_STREQ(text, "abcdabcd");
    text.Insert(text.GetString() + 6, 1);
    EXPECT_STREQ(text, "acdbcdabcd");
    // Both ends are places and the last one is included: 3 to 5 of "acdbcdabcd" is "bcd".
    text.SetMid(text, 3, 5);
    EXPECT_STREQ(text, "bcd");
    text = text.GetString() + 1;
    EXPECT_STREQ(text, "cd");
    text = *&text;
    EXPECT_STREQ(text, "cd");
}

TEST(CharString, Cuts) {
    const CCharString source("hello");
    struct {
        int first, last;
        // A last place of -1 means up to the end, and one past the end is clipped. Starting at the
        // length or ending before the start gives an empty text.
        const char* expected;
    } const cases[] = {{1, -1, "ello"}, {1, 3, "ell"}, {0, 99, "hello"},
                       {5, -1, ""},     {3, 2, ""},    {4, 4, "o"}};
    for (const auto& c : cases) {
        CCharString part("old");
        source.GetSubString(c.first, c.last, part);
        EXPECT_STREQ(part, c.expected) << c.first << ".." << c.last;
    }
    CCharString left;
    left.SetLeft(source, 10);
    EXPECT_STREQ(left, "hello");
    left.Truncate(2);
    EXPECT_STREQ(left, "he");
    left.Truncate(-1);
    EXPECT_STREQ(left, "");
}

TEST(CharString, Replaces) {
    struct {
        const char *text, *from, *to;
        // The search goes from left to right and on behind each replaced piece, so "aaa" holds
        // "aa" once and becomes "ba". A null or empty search text replaces nothing, while a null
        // replacement deletes.
        int count;
        const char* expected;
    } const cases[] = {
        {"aaa", "a", "", 3, ""},          {"abab", "ab", "x", 2, "xx"},   {"aaa", "aa", "b", 1, "ba"},
        {"a-b-", "-", "::", 2, "a::b::"}, {"abc", "x", "y", 0, "abc"},    {"abc", nullptr, "y", 0, "abc"},
        {"abc", "", "y", 0, "abc"},       {"abc", "b", nullptr, 1, "ac"},
    };
    for (const auto& c : cases) {
        CCharString text(c.text);
        EXPECT_EQ(text.Replace(c.from, c.to), c.count) << c.text;
        EXPECT_STREQ(text, c.expected);
    }
}

TEST(CharString, FormatsIntoTheRoomThereIs) {
    CCharString text;
    // Format never enlarges the buffer here: a string without one stays empty, and "abc" with its
    // capacity of 4 takes three digits and the terminator.
    text.Format("%d", 5);
    EXPECT_STREQ(text, "");
    text = "Channel XXXXX";
    text.Format("Channel %d", 12);
    EXPECT_STREQ(text, "Channel 12");
    EXPECT_EQ(text.GetLength(), 10);
    text = "abc";
    text.Format("%d", 123456);
    EXPECT_STREQ(text, "123");
}

TEST(CharString, Searches) {
    const CCharString text("abcabc");
    EXPECT_EQ(text.Find('c', 3), 5);
    EXPECT_EQ(text.Find('x'), -1);
    // The terminator can be found too, at the place equal to the length; a start beyond it finds
    // nothing.
    EXPECT_EQ(text.Find('\0'), 6);
    EXPECT_EQ(text.Find('a', 7), -1);
    EXPECT_EQ(text.Find("bc", 2), 4);
    EXPECT_EQ(text.Find("bc", 6), -1);
    EXPECT_EQ(text.ReverseFind('a'), 3);
    // The second argument is where the backward search begins, so the "a" at 3 is passed over.
    EXPECT_EQ(text.ReverseFind('a', 2), 0);
    EXPECT_EQ(text.Count("bc"), 2);
    // From 0 the static search starts at the end.
    EXPECT_EQ(CCharString::ReverseFindChar("abca", 'a', 0), 3);
    EXPECT_EQ(CCharString::FindAnyOf("ab1", "0123456789", 0), 2);
    // Without a match the result is the length, not -1. Only a start at the end gives -1.
    EXPECT_EQ(CCharString::FindAnyOf("abc", "0123456789", 0), 3);
    EXPECT_EQ(CCharString::FindAnyOf("abc", "0123456789", 3), -1);
}

TEST(CharString, ReadsNumbersInEveryLocale) {
    struct {
        const char* text;
        // The number of characters used, with leading spaces and the sign: " +1.5k" uses 5. When
        // nothing can be read the value becomes 0, but for null it keeps the 7 it had.
        int read;
        double value;
    } const cases[] = {
        {"0.5", 3, 0.5},      {" +1.5k", 5, 1.5},
        {"-.25e1x", 6, -2.5}, {"1e400", 5, HUGE_VAL},
        {"1e-400", 6, 0},     {"1.5e+400", 8, HUGE_VAL},
        {"0x1F", 4, 31},      {"0xg", 1, 0},
        {"2,5", 1, 2},        {"", 0, 0},
        {"--1", 0, 0},        {"+-1", 0, 0},
        {"abc", 0, 0},        {nullptr, 0, 7},
    };
    const auto check = [&] {
        for (const auto& c : cases) {
            double value = 7;
            EXPECT_EQ(CCharString::ParseDouble(c.text, &value), c.read) << (c.text ? c.text : "null");
            EXPECT_EQ(value, c.value) << (c.text ? c.text : "null");
        }
        CCharString number;
        Brisk::Core::ValueToString(-1234567, number);
        EXPECT_STREQ(number, "-1234567");
    };
    check();
    const CommaLocale locale;
    // Makes sure the comma is really in force; otherwise the second check would only repeat the
    // first.
    ASSERT_EQ(std::to_string(0.5).substr(0, 3), "0,5");
    check();
}

TEST(CharString, ReadsIntegers) {
    int value = 7;
    EXPECT_TRUE(CCharString(" 42abc").ToInt(&value));
    EXPECT_EQ(value, 42);
    // Null leaves the value alone, whereas text without a number sets it to 0.
    EXPECT_EQ(CCharString::ParseInt(nullptr, &value), 0);
    EXPECT_EQ(value, 42);
    EXPECT_FALSE(CCharString("x").ToInt(&value));
    EXPECT_EQ(value, 0);
    // All eight digits are taken and the 32 bits wrap round to -1 instead of stopping at the
    // largest int.
    EXPECT_EQ(CCharString::ParseInt("ffffffff", &value, 16), 8);
    EXPECT_EQ(value, -1);
}

TEST(CharString, MatchesWildcards) {
    struct {
        const char *text, *pattern;
        bool caseSensitive, matches;
        // Ends both text and pattern, so with ';' only "abc" and "*c" are compared. Cases that
        // leave it out get 0, the usual end of a string.
        char terminator = 0;
    } const cases[] = {
        {"abcbd", "a*bd", true, true}, {"ABC", "abc", false, true},
        {"ABC", "abc", true, false},   {"", "*", true, true},
        {"x", "", true, false},        {"aaabaabz", "*aab*aab*", true, true},
        {"*abc", "*", true, true},     {"abc", "a*c*d", true, false},
        {"abc", "***c", true, true},   {"abc;rest", "*c;other", true, true, ';'},
        {"ab", "abc", true, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(CCharString::MatchWildcard(c.text, c.pattern, c.caseSensitive, c.terminator), c.matches)
            << c.text << " against " << c.pattern;
}

TEST(CharStringTokenizer, WalksFieldsBothWays) {
    using Fields = std::vector<std::string>;
    struct {
        const char* text;
        // Empty fields count, so a lone separator gives two of them, but an empty text gives none.
        Fields fields;
    } const cases[] = {
        {"a..b", {"a", "", "b"}}, {".a", {"", "a"}}, {"a.", {"a", ""}},
        {".", {"", ""}},          {"ab", {"ab"}},    {"", {}},
    };
    for (const auto& c : cases) {
        const CCharString source(c.text);
        CCharStringTokenizer tokens(&source, '.');
        Fields forward, backward;
        for (tokens.First(); !tokens.IsDone(); tokens.Next())
            forward.push_back(tokens.GetToken().GetString());
        for (tokens.Last(); !tokens.IsDone(); tokens.Previous())
            backward.insert(backward.begin(), tokens.GetToken().GetString());
        EXPECT_EQ(forward, c.fields) << c.text;
        EXPECT_EQ(backward, c.fields) << c.text;
    }

    const CCharString source("a.b.c");
    CCharStringTokenizer tokens(&source, '.');
    // Turning round in the middle must neither skip a field nor give one twice.
    tokens.First();
    tokens.Next();
    tokens.Previous();
    EXPECT_STREQ(tokens.GetToken(), "a");
    tokens.Next();
    EXPECT_STREQ(tokens.GetToken(), "b");
}

// Folding XORs the upper 32 bits into the lower ones and keeps the upper: 8601ec8c becomes
// 296230c0.
TEST(StringHash, IsFoldedFnv1a) {
    using namespace Brisk::CoreUtilities;
    // The published 64-bit value of "a" is af63dc4c8601ec8c.
    EXPECT_EQ(CCharHash()("a"), 0xaf63dc4c8601ec8cu ^ 0xaf63dc4cu);
    EXPECT_EQ(CCharStringHash()(CCharString("a")), CCharHash()("a"));
}

} // namespace
