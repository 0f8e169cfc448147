#pragma once

#include <cstdint>

namespace Brisk::Audio::DSP {

// The host's transport during one block. Audio thread. What the host does not say reads as 0.
class ITransportInfo {
public:
    virtual ~ITransportInfo() = default;
    // In beats per minute.
    virtual double GetTempo() const = 0;
    virtual int32_t GetTimeSigNumerator() const = 0;
    virtual int32_t GetTimeSigDenominator() const = 0;
    virtual bool IsPlaying() const = 0;
    virtual bool IsLooping() const = 0;
    virtual bool IsRecording() const = 0;
    virtual int64_t GetSamplePosition() const = 0;
    virtual double GetTimeInSeconds() const = 0;
    // Musical positions count quarter notes.
    virtual double GetPPQPosition() const = 0;
    virtual double GetBarStartPPQ() const = 0;
    virtual double GetLoopStartPPQ() const = 0;
    virtual double GetLoopEndPPQ() const = 0;
    // A code: 0 unknown, then 24, 25, 29.97, 29.97 drop, 30, 30 drop, 23.976, 24.975, 59.94 and 60 frames per
    // second.
    virtual int32_t GetSMPTEFrameRate() const = 0;
    // In frames.
    virtual double GetSMPTEOffset() const = 0;
    // The host renders at no pace of its own, as to a file: a block may take its time.
    virtual bool IsOffline() const { return false; }
};

} // namespace Brisk::Audio::DSP
