#include "separation/vocal/Recorder.h"

#include <algorithm>
#include <exception>

using Brisk::Core::CAutoLock;

namespace Morra {

namespace {

// Room for ten minutes is made before they are recorded.
constexpr double ReservedSeconds = 600;
constexpr double MaxSampleRate = 1e6;

// As much is copied while a recording is published: 3 seconds in stereo at 44100 Hz.
constexpr size_t MaxCopiedAtOnce = size_t{1} << 18;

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

    CAutoLock lock(lock_);
    const double usableRate = sampleRate > 0 ? std::min(sampleRate, MaxSampleRate) : 0;
    reservedSize_ = static_cast<size_t>(usableRate * ReservedSeconds) * static_cast<size_t>(channelCount_);
    ReserveBuffer();
}

void CRecorder::Start(int64_t position) {
    recording_ = true;
    finished_ = false;
    current_ = {current_.number + 1, sampleRate_, channelCount_, position, 0};
}

void CRecorder::Stop() {
    recording_ = false;
    finished_ = true;
}

bool CRecorder::Write(const Brisk::Audio::DSP::IConstAudioStreams& inputs, int64_t position, int32_t frames) {
    const int64_t gap = position - (current_.start + current_.frames);
    if (!recording_ || gap < 0 || gap > LongestGap) return false;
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
                *sample++ = channels[i][n];
        while (!queue_.push(piece)) {
            CAutoLock lock(lock_);
            StoreQueue();
        }
        current_.frames += piece.frames;
    }
    return true;
}

bool CRecorder::Publish(CAudioDataPropertyValue& value) {
    if (!finished_ || !lock_.TryLock()) return false;
    const bool complete = !IsMuchQueued();
    if (complete) {
        StoreQueue();
        BeginBuffer(current_.number);
        value.sampleRate = current_.sampleRate;
        value.channelCount = static_cast<uint32_t>(current_.channels);
        value.startSampleIndex = current_.start;
        // The old recording's memory serves the next one.
        value.EditSamples().swap(buffer_);
        buffer_.clear();
        finished_ = false;
    }
    lock_.Unlock();
    return complete;
}

void CRecorder::OnStoreTimer() {
    CAutoLock lock(lock_);
    ReserveBuffer();
    StoreQueue();
}

void CRecorder::StoreQueue() {
    queue_.consume_all([this](const CPiece& piece) { Store(piece); });
}

// A piece that finds no memory is left out, as if the host had skipped it.
void CRecorder::Store(const CPiece& piece) {
    BeginBuffer(piece.recording);
    const int64_t first = piece.firstFrame * piece.channels;
    const int32_t count = piece.frames * piece.channels;
    if (static_cast<uint64_t>(first + count) > buffer_.max_size()) return;
    TryAllocating([&] {
        buffer_.resize(static_cast<size_t>(first));
        buffer_.insert(buffer_.end(), piece.samples, piece.samples + count);
    });
}

void CRecorder::BeginBuffer(uint32_t recording) {
    if (bufferedRecording_ != recording) buffer_.clear();
    bufferedRecording_ = recording;
}

// Without the reserve the buffer grows as it fills.
void CRecorder::ReserveBuffer() {
    if (buffer_.capacity() < reservedSize_) TryAllocating([this] { buffer_.reserve(reservedSize_); });
}

// Without a timer nobody else takes the pieces.
bool CRecorder::IsMuchQueued() const {
    if (!timerStarted_ || queue_.read_available() == 0) return false;
    const auto size = static_cast<uint64_t>(current_.frames * current_.channels);
    const size_t stored = bufferedRecording_ == current_.number ? buffer_.size() : 0;
    return size > buffer_.capacity() || size - stored > MaxCopiedAtOnce;
}

} // namespace Morra
