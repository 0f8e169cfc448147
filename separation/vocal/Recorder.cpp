/*
 * Hands the host's input from the audio thread to the message loop, and a finished recording back.
 * Write and Finish push pieces that each carry the recording's state before them; StoreQueue
 * gathers these into blocks under the lock, and OnStoreTimer joins the blocks without it. A piece
 * without frames marks the end and makes Complete leave the recording where Publish looks for it.
 * The lock guards the reading side of the queue, blocks_ and complete_.
 */
#include "separation/vocal/Recorder.h"

#include <algorithm>
#include <cmath>
#include <exception>

using Brisk::Core::CAutoLock;

namespace Morra {

namespace {

// As much memory a recording takes at once: 0.7 seconds in stereo at 44100 Hz.
constexpr size_t BlockSize = size_t{1} << 16;

// Work for which there may be no memory.
template <class Work>
void TryAllocating(Work work) {
    try {
        work();
    } catch (const std::exception&) {
        // The caller goes on with what there is.
    }
}

} // namespace

CRecorder::~CRecorder() {
    if (timerStarted_) messageLoop_.Get().StopTimer(&storeTimer_, false);
}

void CRecorder::Prepare(double sampleRate, int32_t channelCount) {
    if (!timerStarted_) timerStarted_ = messageLoop_.Get().StartTimer(StorePeriodMs, &storeTimer_);
    sampleRate_ = sampleRate;
    channelCount_ = std::clamp(channelCount, 0, MaxChannels);
}

void CRecorder::Start(int64_t position) {
    isRecording_ = true;
    // Join and Store tell recordings apart by the number. Frames and hasGaps, not given here, go
    // back to 0 and false.
    current_ = {current_.number + 1, sampleRate_, channelCount_, position};
}

bool CRecorder::CanGoOn(int64_t position) const {
    // At 44100 Hz this allows 264,600,000 frames. A gap becomes silence that Join must allocate,
    // hence the limit. After a jump back the difference is negative and passes.
    return static_cast<double>(position - GetEnd()) <= LongestGapSeconds * current_.sampleRate;
}

void CRecorder::Write(const Brisk::Audio::DSP::IConstAudioStreams& inputs, int64_t position, int32_t frames) {
    const int64_t gap = position - GetEnd();
    // Hosts that round their position skip or repeat a frame or two.
    if (gap > 0 && gap >= frames) current_.hasGaps = true;
    current_.frames += std::max<int64_t>(gap, 0);
    const CInputChannel channels[MaxChannels] = {{inputs, 0}, {inputs, 1}};
    CPiece piece;
    // With the end at 1000, a block at 990 has a gap of -10, so its first 10 frames are left out.
    // One at 1003 is written whole, behind 3 frames that nobody stores.
    for (auto first = static_cast<int32_t>(std::clamp<int64_t>(-gap, 0, frames)); first < frames;
         first += piece.frames) {
        piece.recording = current_;
        piece.frames = std::min(frames - first, PieceFrames);
        float* sample = piece.samples;
        for (int32_t n = first; n < first + piece.frames; ++n)
            for (int32_t i = 0; i < current_.channels; ++i)
                *sample++ = std::isfinite(channels[i][n]) ? channels[i][n] : 0;
        Push(piece);
        current_.frames += piece.frames;
    }
}

void CRecorder::Finish() {
    isRecording_ = false;
    if (current_.frames == 0) return;
    CPiece end;
    end.recording = current_;
    end.frames = 0;
    Push(end);
}

void CRecorder::Push(const CPiece& piece) {
    // The queue allows one reader at a time, so the audio thread takes the lock before it empties
    // the queue itself.
    while (!queue_.push(piece)) {
        CAutoLock lock(lock_);
        StoreQueue();
    }
}

bool CRecorder::Publish(CAudioDataPropertyValue& value) {
    // Without a timer nobody else does it.
    if (!timerStarted_) OnStoreTimer();
    // Never waits for the message loop: a recording missed now comes out at a later call.
    if (!lock_.TryLock()) return false;
    const bool isNew = !isPublished_;
    if (isNew) value.Swap(complete_);
    isPublished_ = true;
    lock_.Unlock();
    return isNew;
}

// The audio thread may want the lock, so the long work is done without it.
void CRecorder::OnStoreTimer() {
    std::vector<CBlock> blocks;
    {
        // Declared before the lock, so that the samples are freed after it is released.
        CAudioDataPropertyValue old(false);
        CAutoLock lock(lock_);
        StoreQueue();
        if (isPublished_) old.Swap(complete_);
        blocks.swap(blocks_);
    }
    for (CBlock& block : blocks) {
        Join(block);
        Samples().swap(block.samples);
    }
}

// What finds no memory is left out, as if the host had skipped it.
void CRecorder::Join(const CBlock& block) {
    const CRecording& recording = block.recording;
    // One that was dropped makes room for the next.
    if (joinedNumber_ != recording.number) Samples().swap(joined_);
    joinedNumber_ = recording.number;
    if (block.frames == 0) return Complete(recording);
    TryAllocating([&] {
        // Fills gaps with zeros: a stereo block that begins at frame 1003, after 1000 joined
        // frames, first grows the samples from 2000 to 2006.
        joined_.resize(static_cast<size_t>(recording.frames * recording.channels));
        joined_.insert(joined_.end(), block.samples.begin(), block.samples.end());
    });
}

void CRecorder::Complete(const CRecording& recording) {
    // Softer than the noise of 16 bits.
    constexpr float Silence = 1e-4f;
    CAudioDataPropertyValue value(false);
    value.sampleRate = recording.sampleRate;
    value.channelCount = static_cast<uint32_t>(recording.channels);
    value.startSampleIndex = recording.start;
    Samples& samples = value.EditSamples();
    samples.swap(joined_);
    value.take.time = std::chrono::steady_clock::now();
    value.take.endSampleIndex = recording.start + value.GetFrameCount();
    value.take.hasGaps = recording.hasGaps;
    value.take.isSilent =
        std::all_of(samples.begin(), samples.end(), [](float sample) { return std::fabs(sample) < Silence; });
    // Taken only for the exchange. An older recording that was replaced goes with value, after the
    // lock.
    CAutoLock lock(lock_);
    value.Swap(complete_);
    isPublished_ = false;
}

void CRecorder::StoreQueue() {
    queue_.consume_all([this](const CPiece& piece) { Store(piece); });
}

void CRecorder::Store(const CPiece& piece) {
    const CRecording& recording = piece.recording;
    const auto count = static_cast<size_t>(piece.frames * recording.channels);
    TryAllocating([&] {
        const CBlock* const last = blocks_.empty() ? nullptr : &blocks_.back();
        // A gap or a lost piece breaks the sum of frames, so a new block begins and keeps its true
        // place.
        const bool isNext = piece.frames > 0 && last && last->recording.number == recording.number &&
                            last->recording.frames + last->frames == recording.frames;
        if (!isNext || last->samples.size() + count > BlockSize) {
            CBlock block{recording, 0, {}};
            // Later pieces then fit without moving the samples, which matters when the audio
            // thread stores them.
            if (count > 0) block.samples.reserve(BlockSize);
            blocks_.push_back(std::move(block));
        }
        CBlock& block = blocks_.back();
        block.samples.insert(block.samples.end(), piece.samples, piece.samples + count);
        block.frames += piece.frames;
    });
}

} // namespace Morra
