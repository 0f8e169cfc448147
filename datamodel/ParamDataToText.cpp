/*
 * Fills a text template from a private copy of a parameter's description. The base class walks the
 * template and hands its placeholders to AppendPlaceholder, which tries texts, numbers and the
 * copied converter before it falls back to the base. Later changes of the parameter show after the
 * next SetParamInfo.
 */
#include "datamodel/ParamDataToText.h"

namespace Brisk::DataModel::Objects {

void CParamDataToText::SetParamInfo(const IConstParamInfo& info) {
    info_.CopyFrom(info);
    changeEvent_.Notify();
}

bool CParamDataToText::AppendPlaceholder(Core::CCharString& out, std::string_view placeholder,
                                         double value) const {
    using Info = const IConstParamInfo&;
    static constexpr struct {
        std::string_view placeholder;
        const char* (*get)(Info);
    } Texts[] = {{"{unit}", [](Info info) { return info.GetUnit(); }},
                 {"{comment}", [](Info info) { return info.GetComment(); }},
                 {"{name}", [](Info info) { return info.GetName(); }}};
    static constexpr struct {
        std::string_view placeholder;
        double (*get)(Info);
    } Numbers[] = {{"{min}", [](Info info) { return info.GetMin(); }},
                   {"{max}", [](Info info) { return info.GetMax(); }},
                   {"{default}", [](Info info) { return info.GetDefault(); }}};

    for (const auto& text : Texts)
        if (text.placeholder == placeholder) return out.Append(text.get(info_)), true;
    // These numbers take this converter's own format, rounding and prefixes, not those of the
    // parameter: with "%.1f" and nothing else set, a maximum of 10 shows as "10.0".
    for (const auto& number : Numbers)
        if (number.placeholder == placeholder) return FormatValue(out, number.get(info_)), true;
    if (placeholder == "{text_value}") return out.Append(GetValueText(info_.GetValueToText(), value)), true;
    return CParamValueToText::AppendPlaceholder(out, placeholder, value);
}

bool CParamDataToText::TextToValue(const char* text, double& value) const {
    // The copied type decides what the second attempt accepts, so "yes" gives 1 for a two-state
    // parameter.
    return info_.GetValueToText().TextToValue(text, value) || ParseParamValue(text, value, info_.GetType());
}

IParamValueToText* CParamDataToText::Clone() const { return new CParamDataToText(*this); }

} // namespace Brisk::DataModel::Objects
