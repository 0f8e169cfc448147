#include "tests/lifetime/NestedLoop.h"

#include "platform/win32/gui/core/WindowHook.h"

#include <utility>

using Brisk::GUI::Private::HasStyle;

namespace {

// Unlike a menu it can be closed, and unlike a host's window it has an owner or is the system's.
bool IsDialog(HWND window) {
    const auto systemDialog = static_cast<ULONG_PTR>(reinterpret_cast<UINT_PTR>(WC_DIALOG));
    return IsWindowVisible(window) && IsWindowEnabled(window) && HasStyle(window, WS_SYSMENU) &&
           (GetWindow(window, GW_OWNER) || GetClassLongPtrA(window, GCW_ATOM) == systemDialog);
}

// The last one opened comes first.
BOOL CALLBACK FindDialog(HWND window, LPARAM found) {
    if (!IsDialog(window)) return true;
    *reinterpret_cast<HWND*>(found) = window;
    return false;
}

HWND GetDialog() {
    HWND dialog = nullptr;
    EnumThreadWindows(GetCurrentThreadId(), FindDialog, reinterpret_cast<LPARAM>(&dialog));
    return dialog;
}

// Null while there is no menu.
HWND GetMenuOwner() {
    GUITHREADINFO state{};
    state.cbSize = sizeof state;
    GetGUIThreadInfo(GetCurrentThreadId(), &state);
    return state.hwndMenuOwner;
}

// The keyboard belongs to the loop that runs, whatever window a key is for.
void PressKey(HWND window, WPARAM key) { PostMessageA(window, WM_KEYDOWN, key, 1); }

} // namespace

// With a menu over a dialog, the keys for the dialog end the menu.
ENestedLoop GetNestedLoop() {
    if (GetDialog()) return ENestedLoop::Dialog;
    return GetMenuOwner() ? ENestedLoop::Menu : ENestedLoop::None;
}

void EndDialog(bool confirm) {
    const HWND dialog = GetDialog();
    if (!IsChild(dialog, GetFocus())) SetActiveWindow(dialog);
    const HWND focus = GetFocus();
    PressKey(IsChild(dialog, focus) ? focus : dialog, confirm ? VK_RETURN : VK_ESCAPE);
}

// Nothing lies under the mouse here, so the keyboard chooses the first item.
void EndTracking() {
    for (const WPARAM key : {VK_DOWN, VK_RETURN})
        PressKey(GetMenuOwner(), key);
}

void SetAlarm(int seconds, void (*ring)()) {
    static HANDLE timer = nullptr;
    if (timer) (void)DeleteTimerQueueTimer(nullptr, std::exchange(timer, nullptr), nullptr);
    if (seconds == 0) return;
    const auto call = [](void* function, BOOLEAN) { reinterpret_cast<void (*)()>(function)(); };
    CreateTimerQueueTimer(&timer, nullptr, call, reinterpret_cast<void*>(ring),
                          static_cast<DWORD>(seconds) * 1000, 0, WT_EXECUTEONLYONCE);
}
