#pragma once

#include "core/system/ThreadInvoker.h"
#include "platform/win32/WindowsApi.h"

#include <map>
#include <memory>

namespace Brisk::GUI {

// Timers on a window, which also tick while a dialog is open or a menu is tracked. Used on the window's
// thread only. Without a window the timers wait for one.
class CWin32TimerProvider : public virtual System::ITimerProvider {
public:
    CWin32TimerProvider() = default;
    CWin32TimerProvider(const CWin32TimerProvider&) = delete;
    CWin32TimerProvider& operator=(const CWin32TimerProvider&) = delete;
    ~CWin32TimerProvider() override { SetWindow(nullptr); }

    // A command that is running is not entered again.
    bool StartTimer(int periodMs, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

    void SetWindow(HWND window);
    // For WM_TIMER. The timers of others do nothing.
    void Fire(UINT_PTR timer);

private:
    struct CTimer {
        int periodMs;
        std::shared_ptr<bool> isRunning;
    };

    void Start(Core::ICommand* command, const CTimer& timer) const;

    HWND window_ = nullptr;
    std::map<Core::ICommand*, CTimer> timers_;
};

} // namespace Brisk::GUI
