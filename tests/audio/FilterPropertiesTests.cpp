/*
 * Tests the pair of property sets that carries a filter's values through a block. The start set
 * holds the values at the block's beginning and the end set those at its end, with flags for what
 * changed. ComputeVariations turns flagged changes into increments per sample, and Commit then
 * makes the end values the start of the next block and clears the flags.
 */
#include "tests/audio/DelayFilter.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::Audio::DSP;

// Has inputs of every kind.
struct FullFilter : CDelayFilter {
    // Growing the lists keeps the Gain parameter and the string "start" of the base class at index
    // 0. The second string has no default.
    FullFilter() {
        inputParams_.SetSize(2);
        inputParams_.GetAt(1).SetDefault(3);
        inputStrings_.SetSize(2);
        inputCurves_.SetSize(1);
        inputSurfaces_.SetSize(1);
        inputCustomProperties_.SetSize(1);
    }
};

using Text = Core::MTRefCountItem<const char*, Core::CCharString>;

// The increments of one kind, one for each property, or an empty vector if nothing of that kind
// varies.
std::vector<double> Variations(const CFilterPropertiesVariations& variations, int32_t kind) {
    std::vector<double> values;
    const auto& vectors = variations.GetVariations(kind);
    EXPECT_LE(vectors.GetCount(), 1);
    for (int32_t i = 0; vectors.GetCount() > 0 && i < vectors.GetAt(0).GetCount(); ++i)
        values.push_back(vectors.GetAt(0).GetValue(i));
    return values;
}

TEST(FilterProperties, StartFromTheDefaults) {
    const FullFilter filter;
    CFilterPropertiesVariations variations;
    variations.Resize(filter, 2);
    variations.ResetToDefaults(filter, 2);
    for (int32_t kind = 0; kind < PropertyKindCount; ++kind) {
        // After a reset the start set counts as changed, so the defaults are news once; Commit
        // ends that.
        EXPECT_TRUE(HasChanges(variations.GetStartProperties(), kind));
        EXPECT_FALSE(HasChanges(variations.GetEndProperties(), kind));
    }
    const IConstFilterProperties& start = variations.GetStartProperties();
    EXPECT_EQ(start.GetParamValues().GetValue(1), 3);
    EXPECT_STREQ(start.GetStringValues().GetValue(0)->Get(), "start");
    EXPECT_EQ(start.GetCurveValues().GetValue(0)->Get().Evaluate(5), 0);
    EXPECT_EQ(start.GetSurfaceValues().GetValue(0)->Get().Evaluate(5, 5), 0);
    // A property without a default holds an empty value rather than none.
    EXPECT_NE(start.GetCustomPropertyValues().GetValue(0), nullptr);
    variations.Commit();
    EXPECT_FALSE(HasChanges(variations.GetStartProperties(), PropertyParam));
    EXPECT_FALSE(HasChanges(variations.GetEndProperties(), PropertyParam));
}

TEST(FilterProperties, VaryWhatIsFlagged) {
    const FullFilter filter;
    CFilterPropertiesVariations variations;
    variations.ResetToDefaults(filter, 0);
    variations.Commit();

    struct Case {
        int32_t kind, frames;
        std::vector<double> params, strings;
    };
    // A step of 1 over 64 frames is 1 / 64 = 0.015625 per sample. A flagged string has no
    // difference to divide, so it gets the same 1 / 64. Zero frames give increments of 0 instead
    // of a division by zero.
    const Case cases[] = {{PropertyParam, 64, {0.015625, 0}, {}},
                          {PropertyString, 64, {}, {0.015625, 0}},
                          {PropertyParam, 0, {0, 0}, {}}};
    for (const Case& one : cases) {
        IFilterProperties& end = variations.GetEndProperties();
        // The parameter moves in every case, but in the second only the string is flagged, so the
        // parameter must yield no increments.
        end.GetParamValues().SetValue(0, end.GetParamValues().GetValue(0) + 1);
        end.GetChangeFlags(one.kind).GetAt(0).SetDirty();
        variations.ComputeVariations(one.frames);
        EXPECT_EQ(Variations(variations, PropertyParam), one.params);
        EXPECT_EQ(Variations(variations, PropertyString), one.strings);
        variations.Commit();
        EXPECT_TRUE(Variations(variations, one.kind).empty());
    }
}

TEST(FilterProperties, ShareTheirValues) {
    const FullFilter filter;
    CFilterPropertiesVariations variations;
    variations.ResetToDefaults(filter, 1);
    variations.Commit();
    IStringItem* const text = new Text("new");
    variations.GetEndProperties().GetStringValues().SetValue(1, text);
    variations.GetEndProperties().GetChangeFlags(PropertyString).GetAt(1).SetDirty();
    // One reference belongs to the test and one to the end set. Commit adds that of the start set.
    EXPECT_EQ(text->GetRefCount(), 2);
    variations.Commit();
    EXPECT_EQ(text->GetRefCount(), 3);
    EXPECT_STREQ(variations.GetStartProperties().GetStringValues().GetValue(1)->Get(), "new");
    EXPECT_STREQ(variations.GetStartProperties().GetStringValues().GetValue(0)->Get(), "start");
    variations.ReleaseValues();
    EXPECT_EQ(variations.GetStartProperties().GetStringValues().GetValue(1), nullptr);
    // Zero shows that ReleaseValues emptied the end set too, and that the test held the last
    // reference.
    EXPECT_EQ(text->Release(), 0);
}

} // namespace
