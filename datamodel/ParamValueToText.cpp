/*
 * Turns numbers into text through a template and a printf format, and typed text back into
 * numbers. ValueToText walks the template and passes what stands in braces to the virtual
 * AppendPlaceholder, where derived classes add their own names. FormatValue then rounds, takes a
 * unit prefix, prints, trims zeros and appends the prefix, in that order. Formats are checked
 * before they are stored, because snprintf later gets them with a single double.
 */
#include "datamodel/ParamValueToText.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>

namespace Brisk::DataModel::Objects {

namespace {

// Room for one number; longer output is cut.
constexpr size_t NumberSize = 512;
constexpr const char* FallbackFormat = "%f";

// A format with another conversion, such as "%s", would make snprintf read an argument of the
// wrong type.
const char* CheckedFormat(const char* format) { return IsParamValueFormat(format) ? format : FallbackFormat; }

// The SI prefixes of the decades from 10^-9 to 10^12, three at a time. The micro sign is ISO 8859-1.
constexpr int LowestGroup = -3;
// Index 0 belongs to LowestGroup, so the empty prefix for group 0 is at index 3.
constexpr const char* UnitPrefixes[] = {"n", "\xB5", "m", "", "k", "M", "G", "T"};

// Scales the value into its group and returns the group's prefix.
const char* TakeUnitPrefix(double& value) {
    // Written as a negation so that NaN leaves here too. Zero, negative and infinite values also
    // stay unscaled.
    if (!(value > 0) || std::isinf(value)) return "";
    // Both the cast and the division cut towards zero. 4700 has the logarithm 3.67, so group 1,
    // and becomes 4.7 with "k"; 0.0005 has -3.3, so group -1, and becomes 0.5 with "m".
    const int group = static_cast<int>(std::log10(value)) / 3;
    const int index = group - LowestGroup;
    if (index < 0 || index >= static_cast<int>(std::size(UnitPrefixes))) return "";
    // In single precision, as every stored text was made.
    value *= std::pow(10.0f, static_cast<float>(-3 * group));
    return UnitPrefixes[index];
}

// Keeps `digits` digits and the point.
void DropTrailingZeros(char* text, int digits) {
    // Behind an exponent the zeros are no fraction.
    if (!std::strpbrk(text, ".,") || std::strpbrk(text, "eEpP")) return;
    int length = static_cast<int>(std::strlen(text));
    // The 1 allows for the point: with 3 digits "2.5000" becomes "2.50", with 0 it becomes "2.5".
    while (length - 1 > digits && text[length - 1] == '0')
        --length;
    // When all decimals are gone, the point goes too: "2." becomes "2".
    if (length > 0 && std::strchr(".,", text[length - 1])) --length;
    text[length] = 0;
}

bool IsTwoState(EParamType type) { return type == EParamType::Boolean || type == EParamType::TwoState; }

} // namespace

Core::CCharString GetValueText(const IParamValueToText& converter, double value) {
    char* text = nullptr;
    converter.ValueToText(text, value);
    return Core::CCharString(text, true);
}

// Accepts exactly one conversion of a double, with optional flags, width and precision, and plain
// text around it. "%.2f dB" and "%.1f%%" pass; "%d", "%*f" and "%f %f" do not. The first percent
// sign must start the conversion, so "%%" in front of it is refused.
bool IsParamValueFormat(const char* format) {
    const char* at = format ? std::strchr(format, '%') : nullptr;
    if (!at) return false;
    const auto skipNumber = [&at] {
        const size_t digits = std::strspn(at, "0123456789");
        at += digits;
        // No digits at all is fine, as width and precision are optional.
        return digits <= 3;
    };
    ++at;
    at += std::strspn(at, "-+ #0");
    if (!skipNumber()) return false;
    if (*at == '.' && (++at, !skipNumber())) return false;
    // The end of the text is tested first, because strchr also finds the terminating zero, and
    // "%.2" would pass.
    if (!*at || !std::strchr("fFeEgGaA", *at)) return false;
    // Behind the number only "%%", which is a percent sign.
    while ((at = std::strchr(at, '%')) && at[1] == '%')
        at += 2;
    // Null means that no percent sign is left; otherwise `at` stands on a single one.
    return !at;
}

CParamValueToText::CParamValueToText(const char* valueFormat, bool useUnitPrefixes, const char* textTemplate)
    : textTemplate_(textTemplate),
      valueFormat_(CheckedFormat(valueFormat)),
      useUnitPrefixes_(useUnitPrefixes) {}

// Leaves out the change event, so a copy starts without listeners. A new setting must be added
// here as well, or clones lose it.
CParamValueToText::CParamValueToText(const CParamValueToText& other)
    : IParamValueToText(),
      textTemplate_(other.textTemplate_),
      valueFormat_(other.valueFormat_),
      useUnitPrefixes_(other.useUnitPrefixes_),
      significantDigits_(other.significantDigits_),
      dropTrailingZeros_(other.dropTrailingZeros_),
      addSpaceAfterValue_(other.addSpaceAfterValue_) {}

template <class T, class V>
void CParamValueToText::Set(T& field, const V& value) {
    if (field == value) return;
    field = value;
    changeEvent_.Notify();
}

void CParamValueToText::SetTextTemplate(const char* text) { Set(textTemplate_, Core::CCharString(text)); }
void CParamValueToText::SetValueFormat(const char* text) {
    // Compares the checked format, so a second refused format in a row, again stored as "%f",
    // notifies nobody.
    Set(valueFormat_, Core::CCharString(CheckedFormat(text)));
}
void CParamValueToText::SetUseUnitPrefixes(bool use) { Set(useUnitPrefixes_, use); }
void CParamValueToText::SetSignificantDigits(int32_t digits) { Set(significantDigits_, digits); }
void CParamValueToText::SetDropTrailingZeros(bool drop) { Set(dropTrailingZeros_, drop); }
void CParamValueToText::SetAddSpaceAfterValue(bool add) { Set(addSpaceAfterValue_, add); }

// With the format "%.2f" and the value 3, the template "{{{value}}" gives "{3.00}": "{{" becomes
// one brace, then the placeholder is replaced, and the last "}" is plain text.
void CParamValueToText::ValueToText(char*& text, double value) const {
    Core::CCharString out;
    const auto append = [&out](std::string_view part) {
        if (!part.empty()) out.Append(part.data(), static_cast<int>(part.size()));
    };
    std::string_view rest = textTemplate_.GetString();
    for (size_t open; (open = rest.find('{')) != rest.npos;) {
        append(rest.substr(0, open));
        rest.remove_prefix(open);
        if (rest.substr(0, 2) == "{{") {
            append("{");
            rest.remove_prefix(2);
            continue;
        }
        const size_t close = rest.find('}');
        // A brace that is never closed is shown as it stands: `rest` still begins with it and is
        // appended after the loop.
        if (close == rest.npos) break;
        const std::string_view placeholder = rest.substr(0, close + 1);
        // An unknown placeholder stays visible in the text, braces included.
        if (!AppendPlaceholder(out, placeholder, value)) append(placeholder);
        rest.remove_prefix(close + 1);
    }
    append(rest);
    // The caller gets a copy of its own, as `out` ends with this call.
    text = out.CreateCopy();
}

bool CParamValueToText::AppendPlaceholder(Core::CCharString& out, std::string_view placeholder,
                                          double value) const {
    if (placeholder != "{value}") return false;
    FormatValue(out, value);
    return true;
}

void CParamValueToText::FormatValue(Core::CCharString& out, double value) const {
    // Rounding comes before the prefix, as it can lift a value into the next group: 999.9 with 3
    // digits becomes 1000 and then 1 with "k".
    if (significantDigits_ >= 1) value = RoundToSignificantDigits(significantDigits_, value);
    const char* prefix = useUnitPrefixes_ ? TakeUnitPrefix(value) : "";
    char number[NumberSize];
    if (std::snprintf(number, sizeof number, valueFormat_.GetString(), value) < 0) number[0] = 0;
    if (dropTrailingZeros_) DropTrailingZeros(number, std::max(significantDigits_, 0));
    out.Append(number);
    // The space stands between number and prefix, so "{value}Hz" with "%.1f" shows 4700 as "4.7
    // kHz" when prefixes are on.
    if (addSpaceAfterValue_) out.Append(" ");
    out.Append(prefix);
}

bool CParamValueToText::TextToValue(const char* text, double& value) const {
    return ParseParamValue(text, value, EParamType::Real);
}

IParamValueToText* CParamValueToText::Clone() const { return new CParamValueToText(*this); }

// Leaves `value` untouched when it returns false. Two-state types try a whole number first and
// then the words, which must match exactly: "Yes" is refused.
bool ParseParamValue(const char* text, double& value, EParamType type) {
    if (!text) return false;
    if (!IsTwoState(type) && type != EParamType::Integer) {
        // What a user types follows the locale, like what printf shows.
        char* end = nullptr;
        const double number = std::strtod(text, &end);
        // Nothing was read. Text behind a number does no harm: "3.5 dB" gives 3.5.
        if (end == text) return false;
        value = number;
        return true;
    }
    int number = 0;
    if (Core::CCharString::ParseInt(text, &number) > 0) {
        value = number;
        return true;
    }
    if (!IsTwoState(type)) return false;
    static constexpr struct {
        const char* text;
        double value;
    } Words[] = {{"true", 1}, {"yes", 1}, {"false", 0}, {"no", 0}};
    for (const auto& word : Words) {
        if (std::strcmp(text, word.text) != 0) continue;
        value = word.value;
        return true;
    }
    return false;
}

const char* GetDefaultValueFormat(EParamType type) {
    return IsTwoState(type) || type == EParamType::Integer ? "%.0f" : "%.2f";
}

void FormatParamValue(char*& text, EParamType type, double value) {
    char number[NumberSize];
    std::snprintf(number, sizeof number, GetDefaultValueFormat(type), value);
    text = Core::CCharString(number).CreateCopy();
}

double RoundToSignificantDigits(int32_t digits, double value) {
    // Negative values are rounded as their mirror image, so halves move away from zero on both
    // sides.
    if (value < 0) return -RoundToSignificantDigits(digits, -value);
    // Zero has no logarithm, and NaN and infinity have no digits to round.
    if (value == 0 || !std::isfinite(value)) return value;
    if (digits < 1) return std::floor(value + 0.5);
    // For 1234 and 2 digits the logarithm plus one is cut to 4, so the scale is 0.01: 12.34 is
    // rounded to 12 and scaled back to 1200.
    const double scale = std::pow(10, static_cast<double>(digits) - std::trunc(std::log10(value) + 1));
    const double scaled = value * scale;
    // More digits than a double has leave nothing to round.
    return std::isfinite(scaled) ? std::floor(scaled + 0.5) / scale : value;
}

} // namespace Brisk::DataModel::Objects
