/*
 * Evaluates a curve or surface at the current values of its parameters whenever the value is asked
 * for. For each source, the setters keep a bare pointer, which GetValue reads, in step with a
 * listener that passes on changes. Sources can be replaced or set to null one by one, and
 * Disconnect goes through the same setters.
 */
#include "datamodel/wrappers/FunctionValueParam.h"

#include <algorithm>
#include <utility>

namespace Brisk::DataModel::Objects {

namespace {

const IConstParamInfo& GetValueAxis(const IConstCurveInfo& info) { return info.GetYInfo(); }
const IConstParamInfo& GetValueAxis(const IConstSurfaceInfo& info) { return info.GetZInfo(); }

} // namespace

template <class Function, size_t ArgumentCount>
TFunctionValueParam<Function, ArgumentCount>::~TFunctionValueParam() {
    TFunctionValueParam::Disconnect();
}

template <class Function, size_t ArgumentCount>
double TFunctionValueParam<Function, ArgumentCount>::GetValue() const {
    if (!function_ || std::count(params_.begin(), params_.end(), nullptr)) return info_.GetDefault();
    // The array is unpacked in index order, so a surface gets x first and then y.
    return std::apply(
        [this](const auto*... param) { return function_->GetValue().Evaluate(param->GetValue()...); },
        params_);
}

template <class Function, size_t ArgumentCount>
void TFunctionValueParam<Function, ArgumentCount>::Disconnect() {
    // The sources go without a last notification.
    ForgetGestures();
    StoreCaptured(false);
    SetFunction(nullptr);
    for (size_t i = 0; i < ArgumentCount; ++i)
        SetParam(i, nullptr);
}

template <class Function, size_t ArgumentCount>
void TFunctionValueParam<Function, ArgumentCount>::SetFunction(const Function* function) {
    functionSource_.reset();
    if (function_) function_->GetInfo().GetChangeEvent().DisconnectAll(&infoListener_);
    function_ = function;
    // With null the info keeps what the last function gave it, so GetValue falls back to that
    // axis's default.
    if (!function_) return;
    OnFunctionInfoChanged();
    functionSource_.emplace(*function_, *this);
    function_->GetInfo().GetChangeEvent().Connect(infoListener_);
}

template <class Function, size_t ArgumentCount>
void TFunctionValueParam<Function, ArgumentCount>::SetParam(size_t index, const IConstCaptureParam* param) {
    paramSources_[index].reset();
    params_[index] = param;
    if (param) paramSources_[index].emplace(*param, *this);
}

template <class Function, size_t ArgumentCount>
void TFunctionValueParam<Function, ArgumentCount>::OnFunctionInfoChanged() {
    info_.CopyFrom(GetValueAxis(function_->GetInfo()));
}

// The member definitions are visible here alone, so another function type needs its own
// instantiation here and a GetValueAxis overload.
template class TFunctionValueParam<IConstCaptureCurve, 1>;
template class TFunctionValueParam<IConstCaptureSurface, 2>;

} // namespace Brisk::DataModel::Objects
