#pragma once

#include <atomic>
#include <string>

namespace swk::tarn {

// What a running operation tells the client's owner, and the flag by which the owner stops it. The flag may
// be raised on any thread; whoever acts on it takes it down again.
struct ProgressState {
    using Callback = void (*)(const std::string& stage, float percent, void* user);

    bool isStopRequested() const { return stopRequested.load(std::memory_order_acquire); }
    bool takeStopRequest() {
        const bool wasRequested = stopRequested.exchange(false);
        if (isCancelled) stopRequested = true;
        return wasRequested;
    }
    // A stop that nobody takes down again.
    void cancel() {
        isCancelled = true;
        stopRequested = true;
    }

    Callback callback = nullptr;
    void* user = nullptr;
    std::atomic<bool> stopRequested{false};
    std::atomic<bool> isCancelled{false};
};

// Progress hooks, one for each kind of stage. `state` is the ProgressState; the answer 0 lets the work go on.

// These abort a transfer on a stop, with or without a callback.
int uploadCallback(void* state, double toDownload, double downloaded, double toUpload, double uploaded);
int downloadCallback(void* state, double toDownload, double downloaded, double toUpload, double uploaded);

// These look at the stop flag only when there is a callback.

// Takes the flag down.
int progressCallback(int percent, void* state);
int preanalysisCallback(bool isFinished, void* state);
// Always 0: the encoder watches the flag itself.
int encodeProgress(float percent, void* state);
int decodeProgress(float percent, void* state);

} // namespace swk::tarn
