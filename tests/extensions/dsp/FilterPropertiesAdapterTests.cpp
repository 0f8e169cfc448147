#include "extensions/dsp/FilterPropertiesAdapter.h"
#include "tests/audio/DelayFilter.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::DSP {
namespace {

// Ten parameters that hold their index.
class CValues : public CFilterProperties {
public:
    CValues() {
        struct CFilter : CDelayFilter {
            CFilter() { inputParams_.SetSize(10); }
        };
        Resize(CFilter());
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

    adapter.SetRange(PropertyParam, 4, 2);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 2);
    EXPECT_EQ(adapter.GetParamValues().GetValue(1), 5);
    EXPECT_EQ(adapter.GetChangeFlags(PropertyParam).GetCount(), 2);
    EXPECT_TRUE(adapter.GetChangeFlags(PropertyParam).GetAt(1).IsDirty());
    EXPECT_EQ(adapter.GetStringValues().GetCount(), 1);
    adapter.SetRange(PropertyParam, 3, -1);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 7);

    struct CThree : CDelayFilter {
        CThree() {
            inputParams_.SetSize(3);
            inputStrings_.SetSize(0);
        }
    };
    adapter.SelectBlock(CThree(), 2);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 3);
    EXPECT_EQ(adapter.GetParamValues().GetValue(0), 6);
    EXPECT_EQ(adapter.GetStringValues().GetCount(), 0);
    adapter.SetSource(source);
    EXPECT_EQ(adapter.GetParamValues().GetCount(), 10);
}

} // namespace
} // namespace Brisk::Audio::DSP
