/*
 * Gives tests a transport with a fixed tempo of 120 in 4/4, whose public fields a test writes to
 * choose whether it plays, whether it is offline and at which sample it stands. Nothing moves by
 * itself: the position stays until the test sets it, and the times in seconds and PPQ remain 0
 * whatever the position is.
 */
#pragma once

#include "audio/TransportInfo.h"

namespace Brisk::Audio::DSP {

// A transport that plays and stops when the test says so.
class CTestTransport : public ITransportInfo {
public:
    double GetTempo() const override { return 120; }
    int32_t GetTimeSigNumerator() const override { return 4; }
    int32_t GetTimeSigDenominator() const override { return 4; }
    bool IsPlaying() const override { return playing; }
    bool IsLooping() const override { return false; }
    bool IsRecording() const override { return false; }
    int64_t GetSamplePosition() const override { return position; }
    double GetTimeInSeconds() const override { return 0; }
    double GetPPQPosition() const override { return 0; }
    double GetBarStartPPQ() const override { return 0; }
    double GetLoopStartPPQ() const override { return 0; }
    double GetLoopEndPPQ() const override { return 0; }
    int32_t GetSMPTEFrameRate() const override { return 0; }
    double GetSMPTEOffset() const override { return 0; }
    bool IsOffline() const override { return isOffline; }

    bool playing = true;
    bool isOffline = false;
    int64_t position = 0;
};

} // namespace Brisk::Audio::DSP
