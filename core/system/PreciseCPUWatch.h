#pragma once

#include <cstdint>

namespace Brisk::System {

// A stopwatch on the system's monotonic high-resolution clock. It starts stopped at zero.
class CPreciseCPUWatch {
public:
    virtual ~CPreciseCPUWatch() = default;

    // The clock itself, in nanoseconds.
    static uint64_t GetNow();

    // Runs from zero.
    void Restart() {
        start_ = stop_ = GetNow();
        running_ = true;
    }
    // Stands at zero.
    void Reset() {
        start_ = stop_ = 0;
        running_ = false;
    }
    void Stop() {
        if (running_) stop_ = GetNow();
        running_ = false;
    }

    bool IsRunning() const { return running_; }
    uint64_t GetElapsed() const { return (running_ ? GetNow() : stop_) - start_; }
    double GetElapsedMs() const { return static_cast<double>(GetElapsed()) / 1e6; }

private:
    uint64_t start_ = 0;
    uint64_t stop_ = 0;
    bool running_ = false;
};

} // namespace Brisk::System
