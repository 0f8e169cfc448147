#pragma once

#include "audio/plugin/HostParam.h"

#include <AudioToolbox/AudioToolbox.h>

#include <atomic>

namespace BriskExt::AUPlugin {

// One parameter of a plug-in in an Audio Unit host. It is a global parameter of the unit.
class CAUParamAdapter : public Brisk::Audio::Plugin::CHostParam {
public:
    // The unit outlives it.
    CAUParamAdapter(AudioUnit unit, int32_t id, const IConstParamInfo& info,
                    const Brisk::Audio::Plugin::IMIDICCSetting& setting)
        : CHostParam(info, setting),
          address_{unit, static_cast<AudioUnitParameterID>(id), kAudioUnitScope_Global, 0} {}

    // The host records it when a gesture is under way.
    void SetValue(double value) override;
    void SetValueFromDSP(double value) override;
    void BeginCapture() override;
    void EndCapture() override;
    // The unit's end. Any thread.
    void CutOffHost() { isCutOff_ = true; }

private:
    // To all who show the parameter.
    void Announce(AudioUnitEventType type) const;

    const AudioUnitParameter address_;
    std::atomic<bool> isCutOff_{false};
};

using CAUParamsAdapter = Brisk::Audio::Plugin::THostInputParams<CAUParamAdapter>;
using CConstAUParamsAdapter = Brisk::Audio::Plugin::THostOutputParams<CAUParamAdapter>;

} // namespace BriskExt::AUPlugin
