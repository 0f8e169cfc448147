/*
 * Makes the top-level window of a window object, runs it modally if asked, and turns its messages
 * into calls of targets and events. ProcessEvent first offers accelerators to the application,
 * then lets HandleEvent work and NotifyEvent report, and unlinks the half at WM_NCDESTROY. The
 * flag isClosing_ travels through these calls: set when the user closes the window, it is read at
 * WM_DESTROY to tell this from a destruction by the program. Handlers may end the owner, so owner_
 * is asked again after them.
 */
#include "platform/win32/gui/core/NativeWindow.h"

#include "gui/core/Button.h"
#include "gui/core/Native.h"
#include "platform/win32/ActivationContext.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/Application.h"
#include "platform/win32/gui/core/WindowClasses.h"

#include <shellapi.h>

#include <utility>

namespace Brisk::GUI::Private {

namespace {

// The plug-in's windows look like those of its host. Kept for the classes, which use them.
struct CHostIcons {
    CHostIcons() {
        char program[MAX_PATH];
        // Without a module this is the program that runs the process. A result as large as the
        // buffer means that the path was cut off; then both icons stay null and the class gets the
        // system's default.
        if (GetModuleFileNameA(nullptr, program, sizeof program) < sizeof program)
            ExtractIconExA(program, 0, &large, &small, 1);
    }
    ~CHostIcons() {
        DestroyIcon(large);
        DestroyIcon(small);
    }

    HICON large = nullptr;
    HICON small = nullptr;
};

const CHostIcons& GetHostIcons() {
    // Made at the first call. Static objects end in reverse order, so what has to outlive others
    // must be asked for before them.
    static const CHostIcons icons;
    return icons;
}

} // namespace

// Widgets are hooked under another kind, so the static cast meets windows alone.
std::shared_ptr<CNativeWindow> CNativeWindow::Find(HWND window) {
    return std::static_pointer_cast<CNativeWindow>(FindHook(window, EKind::Window));
}

HWND CNativeWindow::GetContent(HWND window) {
    const auto half = Find(window);
    return half ? half->content_ : nullptr;
}

// Null if the owner does not make its own window; HandleEvent then leaves the messages to the
// default procedure.
CWindow* CNativeWindow::GetCreatable() const { return dynamic_cast<CWindow*>(owner_); }

LRESULT CALLBACK CNativeWindow::ClassProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        const auto* const description = reinterpret_cast<const CREATESTRUCTA*>(lParam);
        // Create passes itself as the creation parameter. Hooked this early, the half receives
        // WM_CREATE and can refuse the window there.
        if (auto* const half = static_cast<CNativeWindow*>(description->lpCreateParams)) {
            half->Hook(window, true);
            half->owner_->native_ = half->GetWindow();
        }
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

bool CNativeWindow::Create(HWND parent, const CKind& kind) {
    Destroy();
    // Handlers that run during creation may release the last reference to this object.
    const auto keepHalf = shared_from_this();
    // Made before the classes, which use them to the end.
    const CHostIcons& icons = GetHostIcons();
    WNDCLASSEXA description{};
    description.lpfnWndProc = ClassProcedure;
    description.hIcon = icons.large;
    description.hIconSm = icons.small;
    description.hbrBackground = GetSysColorBrush(kind.color);
    const char* const className =
        CWin32WindowClassManager::GetInstance().RegisterClass(kind.classSuffix, description);
    const Core::C2DPoint position = owner_->position_;
    const Core::C2DSize size = owner_->size_;
    // Both sides must be positive: 400 by 0 counts as no size, and the system chooses width and
    // height.
    const bool hasSize = size.width > 0 && size.height > 0;
    const bool visible = owner_->visible_;
    const DWORD style = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | (owner_->enabled_ ? 0 : WS_DISABLED);
    {
        const System::CActivationContext context;
        CreateWindowExA(kind.extendedStyle, className, "", style, position.x, position.y,
                        hasSize ? size.width : CW_USEDEFAULT, hasSize ? size.height : CW_USEDEFAULT, parent,
                        nullptr, CWin32WindowClassManager::GetModule(), this);
    }
    // The half knows better than CreateWindowExA whether the window is still there. It is gone if
    // WM_CREATE was refused or the owner ended, and owner_ must not be used then.
    const HWND window = GetWindow();
    if (!window) return false;
    SetNativeWindowTitle(window, owner_->title_.GetString());
    SetNativeWindowAlpha(window, owner_->alpha_);
    // Shown once its content is there.
    if (visible) ShowNativeWindow(window, true);
    // Showing the window runs handlers, too, and one of them may have closed it.
    return GetWindow();
}

void CNativeWindow::Unlink() {
    Unhook();
    content_ = nullptr;
    isClosing_ = false;
    if (owner_) owner_->native_ = nullptr;
}

void CNativeWindow::ForgetOwner() {
    // Read before Unlink gives it up. The window is destroyed last, when its messages no longer
    // reach the owner.
    const HWND window = GetWindow();
    Unlink();
    owner_ = nullptr;
    if (window) DestroyWindow(window);
}

void CNativeWindow::RunModal() {
    const HWND window = GetWindow();
    if (!window) return;
    const auto keepHalf = shared_from_this();
    const HWND parent = ::GetWindow(window, GW_OWNER);
    // An owner that was disabled before, perhaps by another modal window, has to stay so
    // afterwards.
    const bool wasEnabled = parent && IsWindowEnabled(parent);
    if (parent) EnableWindow(parent, false);
    // Being shown does not always bring the keyboard.
    if (GetActiveWindow() != window) SetForegroundWindow(window);
    MSG message{};
    // Ends when the window is destroyed, because Unlink takes it from the half. Comparing the
    // handle also ends the loop if a handler has created the window anew.
    while (GetWindow() == window) {
        if (!PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
            // Sleeps until something new arrives; then the loop asks for the window again before
            // it takes a message.
            WaitMessage();
            continue;
        }
        if (message.message == WM_QUIT) break;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    if (parent) {
        EnableWindow(parent, wasEnabled);
        SetFocus(parent);
    }
    // The host is to end: it must hear of it, too.
    if (message.message == WM_QUIT) PostQuitMessage(static_cast<int>(message.wParam));
}

void CNativeWindow::ProcessEvent(CWin32NativeEvent& event) {
    // An accelerator comes with 1 in the high word and no control in lParam. If the application
    // executes it, the window and its observers do not hear of it.
    const bool isAccelerator = event.lParam == 0 && HIWORD(event.wParam) == 1 &&
                               (event.message == WM_COMMAND || event.message == WM_SYSCOMMAND);
    CApplication* const application = isAccelerator ? CApplication::Get() : nullptr;
    if (application && application->ExecuteAccelerator(LOWORD(event.wParam))) return;
    // The system uses the low four bits itself: 0xF063 & 0xFFF0 is 0xF060, SC_CLOSE. Set before
    // HandleEvent, since the default procedure sends WM_CLOSE from within, and the window may be
    // destroyed before it returns.
    if (event.message == WM_SYSCOMMAND) isClosing_ = (event.wParam & 0xFFF0) == SC_CLOSE;
    HandleEvent(event);
    if (owner_) NotifyEvent(event);
    // The window may have refused.
    if (event.message == WM_CLOSE) isClosing_ = false;
    if (event.message == WM_NCDESTROY) Unlink();
}

void CNativeWindow::HandleEvent(CWin32NativeEvent& event) {
    CWindow* const window = GetCreatable();
    if (!window) return ProcessDefault(event);
    switch (event.message) {
    case WM_CREATE:
        return OnCreate(event);
    case WM_DESTROY:
        // The owner's targets are told in NotifyEvent, after the observers.
        ProcessDefault(event);
        return;
    case WM_MOVE:
        ProcessDefault(event);
        return window->GetEventsTarget().OnMove(CWin32PositionEvent(event));
    case WM_SIZE:
        ProcessDefault(event);
        // A minimised window has no inside.
        if (content_ && event.wParam != SIZE_MINIMIZED)
            SetNativeWidgetSize(content_, CWin32SizeEvent(event).GetSize());
        // Resizing the content has run its handlers, which may have ended this window.
        if (CWindow* const alive = GetCreatable()) alive->GetEventsTarget().OnSize(CWin32SizeEvent(event));
        return;
    case WM_ENABLE:
        ProcessDefault(event);
        return window->GetEventsTarget().OnEnable(CWin32EnableEvent(event));
    case WM_SETFOCUS:
        ProcessDefault(event);
        return window->GetKeyboardTarget().OnFocusGained(CEvent(&event));
    case WM_KILLFOCUS:
        ProcessDefault(event);
        return window->GetKeyboardTarget().OnFocusLost(CEvent(&event));
    case WM_GETDLGCODE:
        if (!window->HasOwnKeyboardTarget()) break;
        event.result = DLGC_WANTALLKEYS;
        return;
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_CHAR:
        return OnKey(event);
    case WM_HOTKEY:
        return window->GetKeyboardTarget().OnHotKey(CWin32HotKeyEvent(event));
    default:
        break;
    }
    ProcessDefault(event);
}

void CNativeWindow::OnCreate(CWin32NativeEvent& event) {
    ProcessDefault(event);
    const CWin32OpenEvent openEvent({owner_->position_, owner_->size_});
    if (!GetCreatable()->GetEventsTarget().OnCreate(openEvent)) {
        // Makes CreateWindowExA give up the window, so that Create returns false.
        event.result = -1;
        return;
    }
    // A window that is created once more has the default button of the last time.
    if (!owner_) return;
    if (IButton* const button = owner_->GetDefaultButtonManager().GetDefaultButton())
        button->SetDefault(true);
}

void CNativeWindow::OnKey(CWin32NativeEvent& event) {
    const CWin32KeyEvent keyEvent(event);
    // Looking for the character may have served other messages.
    CWindow* const window = GetCreatable();
    if (!window) return;
    if (event.message == WM_KEYDOWN) {
        IButton* const button = owner_->GetDefaultButtonManager().GetDefaultButton();
        const EKeyCode code = keyEvent.GetKeyCode();
        // Return without a default button, and Escape where it does not close, are treated below
        // like other keys.
        const bool isClick = code == EKeyCode::Return && button;
        const bool isClosing = code == EKeyCode::Escape && owner_->closeOnEscape_;
        // Done before acting, as the click or the closing may end the window.
        if (isClick || isClosing || code == EKeyCode::Tab) keyEvent.DropCharacter();
        if (isClick) return button->Click();
        if (code == EKeyCode::Tab) return MoveFocus();
        if (isClosing) {
            // Escape counts as closed by the user: Destroy leads to WM_DESTROY, where NotifyEvent
            // reads this flag.
            isClosing_ = true;
            return Destroy();
        }
    }
    // The host gets what is typed in a dialog of the plug-in.
    const HWND parent = ::GetWindow(event.window, GW_OWNER);
    IKeyboardTarget& target = window->GetKeyboardTarget();
    const bool isWanted = target.WantsKey(keyEvent);
    // Without an owner window there is nobody to hand the key to, and the default procedure has
    // it.
    if (!isWanted && !parent) return ProcessDefault(event);
    HandOnKey(keyEvent, isWanted ? &target : nullptr, parent);
}

void CNativeWindow::MoveFocus() const {
    const HWND focus = GetFocus();
    // With the focus on the window itself the search starts at its first child, otherwise at the
    // control that has the focus. If nothing is found, the focus stays.
    const HWND found =
        focus == GetWindow() ? FindTabStop(::GetWindow(focus, GW_CHILD), true) : FindTabStop(focus, false);
    if (found) SetFocus(found);
}

void CNativeWindow::NotifyEvent(CWin32NativeEvent& event) {
    switch (event.message) {
    case WM_MOVE:
    case WM_SIZE:
        // A minimised window lies far outside. The next time it opens where it was before.
        if (IsIconic(event.window)) break;
        // The results are not needed here; Create takes position_ and size_ of the owner for the
        // next window.
        owner_->GetPosition();
        owner_->GetSize();
        owner_->movedEvent_.Notify();
        if (owner_ && event.message == WM_SIZE) owner_->sizeChangedEvent_.Notify();
        break;
    case WM_ENABLE:
        owner_->OnNativeEnabled(event.wParam == 1);
        break;
    case WM_ACTIVATE:
        // Sent when the window becomes active and also when it stops being so.
        owner_->focusChangedEvent_.Notify();
        break;
    case WM_DESTROY:
        // Reset before the observers run, so that a window created anew by one of them does not
        // begin as closing. They hear first who closed it, then that it is destroyed, and the
        // window's own target comes last.
        if (std::exchange(isClosing_, false)) owner_->closedByUserEvent_.Notify();
        if (owner_) owner_->destroyedEvent_.Notify();
        if (CWindow* const window = GetCreatable()) window->GetEventsTarget().OnDestroy(CDummyEvent());
        break;
    default:
        break;
    }
    if (owner_) owner_->inputEvent_.Notify(event);
}

} // namespace Brisk::GUI::Private
