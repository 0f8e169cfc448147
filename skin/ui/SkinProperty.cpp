#include "skin/ui/SkinProperty.h"

#include "datamodel/ParamValueToText.h"

namespace Brisk::AppEngine {

using namespace DataModel::Objects;

CParamInfo CSkinProperty::MakeInfo(double value) const {
    IParamValueToText* converter = nullptr;
    if (texts && *texts == '%')
        converter = new CParamValueToText(texts, false, "{value}");
    else if (texts)
        converter = new CEnumToText(texts, static_cast<int32_t>(min));
    return CParamInfo(type, title ? title : name.c_str(), "", "", converter, nullptr, min, max,
                      defaultValue.value_or(value));
}

} // namespace Brisk::AppEngine
