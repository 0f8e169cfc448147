#include "wrappers/vst/VSTParamsAdapter.h"

#include "audio/plugin/WrapperServices.h"
#include "sdk/vst2/AudioEffect.h"

#include <cmath>

namespace BriskExt::VSTPlugin {

CVSTParamAdapter::CVSTParamAdapter(AudioEffectX& plugin, int32_t index, const IConstParamInfo& info,
                                   const IMIDICCSetting& setting)
    : plugin_(plugin), index_(index), setting_(setting) {
    info_ = info;
    StoreValue(info.GetDefault());
}

void CVSTParamAdapter::SetValue(double value) { Change(value, hostNotification_ && IsCaptured()); }

void CVSTParamAdapter::SetValueFromDSP(double value) { Change(value, false); }

// The value is stored first, so that the host's echo finds nothing to change.
void CVSTParamAdapter::Change(double value, bool automated) {
    const bool changed = StoreValue(value);
    const float normalized = GetNormalizedValue();
    if (automated)
        plugin_.setParameterAutomated(index_, normalized);
    else
        plugin_.setParameter(index_, normalized);
    if (changed) valueChangedEvent_.Notify();
}

void CVSTParamAdapter::SetValueFromHost(float normalized) {
    // The plain value would lose precision on the way through the host.
    if (std::isnan(normalized) || normalized == GetNormalizedValue()) return;
    if (StoreValue(Brisk::Audio::Plugin::NormalizedToPlainValue(normalized, info_, setting_)))
        valueChangedEvent_.Notify();
}

float CVSTParamAdapter::GetNormalizedValue() const {
    return static_cast<float>(Brisk::Audio::Plugin::PlainToNormalizedValue(GetValue(), info_, setting_));
}

void CVSTParamAdapter::BeginCapture() {
    if (!StoreCaptured(true)) return;
    plugin_.beginEdit(index_);
    NotifyCapture(true);
}

void CVSTParamAdapter::EndCapture() {
    if (!StoreCaptured(false)) return;
    plugin_.endEdit(index_);
    NotifyCapture(false);
}

} // namespace BriskExt::VSTPlugin
