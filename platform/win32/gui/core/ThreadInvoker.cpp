#include "platform/win32/gui/core/ThreadInvoker.h"

#include "core/LateDestruction.h"
#include "core/Lock.h"
#include "core/Ownership.h"
#include "core/system/CriticalSection.h"
#include "platform/win32/gui/core/WindowClasses.h"

#include <atomic>
#include <map>

namespace Brisk::GUI {

namespace {

constexpr UINT InvokeMessage = WM_APP + 1;
// Tells our messages from others of the same number.
constexpr LPARAM Tag = 1234567;

struct CRecord {
    CRecord(Core::ICommand* command, bool destroyAfter, int userTurns)
        : command(command, destroyAfter ? 1 : 0), userTurns(userTurns) {}

    Core::TOwnership<Core::ICommand> command;
    const int userTurns;
    const Core::CCallFromOutside::CSteps steps = Core::CCallFromOutside::GetSteps();
    std::atomic<bool> hasRun{false};
};

} // namespace

// Outlives the invoker while a command runs.
class CWin32ThreadInvoker::CState {
public:
    using Record = std::shared_ptr<CRecord>;

    Record Add(Core::ICommand* command, bool destroyAfter, int userTurns) {
        const auto record = std::make_shared<CRecord>(command, destroyAfter, userTurns);
        const Core::CAutoLock lock(pendingLock_);
        pending_[record.get()] = record;
        return record;
    }

    // Only a record that still waits is touched: a message can come after its record has gone.
    Record Take(CRecord* record) {
        const Core::CAutoLock lock(pendingLock_);
        const auto entry = pending_.find(record);
        if (entry == pending_.end()) return nullptr;
        const Record taken = std::move(entry->second);
        pending_.erase(entry);
        return taken;
    }

    bool Run(CRecord* record) {
        const Core::CAutoLock running(runLock_);
        const Record taken = Take(record);
        if (!taken) return false;
        const Core::CCallFromOutside call(taken->userTurns, taken->steps);
        if (Core::ICommand* const command = taken->command.Get()) command->Execute();
        taken->command.Set(nullptr, 0);
        taken->hasRun = true;
        return true;
    }

    void CancelAll() {
        const Core::CAutoLock running(runLock_);
        std::map<CRecord*, Record> dropped;
        {
            const Core::CAutoLock lock(pendingLock_);
            dropped.swap(pending_);
        }
        // The commands die here, outside the lock: they may post others.
        for (const auto& [key, record] : dropped)
            record->command.Set(nullptr, 0);
    }

    std::atomic<HWND> window{nullptr};
    std::atomic<uintptr_t> thread{0};

private:
    System::CCriticalSection pendingLock_;
    std::map<CRecord*, Record> pending_;
    // Held while a command runs.
    System::CCriticalSection runLock_;
};

CWin32ThreadInvoker::CWin32ThreadInvoker() : state_(std::make_shared<CState>()) {}

void CWin32ThreadInvoker::SetWindow(HWND window) {
    if (window) state_->thread = Core::CCallFromOutside::GetThread();
    state_->window = window;
}
void CWin32ThreadInvoker::CancelAll() { state_->CancelAll(); }

bool CWin32ThreadInvoker::IsInvokerThread() const {
    const HWND window = state_->window;
    return window && GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId();
}

uintptr_t CWin32ThreadInvoker::GetThreadId() const { return state_->thread; }

bool CWin32ThreadInvoker::Invoke(Core::ICommand* command, bool destroyAfter) {
    // The command may destroy the invoker.
    const std::shared_ptr<CState> state = state_;
    // On its own thread this is a call like any other.
    const CState::Record record = state->Add(command, destroyAfter, Core::CCallFromOutside::GetUserTurns());
    SendMessageA(state->window, InvokeMessage, reinterpret_cast<WPARAM>(record.get()), Tag);
    // It is still there when no window got the message.
    state->Take(record.get());
    return record->hasRun;
}

bool CWin32ThreadInvoker::Post(Core::ICommand* command, bool destroyAfter) {
    const std::shared_ptr<CState> state = state_;
    const HWND window = state->window;
    const CState::Record record = state->Add(command, destroyAfter, 0);
    // No window would be the thread itself.
    if (window && PostMessageA(window, InvokeMessage, reinterpret_cast<WPARAM>(record.get()), Tag))
        return true;
    state->Take(record.get());
    return false;
}

bool CWin32ThreadInvoker::HandleMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != InvokeMessage || lParam != Tag) return false;
    const std::shared_ptr<CState> state = state_;
    return state->Run(reinterpret_cast<CRecord*>(wParam));
}

CInvokerWindow::CInvokerWindow(CWin32ThreadInvoker& invoker) : invoker_(invoker) {
    WNDCLASSEXA description{};
    description.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        auto* const invoker =
            reinterpret_cast<CWin32ThreadInvoker*>(GetWindowLongPtrA(window, GWLP_USERDATA));
        if (invoker && invoker->HandleMessage(message, wParam, lParam)) return 0;
        return DefWindowProcA(window, message, wParam, lParam);
    };
    auto& classes = CWin32WindowClassManager::GetInstance();
    window_ =
        CreateWindowExA(0, classes.RegisterClass("::_Brisk_GUI_ThreadInvokerWindow64_", description), "", 0,
                        0, 0, 0, 0, HWND_MESSAGE, nullptr, CWin32WindowClassManager::GetModule(), nullptr);
    SetWindowLongPtrA(window_, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(&invoker));
    invoker_.SetWindow(window_);
}

CInvokerWindow::~CInvokerWindow() {
    invoker_.SetWindow(nullptr);
    DestroyWindow(window_);
}

} // namespace Brisk::GUI
