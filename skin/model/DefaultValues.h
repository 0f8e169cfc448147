/*
 * Gives objects of different kinds one way to be reset: overloads of GetDefault pick the default
 * by the type of the info, and SetToDefault passes it to the object.
 */
#pragma once

#include "datamodel/CurveInfo.h"
#include "datamodel/CustomProperty.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"

// What an object of any kind is set to when nothing else is known.
namespace Brisk::AppEngine {

inline double GetDefault(const DataModel::Objects::IConstParamInfo& info) { return info.GetDefault(); }
inline const char* GetDefault(const DataModel::Objects::IConstStringInfo& info) {
    return info.GetDefaultValue();
}
inline const Math::IFunction& GetDefault(const DataModel::Objects::IConstCurveInfo& info) {
    return info.GetDefaultFunction();
}
inline const Math::IBinaryFunction& GetDefault(const DataModel::Objects::IConstSurfaceInfo& info) {
    return info.GetDefaultFunction();
}
inline const DataModel::Objects::IDynamicPropertyValue&
GetDefault(const DataModel::Objects::IConstCustomPropertyInfo& info) {
    // Stands in for a null default. It is static because the function returns a reference to it.
    static const DataModel::Objects::CEmptyDynamicPropertyValue empty;
    const DataModel::Objects::IDynamicPropertyValue* const value = info.GetDefaultValue();
    return value ? *value : empty;
}

template <class Object>
void SetToDefault(Object& object) {
    // The constant view selects the constant GetInfo, whose return type then decides the overload.
    object.SetValue(GetDefault(std::as_const(object).GetInfo()));
}

} // namespace Brisk::AppEngine
