/*
 * Makes the description of a parameter from what a skin says about a property.
 */
#include "SkinEngine/ui/SkinProperty.h"

#include "datamodel/ParamValueToText.h"

namespace Brisk::AppEngine {

using namespace DataModel::Objects;

CParamInfo CSkinProperty::MakeInfo(const std::string& publishedName, double value) const {
    IParamValueToText* converter = nullptr;
    // A leading '%' marks a format; other texts go to CEnumToText with min cut to an integer.
    if (texts && *texts == '%')
        converter = new CParamValueToText(texts, false, "{value}");
    else if (texts)
        converter = new CEnumToText(texts, static_cast<int32_t>(min));
    return CParamInfo(type, title ? title : publishedName.c_str(), "", "", converter, nullptr, min, max,
                      defaultValue.value_or(value));
}

} // namespace Brisk::AppEngine
