#pragma once

#include "core/CharString.h"
#include "core/EventProvider.h"

#include <cstdint>
#include <string_view>

namespace Brisk::DataModel::Objects {

// The kind of a numeric parameter. Two-state and integer parameters show whole numbers.
enum class EParamType : int32_t { Boolean = 0, Integer = 1, Real = 2, TwoState = 3 };

// Shows a parameter's value as text and reads typed text back. Used on the thread that owns the parameter.
class IParamValueToText {
public:
    virtual ~IParamValueToText() = default;
    // Hands out a new text that the caller frees with delete[]; never null. See GetValueText.
    virtual void ValueToText(char*& text, double value) const = 0;
    // False when the text says nothing; `value` then means nothing.
    virtual bool TextToValue(const char* text, double& value) const = 0;
    // A new copy that the caller owns.
    virtual IParamValueToText* Clone() const = 0;
};

// The value's text in a string that owns it.
Core::CCharString GetValueText(const IParamValueToText& converter, double value);

// Whether a printf format holds one conversion of a floating-point number, with flags, width and precision of
// at most three digits each, and no other but "%%" behind it. Formats come from skins, so nothing else may
// reach printf.
bool IsParamValueFormat(const char* format);

// Prints the value with a printf format and puts it into a text template: "{value}" stands for the number and
// "{{" for a brace; an unknown placeholder stays as it is. Reading takes the leading number only.
class CParamValueToText : public virtual IParamValueToText {
public:
    // A format that IsParamValueFormat refuses becomes "%f". With unit prefixes 1500 shows as 1.5k.
    CParamValueToText(const char* valueFormat, bool useUnitPrefixes, const char* textTemplate);
    // The copy's change event has no listeners.
    CParamValueToText(const CParamValueToText& other);
    CParamValueToText& operator=(const CParamValueToText&) = delete;

    void ValueToText(char*& text, double value) const override;
    bool TextToValue(const char* text, double& value) const override;
    IParamValueToText* Clone() const override;

    // Each setter notifies the change event when it changed something.
    void SetTextTemplate(const char* textTemplate);
    void SetValueFormat(const char* valueFormat);
    void SetUseUnitPrefixes(bool use);
    // Rounds to this many significant digits; below 1 not at all.
    void SetSignificantDigits(int32_t digits);
    void SetDropTrailingZeros(bool drop);
    // Puts a space between the number and its prefix, or after a number without one.
    void SetAddSpaceAfterValue(bool add);

    Core::IEventProvider& GetChangeEvent() const { return changeEvent_; }

    // Appends the number alone.
    void FormatValue(Core::CCharString& out, double value) const;

protected:
    // Appends what a placeholder, braces included, stands for; false when it is unknown.
    virtual bool AppendPlaceholder(Core::CCharString& out, std::string_view placeholder, double value) const;

    mutable Core::CEventProvider changeEvent_;

private:
    template <class T, class V>
    void Set(T& field, const V& value);

    Core::CCharString textTemplate_;
    Core::CCharString valueFormat_;
    bool useUnitPrefixes_;
    int32_t significantDigits_ = -1;
    bool dropTrailingZeros_ = false;
    bool addSpaceAfterValue_ = false;
};

// Reads a leading number, whole for all types but real. Two-state types also take "true", "yes", "false" and
// "no". False leaves `value` alone.
bool ParseParamValue(const char* text, double& value, EParamType type);
// A new text that the caller frees with delete[].
void FormatParamValue(char*& text, EParamType type, double value);
// The printf format that shows values of the type when nothing else is asked for.
const char* GetDefaultValueFormat(EParamType type);
// To an integer when `digits` is below 1, halves away from zero.
double RoundToSignificantDigits(int32_t digits, double value);

} // namespace Brisk::DataModel::Objects
