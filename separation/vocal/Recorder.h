#pragma once

#include "core/Command.h"
#include "core/system/CriticalSection.h"
#include "core/system/MessageLoop.h"
#include "core/system/SingletonInstance.h"
#include "separation/vocal/AudioDataPropertyValue.h"
#include "separation/vocal/InputChannel.h"

#include <boost/lockfree/spsc_queue.hpp>

#include <vector>

namespace Morra {

// Records the host's input so that frame k of the recording is what the host played k frames after the
// recording's start. Frames that the host skips become silence.
//
// A recording runs from Start to Finish and then comes out with Publish, however long it is: nothing but its
// end is left to do by then. The next one may run meanwhile. What is finished always comes out, unless a
// later one is finished before.
//
// The audio thread only puts short pieces into a queue. The module's message loop collects them in blocks,
// and joins these while the recording grows. A host that renders much faster than in real time fills the
// queue; the audio thread then collects the pieces itself.
class CRecorder {
public:
    CRecorder() = default;
    CRecorder(const CRecorder&) = delete;
    CRecorder& operator=(const CRecorder&) = delete;
    ~CRecorder();

    // While nothing is processed; for the next recordings. There are at most two channels.
    void Prepare(double sampleRate, int32_t channelCount);
    int32_t GetChannelCount() const { return channelCount_; }

    // All that follows belongs to the audio thread. Positions are the host's, in samples.

    bool IsRecording() const { return isRecording_; }
    double GetSeconds() const { return static_cast<double>(current_.frames) / current_.sampleRate; }
    int64_t GetEnd() const { return current_.start + current_.frames; }
    // Not while one runs.
    void Start(int64_t position);
    // Whether the running recording can go on with a block: it does not lie absurdly far ahead.
    bool CanGoOn(int64_t position) const;
    // Such a block. What lies before the recording's end is left out.
    void Write(const Brisk::Audio::DSP::IConstAudioStreams& inputs, int64_t position, int32_t frames);
    // One without any block is dropped.
    void Finish();
    // Ends it as if it had never been.
    void Drop() { isRecording_ = false; }
    // Exchanges the value for a recording that is complete. False when there is none yet.
    bool Publish(CAudioDataPropertyValue& value);

private:
    using Samples = CAudioDataPropertyValue::Samples;

    static constexpr int32_t MaxChannels = 2;
    static constexpr int32_t PieceFrames = 64;
    // 3 seconds at 44100 Hz, in 1 MB.
    static constexpr size_t QueueSize = 2048;
    static constexpr double LongestGapSeconds = 6000;
    static constexpr int StorePeriodMs = 100;

    // As far as it got.
    struct CRecording {
        uint32_t number = 0;
        double sampleRate = 0;
        int32_t channels = 0;
        int64_t start = -1;
        int64_t frames = 0;
        bool hasGaps = false;
    };

    struct CPiece {
        // Before this piece.
        CRecording recording;
        // None at the end of the recording.
        int32_t frames;
        // Interleaved.
        float samples[PieceFrames * MaxChannels];
    };

    // Pieces that follow each other.
    struct CBlock {
        CRecording recording;
        int64_t frames;
        Samples samples;
    };

    void Push(const CPiece& piece);
    void OnStoreTimer();
    void Join(const CBlock& block);
    void Complete(const CRecording& recording);
    // These need the lock.
    void StoreQueue();
    void Store(const CPiece& piece);

    double sampleRate_ = 0;
    int32_t channelCount_ = 0;
    bool isRecording_ = false;
    CRecording current_;
    boost::lockfree::spsc_queue<CPiece> queue_{QueueSize};

    // For whoever takes pieces out of the queue.
    Brisk::System::CCriticalSection lock_;
    // Until the message loop joins them.
    std::vector<CBlock> blocks_;
    // The last complete one, until it is published; then what it was exchanged for, which the message loop
    // frees.
    CAudioDataPropertyValue complete_{false};
    bool isPublished_ = true;

    // The message loop's: what there is of the recording with this number.
    Samples joined_;
    uint32_t joinedNumber_ = 0;

    Brisk::Core::TCommand<CRecorder> storeTimer_{this, &CRecorder::OnStoreTimer};
    Brisk::Core::TSingletonInstance<Brisk::System::CMessageLoopThread, Brisk::System::CCriticalSection>
        messageLoop_;
    bool timerStarted_ = false;
};

} // namespace Morra
