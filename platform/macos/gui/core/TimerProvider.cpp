/*
 * Keeps one NSTimer for each command and moves them all when the run loop changes. StartTimer
 * stores a CTimer in the map and schedules it at once if a run loop is set; SetRunLoop takes each
 * one off the old loop and puts it on the new one, with its next fire time carried across the gap.
 * The map holds the commands by plain pointer, so a command must stay alive until its timer is
 * stopped.
 */
#include "platform/macos/gui/core/TimerProvider.h"

#include "core/LateDestruction.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/RuntimeClasses.h"

#include <algorithm>

namespace Brisk::GUI {

using namespace Private;

namespace {

double GetNow() { return SendClass<double>("NSDate", "timeIntervalSinceReferenceDate"); }

} // namespace

class COSXTimerProvider::CTimer {
public:
    // Milliseconds become seconds, so 250 is kept as 0.25. A negative period counts as 0.
    CTimer(int periodMs, Core::ICommand* command)
        : period_(std::max(periodMs, 0) * 0.001), command_(command) {}
    ~CTimer() { Unschedule(); }

    void Schedule(id runLoop) {
        if (!runLoop || isOver_) return;
        const CAutoreleasePool pool;
        // Only the first scheduling sets the time; a timer that comes back keeps the one that
        // Unschedule saved. A timer started without a run loop therefore begins to count when it
        // gets one.
        if (nextRun_ < 0) nextRun_ = GetNow() + period_;
        target_ = std::make_unique<CActionTarget>(
            [command = command_, running = std::make_shared<bool>(false)](id) {
                // A command that opens a dialog runs a nested loop, in which this timer may fire
                // again; such a tick is dropped.
                if (*running) return;
                *running = true;
                const Core::CCallFromOutside call(Core::CCallFromOutside::ByItself);
                command->Execute();
                *running = false;
            });
        const id date = SendClass("NSDate", "dateWithTimeIntervalSinceReferenceDate:", nextRun_);
        timer_ = Make("NSTimer", "initWithFireDate:interval:target:selector:userInfo:repeats:", date, period_,
                      target_->Get(), CActionTarget::GetSelector(), nullptr, period_ > 0);
        const id modes = GetRunLoopModes();
        for (long i = 0, count = Send<long>(modes, "count"); i < count; ++i)
            Send(runLoop, "addTimer:forMode:", timer_.Get(), Send<id>(modes, "objectAtIndex:", i));
    }

    void Unschedule() {
        if (!timer_.Get()) return;
        const CAutoreleasePool pool;
        // Both answers must be read before invalidate, after which no timer is valid and a
        // repeating one would be taken for over.
        nextRun_ = Send<double>(Send<id>(timer_.Get(), "fireDate"), "timeIntervalSinceReferenceDate");
        isOver_ = !Send<bool>(timer_.Get(), "isValid");
        Send(timer_.Get(), "invalidate");
        timer_ = {};
        target_.reset();
    }

private:
    double period_;
    Core::ICommand* command_;
    double nextRun_ = -1;
    // It was to run once, and did.
    bool isOver_ = false;
    std::unique_ptr<CActionTarget> target_;
    CRetained timer_;
};

COSXTimerProvider::COSXTimerProvider() = default;
COSXTimerProvider::~COSXTimerProvider() = default;

bool COSXTimerProvider::StartTimer(int periodMs, Core::ICommand* command) {
    if (!command) return false;
    StopTimer(command, false);
    const auto& timer = timers_[command] = std::make_unique<CTimer>(periodMs, command);
    timer->Schedule(runLoop_.Get());
    return true;
}

void COSXTimerProvider::StopTimer(Core::ICommand* command, bool destroy) {
    // The timer goes first, so that nothing can fire with a deleted command.
    timers_.erase(command);
    if (destroy) delete command;
}

void COSXTimerProvider::SetRunLoop(id runLoop) {
    if (runLoop == runLoop_.Get()) return;
    runLoop_ = CRetained::Share(runLoop);
    for (const auto& [command, timer] : timers_) {
        timer->Unschedule();
        timer->Schedule(runLoop);
    }
}

} // namespace Brisk::GUI
