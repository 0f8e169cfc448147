#include "core/system/PreciseCPUWatch.h"

#include <time.h>

namespace Brisk::System {

uint64_t CPreciseCPUWatch::GetNow() {
#ifdef __APPLE__
    // The clock of mach_absolute_time, in nanoseconds.
    return clock_gettime_nsec_np(CLOCK_UPTIME_RAW);
#else
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return static_cast<uint64_t>(now.tv_sec) * 1000000000 + static_cast<uint64_t>(now.tv_nsec);
#endif
}

} // namespace Brisk::System
