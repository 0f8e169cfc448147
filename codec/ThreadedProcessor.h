#pragma once

#include "codec/MatrixAdapter.h"

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>

namespace swk::research::crypto {

class WarpBands;

// Base of the encoder and the decoder: the analysis parameters that both sides of the service must agree on,
// the progress report, and a run on a thread of its own.
//
// The status is 0 at the start of a run, rises to 100 on success and ends at -1 after a failure or a stop.
// Every change goes to the progress callback on the processing thread; an answer other than 0 stops the run.
// Another thread stops it through the caller's stop flag and may read the status at any time.
class ThreadedProcessor {
public:
    using ProgressCallback = int (*)(float status, void* user);

    // The buffer behind the view and the stop flag must outlive the processor.
    ThreadedProcessor(const MatrixAdapter& input, const std::string& path, const std::atomic<bool>& stop);
    ThreadedProcessor(const ThreadedProcessor&) = delete;
    ThreadedProcessor& operator=(const ThreadedProcessor&) = delete;
    // A derived class waits for its thread in its own destructor, before its members go.
    virtual ~ThreadedProcessor();

    // The whole job on the calling thread. What the libraries throw, and exhausted memory, passes on to the
    // caller; the status then stays where it was.
    virtual void process() = 0;
    // The same on a new thread, where an exception ends with status -1. False while an earlier run is under
    // way, or when there is no thread to be had.
    virtual bool processInThread() = 0;
    void waitForProcessToFinish();

    void setOverlapRate(float rate) { overlapRate_ = rate; }
    float getOverlapRate() const { return overlapRate_; }
    void setPreemphasis(bool on) { preemphasis_ = on; }
    bool getPreemphasis() const { return preemphasis_; }
    // Upper edge in Hz of the band that is encoded and treated; with a sample rate, at most half of that.
    void setFMaxTreatment(float hertz) { fMaxTreatment_ = hertz; }
    float getFMaxTreatment() const { return fMaxTreatment_; }
    float getFMaxTreatment(std::int64_t sampleRate) const;
    // "mel" or "none".
    void setWarpType(const std::string& type) { warpType_ = type; }
    std::string getWarpType() const { return warpType_; }
    // Only named in the payload: both sides analyse with a Hamming window.
    void setWindowType(const std::string& type) { windowType_ = type; }
    std::string getWindowType() const { return windowType_; }
    // Exponent of the magnitude compression.
    void setAlpha(int alpha) { alpha_ = alpha; }
    int getAlpha() const { return alpha_; }
    void setWindowLengthInSample(int length) { windowLengthInSample_ = length; }
    int getWindowLengthInSample() const { return windowLengthInSample_; }
    // A whole number.
    void setWarpBands(float bands) { warpBands_ = bands; }
    float getWarpBands() const { return warpBands_; }

    void setProgressCallbackFunction(ProgressCallback callback, void* user);
    ProgressCallback getProgressCallbackFunction() const { return callback_; }
    void* getProgressCallbackParameters() const { return callbackUser_; }
    // Stores and reports the status; the callback's answer, 0 without one.
    int setStatus(float status) const;
    float getStatus() const { return status_.load(std::memory_order_acquire); }

    std::string getPath() const { return path_; }

    // Fills the matrix that folds the kept bins of a spectrum (columns) into bands (rows): triangles spaced
    // evenly on the mel scale, or one band a bin. 0, or -1 with the matrix untouched when the parameters do
    // not allow one. Throws boost's rounding error for a sample rate or an upper edge of 0.
    int createWarpMatrix(Eigen::MatrixXf* matrix, std::int64_t sampleRate) const;
    float freq2Auditory(float hertz) const;
    float auditory2freq(float mel) const;

    // y[t] = x[t] + a x[t-1] in place, with the previous sample standing in for x[-1].
    void FIRfilt1(Eigen::VectorXf& signal, float a, float previous) const;
    // y[t] = x[t] - a y[t-1] in place: undoes FIRfilt1.
    void IIRfilt1(Eigen::VectorXf& signal, float a) const;

protected:
    static constexpr float kPreemphasis = -0.95f;

    const MatrixAdapter& getView() const { return view_; }
    bool isStopped() const { return stop_.load(std::memory_order_acquire); }

    // Bins of the spectrum below the upper edge, at least 1.
    int keptBins(std::int64_t sampleRate) const;
    // createWarpMatrix without the zeros.
    int createWarpBands(WarpBands* bands, std::int64_t sampleRate) const;
    // True when frames can be cut with these parameters: both come from the service.
    bool isFramingSupported() const;

    // Runs process on the processor's thread.
    bool startThread();

private:
    std::thread thread_;
    std::atomic<bool> running_{false};
    MatrixAdapter view_;
    std::string path_;
    const std::atomic<bool>& stop_;

    float overlapRate_ = 0.75f;
    bool preemphasis_ = true;
    float fMaxTreatment_ = 8000.0f;
    std::string warpType_ = "mel";
    std::string windowType_ = "hamming";
    int alpha_ = 1;
    int windowLengthInSample_ = 2048;
    float warpBands_ = 150.0f;

    ProgressCallback callback_ = nullptr;
    void* callbackUser_ = nullptr;
    mutable std::atomic<float> status_{0.0f};
};

} // namespace swk::research::crypto
