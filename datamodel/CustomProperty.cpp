/*
 * Implements the empty property value and the info that describes a custom property, and decides
 * which values suit such a property. The info owns clones of its value factory and default value,
 * so it does not depend on the objects it was given. IsValueOf compares the type id of a value
 * with that of the factory.
 */
#include "datamodel/CustomProperty.h"

#include "core/runtime/ObjectFactory.h"

#include <cstring>

using Brisk::DataModel::Objects::CEmptyDynamicPropertyValue;
using Brisk::DataModel::Objects::IDynamicPropertyValue;

// An explicit instantiation must stand in a namespace that encloses its template, hence its place
// outside DataModel.
template struct Brisk::Runtime::TStaticFactory<CEmptyDynamicPropertyValue, IDynamicPropertyValue>;

namespace Brisk::DataModel::Objects {

namespace {

std::unique_ptr<const IDynamicPropertyValue> CloneValue(const IDynamicPropertyValue* value) {
    // Null stays null, since a property may have no default value.
    return std::unique_ptr<const IDynamicPropertyValue>(value ? value->Clone() : nullptr);
}

} // namespace

void* CEmptyDynamicPropertyValue::GetInterface(const char* id) {
    // Answers to the class id alone, compared as text. The pointer must be cast back to this
    // class, not to one of its virtual bases, whose address may differ.
    return id && std::strcmp(id, ClassId) == 0 ? this : nullptr;
}

const void* CEmptyDynamicPropertyValue::GetConstInterface(const char* id) const {
    return id && std::strcmp(id, ClassId) == 0 ? this : nullptr;
}

IDynamicPropertyValue* CEmptyDynamicPropertyValue::Clone() const { return new CEmptyDynamicPropertyValue; }

bool CEmptyDynamicPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    return other.GetConstInterface(ClassId) != nullptr;
}

bool IsValueOf(const IConstCustomPropertyInfo& info, const IDynamicPropertyValue& value) {
    const auto isOf = [](const IDynamicPropertyValue& object, const char* classId) {
        return std::strcmp(object.GetTypeId(), classId) == 0;
    };
    const IDynamicPropertyValue& factory = info.GetValueFactory();
    constexpr const char* Empty = CEmptyDynamicPropertyValue::ClassId;
    // With a factory of type A, a value of type A or an empty one passes and one of type B fails;
    // an empty factory admits all three.
    return isOf(factory, Empty) || isOf(value, Empty) || isOf(value, factory.GetTypeId());
}

CCustomPropertyInfo::CCustomPropertyInfo(const char* name, const char* comment,
                                         const IDynamicPropertyValue* defaultValue,
                                         const IDynamicPropertyValue& valueFactory)
    : CObjectInfo(name, comment),
      valueFactory_(CloneValue(&valueFactory)),
      defaultValue_(CloneValue(defaultValue)) {}

CCustomPropertyInfo::CCustomPropertyInfo(const IConstCustomPropertyInfo& other)
    : CObjectInfo(other.GetName(), other.GetComment()),
      valueFactory_(CloneValue(&other.GetValueFactory())),
      defaultValue_(CloneValue(other.GetDefaultValue())) {}

void CCustomPropertyInfo::CopyFrom(const IConstCustomPropertyInfo& other) {
    CopyTexts(other);
    // The clone is made before the assignment deletes the old value, so the source is still alive
    // even if it is this info.
    valueFactory_ = CloneValue(&other.GetValueFactory());
    defaultValue_ = CloneValue(other.GetDefaultValue());
    changeEvent_.Notify();
}

} // namespace Brisk::DataModel::Objects
