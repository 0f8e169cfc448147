/*
 * Decides whether two objects hold equal content: functions by their serialized form, property
 * values by type and then by their own comparison.
 */
#include "datamodel/links/CaptureObjectLink.h"

#include "core/serialization/IncrementalMemDataObject.h"
#include "core/serialization/TypeSerializer.h"
#include "math/Function.h"

#include <cstring>

namespace Brisk::DataModel::Objects {

bool IsSameValue(const Math::IFunction& a, const Math::IFunction& b) {
    return Serialization::IsSame(Serialization::CTypeSerializer(&a), Serialization::CTypeSerializer(&b));
}

bool IsSameValue(const IDynamicPropertyValue& a, const IDynamicPropertyValue& b) {
    // The type ids come first, so IsEqual runs between values of one type.
    return std::strcmp(a.GetTypeId(), b.GetTypeId()) == 0 && a.IsEqual(b);
}

} // namespace Brisk::DataModel::Objects
