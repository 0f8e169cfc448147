/*
 * Checks two converters that show a name in place of a number once a value reaches a limit, one
 * from below and one from above. The first test goes from value to text, also through clones, and
 * the second from text back to value.
 */
#include "extensions/datamodel/ParamValueToTextWithOff.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>

namespace Brisk::DataModel::Objects {
namespace {

TEST(ParamValueToTextWithOff, ShowsTheTextBeyondTheLimit) {
    const CParamValueToTextWithOffThreshold threshold(-60, "%.1f", "Off", false, "{value} dB");
    const CParamValueToTextWithOffCeiling ceiling(10, "%.1f", "Max", false, "{value} dB");
    const struct {
        const IParamValueToText& converter;
        double value;
        // The limit itself counts as beyond it, and NaN falls on the Off side.
        const char* text;
    } shown[] = {{threshold, -60, "Off"},      {threshold, -99, "Off"}, {threshold, std::nan(""), "Off"},
                 {threshold, -59, "-59.0 dB"}, {ceiling, 10, "Max"},    {ceiling, 11, "Max"},
                 {ceiling, 9.5, "9.5 dB"}};
    for (const auto& c : shown) {
        EXPECT_STREQ(GetValueText(c.converter, c.value), c.text);
        const std::unique_ptr<IParamValueToText> copy(c.converter.Clone());
        EXPECT_STREQ(GetValueText(*copy, c.value), c.text);
    }
}

TEST(ParamValueToTextWithOff, ReadsTheTextAsTheLimit) {
    const CParamValueToTextWithOffThreshold converter(-60, "%.1f", "Off", false, "{value}");
    const struct {
        const char* text;
        bool read;
        double value;
    } cases[] = {
        {"Off", true, -60}, {"off", false, 7}, {"-12.5 dB", true, -12.5}, {"dB", false, 7}, {"", false, 7}};
    for (const auto& c : cases) {
        // A text that cannot be read leaves this 7 alone. Names match by exact case, and a unit
        // behind a number is ignored.
        double value = 7;
        EXPECT_EQ(converter.TextToValue(c.text, value), c.read) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
    }
    double value = 0;
    // With an empty name, a null text reads as the limit.
    const CParamValueToTextWithOffCeiling unnamed(10, "%.1f", "", false, "{value}");
    EXPECT_TRUE(unnamed.TextToValue(nullptr, value));
    EXPECT_EQ(value, 10);
}

} // namespace
} // namespace Brisk::DataModel::Objects
