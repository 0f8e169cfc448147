/*
 * Tests the converters that turn parameter values into text and back. Show gives the text of a
 * value, built from a checked number format, an optional unit prefix and a template, or from a
 * list of items. TextToValue reads a text and returns false if it can't. The last test covers a
 * builder that replaces a parameter's converter whenever its item string or the range changes.
 */
#include "datamodel/CaptureParam.h"
#include "datamodel/EnumToText.h"
#include "datamodel/ParamDataToText.h"
#include "tests/datamodel/EventLog.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <string>

namespace Brisk::DataModel::Objects {
namespace {

constexpr double Infinity = std::numeric_limits<double>::infinity();
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

// Returns a text of its own, so that a temporary converter may be passed in.
std::string Show(const IParamValueToText& converter, double value) {
    return GetValueText(converter, value).GetString();
}

TEST(ValueToText, ParameterShowsReadsAndClamps) {
    CCaptureParam gain;
    gain.GetInfo() = CParamInfo(EParamType::Real, "Gain", "dB", "",
                                new CParamValueToText("%.2f", false, "{value} dB"), nullptr, -12, 12, 0);
    const IParamValueToText& converter = gain.GetInfo().GetValueToText();
    // Acts like an edit field: a text that can't be read leaves the parameter as it was, and 99 is
    // clamped to 12 when it is set.
    const auto type = [&](const char* text) {
        double value = 0;
        if (converter.TextToValue(text, value)) gain.SetValue(value);
        return Show(converter, gain.GetValue());
    };
    EXPECT_EQ(type("-6"), "-6.00 dB");
    EXPECT_EQ(type("3.5 dB"), "3.50 dB");
    EXPECT_EQ(type("loud"), "3.50 dB");
    EXPECT_EQ(type("99"), "12.00 dB");
}

TEST(ValueToText, FormatHoldsOneFloatingPointConversion) {
    for (const char* good : {"%f", "%.2f", "%+08.3f", "%#g", "%-12e", "%.f", "about %.0f", "%.1f%%"})
        EXPECT_TRUE(IsParamValueFormat(good)) << good;
    // These have no complete conversion, more than one, one for another type, a length modifier,
    // an argument taken by star or number, or a huge width or precision. The only argument is a
    // double, so %s or %n would use it as a pointer.
    for (const char* bad :
         {"",    "%",    "2",    "%s",   "%1sf", "%1nf",   "%df",     "%*f",      "%.*f", "%lf",
          "%Lf", "%2$f", "%f%s", "%f%n", "%%f",  "%f%%%s", "%99999f", "%.99999f", "% .2", "%hhnf"}) {
        EXPECT_FALSE(IsParamValueFormat(bad)) << bad;
        CParamValueToText converter(bad, false, "{value}");
        EXPECT_EQ(Show(converter, 1.5), "1.500000") << bad;
        // A bad format doesn't leave the last good one in force but goes back to six decimals.
        converter.SetValueFormat("%.1f");
        converter.SetValueFormat(bad);
        EXPECT_EQ(Show(converter, 1.5), "1.500000") << bad;
    }
    EXPECT_FALSE(IsParamValueFormat(nullptr));
    // The width asks for 999 characters. The text ends after 511, all of them padding before the
    // digit.
    EXPECT_EQ(Show(CParamValueToText("%999.0f", false, "{value}"), 1), std::string(511, ' '))
        << "cut, not overrun";
}

TEST(ValueToText, Template) {
    // Only the exact {value} is replaced, as often as it occurs. A double opening brace stands for
    // a single one, so {{value} is plain text, and unknown or unclosed names stay as they are.
    static constexpr struct {
        const char* textTemplate;
        const char* text;
    } Cases[] = {{"Gain: {value} dB", "Gain: 3.0 dB"},
                 {"a{{b}c{value}", "a{b}c3.0"},
                 {"{{value}", "{value}"},
                 {"x{y", "x{y"},
                 {"{foo}", "{foo}"},
                 {"{Value}", "{Value}"},
                 {"{value}{value}", "3.03.0"},
                 {"", ""}};
    for (const auto& c : Cases)
        EXPECT_EQ(Show(CParamValueToText("%.1f", false, c.textTemplate), 3), c.text);
}

TEST(ValueToText, UnitPrefixes) {
    CParamValueToText converter("%.1f", true, "{value}");
    // The value is divided before it is formatted: 1500 / 1000 gives 1.5k. Negative values, 0 and
    // those beyond the prefixes show without one. The micro sign is the single byte B5, not UTF-8.
    static constexpr struct {
        double value;
        const char* text;
    } Cases[] = {{1500, "1.5k"},    {2500000, "2.5M"},  {3e9, "3.0G"},
                 {4e12, "4.0T"},    {0.0005, "0.5m"},   {0.0000005, "0.5\xB5"},
                 {5e-10, "0.5n"},   {0.000002, "0.0m"}, {5e-13, "0.0"},
                 {0, "0.0"},        {-1500, "-1500.0"}, {1e15, "1000000000000000.0"},
                 {Infinity, "inf"}, {500, "500.0"}};
    for (const auto& c : Cases)
        EXPECT_EQ(Show(converter, c.value), c.text);
    converter.SetAddSpaceAfterValue(true);
    EXPECT_EQ(Show(converter, 1500), "1.5 k");
    // The space is added even if no prefix follows.
    EXPECT_EQ(Show(converter, 500), "500.0 ");
}

TEST(ValueToText, TrailingZeros) {
    // With -1 all zeros after the point go, and the point with them, but 1500 and the exponent
    // form stay whole. With 3, zeros go only while more than three digits remain: 12.50 becomes
    // 12.5, and 0.50 stays, its leading 0 included.
    static constexpr struct {
        const char* format;
        int digits;
        double value;
        const char* text;
    } Cases[] = {{"%.3f", -1, 1.5, "1.5"},     {"%.3f", -1, 2, "2"},     {"%.2f", -1, 0, "0"},
                 {"%.0f", -1, 1500, "1500"},   {"%.2f", 3, 0.5, "0.50"}, {"%.2f", 3, 12.5, "12.5"},
                 {"%.1e", -1, 1e10, "1.0e+10"}};
    for (const auto& c : Cases) {
        CParamValueToText converter(c.format, false, "{value}");
        converter.SetDropTrailingZeros(true);
        converter.SetSignificantDigits(c.digits);
        EXPECT_EQ(Show(converter, c.value), c.text);
    }
}

TEST(ValueToText, SettersNotifyChangesAndCopiesStandAlone) {
    CParamValueToText converter("%.1f", false, "{value}");
    CEventLog log;
    log.Watch(converter.GetChangeEvent(), 'c');
    // The next three calls set what is there already and must be silent.
    converter.SetValueFormat("%.1f");
    converter.SetTextTemplate("{value}");
    converter.SetUseUnitPrefixes(false);
    EXPECT_EQ(log.Take(), "");
    converter.SetTextTemplate(nullptr);
    converter.SetTextTemplate("<{value}>");
    converter.SetUseUnitPrefixes(true);
    EXPECT_EQ(log.Take(), "ccc");
    const std::unique_ptr<IParamValueToText> clone(converter.Clone());
    EXPECT_EQ(Show(*clone, 2000), "<2.0k>");
    // The clone has its own template and no listeners of the original, so nothing is heard.
    dynamic_cast<CParamValueToText&>(*clone).SetTextTemplate("");
    EXPECT_EQ(log.Take(), "");
}

TEST(ValueToText, RoundToSignificantDigits) {
    // With -1 the value is rounded to a whole number, halves away from zero. Huge digit counts
    // must return the value unchanged, without overflow in a power of ten.
    static constexpr struct {
        int digits;
        double value;
        double rounded;
    } Cases[] = {{2, 1234.5, 1200},
                 {-1, 2.5, 3},
                 {-1, -2.5, -3},
                 {3, 0, 0},
                 {2, 0.0123, 0.01},
                 {2, Infinity, Infinity},
                 {1, -Infinity, -Infinity},
                 {400, 1e300, 1e300},
                 {2147483647, 1.5, 1.5}};
    for (const auto& c : Cases)
        EXPECT_DOUBLE_EQ(RoundToSignificantDigits(c.digits, c.value), c.rounded) << c.value;
    EXPECT_TRUE(std::isnan(RoundToSignificantDigits(2, NaN)));
}

TEST(ValueToText, Parse) {
    // No row expects -99 from a successful read, so it marks both failure and an output that must
    // stay untouched.
    constexpr double None = -99;
    // Integers are cut, not rounded, and text after the number is ignored, so 1.5k reads as 1.5.
    // The words yes and no count only for the two-valued types.
    static constexpr struct {
        const char* text;
        EParamType type;
        double value;
    } Cases[] = {{"12abc", EParamType::Integer, 12},  {"2.7", EParamType::Integer, 2},
                 {"no", EParamType::Boolean, 0},      {"yes", EParamType::TwoState, 1},
                 {"TRUE", EParamType::Boolean, None}, {"yes", EParamType::Integer, None},
                 {"1.5k", EParamType::Real, 1.5},     {"", EParamType::Real, None},
                 {nullptr, EParamType::Real, None}};
    for (const auto& c : Cases) {
        double value = None;
        EXPECT_EQ(ParseParamValue(c.text, value, c.type), c.value != None);
        EXPECT_EQ(value, c.value);
    }
}

TEST(EnumToText, ShowsAndReadsItems) {
    const CEnumToText onOff("Off;On", 0);
    // Values are rounded to the nearest item, so 0.5 is On and -0.4 is Off. 1e300 and NaN fit no
    // integer, so they must be caught before any conversion.
    static constexpr struct {
        double value;
        const char* text;
    } Cases[] = {{0, "Off"},
                 {0.4, "Off"},
                 {-0.4, "Off"},
                 {0.5, "On"},
                 {2, "Out Of Bounds"},
                 {-0.6, "Out Of Bounds"},
                 {1e300, "Out Of Bounds"},
                 {NaN, "Out Of Bounds"}};
    for (const auto& c : Cases)
        EXPECT_EQ(Show(onOff, c.value), c.text) << c.value;

    double value = 0;
    EXPECT_TRUE(onOff.TextToValue("on", value));
    EXPECT_EQ(value, 1);
    // A number is taken even if no item has it, while names must match as a whole, in upper or
    // lower case.
    EXPECT_TRUE(onOff.TextToValue("3", value));
    EXPECT_EQ(value, 3);
    EXPECT_FALSE(onOff.TextToValue("o", value));
    EXPECT_FALSE(onOff.TextToValue("only", value));

    CEnumToText gaps("a;;b;", 10);
    // Empty items keep their numbers: 10 is a, 12 is b, and 11 and 13 show nothing.
    EXPECT_EQ(Show(gaps, 11) + Show(gaps, 12) + Show(gaps, 13), "b");
    gaps.SetCaseSensitive(true);
    EXPECT_FALSE(gaps.TextToValue("B", value));
    EXPECT_EQ(Show(CEnumToText("", 0), 0), "Out Of Bounds");
}

TEST(ParamDataToText, ShowsTheDescription) {
    const CParamInfo info(EParamType::Integer, "Mode", "m", "why", new CEnumToText("Off;On", 0), nullptr, 0,
                          1, 1);
    // {value} uses the format given here and shows 1.0, while {text_value} uses the parameter's
    // own converter and shows On.
    CParamDataToText converter("%.1f", false,
                               "{name} {value}{unit} {text_value} {min}..{max} {default} {comment} {x}");
    converter.SetParamInfo(info);
    const std::unique_ptr<IParamValueToText> clone(converter.Clone());
    EXPECT_EQ(Show(*clone, 1), "Mode 1.0m On 0.0..1.0 1.0 why {x}");
    double value = 0;
    EXPECT_TRUE(clone->TextToValue("on", value));
    EXPECT_EQ(value, 1);
}

TEST(EnumBuilderString, KeepsTheParametersTextsInStep) {
    // With a minimum of 1.5 the first item belongs to 2.
    CParamInfo info(EParamType::Integer, "", "", "", nullptr, nullptr, 1.5, 4, 2);
    const auto show = [&](double value) { return Show(info.GetValueToText(), value); };
    CParamTextEnumValueBuilderString builder(&info, new CParamValueToText("%.0f", false, "#{value}"));
    CEventLog log;
    log.Watch(builder.GetValueChangedEvent(), 'v');
    EXPECT_EQ(show(2), "#2");
    builder.SetValue("low;high");
    EXPECT_EQ(show(2) + show(3), "lowhigh");
    // The items are numbered anew from the changed minimum, so low moves from 2 to 0 without
    // another SetValue.
    info.SetMin(0);
    EXPECT_EQ(show(0) + show(1), "lowhigh");
    builder.SetValue("low;high");
    EXPECT_EQ(log.Take(), "v");
    // Null removes the items and brings back the number converter given to the builder.
    builder.SetValue(nullptr);
    EXPECT_EQ(show(2), "#2");
    // Once detached, the builder no longer reaches the info, so the new items don't show.
    builder.DetachInfo();
    builder.SetValue("a;b");
    EXPECT_EQ(show(0), "#0");
}

} // namespace
} // namespace Brisk::DataModel::Objects
