/*
 * Presents the host's tempo, meter and transport to the audio code through ITransportInfo, for one
 * block. Most getters draw on three groups of values, one for each host callback, so values of one
 * group, such as tempo and beat, come from the same call. The SMPTE values come from the time
 * stamp instead, and the offline flag from the constructor.
 */
#pragma once

#include "audio/TransportInfo.h"
#include "audio/plugin/HostAnswer.h"

#include <AudioUnit/AudioUnit.h>

namespace BriskExt::AUPlugin {

// The host's time during one block. Asks the host for each group of values once, on the first question. Audio
// thread.
class CAUTransportInfo : public virtual Brisk::Audio::DSP::ITransportInfo {
public:
    // Both are the unit's during the block.
    CAUTransportInfo(const HostCallbackInfo& host, const AudioTimeStamp& time, double sampleRate,
                     bool isOffline)
        : host_(host), time_(time), sampleRate_(sampleRate), isOffline_(isOffline) {}

    double GetTempo() const override { return GetBeat().tempo; }
    int32_t GetTimeSigNumerator() const override;
    int32_t GetTimeSigDenominator() const override { return static_cast<int32_t>(GetMeter().denominator); }
    bool IsPlaying() const override { return GetTransport().playing; }
    bool IsLooping() const override { return GetTransport().cycling; }
    // The host's function does not say.
    bool IsRecording() const override { return false; }
    int64_t GetSamplePosition() const override;
    double GetTimeInSeconds() const override;
    double GetPPQPosition() const override { return GetBeat().beat; }
    double GetBarStartPPQ() const override { return GetMeter().downBeat; }
    double GetLoopStartPPQ() const override { return GetTransport().cycleStart; }
    double GetLoopEndPPQ() const override { return GetTransport().cycleEnd; }
    int32_t GetSMPTEFrameRate() const override;
    double GetSMPTEOffset() const override;
    bool IsOffline() const override { return isOffline_; }

private:
    // Filled by one call of beatAndTempoProc, which writes straight into the fields, so their
    // types must stay those of the callback.
    struct CBeat {
        Float64 beat = 0;
        Float64 tempo = 0;
    };
    // The callback gives the numerator as a float; GetTimeSigNumerator rounds it, so 4.0 becomes
    // 4.
    struct CMeter {
        Float32 numerator = 0;
        UInt32 denominator = 0;
        Float64 downBeat = 0;
    };
    // The cycle's bounds are in beats, while sample counts samples.
    struct CTransport {
        Boolean playing = false;
        Boolean cycling = false;
        Float64 sample = 0;
        Float64 cycleStart = 0;
        Float64 cycleEnd = 0;
    };
    template <class Values>
    using TAnswer = Brisk::Audio::Plugin::THostAnswer<Values>;

    const CBeat& GetBeat() const;
    const CMeter& GetMeter() const;
    const CTransport& GetTransport() const;
    bool HasSMPTETime() const { return (time_.mFlags & kAudioTimeStampSMPTETimeValid) != 0; }

    // References, not copies: this object must not outlive the records it was made from.
    const HostCallbackInfo& host_;
    const AudioTimeStamp& time_;
    const double sampleRate_;
    const bool isOffline_;
    // Mutable, since the const getters fill them on the first question.
    mutable TAnswer<CBeat> beat_;
    mutable TAnswer<CMeter> meter_;
    mutable TAnswer<CTransport> transport_;
};

} // namespace BriskExt::AUPlugin
