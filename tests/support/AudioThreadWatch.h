#pragma once

#include <cstdint>

// Counts what the audio thread must not do: how often this thread, since the watch was made, has allocated or
// freed memory by any means, or taken a lock for which it may have to wait. Taking a lock with a try is
// allowed. Test programs that use it compile AudioThreadWatch.cpp into themselves.
class AudioThreadWatch {
public:
    struct Counts {
        int64_t allocations;
        int64_t releases;
        int64_t locks;
    };

    AudioThreadWatch();
    Counts GetCounts() const;

private:
    Counts start_;
};
