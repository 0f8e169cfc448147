#include "skin/model/AttributeKeywords.h"

namespace Brisk::AppEngine {

using namespace DataModel::Objects;

EParamType ReadParamType(const Containers::IConstNamedAttributes& attributes, const char* name) {
    constexpr struct {
        const char* keyword;
        EParamType type;
    } types[] = {
        {"boolean", EParamType::Boolean},
        {"integer", EParamType::Integer},
        {"enumeration", EParamType::Integer},
    };
    for (const auto& [keyword, type] : types)
        if (Containers::AttributeEquals(attributes, name, keyword)) return type;
    return EParamType::Real;
}

EParamValueCurve ReadResponseCurve(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return GetParamValueCurveByKeyword(attributes.GetValue(name));
}

} // namespace Brisk::AppEngine
