/*
 * Converts a vocal to the host's sample rate without making the audio thread wait, except in
 * WaitForVocal. Select numbers each choice of vocal and rate as a job; Exchange posts it and
 * fetches the result with the same number. OnStartTimer, on the message loop, copies the posted
 * job and starts the thread, whose Convert posts the result. Results with an outdated number are
 * not used, and the lock is held only for copies and swaps.
 */
#include "separation/vocal/VocalResampler.h"

#include <samplerate.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <exception>
#include <memory>
#include <numeric>
#include <thread>

using Brisk::Core::CAutoLock;

namespace Morra {

namespace {

// A rate at which nobody records is damage, and not worth the memory.
bool NeedsConversion(const CAudioDataPropertyValue& vocal, double sampleRate) {
    constexpr double LowestRate = 8000;
    // The rates are compared as whole numbers, as Resample uses them: 44100.2 and 44100 need no
    // conversion.
    return vocal.GetFrameCount() > 0 && vocal.sampleRate >= LowestRate && sampleRate >= LowestRate &&
           src_is_valid_ratio(sampleRate / vocal.sampleRate) &&
           std::llround(vocal.sampleRate) != std::llround(sampleRate);
}

// Takes its input in parts, so that it can be ended in between.
class CConverter {
public:
    CConverter(int channels, double ratio, float* output, int64_t frames,
               const std::atomic<bool>& isCancelled)
        : state_(src_new(SRC_SINC_MEDIUM_QUALITY, channels, &error_), &src_delete),
          channels_(channels),
          isCancelled_(isCancelled) {
        data_.src_ratio = ratio;
        data_.data_out = output;
        frames_ = frames;
    }

    bool Convert(const float* input, int64_t frames, bool isLast) {
        constexpr int64_t FramesAtOnce = 1 << 16;
        // Each round takes and gives at most 65536 frames, so a cancellation is noticed after one
        // round. The state is null if the library could not create it.
        while (state_ && !isCancelled_) {
            data_.data_in = input;
            data_.input_frames = static_cast<long>(std::min(frames, FramesAtOnce));
            data_.end_of_input = isLast && frames <= FramesAtOnce;
            data_.output_frames = static_cast<long>(std::min(frames_, FramesAtOnce));
            if (src_process(state_.get(), &data_) != 0) return false;
            input += data_.input_frames_used * channels_;
            frames -= data_.input_frames_used;
            data_.data_out += data_.output_frames_gen * channels_;
            frames_ -= data_.output_frames_gen;
            const bool isEmpty = frames == 0 && data_.output_frames_gen == 0;
            // Done when the output is full, or when the input is used up and the converter has
            // nothing left to give. Before the last input, it is enough that the input is used up;
            // the state keeps the rest for the next call.
            if (frames_ == 0 || isEmpty || (frames == 0 && !isLast)) return true;
        }
        return false;
    }

private:
    int error_ = 0;
    const std::unique_ptr<SRC_STATE, SRC_STATE* (*)(SRC_STATE*)> state_;
    const int channels_;
    const std::atomic<bool>& isCancelled_;
    SRC_DATA data_{};
    // Left in the output.
    int64_t frames_ = 0;
};

// Without samples when it did not work out.
CAudioDataPropertyValue Resample(const CAudioDataPropertyValue& vocal, double sampleRate,
                                 const std::atomic<bool>& isCancelled) {
    // Farther than anyone plays; what it is multiplied with is at most 256.
    constexpr int64_t Farthest = int64_t{1} << 50;
    const auto from = static_cast<int64_t>(std::llround(vocal.sampleRate));
    const auto to = static_cast<int64_t>(std::llround(sampleRate));
    const int64_t divisor = std::gcd(from, to);
    // It begins on a frame that both rates have, for not to be off by a part of one.
    const int64_t step = from / divisor;
    const int64_t start = std::clamp(vocal.startSampleIndex, -Farthest, Farthest);
    // From 44100 to 48000 the step is 147 frames, which become 160. A start at 1000 gets 118
    // frames of silence, so that it begins at 882 and the result at 960. The second remainder
    // keeps this positive: a start at -10 gets 137 and begins at -147.
    const int64_t silence = (start % step + step) % step;

    CAudioDataPropertyValue result;
    result.sampleRate = sampleRate;
    result.channelCount = vocal.channelCount;
    result.startSampleIndex = (start - silence) / step * (to / divisor);
    const double ratio = static_cast<double>(to) / static_cast<double>(from);
    const auto frames = static_cast<int64_t>(static_cast<double>(silence + vocal.GetFrameCount()) * ratio);
    CAudioDataPropertyValue::Samples& samples = result.EditSamples();
    // Frames that the converter does not fill stay zero.
    samples.resize(static_cast<size_t>(frames) * vocal.channelCount);

    CConverter converter(static_cast<int>(vocal.channelCount), ratio, samples.data(), frames, isCancelled);
    const std::vector<float> before(static_cast<size_t>(silence) * vocal.channelCount);
    if (!converter.Convert(before.data(), silence, false) ||
        !converter.Convert(vocal.GetSamples()->data(), vocal.GetFrameCount(), true))
        result.ReleaseSamples();
    return result;
}

} // namespace

CVocalResampler::~CVocalResampler() {
    // The timer goes first, since OnStartTimer could clear isCancelled_ and start the thread
    // again. The wait keeps the members alive until Convert is done with them.
    if (timerStarted_) messageLoop_.Get().StopTimer(&startTimer_, false);
    isCancelled_ = true;
    thread_.Wait(-1);
}

void CVocalResampler::Prepare(double sampleRate) {
    if (!timerStarted_) timerStarted_ = messageLoop_.Get().StartTimer(StartPeriodMs, &startTimer_);
    if (sampleRate == sampleRate_) return;
    sampleRate_ = sampleRate;
    Select();
}

void CVocalResampler::SetVocal(Item* item) {
    if (item == item_) return;
    item_ = item;
    Select();
}

void CVocalResampler::Select() {
    original_ = item_ ? CAudioDataPropertyValue::Find(item_->Get()) : nullptr;
    // The new number makes IsReady false at once. A job without an item is posted too, so that a
    // conversion for the previous choice is cancelled.
    job_ = {job_.number + 1, sampleRate_, nullptr};
    if (original_ && NeedsConversion(*original_, sampleRate_)) {
        original_ = nullptr;
        job_.item = item_;
    }
    Exchange();
}

const CAudioDataPropertyValue* CVocalResampler::GetVocal() {
    if (!IsReady()) Exchange();
    if (original_) return original_;
    return IsReady() && result_.vocal.GetFrameCount() > 0 ? &result_.vocal : nullptr;
}

const CAudioDataPropertyValue* CVocalResampler::WaitForVocal() {
    // Without the timer nobody would start the conversion, and this would never end.
    while (job_.item && timerStarted_ && !IsReady()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Exchange();
    }
    return GetVocal();
}

void CVocalResampler::Exchange() {
    if (!lock_.TryLock()) return;
    if (postedJob_.number != job_.number) postedJob_ = job_;
    // The swap leaves the older number in postedResult_, by which OnStartTimer knows that it may
    // free that vocal.
    if (postedResult_.number == job_.number) postedResult_.Swap(result_);
    lock_.Unlock();
}

void CVocalResampler::OnStartTimer() {
    // Asks without waiting whether the last conversion still runs.
    const bool isRunning = !thread_.Wait(0);
    // Outlives the lock, so the samples are freed without holding up the audio thread.
    CResult old;
    {
        CAutoLock lock(lock_);
        if (postedResult_.number != postedJob_.number) postedResult_.vocal.Swap(old.vocal);
        if (postedJob_.number == currentJob_.number) return;
        // A running conversion for an older job is told to stop, and a later tick starts the new
        // one. Otherwise this clears the flag for the next run.
        isCancelled_ = isRunning;
        if (isRunning) return;
        currentJob_ = postedJob_;
    }
    // Without an item there is only an empty result to post, which needs no thread. If the thread
    // does not start, the message loop converts.
    if (!currentJob_.item || !thread_.Start()) Convert();
}

void CVocalResampler::Convert() {
    CResult result;
    result.number = currentJob_.number;
    try {
        // Select sets an item only when Find gave audio for it, so the pointer is not tested here.
        if (currentJob_.item)
            result.vocal = Resample(*CAudioDataPropertyValue::Find(currentJob_.item->Get()),
                                    currentJob_.sampleRate, isCancelled_);
    } catch (const std::exception&) {
        // There is no memory for it: the mix stays as it is.
    }
    // The number stays, as OnStartTimer compares it to see whether a job is new.
    currentJob_.item = nullptr;
    CAutoLock lock(lock_);
    // Posted even when it failed or was cancelled: the number ends the wait in WaitForVocal, and
    // GetVocal returns null for a vocal without frames.
    postedResult_.Swap(result);
}

} // namespace Morra
