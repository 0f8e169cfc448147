#pragma once

#include "gui/core/NativeHandle.h"
#include "platform/win32/gui/core/Events.h"
#include "platform/win32/gui/core/ThreadInvoker.h"
#include "platform/win32/gui/core/TimerProvider.h"

#include <memory>

namespace Brisk::GUI::Private {

// Gets the messages of a window of the system before the window's own procedure. Widgets and top-level
// windows derive their halves from it; one window may have one of each kind. Others may hook the same window,
// before and after, and let go in any order.
class CWindowHook : public std::enable_shared_from_this<CWindowHook> {
public:
    CWindowHook(const CWindowHook&) = delete;
    CWindowHook& operator=(const CWindowHook&) = delete;

    // Null when there is none.
    HWND GetWindow() const { return window_; }
    void Destroy();
    // Ends everything between the window and this object's owner.
    virtual void Unlink() = 0;
    // What the window does by itself; once for each message, and nothing once the window is gone.
    void ProcessDefault(CWin32NativeEvent& event) const;

    CWin32TimerProvider timerProvider;
    CWin32ThreadInvoker threadInvoker;

protected:
    enum class EKind : UINT_PTR { Widget = 1, Window };

    explicit CWindowHook(EKind kind) : kind_(kind) {}
    virtual ~CWindowHook();

    // Null when there is none.
    static std::shared_ptr<CWindowHook> FindHook(HWND window, EKind kind);
    // A window that is not ours gets its commands another way: its own messages may have the same number.
    void Hook(HWND window, bool isOurs);
    // Ends everything between the window and this object. Commands that have not run are dropped.
    void Unhook();

    // The object stays while the message is processed, whatever happens to its owner.
    virtual void ProcessEvent(CWin32NativeEvent& event) = 0;

private:
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR kind,
                                      DWORD_PTR hook);

    const EKind kind_;
    HWND window_ = nullptr;
    std::unique_ptr<CInvokerWindow> invokerWindow_;
};

// Style bits of a window.
bool HasStyle(HWND window, LONG bits);
// Where the Tab key leads: from a child window to the next control beside it in the order in which they were
// made, or back with Shift. Null when there is no other.
HWND FindTabStop(HWND start, bool withStart);
void SetStyle(HWND window, LONG bits, bool on);
inline bool IsChildWindow(HWND window) { return HasStyle(window, WS_CHILD); }

inline HWND ToWindow(NativeHandle handle) { return static_cast<HWND>(handle); }

} // namespace Brisk::GUI::Private
