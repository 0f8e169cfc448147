#pragma once

#include "core/Command.h"
#include "platform/macos/gui/TimerProvider.h"

namespace Brisk::GUI::Private {

// Exists while a dialog, a menu or a control of the system runs its own loop. That loop sleeps until the
// system has an event: this wakes it, so that it notices what timers and posted commands have done.
class CModalHeartbeat {
public:
    CModalHeartbeat() {
        timers_.SetRunLoop(SendClass("NSRunLoop", "currentRunLoop"));
        timers_.StartTimer(30, &beat_);
    }

    // Runs the command after that time, and then every time again.
    void SetTimeout(int ms, Core::ICommand* command) { timers_.StartTimer(ms, command); }

private:
    void Beat() {}

    Core::TCommand<CModalHeartbeat> beat_{this, &CModalHeartbeat::Beat};
    COSXTimerProvider timers_;
};

} // namespace Brisk::GUI::Private
