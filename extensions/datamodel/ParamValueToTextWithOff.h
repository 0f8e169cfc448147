#pragma once

#include "datamodel/ParamValueToText.h"

namespace Brisk::DataModel::Objects {

// Shows a fixed text, such as "Off", for all values on one side of a limit, and the number for the others.
// That text reads as the limit; any other must begin with a number.
template <class C>
class TParamValueToTextWithOff : public CParamValueToText {
public:
    TParamValueToTextWithOff(double limit, const char* valueFormat, const char* offText, bool useUnitPrefixes,
                             const char* textTemplate)
        : CParamValueToText(valueFormat, useUnitPrefixes, textTemplate), offText_(offText), limit_(limit) {}

    void ValueToText(char*& text, double value) const override {
        if (C::IsOff(value, limit_))
            text = offText_.CreateCopy();
        else
            CParamValueToText::ValueToText(text, value);
    }
    bool TextToValue(const char* text, double& value) const override {
        if (offText_ == Core::CCharString(text)) {
            value = limit_;
            return true;
        }
        double number = 0;
        if (Core::CCharString::ParseDouble(text, &number) == 0) return false;
        value = number;
        return true;
    }
    IParamValueToText* Clone() const override { return new C(static_cast<const C&>(*this)); }

private:
    Core::CCharString offText_;
    double limit_;
};

// Off at the threshold and below.
class CParamValueToTextWithOffThreshold : public TParamValueToTextWithOff<CParamValueToTextWithOffThreshold> {
public:
    using TParamValueToTextWithOff::TParamValueToTextWithOff;
    // So is what is no number.
    static bool IsOff(double value, double threshold) { return !(value > threshold); }
};

// Off at the ceiling and above.
class CParamValueToTextWithOffCeiling : public TParamValueToTextWithOff<CParamValueToTextWithOffCeiling> {
public:
    using TParamValueToTextWithOff::TParamValueToTextWithOff;
    static bool IsOff(double value, double ceiling) { return value >= ceiling; }
};

} // namespace Brisk::DataModel::Objects
