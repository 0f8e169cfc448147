/*
 * Turns attributes that many kinds of elements share into settings of objects that the caller
 * passes in. Where such a setting can change later, a parameter named after the element's id is
 * added to the model, wired to the object's getter and setter. The attribute is applied to the
 * object before that parameter is made. Faults in formats and ranges are only warned about, and
 * reading goes on with a usable value. The mux functions at the end translate keywords and leave
 * the model alone.
 */
#include "skin/model/AttributeKeywords.h"
#include "skin/model/SkinModelFactory.h"

#include <cctype>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

using CurveCombination = Math::TNFunctionsAggregate<Math::IFunction>;

template <double (*Operation)(double, double)>
CurveCombination* CreateCombination() {
    // The operation is a template argument, so each instance is a plain function without
    // parameters and fits the table in CreateCurveMuxFunction. The caller owns the result.
    return new Math::TFunctionsOperation<Operation>;
}

} // namespace

void CSkinModelFactory::ReadPersistentAndExposed(const char* id,
                                                 const Containers::IConstNamedAttributes& attributes) {
    if (Containers::AttributeEquals(attributes, "persistent", "true")) AddPersistentObject(id);
    if (Containers::AttributeEquals(attributes, "exposed", "true")) AddExposedObject(id);
}

// The first-pass side of ReadPersistentAndExposed: the object under "id" is noted as needed if
// either attribute asks for it. The result is true in both cases, so an element without them does
// not count as failed.
bool CSkinModelFactory::ExposeIfPersistentOrExposed(const Containers::IConstNamedAttributes& attributes) {
    if (Containers::AttributeEquals(attributes, "persistent", "true") ||
        Containers::AttributeEquals(attributes, "exposed", "true"))
        ExposeReferencedObject(attributes, "id");
    return true;
}

bool CSkinModelFactory::ReadValueFormat(CParamValueToText& target,
                                        const Containers::IConstNamedAttributes& attributes) const {
    if (const char* const value = attributes.GetValue("value_format")) {
        // A value of "5.2" becomes "%5.2f", and the empty text becomes "%f". A leading letter is
        // refused because it would take the place of the f: "e" would give "%ef", which printf
        // reads as %e followed by the letter f. The cast keeps isalpha defined for characters
        // beyond ASCII.
        const std::string format = "%" + std::string(value) + "f";
        // The conversion is not the author's to choose.
        const bool isConversion = std::isalpha(static_cast<unsigned char>(*value));
        if (!isConversion && IsParamValueFormat(format.c_str()))
            target.SetValueFormat(format.c_str());
        else
            Warn(std::string(parser_->GetCurrentElementName()) + ", '" + value +
                 "' : Invalid value format. Using default.");
    }
    // Without this attribute the target keeps its template, and likewise its format above. The
    // flags below are written in any case, so a missing attribute turns them off.
    if (const char* const content = attributes.GetValue("content")) target.SetTextTemplate(content);
    target.SetUseUnitPrefixes(Containers::AttributeEquals(attributes, "value_suffix", "true"));
    target.SetDropTrailingZeros(Containers::AttributeEquals(attributes, "drop_trailing_zeros", "true"));
    target.SetSignificantDigits(Containers::GetIntAttribute(attributes, "significant_digits", -1));
    target.SetAddSpaceAfterValue(Containers::AttributeEquals(attributes, "add_space_after_value", "true"));
    return true;
}

// The prefix lets one element describe several infos: with "x_" the range comes from "x_min" and
// "x_max". The attributes of the value format and "case_sensitive" are read without it, so all
// infos of an element share them.
bool CSkinModelFactory::ReadParamInfo(IParamInfo& info, const Containers::IConstNamedAttributes& attributes,
                                      const char* prefix) {
    const std::string start = prefix ? prefix : "";
    const auto name = [&](const char* attribute) { return start + attribute; };
    const auto read = [&](const char* attribute, double current) {
        return Containers::GetDoubleAttribute(attributes, name(attribute).c_str(), current);
    };

    info.SetType(ReadParamType(attributes, name("type").c_str()));
    // The type has to be known first. The range 0 to 1 is merely what min and max fall back on
    // below, so explicit attributes still win.
    if (info.GetType() == EParamType::Boolean) {
        info.SetMin(0);
        info.SetMax(1);
    }
    info.SetMax(read("max", info.GetMax()));
    info.SetMin(read("min", info.GetMin()));
    info.SetDefault(read("default", info.GetDefault()));
    info.SetUnit(attributes.GetValue(name("unit").c_str()));
    ReadNameAndComment(info, attributes, prefix);

    auto* const format = new CParamValueToText("%.1f", false, "{value}");
    ReadValueFormat(*format, attributes);
    auto* const texts = new CParamTextEnumValueBuilderString(&info, format);
    texts->SetCaseSensitive(Containers::AttributeEquals(attributes, "case_sensitive", "true"));
    const Core::CCharString items(attributes.GetValue(name("enum_values").c_str()));
    if (attributes.GetValue(name("enum_values").c_str()) &&
        Containers::AttributeEquals(attributes, name("type").c_str(), "enumeration")) {
        // Counts separators, not entries, which gives the offset of the last entry: "off;low;high"
        // has 2, so a min of 1 leads to a max of 3. An empty list has none, and max becomes min.
        // The list wins over a "max" attribute that disagrees; the warning only tells of it.
        const int last = items.Count(";");
        if (attributes.GetValue(name("max").c_str()) && info.GetMax() - info.GetMin() != last)
            Warn("the number of values in the enumeration list is different from specified min/max range");
        info.SetMax(info.GetMin() + last);
        texts->GetInfo().SetDefaultValue(items.GetString());
        texts->SetValue(items.GetString());
    }
    texts->GetInfo().SetName("Enum Values");

    // The texts become an object with a name only if something asked for that name, for instance
    // "gain.enum_values" for the id "gain". Otherwise the model just holds them for disconnecting.
    // They reach the model on both ways out.
    if (const char* const id = attributes.GetValue("id")) {
        const std::string textsId = id + start + ".enum_values";
        if (GetExposure().GetStringFlags(textsId.c_str()) != 0)
            return model_->AddString(textsId.c_str(), texts, DefaultExposure, 1);
    }
    model_->AddDisconnect(texts, 1);
    return true;
}

bool CSkinModelFactory::CreateEnabledParam(Core::IEnable& object,
                                           const Containers::IConstNamedAttributes& attributes,
                                           const char* prefix) {
    const std::string name = std::string(prefix ? prefix : "") + "enabled";
    // Only "false" disables; a missing attribute or another word enables. The names of the two
    // states stand in the order of false and true.
    object.Enable(!Containers::AttributeEquals(attributes, name.c_str(), "false"));
    return AddSwitchParam(attributes.GetValue("id"), name.c_str(), "disabled;enabled", &object,
                          &Core::IEnable::IsEnabled, &Core::IEnable::Enable, &object.GetEnableChangedEvent());
}

bool CSkinModelFactory::CreateReverseParam(DataModel::IReverse& object,
                                           const Containers::IConstNamedAttributes& attributes,
                                           const char* prefix) {
    const std::string name = std::string(prefix ? prefix : "") + "reverse";
    // The opposite default of "enabled": only "true" reverses, and a missing attribute sets the
    // object back to normal.
    object.SetReverse(Containers::AttributeEquals(attributes, name.c_str(), "true"));
    return AddSwitchParam(attributes.GetValue("id"), name.c_str(), "normal;reverse", &object,
                          &DataModel::IReverse::IsReverse, &DataModel::IReverse::SetReverse,
                          &object.GetReverseChangedEvent());
}

bool CSkinModelFactory::CreateRefreshTimeParam(Core::IRefreshTime& object,
                                               const Containers::IConstNamedAttributes& attributes,
                                               const char* attribute) {
    const char* const name = attribute ? attribute : "refresh_time_ms";
    // Taken before the attribute is applied, since the info needs it too: with 50 in the object
    // and 20 in the attribute, the object is set to 20 while the info gets 50.
    const int initial = object.GetRefreshTime();
    object.SetRefreshTime(Containers::GetIntAttribute(attributes, name, initial));
    const CParamInfo info(EParamType::Integer, name, "ms", "", nullptr, nullptr, 0, 1000000, initial);
    return AddPropertyParam(attributes.GetValue("id"), name, info, &object,
                            &Core::IRefreshTime::GetRefreshTime, &Core::IRefreshTime::SetRefreshTime);
}

// A missing or unknown keyword silently gives the mean.
MuxFunction CSkinModelFactory::GetParamMuxFunction(const Containers::IConstNamedAttributes& attributes) {
    static constexpr std::pair<const char*, MuxFunction> Functions[] = {
        {"max", MuxMax},          {"min", MuxMin},          {"mean", MuxMean},
        {"-max", MuxNegativeMax}, {"-min", MuxNegativeMin}, {"-mean", MuxNegativeMean},
        {"<", MuxIncreasing},     {"<=", MuxNonDecreasing}, {">", MuxDecreasing},
        {">=", MuxNonIncreasing}, {"=", MuxEqual},
    };
    for (const auto& [keyword, function] : Functions)
        if (Containers::AttributeEquals(attributes, "mux_function", keyword)) return function;
    return MuxMean;
}

CurveCombination*
CSkinModelFactory::CreateCurveMuxFunction(const Containers::IConstNamedAttributes& attributes) {
    using Create = CurveCombination* (*)();
    // Holds functions instead of objects, so that only the chosen combination is created, and a
    // new one for each call. Without a match the result is null, which leaves the choice of a
    // default to the caller.
    static constexpr std::pair<const char*, Create> Combinations[] = {
        {"+", CreateCombination<Math::FunctionsLibrary::Sum>},
        {"-", CreateCombination<Math::FunctionsLibrary::Difference>},
        {"/", CreateCombination<Math::FunctionsLibrary::Division>},
        {"*", CreateCombination<Math::FunctionsLibrary::Product>},
    };
    for (const auto& [keyword, create] : Combinations)
        if (Containers::AttributeEquals(attributes, "mux_function", keyword)) return create();
    return nullptr;
}

} // namespace Brisk::AppEngine
