#include "platform/win32/gui/core/WindowHook.h"

#include "core/LateDestruction.h"
#include "platform/win32/ActivationContext.h"

namespace Brisk::GUI::Private {

namespace {

// The system's own list of hooks, of which each can be removed at any time. Old versions have no names for
// these.
struct CSubclassing {
    CSubclassing() {
        const System::CActivationContext context;
        const HMODULE library = LoadLibraryA("comctl32.dll");
        set = Find<decltype(set)>(library, 410);
        get = Find<decltype(get)>(library, 411);
        remove = Find<decltype(remove)>(library, 412);
        callNext = Find<decltype(callNext)>(library, 413);
    }

    template <class Function>
    static Function Find(HMODULE library, WORD ordinal) {
        return reinterpret_cast<Function>(
            reinterpret_cast<void*>(GetProcAddress(library, MAKEINTRESOURCEA(ordinal))));
    }

    using Procedure = LRESULT(CALLBACK*)(HWND, UINT, WPARAM, LPARAM, UINT_PTR, DWORD_PTR);
    BOOL(WINAPI* set)(HWND, Procedure, UINT_PTR, DWORD_PTR);
    BOOL(WINAPI* get)(HWND, Procedure, UINT_PTR, DWORD_PTR*);
    BOOL(WINAPI* remove)(HWND, Procedure, UINT_PTR);
    LRESULT(WINAPI* callNext)(HWND, UINT, WPARAM, LPARAM);
};

const CSubclassing& GetSubclassing() {
    static const CSubclassing subclassing;
    return subclassing;
}

// Messages that others bring about belong to them. What the user does with the mouse besides its buttons asks
// for nothing.
Core::CCallFromOutside BeginCall(UINT message) {
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP:
    case WM_RBUTTONDBLCLK:
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_CHAR:
    case WM_HOTKEY:
        return Core::CCallFromOutside(Core::CCallFromOutside::ByUser);
    case WM_MOUSEMOVE:
    case WM_MOUSEWHEEL:
    case WM_MOUSELEAVE:
    case WM_TIMER:
        return Core::CCallFromOutside(Core::CCallFromOutside::ByItself);
    default:
        return {};
    }
}

} // namespace

CWindowHook::~CWindowHook() = default;

std::shared_ptr<CWindowHook> CWindowHook::FindHook(HWND window, EKind kind) {
    DWORD_PTR hook = 0;
    const bool found = window && GetSubclassing().get(window, Procedure, static_cast<UINT_PTR>(kind), &hook);
    return found ? reinterpret_cast<CWindowHook*>(hook)->shared_from_this() : nullptr;
}

void CWindowHook::Hook(HWND window, bool isOurs) {
    if (!GetSubclassing().set(window, Procedure, static_cast<UINT_PTR>(kind_),
                              reinterpret_cast<DWORD_PTR>(this)))
        return;
    window_ = window;
    if (isOurs)
        threadInvoker.SetWindow(window);
    else
        invokerWindow_ = std::make_unique<CInvokerWindow>(threadInvoker);
    timerProvider.SetWindow(window);
}

void CWindowHook::Unhook() {
    timerProvider.SetWindow(nullptr);
    invokerWindow_.reset();
    threadInvoker.SetWindow(nullptr);
    threadInvoker.CancelAll();
    if (const HWND window = std::exchange(window_, nullptr))
        GetSubclassing().remove(window, Procedure, static_cast<UINT_PTR>(kind_));
}

void CWindowHook::Destroy() {
    const HWND window = window_;
    if (!window) return;
    const auto keepThis = shared_from_this();
    DestroyWindow(window);
    if (window_ == window) Unlink();
}

LRESULT CALLBACK CWindowHook::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT_PTR,
                                        DWORD_PTR hook) {
    const Core::CCallFromOutside call = BeginCall(message);
    const auto alive = reinterpret_cast<CWindowHook*>(hook)->shared_from_this();
    CWin32NativeEvent event(window, message, wParam, lParam);
    if (alive->threadInvoker.HandleMessage(message, wParam, lParam)) return 0;
    if (message == WM_TIMER) alive->timerProvider.Fire(wParam);
    // The timer may have ended it.
    if (alive->window_) alive->ProcessEvent(event);
    return event.result;
}

void CWindowHook::ProcessDefault(CWin32NativeEvent& event) const {
    if (std::exchange(event.isProcessed, true) || !IsWindow(event.window)) return;
    event.result = GetSubclassing().callNext(event.window, event.message, event.wParam, event.lParam);
}

bool HasStyle(HWND window, LONG bits) { return GetWindowLongA(window, GWL_STYLE) & bits; }

void SetStyle(HWND window, LONG bits, bool on) {
    const LONG style = GetWindowLongA(window, GWL_STYLE);
    SetWindowLongA(window, GWL_STYLE, on ? style | bits : style & ~bits);
}

HWND FindTabStop(HWND start, bool withStart) {
    const bool back = GetKeyState(VK_SHIFT) < 0;
    const auto next = [&](HWND window) {
        const HWND neighbour = ::GetWindow(window, back ? GW_HWNDNEXT : GW_HWNDPREV);
        return neighbour ? neighbour : ::GetWindow(window, back ? GW_HWNDFIRST : GW_HWNDLAST);
    };
    const auto isStop = [](HWND window) {
        return IsWindowVisible(window) && IsWindowEnabled(window) && HasStyle(window, WS_TABSTOP);
    };
    if (!start || (withStart && isStop(start))) return start;
    HWND found = next(start);
    while (found && found != start && !isStop(found))
        found = next(found);
    return found == start ? nullptr : found;
}

} // namespace Brisk::GUI::Private
