/*
 * Checks two lookups whose results rest on their input texts alone. The first takes exposed
 * patterns and an id and yields flag bits telling which names of an object are in use, with fewer
 * bits for kinds that have fewer names. The second turns an attribute text into a parameter type
 * and a response curve. Both tests walk a table and build a new object for every row, so no row
 * depends on an earlier one.
 */
#include "skin/model/AttributeKeywords.h"
#include "skin/model/SkinModelExposure.h"

#include <gtest/gtest.h>

namespace Brisk::AppEngine {
namespace {

TEST(SkinModelExposure, FlagsFollowTheNamesInUse) {
    const struct {
        // A star fills a gap, but the text around it has to match from the start and in case. The
        // pattern a*a does not fit "a", since one letter cannot serve both ends.
        std::vector<const char*> exposed;
        const char* id;
        // Bits add up over the patterns: name, unit, max and default give 0x80 + 0x20 + 0x10 +
        // 0x04 = 0xB4. The string column also holds what custom properties must yield.
        uint32_t param, curve, surface, string, object;
    } cases[] = {
        {{}, "g", 0, 0, 0, 0, 0},
        {{"g"}, "g", 1, 1, 1, 1, 1},
        {{"*"}, "g", 0x1FF, 0x103, 0x103, 0x101, 1},
        {{"g.min"}, "g", 8, 0, 0, 0, 0},
        {{"g.name", "g.unit", "g.max", "g.default"}, "g", 0xB4, 0, 0, 0, 0},
        {{"g.capturing", "g.info"}, "g", 0x42, 0, 0, 0, 0},
        {{"g.value_changed"}, "g", 0x100, 0x100, 0x100, 0x100, 0},
        {{"g.y_info"}, "g", 0, 2, 2, 0, 0},
        {{"g.z_info"}, "g", 0, 0, 2, 0, 0},
        {{"dsp.*"}, "dsp.g", 0x1FF, 0x103, 0x103, 0x101, 1},
        {{"dsp.*"}, "DSP.g", 0, 0, 0, 0, 0},
        {{"dsp.*"}, "xdsp.g", 0, 0, 0, 0, 0},
        {{"list[*].gain", "*[*].x"}, "list[12].gain", 1, 1, 1, 1, 1},
        {{"list[*].gain.min", "list[*].x"}, "list[1].gain", 8, 0, 0, 0, 0},
        {{"list[*].gain"}, "list[].again", 0, 0, 0, 0, 0},
        {{"a*a"}, "a", 0, 0, 0, 0, 0},
        {{"", nullptr}, "", 0, 0, 0, 0, 0},
        {{"*"}, nullptr, 0, 0, 0, 0, 0},
    };
    for (const auto& test : cases) {
        CSkinModelExposure exposure;
        for (const char* text : test.exposed)
            exposure.AddExposed(text);
        SCOPED_TRACE(testing::Message()
                     << testing::PrintToString(test.exposed) << " " << (test.id ? test.id : "null"));
        EXPECT_EQ(exposure.GetParamFlags(test.id), test.param);
        EXPECT_EQ(exposure.GetCurveFlags(test.id), test.curve);
        EXPECT_EQ(exposure.GetSurfaceFlags(test.id), test.surface);
        EXPECT_EQ(exposure.GetStringFlags(test.id), test.string);
        EXPECT_EQ(exposure.GetCustomPropertyFlags(test.id), test.string);
        EXPECT_EQ(exposure.GetObjectFlags(test.id), test.object);
    }
}

TEST(AttributeKeywords, UnknownTextsAreRealAndLinear) {
    using namespace DataModel::Objects;
    const struct {
        const char* text;
        EParamType type;
        EParamValueCurve curve;
    } cases[] = {
        {"boolean", EParamType::Boolean, EParamValueCurve::Linear},
        {"integer", EParamType::Integer, EParamValueCurve::Linear},
        {"enumeration", EParamType::Integer, EParamValueCurve::Linear},
        {"Integer", EParamType::Real, EParamValueCurve::Linear},
        {"square_root", EParamType::Real, EParamValueCurve::SquareRoot},
        {"exp", EParamType::Real, EParamValueCurve::Exp},
        {"EXP", EParamType::Real, EParamValueCurve::Linear},
        {nullptr, EParamType::Real, EParamValueCurve::Linear},
    };
    for (const auto& [text, type, curve] : cases) {
        Containers::CNamedAttributes attributes;
        // The null row leaves the attribute out, so it covers the defaults for a missing entry.
        if (text) attributes.SetValue("x", text);
        EXPECT_EQ(ReadParamType(attributes, "x"), type) << (text ? text : "null");
        EXPECT_EQ(ReadResponseCurve(attributes, "x"), curve) << (text ? text : "null");
    }
}

} // namespace
} // namespace Brisk::AppEngine
