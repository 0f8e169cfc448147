/*
 * Checks how the JSON readers turn a text into a typed value, a failure or an untouched output.
 * readWith runs one reader, checks what must hold for its result and condenses the outcome to a
 * short text, which the tables compare with the expected one. A row therefore shows which types
 * accept the same JSON. The tables cover single keys and nested paths, and the last test reads a
 * fraction while a CommaLocale exists.
 */
#include "separation/client/JsonReaders.h"
#include "tests/support/CommaLocale.h"

#include <gtest/gtest.h>

#include <functional>
#include <sstream>

namespace swk::tarn {
namespace {

constexpr const char* kFailed = "-";

// What a reader makes of the text, or "-"; checks the rest of the result on the way.
template <class T, class Reader, class... Path>
std::string readWith(const Reader& reader, const std::string& json, const Path&... path) {
    // A text starts as "before", so an absent key that gives an empty text differs from a read
    // that wrote nothing. The other types start at zero or false, where "0" can mean either.
    T before{};
    if constexpr (std::is_same_v<T, std::string>) before = "before";
    T value = before;
    const CloudResult result = reader(json, path..., &value);
    EXPECT_EQ(result.message, json);
    if (!result.isSuccess()) {
        EXPECT_EQ(result.kind, 4);
        EXPECT_EQ(result.status, 400);
        EXPECT_EQ(value, before) << "written by a failed read";
        return kFailed;
    }
    EXPECT_EQ(result.status, 200);
    std::ostringstream text;
    text << std::boolalpha << value;
    return text.str();
}

// The overloads as one object each.
constexpr auto kAttribute = [](auto&&... arguments) { return getAttribute(arguments...); };
// An overloaded name cannot be deduced as the Reader of readWith, but a lambda can. The overload
// is then picked inside it from the arguments, the output pointer among them.
constexpr auto kSubAttribute = [](auto&&... arguments) { return getSubAttribute(arguments...); };

TEST(JsonReaders, TakeOnlyValuesOfTheirType) {
    struct Case {
        std::string json;
        const char *text, *integer, *number, *flag, *size;
    };
    // The float column refuses numbers without a fraction or exponent: 42 fails, while 42.0 and
    // 1e2 pass and print as "42" and "100". 2147483648 is one above the largest 32-bit int, so no
    // value column takes it.
    const Case cases[] = {
        {R"({"a": 42})", "-", "42", "-", "-", "0"},
        {R"({"a": "42"})", "42", "-", "-", "-", "0"},
        {R"({"a": 0.5})", "-", "-", "0.5", "-", "0"},
        {R"({"a": 42.0})", "-", "-", "42", "-", "0"},
        {R"({"a": 1e2})", "-", "-", "100", "-", "0"},
        {R"({"a": -2147483648})", "-", "-2147483648", "-", "-", "0"},
        {R"({"a": 2147483648})", "-", "-", "-", "-", "0"},
        {R"({"a": true})", "-", "-", "-", "true", "0"},
        {R"({"a": null})", "-", "-", "-", "-", "-"},
        {R"({"a": [1, 2]})", "-", "-", "-", "-", "2"},
        {R"({"a": {"b": 1}})", "-", "-", "-", "-", "1"},
        {R"({"b": 1})", "", "-", "-", "-", "0"},
        // No object: every key is absent.
        {"[1, 2]", "", "-", "-", "-", "0"},
        {"7", "", "-", "-", "-", "0"},
        {"null", "", "-", "-", "-", "0"},
        {"<html>Bad gateway</html>", "-", "-", "-", "-", "-"},
        {"", "-", "-", "-", "-", "-"},
        {std::string(100000, '['), "-", "-", "-", "-", "-"},
    };
    for (const Case& c : cases) {
        // Keeps the row of 100000 brackets from flooding the output of a failed check.
        SCOPED_TRACE(c.json.substr(0, 100));
        EXPECT_EQ(readWith<std::string>(kAttribute, c.json, "a"), c.text);
        EXPECT_EQ(readWith<int>(kAttribute, c.json, "a"), c.integer);
        EXPECT_EQ(readWith<float>(kAttribute, c.json, "a"), c.number);
        EXPECT_EQ(readWith<bool>(kAttribute, c.json, "a"), c.flag);
        EXPECT_EQ(readWith<int>(getAttributeSize, c.json, "a"), c.size);
    }
}

TEST(JsonReaders, FollowPaths) {
    struct Case {
        const char* json;
        // The integer and the text at a.b, the text at a[0].b, the text at a[0].b.c;
        // "before" where nothing is written.
        const char *integer, *text, *indexed, *deep;
    };
    // At the last step kSubAttribute succeeds without writing when the value has another type,
    // hence "before" for the text of {"b": 3}. getSubSubAttribute fails there, hence "-" for {"c":
    // 1}.
    const Case cases[] = {
        {R"({"a": {"b": 3}})", "3", "before", "before", "-"},
        {R"({"a": {"b": "x"}})", "0", "x", "before", "-"},
        {R"({"a": {}})", "0", "", "before", "-"},
        {R"({"a": null})", "-", "-", "-", "-"},
        {R"({})", "0", "", "before", "-"},
        {R"({"a": [{"b": "x"}]})", "0", "", "x", "-"},
        {R"({"a": []})", "0", "", "before", "-"},
        {R"({"a": [5]})", "0", "", "", "-"},
        {R"({"a": [{"b": {"c": "x"}}]})", "0", "", "before", "x"},
        {R"({"a": [{"b": {"d": 1}}]})", "0", "", "before", ""},
        {R"({"a": [{"b": {"c": 1}}]})", "0", "", "before", "-"},
        {R"({"a": [{"b": {}}]})", "0", "", "before", "-"},
        {"no JSON", "-", "-", "-", "-"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.json);
        EXPECT_EQ(readWith<int>(kSubAttribute, c.json, "a", "b"), c.integer);
        EXPECT_EQ(readWith<std::string>(kSubAttribute, c.json, "a", "b"), c.text);
        EXPECT_EQ((readWith<std::string>(kSubAttribute, c.json, "a", 0u, "b")), c.indexed);
        EXPECT_EQ((readWith<std::string>(getSubSubAttribute, c.json, "a", 0u, "b", "c")), c.deep);
    }
}

TEST(JsonReaders, ReadsNumbersWhateverTheHostsLocale) {
    const CommaLocale locale;
    float value = 0;
    EXPECT_TRUE(getAttribute(R"({"a": 0.5})", "a", &value).isSuccess());
    EXPECT_EQ(value, 0.5f);
    // With a null second argument setlocale only reports the current setting and changes nothing.
    EXPECT_STREQ(std::setlocale(LC_NUMERIC, nullptr), "C");
}

} // namespace
} // namespace swk::tarn
