#include "core/system/PreciseCPUWatch.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::System {
namespace {

uint64_t GetTicksPerSecond() {
    LARGE_INTEGER frequency;
    QueryPerformanceFrequency(&frequency);
    return static_cast<uint64_t>(frequency.QuadPart);
}

} // namespace

uint64_t CPreciseCPUWatch::GetNow() {
    constexpr uint64_t Second = 1000000000;
    static const uint64_t perSecond = GetTicksPerSecond();
    LARGE_INTEGER counter;
    QueryPerformanceCounter(&counter);
    const auto ticks = static_cast<uint64_t>(counter.QuadPart);
    // In two steps, for the product of both numbers would soon overflow.
    return ticks / perSecond * Second + ticks % perSecond * Second / perSecond;
}

} // namespace Brisk::System
