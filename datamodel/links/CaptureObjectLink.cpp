#include "datamodel/links/CaptureObjectLink.h"

#include "core/serialization/IncrementalMemDataObject.h"
#include "core/serialization/TypeSerializer.h"
#include "math/Function.h"

namespace Brisk::DataModel::Objects {

bool IsSameValue(const Math::IFunction& a, const Math::IFunction& b) {
    return Serialization::IsSame(Serialization::CTypeSerializer(&a), Serialization::CTypeSerializer(&b));
}

} // namespace Brisk::DataModel::Objects
