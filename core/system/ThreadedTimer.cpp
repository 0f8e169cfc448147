/*
 * Runs the message loop exactly while the flag is set; flag and loop have both switched by the
 * time the event is notified.
 */
#include "core/system/ThreadedTimer.h"

namespace Brisk::System {

CThreadedTimer::CThreadedTimer(IThreadInvoker* invoker, bool enabled)
    : timer_(&loop_, invoker), enabled_(enabled) {
    if (enabled) loop_.Start();
}

void CThreadedTimer::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    if (enable)
        loop_.Start();
    else
        loop_.Stop();
    enableChangedEvent_.Notify();
}

} // namespace Brisk::System
