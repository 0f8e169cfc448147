/*
 * Gives the host time as ticks of the monotonic steady clock.
 */
#include <CoreAudio/HostTime.h>

#include <chrono>

UInt64 AudioGetCurrentHostTime() {
    return static_cast<UInt64>(std::chrono::steady_clock::now().time_since_epoch().count());
}
