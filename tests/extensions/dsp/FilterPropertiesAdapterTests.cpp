/*
 * Checks two adapters that show a filter its own part of a larger property set. One covers values,
 * texts and change flags; the other covers the start, end and variations of a block. Small filters
 * with chosen parameter counts size the sets and pick the slices.
 */
#include "extensions/dsp/FilterPropertiesAdapter.h"
#include "tests/audio/DelayFilter.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::DSP {
namespace {

// With so many parameters and texts.
struct CFilter : CDelayFilter {
    explicit CFilter(int32_t params, int32_t strings = 1) {
        inputParams_.SetSize(params);
        inputStrings_.SetSize(strings);
    }
};

// Ten parameters that hold their index.
class CValues : public CFilterProperties {
public:
    CValues() {
        Resize(CFilter(10));
        for (int32_t i = 0; i < 10; ++i)
            GetParamValues().SetValue(i, i);
    }
};

TEST(FilterPropertiesAdapter, ShowsASlice) {
    CValues source;
    source.GetChangeFlags(PropertyParam).GetAt(5).SetDirty();
    CFilterPropertiesAdapter adapter(source);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 10);
    EXPECT_EQ(adapter.GetStringValues().GetCount(), 1);

    // First index and count: this shows parameters 4 and 5, so index 1 of the slice holds 5. Texts
    // stay whole.
    adapter.SetRange(PropertyParam, 4, 2);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 2);
    EXPECT_EQ(adapter.GetParamValues().GetValue(1), 5);
    EXPECT_EQ(adapter.GetChangeFlags(PropertyParam).GetCount(), 2);
    EXPECT_TRUE(adapter.GetChangeFlags(PropertyParam).GetAt(1).IsDirty());
    EXPECT_EQ(adapter.GetStringValues().GetCount(), 1);
    // A count of -1 runs to the end. The start counts from the source, not from the slice before:
    // 10 - 3 = 7.
    adapter.SetRange(PropertyParam, 3, -1);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 7);

    // Block 2 of a filter with three parameters starts at 2 * 3 = 6.
    adapter.SelectBlock(CFilter(3, 0), 2);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 3);
    EXPECT_EQ(adapter.GetParamValues().GetValue(0), 6);
    EXPECT_EQ(adapter.GetStringValues().GetCount(), 0);
    adapter.SetSource(source);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 10);
}

TEST(FilterPropertiesVariationsAdapter, ShowsWhatChangesForOneFilter) {
    const CFilter all(6), one(3);
    CFilterPropertiesVariations source;
    source.ResetToDefaults(all, 1);
    source.Commit();
    CFilterPropertiesVariationsAdapter adapter(source);
    // The sets change places after each block.
    for (const double value : {8, 24}) {
        source.GetEndProperties().GetParamValues().SetValue(4, value);
        source.GetEndProperties().GetChangeFlags(PropertyParam).GetAt(4).SetDirty();
        // Over 8 frames parameter 4 moves by (8 - 0) / 8 = 1 per frame, then by (24 - 8) / 8 = 2.
        source.ComputeVariations(8);
        // Block 1 covers parameters 3 to 5, so parameter 4 is at index 1.
        adapter.SelectBlock(one, 1);
        EXPECT_EQ(adapter.GetStartProperties().GetParamValues().GetValue(1), value == 8 ? 0 : 8);
        EXPECT_EQ(adapter.GetEndProperties().GetParamValues().GetValue(1), value);
        EXPECT_TRUE(adapter.GetEndProperties().GetChangeFlags(PropertyParam).GetAt(1).IsDirty());
        ASSERT_EQ(adapter.GetVariations(PropertyParam).GetCount(), 1);
        const IConstParamsValues& variations = adapter.GetVariations(PropertyParam).GetAt(0);
        EXPECT_EQ(variations.GetCount(), 3);
        EXPECT_EQ(variations.GetValue(0), 0);
        EXPECT_EQ(variations.GetValue(1), value == 8 ? 1 : 2);
        EXPECT_EQ(adapter.GetVariations(PropertyString).GetCount(), 0);
        // The end values become the next start, which is why the second round starts at 8.
        source.Commit();
    }
}

} // namespace
} // namespace Brisk::Audio::DSP
