#pragma once

#include <atomic>
#include <cstdint>

namespace Brisk::Audio::DSP {

// Tells when the filter's outputs are due for publication.
class IOutputDataSync {
public:
    virtual ~IOutputDataSync() = default;
    virtual bool IsDue() const = 0;
    // The outputs were published.
    virtual void Reset() = 0;
    // In publications per second; 0 makes them always due.
    virtual void SetRefreshRate(double rate) = 0;
    virtual double GetRefreshRate() const = 0;
};

// Counts the samples that were processed. Any thread: the audio thread counts while the GUI sets the rate.
class COutputDataSync : public virtual IOutputDataSync {
public:
    bool IsDue() const override { return counted_ >= period_; }
    void Reset() override { counted_ = 0; }
    void SetRefreshRate(double rate) override;
    double GetRefreshRate() const override { return refreshRate_; }

    // Makes the outputs due.
    void SetSampleRate(double sampleRate);
    void AddSamples(uint32_t frames) { counted_ += static_cast<int32_t>(frames); }

private:
    void UpdatePeriod();

    std::atomic<int32_t> counted_{0};
    std::atomic<int32_t> period_{0};
    std::atomic<double> refreshRate_{0};
    std::atomic<double> sampleRate_{0};
    std::atomic<uint32_t> changes_{0};
};

} // namespace Brisk::Audio::DSP
