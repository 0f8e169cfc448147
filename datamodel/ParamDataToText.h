#pragma once

#include "datamodel/ParamInfo.h"

namespace Brisk::DataModel::Objects {

// Shows more than the value of a parameter. The template also knows "{unit}", "{min}", "{max}", "{default}",
// "{comment}", "{name}" and "{text_value}", which is the text of the parameter's own converter.
class CParamDataToText : public CParamValueToText {
public:
    using CParamValueToText::CParamValueToText;

    // Copies the description; the change event follows.
    void SetParamInfo(const IConstParamInfo& info);

    // Asks the parameter's own converter first.
    bool TextToValue(const char* text, double& value) const override;
    IParamValueToText* Clone() const override;

protected:
    bool AppendPlaceholder(Core::CCharString& out, std::string_view placeholder, double value) const override;

private:
    CParamInfo info_;
};

} // namespace Brisk::DataModel::Objects
