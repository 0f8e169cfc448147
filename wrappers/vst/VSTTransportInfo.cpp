/*
 * Fetches the host's time on demand and turns it into the plug-in's units, with 0 where the host
 * gives nothing.
 */
#include "wrappers/vst/VSTTransportInfo.h"

#include <cmath>
#include <iterator>

namespace BriskExt::VSTPlugin {

namespace {

// These are only wishes: the host may leave some out, so the fields' flags are checked again on
// use.
constexpr int32_t WantedFields = kVstPpqPosValid | kVstTempoValid | kVstBarsValid | kVstCyclePosValid |
                                 kVstTimeSigValid | kVstSmpteValid | kVstClockValid;

// By the host's code, the plug-in's. The host's 8 and 9 count feet and frames of film.
constexpr int32_t FrameRates[] = {1, 2, 3, 5, 4, 6, 1, 1, 0, 0, 7, 8, 9, 10};

} // namespace

const VstTimeInfo* CVSTTransportInfo::GetTime() const {
    if (!fetched_) time_ = plugin_.getTimeInfo(WantedFields);
    fetched_ = true;
    return time_;
}

int64_t CVSTTransportInfo::GetSamplePosition() const {
    const VstTimeInfo* const time = GetTime();
    return time ? std::llround(time->samplePos) : 0;
}

double CVSTTransportInfo::GetTimeInSeconds() const {
    const VstTimeInfo* const time = GetTime();
    return time && time->sampleRate != 0 ? time->samplePos / time->sampleRate : 0;
}

int32_t CVSTTransportInfo::GetSMPTEFrameRate() const {
    const int32_t code = Has(kVstSmpteValid) ? time_->smpteFrameRate : -1;
    // Code 3 gives 5, while 14 lies past the table and gives 0.
    return code >= 0 && code < static_cast<int32_t>(std::size(FrameRates)) ? FrameRates[code] : 0;
}

double CVSTTransportInfo::GetSMPTEOffset() const {
    // Turns subframes, 80 to a frame, into frames: 40 gives 0.5.
    return Get(&VstTimeInfo::smpteOffset, kVstSmpteValid) * 0.0125;
}

} // namespace BriskExt::VSTPlugin
