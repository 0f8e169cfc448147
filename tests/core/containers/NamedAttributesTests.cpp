/*
 * Covers a map of names to texts: storing and copying it, reading a text as a number, color or
 * path, and replacing references such as $w$ by the values of another map. Make fills the maps
 * through SetValue, so its rules for odd names and values apply to them too.
 */
#include "core/containers/NamedAttributes.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <string>

namespace Brisk::Containers {
namespace {

CNamedAttributes Make(std::initializer_list<std::pair<const char*, const char*>> values) {
    CNamedAttributes attributes;
    for (const auto& [name, value] : values)
        attributes.SetValue(name, value);
    return attributes;
}

TEST(NamedAttributes, HoldsTexts) {
    // Five pairs leave two entries: the second a overwrites the first, a null value is kept as an
    // empty text, and an empty or null name is ignored.
    CNamedAttributes attributes = Make({{"a", "1"}, {"b", nullptr}, {"a", "2"}, {"", "x"}, {nullptr, "x"}});
    EXPECT_EQ(attributes.GetCount(), 2);
    EXPECT_STREQ(attributes.GetValue("a"), "2");
    EXPECT_STREQ(attributes.GetValue("b"), "");
    EXPECT_EQ(attributes.GetValue("A"), nullptr);
    EXPECT_EQ(attributes.GetValue(nullptr), nullptr);

    // The cast picks the constructor that copies from the interface; the copy keeps its entries
    // when the source is cleared below.
    const CNamedAttributes copy(static_cast<const IConstNamedAttributes&>(attributes));
    attributes.RemoveValue("a");
    attributes.RemoveValue("missing");
    attributes.RemoveValue(nullptr);
    EXPECT_EQ(attributes.GetCount(), 1);
    attributes.Clear();
    std::string all;
    ForEachAttribute(
        copy, [&](const std::string& name, const std::string& value) { all += name + "=" + value + ";"; });
    EXPECT_TRUE(all == "a=2;b=;" || all == "b=;a=2;") << all;
}

// An absolute path as the system writes it, on the drive that we are on.
std::string MakeAbsolute(const std::string& path) {
    // Empty on systems without drives. On drive C: of Windows, /a.png becomes C:\a.png.
    const std::filesystem::path drive = std::filesystem::current_path().root_name();
    return drive.string() + std::filesystem::path(path).make_preferred().string();
}

TEST(NamedAttributes, ReadsTypes) {
    const std::string root = MakeAbsolute("/a.png"), base = MakeAbsolute("/skins/x");
    const CNamedAttributes attributes = Make({{"on", "true"},
                                              {"size", "12px"},
                                              {"half", "0.5"},
                                              {"unit", "px"},
                                              {"orange", "#FF8000"},
                                              {"red", "red"},
                                              {"odd", "#zz"},
                                              {"image", "img\\\\a.png"},
                                              {"root", root.c_str()}});
    EXPECT_TRUE(AttributeEquals(attributes, "on", "true"));
    EXPECT_FALSE(AttributeEquals(attributes, "on", "True"));
    // A missing attribute differs from an empty one.
    EXPECT_FALSE(AttributeEquals(attributes, "off", ""));
    // Reading stops at the first character that is no part of the number; a text that does not
    // start with a number gives the fallback.
    EXPECT_EQ(GetIntAttribute(attributes, "size", 7), 12);
    EXPECT_EQ(GetIntAttribute(attributes, "unit", 7), 7);
    EXPECT_EQ(GetIntAttribute(attributes, "none", 7), 7);
    EXPECT_EQ(GetDoubleAttribute(attributes, "half", 7), 0.5);
    EXPECT_EQ(GetFloatAttribute(attributes, "unit", 0.1f), 0.1f);

    // Red lies in the lowest byte: 0xFF + 0x80 * 256 = 33023. The fallback 1, 2, 3 becomes
    // 0x030201 the same way.
    EXPECT_EQ(GetColorAttribute(attributes, "orange", 1, 2, 3), 33023u);
    for (const char* const name : {"red", "odd", "none"})
        EXPECT_EQ(GetColorAttribute(attributes, name, 1, 2, 3), 0x030201u) << name;

    const auto getPath = [&](const char* name) {
        // The path comes as an array that the caller has to delete; null stands for a missing
        // attribute.
        const std::unique_ptr<char[]> path(GetPathAttribute(attributes, name, base.c_str()));
        return std::string(path ? path.get() : "(null)");
    };
    EXPECT_EQ(getPath("image"), MakeAbsolute("/skins/x/img/a.png"));
    EXPECT_EQ(getPath("root"), root);
    EXPECT_EQ(getPath("none"), "(null)");
}

TEST(NamedAttributes, ReplacesReferences) {
    const CNamedAttributes variables = Make({{"w", "10"}, {"h", "20"}, {"empty", ""}, {"self", "$w$"}});
    const struct {
        const char *text, *result;
    } cases[] = {{"size=$w$x$h$", "size=10x20"},
                 {"$w$x$z$", "10x$z$"},
                 {"$a$w$", "$a10"},
                 {"$w$h$", "1020"}, // the text between two references is a name too
                 {"<$empty$>", "<>"},
                 {"$self$", "$w$"}};
    for (const auto& [text, result] : cases) {
        Core::CCharString replaced(text);
        EXPECT_TRUE(ReplaceAttributeReferences(variables, replaced, '$')) << text;
        // Inserted values are not searched again, so self gives $w$ and not 10. In $a$w$ the
        // unknown a stays, and its closing mark opens the reference to w.
        EXPECT_STREQ(replaced, result);
    }
    for (const char* const text : {"", "w", "$w", "$$", "$z$", "%w%"}) {
        Core::CCharString kept(text);
        EXPECT_FALSE(ReplaceAttributeReferences(variables, kept, '$'));
        EXPECT_STREQ(kept, text);
    }

    CNamedAttributes target = Make({{"x", "%h%px"}, {"y", "w"}});
    EXPECT_TRUE(ReplaceAttributeReferencesInAll(variables, target, '%'));
    EXPECT_STREQ(target.GetValue("x"), "20px");
    EXPECT_STREQ(target.GetValue("y"), "w");
    // The first pass left no reference in the target, so nothing changes and the result is false.
    EXPECT_FALSE(ReplaceAttributeReferencesInAll(variables, target, '%'));
}

} // namespace
} // namespace Brisk::Containers
