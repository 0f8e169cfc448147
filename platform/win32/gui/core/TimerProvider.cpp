#include "platform/win32/gui/core/TimerProvider.h"

#include <algorithm>

namespace Brisk::GUI {

namespace {

// The system knows a timer by the address of its command.
UINT_PTR GetId(Core::ICommand* command) { return reinterpret_cast<UINT_PTR>(command); }

} // namespace

void CWin32TimerProvider::Start(Core::ICommand* command, const CTimer& timer) const {
    if (window_) SetTimer(window_, GetId(command), static_cast<UINT>(std::max(timer.periodMs, 0)), nullptr);
}

bool CWin32TimerProvider::StartTimer(int periodMs, Core::ICommand* command) {
    if (!command) return false;
    CTimer& timer = timers_[command];
    timer = {periodMs, std::make_shared<bool>(false)};
    Start(command, timer);
    return true;
}

void CWin32TimerProvider::StopTimer(Core::ICommand* command, bool destroy) {
    if (timers_.erase(command) && window_) KillTimer(window_, GetId(command));
    if (destroy) delete command;
}

void CWin32TimerProvider::SetWindow(HWND window) {
    if (window == window_) return;
    if (window_)
        for (const auto& [command, timer] : timers_)
            KillTimer(window_, GetId(command));
    window_ = window;
    for (const auto& [command, timer] : timers_)
        Start(command, timer);
}

void CWin32TimerProvider::Fire(UINT_PTR id) {
    const auto entry = timers_.find(reinterpret_cast<Core::ICommand*>(id));
    if (entry == timers_.end() || *entry->second.isRunning) return;
    // The command may stop its timer, or destroy this object.
    const auto isRunning = entry->second.isRunning;
    *isRunning = true;
    entry->first->Execute();
    *isRunning = false;
}

} // namespace Brisk::GUI
