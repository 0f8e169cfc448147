#pragma once

#include "core/system/ThreadInvoker.h"
#include "platform/macos/gui/core/ObjectiveC.h"

#include <map>
#include <memory>

namespace Brisk::GUI {

// Timers on a run loop of the system, which also tick while a dialog is open or a menu is tracked. Used on
// the run loop's thread only. Without a run loop the timers wait for one.
class COSXTimerProvider : public virtual System::ITimerProvider {
public:
    COSXTimerProvider();
    COSXTimerProvider(const COSXTimerProvider&) = delete;
    COSXTimerProvider& operator=(const COSXTimerProvider&) = delete;
    ~COSXTimerProvider() override;

    // With a period of 0 the command runs once, as soon as the run loop can. A command that is running is not
    // entered again.
    bool StartTimer(int periodMs, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

    // An NSRunLoop, or null. Timers keep their schedule.
    void SetRunLoop(id runLoop);

private:
    class CTimer;

    Private::CRetained runLoop_;
    std::map<Core::ICommand*, std::unique_ptr<CTimer>> timers_;
};

} // namespace Brisk::GUI
