/*
 * Turns a source parameter into a number for another parameter or into text for a string. Both
 * links attach their objects in the constructor body, then write in Update, which reads the source
 * afresh and does nothing if an end is missing. The numeric link remembers the last source value,
 * for relative transfers and to recognise real changes. The text link works through a converter
 * whose description follows the source's info.
 */
#include "datamodel/links/CaptureParamLink.h"

#include <utility>

namespace Brisk::DataModel::Objects {

CCaptureParamLink::CCaptureParamLink(const IConstCaptureParam* source, ICaptureParam* target)
    : TCaptureObjectLink(nullptr, nullptr) {
    // Attached here and not by the base constructor, during which virtual calls would not yet
    // reach this class's overrides.
    SetLinkedObject(source);
    SetTargetObject(target);
}

void CCaptureParamLink::SetFunction(const Math::IFunction* function, int ownership) {
    function_.Set(function, ownership);
    OnMappingChanged();
}

void CCaptureParamLink::SetResponseCurve(EParamValueCurve curve) {
    const Math::IFunction* positionToValue;
    const Math::IFunction* valueToPosition;
    GetParamValueCurveFunctions(curve, positionToValue, valueToPosition);
    // Mode 0 leaves the function with its owner; the inverse is not needed, as this link has one
    // direction.
    SetFunction(positionToValue, 0);
}

void CCaptureParamLink::Update() {
    if (!source_) return;
    const double value = source_->GetValue();
    // Recorded even if nothing is written below, so that the next difference counts from the
    // latest value.
    const double last = std::exchange(lastSourceValue_, value);
    // When triggering on modify, a notification that finds 5 after 5 writes nothing, while 6 after
    // 5 does.
    if (!target_ || (IsTriggerOnModify() && value == last)) return;
    SetMappedValue(*target_, GetNewValue(*source_, *target_, *function_, last, value));
}

void CCaptureParamLink::OnTargetDetaching() {
    if (target_) target_->GetInfo().GetChangeEvent().DisconnectAll(&targetInfoListener_);
}

void CCaptureParamLink::OnTargetAttached() {
    if (target_) target_->GetInfo().GetChangeEvent().Connect(targetInfoListener_);
}

CCaptureParamToStringLink::CCaptureParamToStringLink(const IConstCaptureParam* source, ICaptureString* target)
    : TBaseCaptureObjectLink(nullptr, nullptr) {
    SetLinkedObject(source);
    SetTargetObject(target);
    // Last: construction writes nothing into the target.
    dataToText_.GetChangeEvent().Connect(converterListener_);
}

CCaptureParamToStringLink::~CCaptureParamToStringLink() {
    // Comes before Close, so that a converter change during the detaching no longer writes into
    // the target.
    dataToText_.GetChangeEvent().DisconnectAll(&converterListener_);
    Close();
}

void CCaptureParamToStringLink::Update() {
    if (source_ && target_) target_->SetValue(GetValueText(dataToText_, source_->GetValue()));
}

void CCaptureParamToStringLink::OnLinkedObjectDetaching() {
    if (source_) source_->GetInfo().GetChangeEvent().DisconnectAll(&sourceInfoListener_);
    RefreshConverterInfo();
}

void CCaptureParamToStringLink::OnLinkedObjectAttached() {
    if (source_) source_->GetInfo().GetChangeEvent().Connect(sourceInfoListener_);
    RefreshConverterInfo();
}

void CCaptureParamToStringLink::RefreshConverterInfo() {
    // Without a source, a default description replaces that of the earlier one.
    if (source_)
        dataToText_.SetParamInfo(source_->GetInfo());
    else
        dataToText_.SetParamInfo(CParamInfo());
}

} // namespace Brisk::DataModel::Objects
