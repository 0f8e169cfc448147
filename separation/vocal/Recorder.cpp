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
    if (sampleRate == sampleRate_ && channelCount == channelCount_) return;
    recording_ = false;
    sampleRate_ = sampleRate;
    channelCount_ = std::clamp(channelCount, 0, MaxChannels);
}

void CRecorder::Start(int64_t position) {
    recording_ = true;
    finished_ = false;
    current_ = {current_.number + 1, sampleRate_, channelCount_, position, 0};
}

void CRecorder::Stop() {
    recording_ = false;
    finished_ = true;
    lastFinished_ = current_.number;
}

bool CRecorder::Write(const Brisk::Audio::DSP::IConstAudioStreams& inputs, int64_t position, int32_t frames) {
    const int64_t gap = position - (current_.start + current_.frames);
    const double longestGap = LongestGapSeconds * current_.sampleRate;
    if (!recording_ || gap < 0 || static_cast<double>(gap) > longestGap) return false;
    current_.frames += gap;

    const CInputChannel channels[MaxChannels] = {{inputs, 0}, {inputs, 1}};
    CPiece piece;
    piece.recording = current_.number;
    piece.channels = current_.channels;
    for (int32_t first = 0; first < frames; first += piece.frames) {
        piece.firstFrame = current_.frames;
        piece.frames = std::min(frames - first, PieceFrames);
        float* sample = piece.samples;
        for (int32_t n = first; n < first + piece.frames; ++n)
            for (int32_t i = 0; i < piece.channels; ++i)
                *sample++ = std::isfinite(channels[i][n]) ? channels[i][n] : 0;
        while (!queue_.push(piece)) {
            CAutoLock lock(lock_);
            StoreQueue();
        }
        current_.frames += piece.frames;
    }
    return true;
}

bool CRecorder::Publish(CAudioDataPropertyValue& value) {
    if (!finished_) return false;
    // Without a timer nobody else does it.
    if (!timerStarted_) OnStoreTimer();
    if (!lock_.TryLock()) return false;
    const bool isComplete = joinedRecording_ == current_.number;
    if (isComplete) {
        value.sampleRate = current_.sampleRate;
        value.channelCount = static_cast<uint32_t>(current_.channels);
        value.startSampleIndex = current_.start;
        value.EditSamples().swap(joined_);
        joinedRecording_ = 0;
        finished_ = false;
    }
    lock_.Unlock();
    return isComplete;
}

// The audio thread may want the lock, so the long work is done without it.
void CRecorder::OnStoreTimer() {
    // Looked at first: then all of that recording is in the queue.
    const uint32_t finished = lastFinished_;
    Blocks blocks;
    Samples samples;
    {
        CAutoLock lock(lock_);
        StoreQueue();
        if (joinedRecording_ == 0) samples.swap(joined_);
        // One that the next has replaced is dropped.
        if (finished == lastJoined_ || storedRecording_ > finished) return;
        BeginBlocks(finished);
        blocks.swap(blocks_);
    }
    samples = Join(std::move(blocks));
    CAutoLock lock(lock_);
    samples.swap(joined_);
    joinedRecording_ = lastJoined_ = finished;
}

// What finds no memory is left out from the end on, as if the host had gone no farther.
CRecorder::Samples CRecorder::Join(Blocks blocks) {
    Samples samples;
    while (!blocks.empty() && samples.empty()) {
        TryAllocating([&] { samples.resize(blocks.back().GetEnd()); });
        if (samples.empty()) blocks.pop_back();
    }
    for (CBlock& block : blocks) {
        std::copy(block.samples.begin(), block.samples.end(),
                  samples.begin() + static_cast<std::ptrdiff_t>(block.first));
        Samples().swap(block.samples);
    }
    return samples;
}

void CRecorder::StoreQueue() {
    queue_.consume_all([this](const CPiece& piece) { Store(piece); });
}

// A piece that finds no memory is left out, as if the host had skipped it.
void CRecorder::Store(const CPiece& piece) {
    BeginBlocks(piece.recording);
    const auto first = static_cast<size_t>(piece.firstFrame * piece.channels);
    const auto count = static_cast<size_t>(piece.frames * piece.channels);
    TryAllocating([&] {
        const bool isNext = !blocks_.empty() && blocks_.back().GetEnd() == first;
        if (!isNext || blocks_.back().samples.size() + count > BlockSize) {
            CBlock block{first, {}};
            block.samples.reserve(BlockSize);
            blocks_.push_back(std::move(block));
        }
        Samples& samples = blocks_.back().samples;
        samples.insert(samples.end(), piece.samples, piece.samples + count);
    });
}

void CRecorder::BeginBlocks(uint32_t recording) {
    if (storedRecording_ != recording) blocks_.clear();
    storedRecording_ = recording;
}

} // namespace Morra
