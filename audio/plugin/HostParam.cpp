/*
 * Converts a parameter's value between the host's normalized scale and the plug-in's units, using
 * the parameter's info together with its MIDI CC setting.
 */
#include "audio/plugin/HostParam.h"

#include "audio/plugin/WrapperServices.h"

#include <cmath>

namespace Brisk::Audio::Plugin {

CHostParam::CHostParam(const IConstParamInfo& info, const IMIDICCSetting& setting) : setting_(setting) {
    info_ = info;
    // The default is already in plain units, so it is stored without conversion.
    StoreValue(info.GetDefault());
}

void CHostParam::SetValueFromHost(float normalized) {
    // The plain value would lose precision on the way through the host.
    if (std::isnan(normalized) || normalized == GetNormalizedValue()) return;
    // Listeners hear of it only when StoreValue returns true.
    if (StoreValue(ToPlainValue(normalized))) valueChangedEvent_.Notify();
}

double CHostParam::ToPlainValue(float normalized) const {
    return NormalizedToPlainValue(normalized, info_, setting_);
}

float CHostParam::ToNormalizedValue(double plain) const {
    return static_cast<float>(PlainToNormalizedValue(plain, info_, setting_));
}

} // namespace Brisk::Audio::Plugin
