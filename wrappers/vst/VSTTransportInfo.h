/*
 * Answers transport questions from a VstTimeInfo that belongs to the host. The getters that need
 * it reach it through GetTime, and a missing struct or an unset flag gives false or 0. The stored
 * pointer is not renewed, so each block needs a new object, as ProcessBlock makes.
 */
#pragma once

#include "audio/TransportInfo.h"
#include "sdk/vst2/AudioEffect.h"

namespace BriskExt::VSTPlugin {

// The host's time during one block. Asks the host once, on the first question. Audio thread.
class CVSTTransportInfo : public virtual Brisk::Audio::DSP::ITransportInfo {
public:
    explicit CVSTTransportInfo(AudioEffectX& plugin) : plugin_(plugin) {}

    double GetTempo() const override { return Get(&VstTimeInfo::tempo, kVstTempoValid); }
    int32_t GetTimeSigNumerator() const override {
        return Get(&VstTimeInfo::timeSigNumerator, kVstTimeSigValid);
    }
    int32_t GetTimeSigDenominator() const override {
        return Get(&VstTimeInfo::timeSigDenominator, kVstTimeSigValid);
    }
    // This flag and the next two are states, not marks of a valid field, so WantedFields does not
    // list them.
    bool IsPlaying() const override { return Has(kVstTransportPlaying); }
    bool IsLooping() const override { return Has(kVstTransportCycleActive); }
    bool IsRecording() const override { return Has(kVstTransportRecording); }
    int64_t GetSamplePosition() const override;
    double GetTimeInSeconds() const override;
    double GetPPQPosition() const override { return Get(&VstTimeInfo::ppqPos, kVstPpqPosValid); }
    double GetBarStartPPQ() const override { return Get(&VstTimeInfo::barStartPos, kVstBarsValid); }
    double GetLoopStartPPQ() const override { return Get(&VstTimeInfo::cycleStartPos, kVstCyclePosValid); }
    double GetLoopEndPPQ() const override { return Get(&VstTimeInfo::cycleEndPos, kVstCyclePosValid); }
    int32_t GetSMPTEFrameRate() const override;
    double GetSMPTEOffset() const override;
    // Asks the host anew at each call, apart from the stored time.
    bool IsOffline() const override { return plugin_.getCurrentProcessLevel() == kVstProcessLevelOffline; }

private:
    // Null when the host does not say.
    const VstTimeInfo* GetTime() const;
    bool Has(int32_t flag) const {
        const VstTimeInfo* const time = GetTime();
        return time && (time->flags & flag);
    }
    // 0 while the flag is not set.
    template <class T>
    T Get(T VstTimeInfo::*field, int32_t flag) const {
        // Has must come first: it fetches time_ and rules out null.
        return Has(flag) ? time_->*field : T();
    }

    AudioEffectX& plugin_;
    mutable const VstTimeInfo* time_ = nullptr;
    // Kept apart from time_, so that a host that answered null is not asked again.
    mutable bool fetched_ = false;
};

} // namespace BriskExt::VSTPlugin
