#pragma once

#include "datamodel/ParamDataToText.h"
#include "datamodel/ParamValueCurve.h"
#include "datamodel/links/CaptureObjectLink.h"
#include "datamodel/links/ParamMapping.h"
#include "math/Operand.h"

// Links whose source is a parameter.
namespace Brisk::DataModel::Objects {

// Drives another parameter through a transfer function, which is the identity at first. The target clamps. A
// change of the options, or of the target's range, applies at once, unless the link triggers on modify; the
// options do so even while it is disabled or paused.
class CCaptureParamLink : public TCaptureObjectLink<IConstCaptureParam, ICaptureParam>,
                          public CParamTransfer {
public:
    CCaptureParamLink(const IConstCaptureParam* source, ICaptureParam* target);
    ~CCaptureParamLink() override { Close(); }

    // Mode 1 gives the function to the link. Null stands for the identity.
    void SetFunction(const Math::IFunction* function, int ownership);
    void SetResponseCurve(EParamValueCurve curve);

protected:
    void Update() override;
    // What happened while the link was off is not made up for.
    void OnEnabled() override {
        if (source_) lastSourceValue_ = source_->GetValue();
    }
    void OnTargetDetaching() override;
    void OnTargetAttached() override;

private:
    void OnMappingChanged() override {
        if (!IsTriggerOnModify()) Update();
    }
    void OnTargetInfoChanged() {
        if (!IsTriggerOnModify()) OnValueChanged();
    }

    Math::TOperand<Math::IFunction> function_;
    double lastSourceValue_ = 0;
    Core::TCommand<CCaptureParamLink> targetInfoListener_{this, &CCaptureParamLink::OnTargetInfoChanged};
};

// Writes a parameter's text into a string. A change of the parameter's info or of the converter applies at
// once, even while the link is disabled or paused, unless it triggers on modify.
class CCaptureParamToStringLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureString> {
public:
    CCaptureParamToStringLink(const IConstCaptureParam* source, ICaptureString* target);
    ~CCaptureParamToStringLink() override;

    // For its options. The link keeps its description of the parameter up to date.
    CParamDataToText& GetDataToText() { return dataToText_; }

protected:
    void Update() override;
    void OnLinkedObjectDetaching() override;
    void OnLinkedObjectAttached() override;

private:
    void RefreshConverterInfo();
    void OnConverterChanged() {
        if (!IsTriggerOnModify()) Update();
    }

    CParamDataToText dataToText_{"%.1f", false, "{text_value} {unit}"};
    Core::TCommand<CCaptureParamToStringLink> converterListener_{
        this, &CCaptureParamToStringLink::OnConverterChanged};
    Core::TCommand<CCaptureParamToStringLink> sourceInfoListener_{
        this, &CCaptureParamToStringLink::RefreshConverterInfo};
};

} // namespace Brisk::DataModel::Objects
