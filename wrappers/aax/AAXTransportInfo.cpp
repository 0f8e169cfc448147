/*
 * Answers the filter's questions about musical and sample time from the AAX transport. Calls that
 * the host refuses turn into zeros or false, so callers need no error handling. Positions arrive
 * in ticks and are divided by resolution_ to give quarter notes. Loop, bar start and time code are
 * fetched through THostAnswer members, while the other getters ask the transport directly.
 */
#include "wrappers/aax/AAXTransportInfo.h"

#include <cmath>

namespace BriskExt::AAXPlugin {

namespace {

constexpr int32_t LastFrameRate = 7;

} // namespace

CAAXTransportInfo::CAAXTransportInfo(AAX_ITransport& transport, double sampleRate)
    : transport_(transport), sampleRate_(sampleRate) {
    int32_t ticks = 0;
    // A refused or useless answer leaves the default in place, so the divisions by resolution_
    // never meet a zero.
    if (transport.GetTickResolution(ticks) == AAX_Ok && ticks > 0) resolution_ = ticks;
}

double CAAXTransportInfo::GetTempo() const {
    double tempo = 0;
    return transport_.GetTempo(tempo) == AAX_Ok ? tempo : 0;
}

CAAXTransportInfo::CMeter CAAXTransportInfo::GetMeter() const {
    CMeter meter{};
    // A failed call may have written one of the two numbers, so a fresh zero meter is returned
    // instead.
    return transport_.GetMeter(meter.numerator, meter.denominator) == AAX_Ok ? meter : CMeter{};
}

bool CAAXTransportInfo::IsPlaying() const {
    bool isPlaying = false;
    return transport_.IsPlaying(isPlaying) == AAX_Ok && isPlaying;
}

int64_t CAAXTransportInfo::GetSamplePosition() const {
    int64_t sample = 0;
    if (IsPlaying() && transport_.GetSampleLocation(sample) == AAX_Ok) return sample;
    const double tempo = GetTempo();
    // Two quarter notes at a tempo of 120 and 48000 Hz give 2 * 60 * 48000 / 120 = 48000 samples.
    // An unknown tempo is replaced by 1 to avoid dividing by zero.
    return static_cast<int64_t>(GetPPQPosition() * 60 * sampleRate_ / (tempo == 0 ? 1 : tempo) + 0.5);
}

double CAAXTransportInfo::GetTimeInSeconds() const {
    return sampleRate_ == 0 ? 0 : static_cast<double>(GetSamplePosition()) / sampleRate_;
}

double CAAXTransportInfo::GetPPQPosition() const {
    int64_t tick = 0;
    return transport_.GetTickPosition(tick) == AAX_Ok ? static_cast<double>(tick) / resolution_ : 0;
}

double CAAXTransportInfo::GetBarStartPPQ() const {
    return barStart_.Get([this](double& start) {
        int64_t tick = 0;
        AAX_CBarPosition position{};
        if (transport_.GetTickPosition(tick) != AAX_Ok ||
            transport_.GetBarPosition(GetSamplePosition(), position) != AAX_Ok)
            return false;
        // Beats count from 1. In 4/4 with 960000 ticks, beat 3 plus 480 ticks at tick 5760480
        // gives 5760000 - 1920000 = 3840000, so the bar starts at quarter note 4.
        const double beats = std::trunc((position.beat - 1) * resolution_ + 0.5);
        start = (static_cast<double>(tick - position.ticks) - beats) / resolution_;
        return true;
    });
}

const AAX_CLoop& CAAXTransportInfo::GetLoop() const {
    return loop_.Get([this](AAX_CLoop& loop) { return transport_.GetLoop(loop) == AAX_Ok; });
}

const AAX_CTimeCode& CAAXTransportInfo::GetTimeCode() const {
    return timeCode_.Get([this](AAX_CTimeCode& timeCode) {
        // A frame rate outside the known codes makes the whole time code count as unanswered,
        // offset included.
        return transport_.GetTimeCode(timeCode) == AAX_Ok && timeCode.frameRate >= 0 &&
               timeCode.frameRate <= LastFrameRate;
    });
}

} // namespace BriskExt::AAXPlugin
