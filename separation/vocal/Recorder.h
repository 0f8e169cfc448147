#pragma once

#include "core/Command.h"
#include "core/system/CriticalSection.h"
#include "core/system/MessageLoop.h"
#include "core/system/SingletonInstance.h"
#include "separation/vocal/AudioDataPropertyValue.h"
#include "separation/vocal/InputChannel.h"

#include <boost/lockfree/spsc_queue.hpp>

#include <atomic>
#include <vector>

namespace Morra {

// Records the host's input so that frame k of the recording is what the host played k frames after the
// recording's start. Frames that the host skips become silence.
//
// The audio thread only puts short pieces into a queue. The module's message loop collects them in blocks,
// which take memory as the recording grows, and puts the finished recording together. A host that renders
// much faster than in real time fills the queue; the audio thread then collects the pieces itself.
class CRecorder {
public:
    CRecorder() = default;
    CRecorder(const CRecorder&) = delete;
    CRecorder& operator=(const CRecorder&) = delete;
    ~CRecorder();

    // While nothing is processed. Another sample rate or channel count ends a running recording, which is
    // dropped. There are at most two channels.
    void Prepare(double sampleRate, int32_t channelCount);
    int32_t GetChannelCount() const { return channelCount_; }

    // All that follows belongs to the audio thread. Positions are the host's, in samples.

    bool IsRecording() const { return recording_; }
    // Drops the last recording unless it is published.
    void Start(int64_t position);
    void Stop();
    // False when the block is not recorded: it lies before the end of the recording, or absurdly far ahead.
    bool Write(const Brisk::Audio::DSP::IConstAudioStreams& inputs, int64_t position, int32_t frames);
    // Moves a finished recording into the value, which has samples already, if only none. False when there is
    // no finished recording, or when it is not complete yet.
    bool Publish(CAudioDataPropertyValue& value);

private:
    using Samples = CAudioDataPropertyValue::Samples;

    static constexpr int32_t MaxChannels = 2;
    static constexpr int32_t PieceFrames = 64;
    // 3 seconds at 44100 Hz, in 1 MB.
    static constexpr size_t QueueSize = 2048;
    static constexpr double LongestGapSeconds = 6000;
    static constexpr int StorePeriodMs = 100;

    struct CPiece {
        uint32_t recording;
        int32_t channels;
        int64_t firstFrame;
        int32_t frames;
        // Interleaved.
        float samples[PieceFrames * MaxChannels];
    };

    // What is being recorded, on the audio thread.
    struct CRecording {
        uint32_t number = 0;
        double sampleRate = 0;
        int32_t channels = 0;
        int64_t start = -1;
        int64_t frames = 0;
    };

    // Samples that follow each other; what lies between two blocks is silence.
    struct CBlock {
        size_t GetEnd() const { return first + samples.size(); }

        // Within the recording's samples.
        size_t first;
        Samples samples;
    };
    using Blocks = std::vector<CBlock>;

    void OnStoreTimer();
    static Samples Join(Blocks blocks);
    // These need the lock.
    void StoreQueue();
    void Store(const CPiece& piece);
    void BeginBlocks(uint32_t recording);

    double sampleRate_ = 0;
    int32_t channelCount_ = 0;
    bool recording_ = false;
    bool finished_ = false;
    CRecording current_;
    boost::lockfree::spsc_queue<CPiece> queue_{QueueSize};

    // The number of the last recording that is complete in the queue.
    std::atomic<uint32_t> lastFinished_{0};

    // For whoever takes pieces out of the queue.
    Brisk::System::CCriticalSection lock_;
    Blocks blocks_;
    uint32_t storedRecording_ = 0;
    // A finished recording until it is published; then the one published before it, which the message loop
    // frees.
    Samples joined_;
    // 0 once it is published.
    uint32_t joinedRecording_ = 0;
    uint32_t lastJoined_ = 0;

    Brisk::Core::TCommand<CRecorder> storeTimer_{this, &CRecorder::OnStoreTimer};
    Brisk::Core::TSingletonInstance<Brisk::System::CMessageLoopThread, Brisk::System::CCriticalSection>
        messageLoop_;
    bool timerStarted_ = false;
};

} // namespace Morra
