/*
 * Makes the first value of an input from its info, as an object of its own that the input can take
 * over.
 */
#include "audio/plugin/MTRefCountCaptureObjectFactory.h"

namespace Brisk::Audio::Plugin {

using namespace DataModel::Objects;

char* CreateDefaultValue(const IConstStringInfo& info) {
    return TInputValue<const char*>::Copy(info.GetDefaultValue());
}

Math::IFunction* CreateDefaultValue(const IConstCurveInfo& info) { return info.GetDefaultFunction().Clone(); }

Math::IBinaryFunction* CreateDefaultValue(const IConstSurfaceInfo& info) {
    return info.GetDefaultFunction().Clone();
}

IDynamicPropertyValue* CreateDefaultValue(const IConstCustomPropertyInfo& info) {
    const IDynamicPropertyValue* const value = info.GetDefaultValue();
    // AdoptValue ignores null, so without the empty value ResetToDefault would keep the old one.
    return value ? value->Clone() : new CEmptyDynamicPropertyValue;
}

} // namespace Brisk::Audio::Plugin
