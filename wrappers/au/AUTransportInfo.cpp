/*
 * Turns the host's callbacks and the block's time stamp into the transport values that the plug-in
 * reads. GetBeat, GetMeter and GetTransport each put one callback behind a stored answer, and the
 * public getters round or convert from those or from the stamp. A callback that is null or returns
 * an error makes its question fail.
 */
#include "wrappers/au/AUTransportInfo.h"

#include <cmath>
#include <iterator>

namespace BriskExt::AUPlugin {

namespace {

// By the host's code, the plug-in's: 24, 25, 30 drop, 30, 29.97, 29.97 drop, 60, 59.94, both with drop, 50,
// 23.98.
constexpr int32_t FrameRates[] = {1, 2, 6, 5, 3, 4, 10, 9, 10, 9, 0, 7};

} // namespace

const CAUTransportInfo::CBeat& CAUTransportInfo::GetBeat() const {
    return beat_.Get([this](CBeat& b) {
        return host_.beatAndTempoProc &&
               host_.beatAndTempoProc(host_.hostUserData, &b.beat, &b.tempo) == noErr;
    });
}

const CAUTransportInfo::CMeter& CAUTransportInfo::GetMeter() const {
    return meter_.Get([this](CMeter& m) {
        UInt32 samplesToNextBeat = 0;
        return host_.musicalTimeLocationProc &&
               host_.musicalTimeLocationProc(host_.hostUserData, &samplesToNextBeat, &m.numerator,
                                             &m.denominator, &m.downBeat) == noErr;
    });
}

const CAUTransportInfo::CTransport& CAUTransportInfo::GetTransport() const {
    return transport_.Get([this](CTransport& t) {
        Boolean changed = false;
        return host_.transportStateProc &&
               host_.transportStateProc(host_.hostUserData, &t.playing, &changed, &t.sample, &t.cycling,
                                        &t.cycleStart, &t.cycleEnd) == noErr;
    });
}

int32_t CAUTransportInfo::GetTimeSigNumerator() const {
    return static_cast<int32_t>(std::lround(GetMeter().numerator));
}

int64_t CAUTransportInfo::GetSamplePosition() const { return std::llround(GetTransport().sample); }

double CAUTransportInfo::GetTimeInSeconds() const {
    // From the unrounded sample: 88200 at 44100 Hz gives 2 seconds. A rate of zero gives 0 instead
    // of a division by zero.
    return sampleRate_ != 0 ? GetTransport().sample / sampleRate_ : 0;
}

int32_t CAUTransportInfo::GetSMPTEFrameRate() const {
    const UInt32 type = time_.mSMPTETime.mType;
    // Type 2 gives 6; a type of 12 or more, beyond the table, gives 0, as does a stamp without
    // SMPTE time.
    return HasSMPTETime() && type < std::size(FrameRates) ? FrameRates[type] : 0;
}

double CAUTransportInfo::GetSMPTEOffset() const {
    const SMPTETime& time = time_.mSMPTETime;
    // A fraction of a frame: 40 subframes of 80 give 0.5. The factor 1.0 keeps integer division
    // from cutting it to 0.
    return HasSMPTETime() && time.mSubframeDivisor != 0 ? 1.0 * time.mSubframes / time.mSubframeDivisor : 0;
}

} // namespace BriskExt::AUPlugin
