#pragma once

#include "core/system/ThreadInvoker.h"
#include "platform/win32/WindowsApi.h"

#include <memory>

namespace Brisk::GUI {

// Runs commands on the thread of a window, which hands the invoke messages that it gets to HandleMessage. Any
// thread may invoke and post. Without a window every call fails; a command that was handed over is destroyed
// then, too.
class CWin32ThreadInvoker : public virtual System::IThreadInvoker {
public:
    CWin32ThreadInvoker();
    CWin32ThreadInvoker(const CWin32ThreadInvoker&) = delete;
    CWin32ThreadInvoker& operator=(const CWin32ThreadInvoker&) = delete;
    ~CWin32ThreadInvoker() override { CancelAll(); }

    // True when the command ran.
    bool Invoke(Core::ICommand* command, bool destroyAfter) override;
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    bool IsInvokerThread() const override;
    uintptr_t GetThreadId() const override;

    void SetWindow(HWND window);
    // Whether the message was a command of this invoker. Not those of others, nor one that was dropped.
    bool HandleMessage(UINT message, WPARAM wParam, LPARAM lParam);
    // Drops what has not run yet, and waits for a command that is running on another thread. A command may
    // call it, or destroy the invoker.
    void CancelAll();

private:
    class CState;

    std::shared_ptr<CState> state_;
};

// An invoker's window that is never shown, for windows that are not ours: their own messages mean something
// else.
class CInvokerWindow {
public:
    explicit CInvokerWindow(CWin32ThreadInvoker& invoker);
    ~CInvokerWindow();
    CInvokerWindow(const CInvokerWindow&) = delete;
    CInvokerWindow& operator=(const CInvokerWindow&) = delete;

private:
    CWin32ThreadInvoker& invoker_;
    HWND window_;
};

} // namespace Brisk::GUI
