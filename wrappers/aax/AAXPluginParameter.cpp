/*
 * Keeps the two sides of one parameter in step: the host's object with a normalized value and the
 * plug-in's adapter with the plain one. A change by the plug-in is stored in the adapter and then
 * requested from the host, whose answer comes back through Update and ends in SetValueFromHost,
 * where an equal value stops the circle. The delegates given to the host's object convert between
 * the two ranges and between values and text.
 */
#include "wrappers/aax/AAXPluginParameter.h"

#include "audio/plugin/WrapperServices.h"
#include "gui/graphics/AbbreviateText.h"

#include <cmath>

namespace BriskExt::AAXPlugin {

using namespace Brisk;
using DataModel::Objects::EParamType;

namespace {

bool HasTwoStates(const IConstParamInfo& info) {
    return info.GetType() == EParamType::Boolean || info.GetType() == EParamType::TwoState;
}

int32_t CountSteps(const IConstParamInfo& info) {
    if (HasTwoStates(info)) return 2;
    if (info.GetType() == EParamType::Real) return 1024;
    // Both ends count as steps, hence the 1, and the extra 0.5 makes the cast round: a range from
    // 0 to 4 gives 5.5 and so 5 steps.
    return static_cast<int32_t>(std::abs(info.GetMax() - info.GetMin()) + 1.5);
}

AAX_CParameterInfo Describe(const char* namePrefix, int32_t index, const IConstParamInfo& info) {
    const std::string name(info.GetName());
    const auto shorten = [](const std::string& text, int length) {
        return std::string(Graphics::AbbreviateText(text.c_str(), length, true));
    };
    AAX_CParameterInfo result;
    // What the host's own bypass button works on.
    result.identifier = index == 0 ? "MasterBypassID" : name;
    const std::string shown = namePrefix + name;
    // The two shortest names leave out the prefix, since "OUT:" alone would fill all 4 characters
    // of the last one.
    result.names = {shown, shorten(shown, 16), shorten(name, 8), shorten(name, 4)};
    result.type = info.GetType() == EParamType::Real ? AAX_Continuous : AAX_Discrete;
    result.steps = CountSteps(info);
    return result;
}

// All that 32 bits can tell apart.
int64_t Quantize(double normalized) {
    // Clamping comes first, so 1.7 counts as 1. Both 0.5 and 0.50000000001 become 2147483648 and
    // are therefore the same value to SetValueFromHost.
    return std::llround(std::min(std::max(normalized, 0.0), 1.0) * 4294967295.0);
}

} // namespace

double CAAXCustomTaperDelegate::ConstrainRealValue(double value) const {
    if (info_.GetType() == EParamType::Real) return value;
    if (!HasTwoStates(info_)) return std::round(value);
    // The exact middle belongs to the minimum: between 0 and 1, a value of 0.5 gives 0 and 0.51
    // gives 1.
    return value - info_.GetMin() > (info_.GetMax() - info_.GetMin()) * 0.5 ? info_.GetMax() : info_.GetMin();
}

double CAAXCustomTaperDelegate::NormalizedToReal(double normalized) const {
    return Audio::Plugin::NormalizedToPlainValue(normalized, info_, setting_);
}

double CAAXCustomTaperDelegate::RealToNormalized(double value) const {
    return Audio::Plugin::PlainToNormalizedValue(value, info_, setting_);
}

std::string CAAXPluginDisplayDelegate::ValueToString(double value, int32_t length) const {
    Core::CCharString text = GetValueText(info_.GetValueToText(), value);
    // The unit is added before the text is shortened, so the length covers both.
    if (info_.GetUnit() && *info_.GetUnit()) {
        text.Append(" ");
        text.Append(info_.GetUnit());
    }
    return std::string(Graphics::AbbreviateText(text, length, false));
}

bool CAAXPluginDisplayDelegate::StringToValue(const char* text, double& value) const {
    return info_.GetValueToText().TextToValue(text, value);
}

// The adapter is still being constructed when it passes itself in, so the constructor may keep the
// reference but must not call through it.
CAAXPluginParameter::CAAXPluginParameter(CAAXPluginParamAdapter& adapter, const char* namePrefix,
                                         int32_t index, const IConstParamInfo& info,
                                         const IMIDICCSetting& setting)
    : AAX_CParameter(Describe(namePrefix, index, info), info.GetDefault(),
                     std::make_unique<CAAXCustomTaperDelegate>(info, setting),
                     std::make_unique<CAAXPluginDisplayDelegate>(info)),
      adapter_(adapter) {}

AAX_Result CAAXPluginParameter::Update(double normalized) {
    // NaN has to stop here: it would slip through the clamping in Quantize, and rounding it to an
    // integer has no defined result.
    if (std::isnan(normalized)) return AAX_Failed;
    return AAX_Guard([&] {
        const AAX_Result result = AAX_CParameter::Update(normalized);
        adapter_.SetValueFromHost(normalized);
        return result;
    });
}

// The value is stored first, so that the host's echo finds nothing to change.
void CAAXPluginParamAdapter::SetValue(double value) {
    if (!StoreValue(value)) return;
    // One touch lasts for a whole gesture.
    const bool isGesture = IsCaptured();
    // A change outside a gesture gets a touch of its own. Within one, BeginCapture has already
    // touched the parameter, and an EndTouch here would end the gesture too early.
    if (!isGesture) parameter_.Touch();
    parameter_.RequestValue(GetNormalizedValue());
    if (!isGesture) parameter_.EndTouch();
    valueChangedEvent_.Notify();
}

void CAAXPluginParamAdapter::SetValueFromDSP(double value) {
    if (!StoreValue(value)) return;
    // There is no touch and no request here, so a value that the filter computed does not reach
    // the host as an edit by the user.
    parameter_.UpdateWithoutAutomation(GetNormalizedValue());
    valueChangedEvent_.Notify();
}

void CAAXPluginParamAdapter::SetValueFromHost(double normalized) {
    // The comparison is made on normalized values because that is what the host sends back.
    // Without it, an echo with a small rounding error would replace the exact plain value and
    // notify the listeners again.
    if (Quantize(normalized) == Quantize(GetNormalizedValue())) return;
    if (StoreValue(parameter_.GetTaper().NormalizedToReal(normalized))) valueChangedEvent_.Notify();
}

void CAAXPluginParamAdapter::BeginCapture() {
    // EndCapture tests StoreCaptured in the same way, so that Touch and EndTouch stay in pairs.
    if (!StoreCaptured(true)) return;
    parameter_.Touch();
    NotifyCapture(true);
}

void CAAXPluginParamAdapter::EndCapture() {
    if (!StoreCaptured(false)) return;
    parameter_.EndTouch();
    NotifyCapture(false);
}

} // namespace BriskExt::AAXPlugin
