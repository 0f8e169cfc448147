#pragma once

#include "audio/TransportInfo.h"
#include "audio/plugin/HostAnswer.h"
#include "sdk/aax/Interface.h"

namespace BriskExt::AAXPlugin {

// The host's time during one block. Audio thread.
class CAAXTransportInfo : public virtual Brisk::Audio::DSP::ITransportInfo {
public:
    CAAXTransportInfo(AAX_ITransport& transport, double sampleRate);

    double GetTempo() const override;
    int32_t GetTimeSigNumerator() const override { return GetMeter().numerator; }
    int32_t GetTimeSigDenominator() const override { return GetMeter().denominator; }
    bool IsPlaying() const override;
    bool IsLooping() const override { return GetLoop().isEnabled; }
    // The host does not say.
    bool IsRecording() const override { return false; }
    // While the host stands still, it follows from the musical position.
    int64_t GetSamplePosition() const override;
    double GetTimeInSeconds() const override;
    double GetPPQPosition() const override;
    double GetBarStartPPQ() const override;
    double GetLoopStartPPQ() const override { return static_cast<double>(GetLoop().startTick) / resolution_; }
    double GetLoopEndPPQ() const override { return static_cast<double>(GetLoop().endTick) / resolution_; }
    // The host's codes are ours, as far as it has them.
    int32_t GetSMPTEFrameRate() const override { return GetTimeCode().frameRate; }
    double GetSMPTEOffset() const override { return GetTimeCode().offset; }

private:
    struct CMeter {
        int32_t numerator;
        int32_t denominator;
    };

    CMeter GetMeter() const;
    const AAX_CLoop& GetLoop() const;
    const AAX_CTimeCode& GetTimeCode() const;

    AAX_ITransport& transport_;
    const double sampleRate_;
    // The ticks of a quarter note.
    double resolution_ = 960000;
    mutable Brisk::Audio::Plugin::THostAnswer<AAX_CLoop> loop_;
    mutable Brisk::Audio::Plugin::THostAnswer<double> barStart_;
    mutable Brisk::Audio::Plugin::THostAnswer<AAX_CTimeCode> timeCode_;
};

} // namespace BriskExt::AAXPlugin
