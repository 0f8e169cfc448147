/*
 * Supplies the fresh objects that TObjectHolder falls back on when it is given null.
 */
#include "datamodel/CaptureValues.h"

#include "math/Constant.h"
#include "math/FunctionsLibrary.h"

namespace Brisk::DataModel::Objects {

template <>
const Math::IConstant* CreateDefaultValue() {
    return new Math::CConstant;
}

template <>
const Math::IFunction* CreateDefaultValue() {
    // Cloned because the holder owns its default, while the library's function is shared.
    return Math::FunctionsLibrary::GetIdentity().Clone();
}

template <>
const Math::IBinaryFunction* CreateDefaultValue() {
    return Math::FunctionsLibrary::GetAverage().Clone();
}

template <>
const IDynamicPropertyValue* CreateDefaultValue() {
    return new CEmptyDynamicPropertyValue;
}

} // namespace Brisk::DataModel::Objects
