#pragma once

#include "core/Command.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/TimerProvider.h"

namespace Brisk::GUI::Private {

// Exists while a dialog of the system is open. The dialog's loop sleeps until it has an event: with one from
// time to time it notices what timers and posted commands have done.
class CModalHeartbeat {
public:
    CModalHeartbeat() {
        timers_.SetRunLoop(SendClass("NSRunLoop", "currentRunLoop"));
        timers_.StartTimer(30, &beat_);
    }

    // Runs the command after that time, and then every time again.
    void SetTimeout(int ms, Core::ICommand* command) { timers_.StartTimer(ms, command); }

private:
    void Beat() {
        constexpr int applicationDefined = 15;
        const id event = SendClass("NSEvent",
                                   "otherEventWithType:location:modifierFlags:timestamp:windowNumber:context:"
                                   "subtype:data1:data2:",
                                   applicationDefined, NSPoint{}, 0, 0.0, 0, nullptr, 0, 0, 0);
        Send(GetApplication(), "postEvent:atStart:", event, false);
    }

    Core::TCommand<CModalHeartbeat> beat_{this, &CModalHeartbeat::Beat};
    COSXTimerProvider timers_;
};

} // namespace Brisk::GUI::Private
