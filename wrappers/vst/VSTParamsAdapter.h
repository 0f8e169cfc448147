#pragma once

#include "audio/plugin/HostParam.h"

#include <atomic>

class AudioEffectX;

namespace BriskExt::VSTPlugin {

// One parameter of a plug-in in a VST2 host.
class CVSTParamAdapter : public Brisk::Audio::Plugin::CHostParam {
public:
    // The plug-in outlives it.
    CVSTParamAdapter(AudioEffectX& plugin, int32_t index, const IConstParamInfo& info,
                     const Brisk::Audio::Plugin::IMIDICCSetting& setting)
        : CHostParam(info, setting), plugin_(plugin), index_(index) {}

    // A change that the host records when a gesture is under way.
    void SetValue(double value) override;
    void SetValueFromDSP(double value) override;
    void BeginCapture() override;
    void EndCapture() override;

    // Off while a stored state is read: the host then asks for the values by itself, and takes no gesture
    // that begins meanwhile for one of the user.
    void SetHostNotification(bool notify) { hostNotification_ = notify; }

private:
    void Change(double value, bool automated);

    AudioEffectX& plugin_;
    const int32_t index_;
    std::atomic<bool> hostNotification_{true};
    // The host was told of the gesture under way.
    std::atomic<bool> isEdited_{false};
};

using CVSTParamsAdapter = Brisk::Audio::Plugin::THostInputParams<CVSTParamAdapter>;
using CConstVSTParamsAdapter = Brisk::Audio::Plugin::THostOutputParams<CVSTParamAdapter>;

} // namespace BriskExt::VSTPlugin
