/*
 * Connects a widget with its window of the system: makes or adopts the window, hooks it, and turns
 * its messages into calls of the widget's targets and notifications of its events. ProcessEvent
 * lets PrepareEvent finish a message or passes it on to HandleEvent, and then NotifyEvent tells
 * the observers. Link begins the connection; WM_NCDESTROY, Unlink or ForgetOwner ends it. A
 * handler may destroy the widget in the middle of this, hence the repeated questions for owner_
 * and GetWidget.
 */
#include "platform/win32/gui/core/NativeWidget.h"

#include "gui/core/Native.h"
#include "gui/core/Widget.h"
#include "gui/core/WidgetAdapter.h"
#include "platform/win32/ActivationContext.h"
#include "platform/win32/gui/core/WindowClasses.h"

#include <utility>

namespace Brisk::GUI::Private {

// A mouse button and who hears of it. The middle one only holds the mouse.
struct CNativeWidget::CMouseButton {
    using Handler = void (IMouseTarget::*)(const IMouseEvent&);

    // One of the MK_ bits, so that it can be collected in pressedButtons_ and compared with the
    // wParam of a mouse message.
    WPARAM flag;
    // Null for the middle button, whose messages go to the default procedure instead.
    Handler onDown, onUp, onClick, onDoubleClick;
    // Of the button's press and of what the widget does with it.
    bool handlerFirst;
};

namespace {

constexpr WPARAM ButtonFlags = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;

// Changes the order among the siblings and nothing else: the flags make the system ignore the
// zeros for place and size, and the focus stays where it is.
void PutOnTop(HWND window) {
    SetWindowPos(window, HWND_TOP, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOREDRAW | SWP_NOACTIVATE | SWP_NOCOPYBITS |
                     SWP_NOOWNERZORDER);
}

} // namespace

// The constructor registers this class under the kind Widget, which is what permits the static
// cast.
std::shared_ptr<CNativeWidget> CNativeWidget::Find(HWND window) {
    return std::static_pointer_cast<CNativeWidget>(FindHook(window, EKind::Widget));
}

// Null for an adapter as well as for an owner that is gone; where the difference matters, look at
// owner_.
CWidget* CNativeWidget::GetWidget() const { return dynamic_cast<CWidget*>(owner_); }

LRESULT CALLBACK CNativeWidget::ClassProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        const auto* const description = reinterpret_cast<const CREATESTRUCTA*>(lParam);
        // Create passes itself as the creation parameter. Linking as early as WM_NCCREATE lets
        // HandleEvent see WM_CREATE, where the widget is asked whether it accepts the window.
        if (auto* const half = static_cast<CNativeWidget*>(description->lpCreateParams))
            half->Link(window, EFrom::OurClass);
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

// Lets a new window begin in the state that the widget had without one. A visible, disabled widget
// without a tab stop gives WS_VISIBLE | WS_DISABLED.
DWORD CNativeWidget::GetStateStyle() const {
    return (owner_->visible_ ? WS_VISIBLE : 0) | (owner_->enabled_ ? 0 : WS_DISABLED) |
           (isTabStop_ ? WS_TABSTOP : 0);
}

// While there is a window its style decides, since others can change it; the remembered value
// serves the time before and after.
bool CNativeWidget::IsTabStop() const { return GetWindow() ? HasStyle(GetWindow(), WS_TABSTOP) : isTabStop_; }

void CNativeWidget::SetTabStop(bool stop) {
    isTabStop_ = stop;
    if (GetWindow()) SetStyle(GetWindow(), WS_TABSTOP, stop);
}

bool CNativeWidget::Create(HWND parent, bool clipChildren, EClass kind) {
    // In the order of EClass, whose value is the index: DoubleClicks is 1 and gets CS_DBLCLKS,
    // without which the system sends no double clicks.
    constexpr std::pair<const char*, UINT> classes[] = {
        {"::_Brisk_GUI_ChildWindowClass64_", 0},
        {"::_Brisk_GUI_DoubleClickChildWindowClass64_", CS_DBLCLKS},
        {"::_Brisk_GUI_OwnDeviceChildWindowClass64_", CS_OWNDC}};
    Destroy();
    if (!IsWindow(parent)) return false;
    // Handlers that run during creation may destroy the widget. This keeps the object alive until
    // the method has returned.
    const auto keepHalf = shared_from_this();
    const auto& [suffix, classStyle] = classes[static_cast<size_t>(kind)];
    WNDCLASSEXA description{};
    description.style = classStyle;
    description.lpfnWndProc = ClassProcedure;
    const char* const className = CWin32WindowClassManager::GetInstance().RegisterClass(suffix, description);
    const DWORD style = WS_CHILD | WS_CLIPSIBLINGS | (clipChildren ? WS_CLIPCHILDREN : 0) | GetStateStyle();
    CreateWindowExA(0, className, "", style, owner_->position_.x, owner_->position_.y, owner_->size_.width,
                    owner_->size_.height, parent, nullptr, CWin32WindowClassManager::GetModule(), this);
    // Set by HandleEvent at WM_CREATE. The window is destroyed here, after its creation has
    // finished, and the flag is reset for the next attempt.
    if (std::exchange(isRefused_, false)) Destroy();
    // Windows puts new children below the others.
    PutOnTop(GetWindow());
    return GetWindow();
}

// The class belongs to the system, so the window is linked once it exists and its WM_CREATE has
// passed. What HandleEvent does for windows of our own class at that message is done by hand here.
// The owner must be a widget and not an adapter.
bool CNativeWidget::CreateControl(HWND parent, const wchar_t* className, DWORD style, DWORD extendedStyle) {
    Destroy();
    if (!IsWindow(parent)) return false;
    const auto keepHalf = shared_from_this();
    const Core::C2DRectangle place(owner_->position_, owner_->size_);
    HWND window;
    {
        const System::CActivationContext context;
        // Wide, so that it holds any text.
        window = CreateWindowExW(extendedStyle, className, L"", WS_CHILD | style | GetStateStyle(),
                                 place.origin.x, place.origin.y, place.size.width, place.size.height, parent,
                                 nullptr, nullptr, nullptr);
    }
    if (!window) return false;
    SendMessageA(window, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)), 0);
    Link(window, EFrom::SystemClass);
    PutOnTop(window);
    if (!GetWidget()->GetEventsTarget().OnCreate(CWin32OpenEvent(place))) Destroy();
    // Link has already stored the present size as the last one, so NotifyEvent would find no
    // change and stay silent.
    if (GetWindow()) owner_->sizeChangedEvent_.Notify();
    return GetWindow();
}

void CNativeWidget::Adopt(HWND window) {
    // A window that has a half already keeps it; a second hook would handle its messages twice.
    if (!IsWindow(window) || Find(window)) return;
    Link(window, EFrom::SomebodyElse);
}

// Resets what belongs to a single window, so that nothing remains of a former one when a widget is
// created again. Without a known top-level window, the first message reports a change of it.
void CNativeWidget::Link(HWND window, EFrom from) {
    from_ = from;
    Hook(window, from != EFrom::SomebodyElse);
    owner_->native_ = GetWindow();
    topLevelWindow_ = nullptr;
    pressedButtons_ = 0;
    doubleClicks_ = 0;
    // A child of our own class hears of its first size.
    lastPlace_ = {owner_->GetPosition(), from == EFrom::OurClass ? Core::C2DSize() : owner_->GetSize()};
}

void CNativeWidget::Unlink() {
    // Needs the window, so it comes before Unhook.
    EndNativeMenuOver(GetWindow());
    Unhook();
    if (owner_) owner_->native_ = nullptr;
}

// Also forgets the state that would be wrong for a next window, such as a refresh that is pending
// or the focus.
void CNativeWidget::Unhook() {
    CWindowHook::Unhook();
    buffer_.Clear();
    refreshPending_ = false;
    hasFocus = false;
}

void CNativeWidget::ForgetOwner() {
    // The handle is read before Unlink gives it up. A window that somebody else made is left to
    // them and not destroyed.
    const HWND window = from_ == EFrom::SomebodyElse ? nullptr : GetWindow();
    Unlink();
    owner_ = nullptr;
    if (window) DestroyWindow(window);
}

void CNativeWidget::ProcessEvent(CWin32NativeEvent& event) {
    UpdateTopLevelWindow();
    // A message that PrepareEvent has finished skips the handler but is still reported below. If a
    // handler has ended the owner in the meantime, the window still gets its default processing.
    if (!PrepareEvent(event)) owner_ ? HandleEvent(event) : ProcessDefault(event);
    if (owner_) NotifyEvent(event);
    if (event.message != WM_NCDESTROY) return;
    // An adapter lives as long as its window.
    const CWidgetBase* const adapter = GetWidget() ? nullptr : owner_;
    Unlink();
    delete adapter;
}

// Compared at each message, because a child gets no message of its own when one of its parents
// moves to another window.
void CNativeWidget::UpdateTopLevelWindow() {
    const HWND window = GetAncestor(GetWindow(), GA_ROOT);
    if (std::exchange(topLevelWindow_, window) != window) owner_->windowChangedEvent_.Notify();
}

bool CNativeWidget::PrepareEvent(CWin32NativeEvent& event) {
    if (!owner_) return false;
    switch (event.message) {
    case WM_SETCURSOR: {
        // Parents are offered this message for their children, too, and borders have cursors of
        // their own. So it is taken for the client area of this very window and nothing else.
        const bool isHere =
            reinterpret_cast<HWND>(event.wParam) == event.window && LOWORD(event.lParam) == HTCLIENT;
        const ICursor* const cursor = owner_->GetCursor();
        // An adapter without a cursor leaves the choice to the window it stands for; a widget
        // without one sets null.
        if (!isHere || (!cursor && !GetWidget())) return false;
        SetNativeCursor(cursor ? cursor->GetNativeHandle() : nullptr);
        event.result = true;
        return true;
    }
    case WM_NOTIFY: {
        const auto* const header = reinterpret_cast<const NMHDR*>(event.lParam);
        return header && Reflect(event, header->hwndFrom);
    }
    case WM_COMMAND:
        return Reflect(event, reinterpret_cast<HWND>(event.lParam));
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORSTATIC:
        // Without a brush the system has one.
        return Reflect(event, reinterpret_cast<HWND>(event.lParam)) && event.result;
    case WM_MOUSEMOVE: {
        // A child follows the mouse with the focus while its top-level window is the active one.
        // Otherwise moving the mouse across a window in the background would take the keyboard
        // away from another.
        if (owner_->IsFocusOnMouseOver() &&
            (!IsChildWindow(event.window) || topLevelWindow_ == GetActiveWindow()))
            owner_->SetFocus(true);
        // The system forgets the request once it has sent the message, so each move asks again.
        TRACKMOUSEEVENT tracking = {sizeof tracking, TME_HOVER | TME_LEAVE, event.window, HOVER_DEFAULT};
        TrackMouseEvent(&tracking);
        return false;
    }
    default:
        return false;
    }
}

// To controls of ours only: others would not know the message.
bool CNativeWidget::Reflect(CWin32NativeEvent& event, HWND control) {
    // WM_COMMAND, 0x111, reaches the control as 0xBC00 + 0x111 = 0xBD11. What the control answers
    // becomes the parent's result.
    if (control == event.window || !Find(control)) return false;
    event.result = SendMessageA(control, ReflectedMessage + event.message, event.wParam, event.lParam);
    return true;
}

void CNativeWidget::NotifyEvent(CWin32NativeEvent& event) {
    switch (event.message) {
    case WM_SHOWWINDOW:
        OnShow();
        break;
    case WM_DESTROY:
        owner_->destroyedEvent_.Notify();
        break;
    case WM_MOVE:
    case WM_SIZE: {
        const Core::C2DRectangle place(owner_->GetPosition(), owner_->GetSize());
        // Stored before the observers hear of it, so that a change made by one of them is compared
        // with the new place. OnPlace has run by now and still saw the old one.
        const Core::C2DRectangle last = std::exchange(lastPlace_, place);
        if (last.size != place.size) owner_->sizeChangedEvent_.Notify();
        if (owner_ && last.origin != place.origin) owner_->hostPositionChangedEvent_.Notify();
        break;
    }
    case WM_ENABLE:
        owner_->OnNativeEnabled(event.wParam == 1);
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS: {
        const bool focus = event.message == WM_SETFOCUS;
        // Reports changes and not messages: a second WM_SETFOCUS in a row is silent.
        if (std::exchange(hasFocus, focus) != focus) owner_->focusChangedEvent_.Notify();
        break;
    }
    case WM_MOUSEHOVER:
        owner_->hoverEvent_.Notify(CWin32PositionEvent(event).GetPosition());
        break;
    default:
        break;
    }
    if (owner_) owner_->inputEvent_.Notify(event);
}

void CNativeWidget::HandleEvent(CWin32NativeEvent& event) {
    // The left button takes focus and mouse before its handler runs, the right one afterwards.
    constexpr CMouseButton left = {MK_LBUTTON,
                                   &IMouseTarget::OnLeftButtonDown,
                                   &IMouseTarget::OnLeftButtonUp,
                                   &IMouseTarget::OnLeftClick,
                                   &IMouseTarget::OnLeftDoubleClick,
                                   false};
    constexpr CMouseButton right = {MK_RBUTTON,
                                    &IMouseTarget::OnRightButtonDown,
                                    &IMouseTarget::OnRightButtonUp,
                                    &IMouseTarget::OnRightClick,
                                    &IMouseTarget::OnRightDoubleClick,
                                    true};
    constexpr CMouseButton middle = {MK_MBUTTON, nullptr, nullptr, nullptr, nullptr, false};

    CWidget* const widget = GetWidget();
    // An adapter has no targets; its window does what it did before, and the observers hear of it
    // in NotifyEvent.
    if (!widget) return ProcessDefault(event);
    switch (event.message) {
    case WM_CREATE:
        ProcessDefault(event);
        // A window that is refused here ends without WM_DESTROY on some systems, and its owner would not hear
        // of it.
        isRefused_ = !widget->GetEventsTarget().OnCreate(CWin32OpenEvent({owner_->position_, owner_->size_}));
        return;
    case WM_DESTROY:
        ProcessDefault(event);
        return widget->GetEventsTarget().OnDestroy(CDummyEvent());
    case WM_MOVE:
    case WM_SIZE:
        return OnPlace(event);
    case WM_ENABLE:
        ProcessDefault(event);
        return widget->GetEventsTarget().OnEnable(CWin32EnableEvent(event));
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        return OnFocus(event);
    case WM_PAINT:
        return OnPaint(event);
    case WM_ERASEBKGND:
        // Without graphics there is nothing to draw with, and the default procedure erases.
        if (!widget->GetGraphics()) break;
        event.result = OnEraseBackground(reinterpret_cast<HDC>(event.wParam));
        return;
    case WM_PRINTCLIENT:
        if (!OnPrint(reinterpret_cast<HDC>(event.wParam))) break;
        return;
    case WM_NCHITTEST: {
        const Core::C2DPoint point = CWin32PositionEvent(event).GetPosition();
        // HTTRANSPARENT makes the system look for a window below. A window that holds the mouse is
        // exempt, a control of the system is judged as a whole, and one of ours by the point, so
        // that a click beside its shape goes through.
        if (GetCapture() == event.window ||
            (from_ == EFrom::SystemClass ? widget->IsMouseSensitive()
                                         : widget->IsPointInside(NativeScreenToWidget(event.window, point))))
            break;
        event.result = HTTRANSPARENT;
        return;
    }
    case WM_GETDLGCODE:
        if (!widget->HasOwnKeyboardTarget()) break;
        event.result = DLGC_WANTALLKEYS;
        return;
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_CHAR:
        return OnKey(event);
    case WM_HOTKEY:
        return widget->GetKeyboardTarget().OnHotKey(CWin32HotKeyEvent(event));
    case WM_MOUSEMOVE:
        return OnMouseMove(event);
    case WM_MOUSELEAVE:
        OnMouseLeave();
        break;
    case WM_MOUSEHOVER:
        return widget->GetMouseTarget().OnMouseHover(CWin32MouseEvent(event));
    case WM_MOUSEWHEEL:
        return widget->GetMouseTarget().OnMouseWheel(CWin32MouseWheelEvent(event));
    case WM_LBUTTONDOWN:
        return OnButtonDown(event, left);
    case WM_LBUTTONUP:
        return OnButtonUp(event, left);
    case WM_LBUTTONDBLCLK:
        return OnSecondPress(event, left);
    case WM_RBUTTONDOWN:
        return OnButtonDown(event, right);
    case WM_RBUTTONUP:
        return OnButtonUp(event, right);
    case WM_RBUTTONDBLCLK:
        return OnSecondPress(event, right);
    case WM_MBUTTONDOWN:
        return OnButtonDown(event, middle);
    case WM_MBUTTONUP:
        return OnButtonUp(event, middle);
    default:
        break;
    }
    ProcessDefault(event);
}

void CNativeWidget::OnPlace(CWin32NativeEvent& event) {
    ProcessDefault(event);
    CWidget* const widget = GetWidget();
    if (event.message == WM_SIZE) {
        const CWin32SizeEvent sizeEvent(event);
        // The drawing surface gets its new size before the widget hears of it, so that a handler
        // can draw at once.
        if (Graphics::I2DGraphics* const graphics = widget->GetGraphics())
            graphics->SetSize(sizeEvent.GetSize());
        widget->GetEventsTarget().OnSize(sizeEvent);
    } else {
        widget->GetEventsTarget().OnMove(CWin32PositionEvent(event));
    }
    if (!owner_ || !IsChildWindow(event.window)) return;
    // Both the new place and the old one look different.
    Invalidate(nullptr);
    // The old place as seen from the new one: after a move from 10 to 30 it begins at -20.
    // NotifyEvent replaces lastPlace_ only after this.
    const Core::C2DRectangle old(Core::C2DPoint() + (lastPlace_.origin - owner_->GetPosition()),
                                 lastPlace_.size);
    Invalidate(&old);
}

void CNativeWidget::OnFocus(CWin32NativeEvent& event) {
    // Controls of the system need it; others lose nothing.
    ProcessDefault(event);
    IKeyboardTarget& target = GetWidget()->GetKeyboardTarget();
    event.message == WM_SETFOCUS ? target.OnFocusGained(CEvent(&event)) : target.OnFocusLost(CEvent(&event));
}

// As in a dialog of the system: its buttons and fields leave alone what moves through it, accepts and
// dismisses.
bool CNativeWidget::UsesKey(const CWin32NativeEvent& event) const {
    if (from_ != EFrom::SystemClass) return false;
    // The control itself says what it needs. One that wants all keys, such as a field of several
    // lines, keeps Return and Tab as well.
    const LRESULT wanted = SendMessageA(event.window, WM_GETDLGCODE, 0, 0);
    if (wanted & DLGC_WANTALLKEYS) return true;
    // Tab, Return, Escape and Space have the same number as key and as character, so the tests
    // suit WM_KEYDOWN and WM_CHAR alike.
    if (event.wParam == VK_TAB || event.wParam == VK_RETURN || event.wParam == VK_ESCAPE) return false;
    // Letters go to a field, which asks for characters. A button does not, and gets just Space,
    // which presses it.
    return wanted & (DLGC_WANTARROWS | DLGC_WANTCHARS) || event.wParam == VK_SPACE;
}

void CNativeWidget::OnKey(CWin32NativeEvent& event) {
    const CWin32KeyEvent keyEvent(event);
    // Looking for the character may have served other messages.
    CWidget* const widget = GetWidget();
    if (!widget) return;
    IKeyboardTarget& target = widget->GetKeyboardTarget();
    // The widget's target is asked first, then the control of the system. What neither takes is
    // handed on towards the parent.
    const bool isWanted = target.WantsKey(keyEvent);
    if (!isWanted && UsesKey(event)) return ProcessDefault(event);
    HandOnKey(keyEvent, isWanted ? &target : nullptr, GetAncestor(event.window, GA_PARENT));
}

void CNativeWidget::OnMouseMove(CWin32NativeEvent& event) {
    // Shared by all widgets, as there is one mouse. Being weak, it does not keep a half alive
    // whose widget is gone.
    static std::weak_ptr<CWindowHook> lastUnderMouse;
    const CWin32MouseEvent mouseEvent(event);
    const auto tell = [&](CMouseButton::Handler handler) {
        if (CWidget* const widget = GetWidget()) (widget->GetMouseTarget().*handler)(mouseEvent);
    };
    // A button may have been released where nobody told.
    pressedButtons_ &= event.wParam;
    // While a button is held there are drags and neither enter nor leave, even if the mouse goes
    // outside.
    if (pressedButtons_) {
        tell(&IMouseTarget::OnMouseDrag);
    } else {
        // The system tells only after a while that the mouse has left.
        const auto last = std::static_pointer_cast<CNativeWidget>(lastUnderMouse.lock());
        lastUnderMouse = weak_from_this();
        if (last && last.get() != this) last->OnMouseLeave();
        // The leave handler of the other widget may have ended this one. The exchange lets a
        // widget be entered once until it is left.
        if (owner_ && !std::exchange(owner_->mouseOver_, true)) {
            tell(&IMouseTarget::OnMouseEnter);
            if (owner_) owner_->mouseOverChangedEvent_.Notify();
        }
        tell(&IMouseTarget::OnMouseMove);
    }
    // The control needs the moves for itself, for instance to select text.
    if (from_ == EFrom::SystemClass) ProcessDefault(event);
}

void CNativeWidget::OnMouseLeave() {
    CWidget* const widget = GetWidget();
    // Reached from WM_MOUSELEAVE and from the next widget under the mouse; whichever comes second
    // finds false and does nothing.
    if (!widget || !std::exchange(owner_->mouseOver_, false)) return;
    widget->GetMouseTarget().OnMouseLeave(CDummyEvent());
    if (owner_) owner_->mouseOverChangedEvent_.Notify();
}

void CNativeWidget::TakeMouse() {
    CWidget* const widget = GetWidget();
    if (!widget) return;
    if (widget->IsMouseSensitive()) widget->SetFocus(true);
    // With the capture, moves and the release arrive even outside the window. Setting the focus
    // has run handlers, so the widget is looked for again.
    if (GetWidget() && widget->HasOwnMouseTarget()) SetCapture(GetWindow());
}

void CNativeWidget::OnButtonDown(CWin32NativeEvent& event, const CMouseButton& button) {
    pressedButtons_ |= button.flag;
    if (!button.handlerFirst) TakeMouse();
    // Asked for after TakeMouse, whose change of focus may have destroyed the widget.
    CWidget* const widget = GetWidget();
    if (widget && button.onDown) (widget->GetMouseTarget().*button.onDown)(CWin32MouseEvent(event));
    if (button.handlerFirst) TakeMouse();
    if (!button.onDown) ProcessDefault(event);
}

// The framework has none, but a text of the system selects a word with it.
void CNativeWidget::OnSecondPress(CWin32NativeEvent& event, const CMouseButton& button) {
    // Kept apart from pressedButtons_, so that the second release is no click. Press, release,
    // press, release gives down, up, click, then up and double click.
    doubleClicks_ |= button.flag;
    if (!GetWidget()->HasOwnMouseTarget()) ProcessDefault(event);
}

void CNativeWidget::OnButtonUp(CWin32NativeEvent& event, const CMouseButton& button) {
    // Both are read before the bits are cleared; the handlers below then find the button released.
    const bool wasDown = pressedButtons_ & button.flag;
    const bool isDoubleClick = doubleClicks_ & button.flag;
    pressedButtons_ &= ~button.flag;
    doubleClicks_ &= ~button.flag;
    // The last button lets go. If left and right are held, 1 | 2 = 3, releasing the left leaves 2
    // and the mouse stays captured.
    if (!pressedButtons_ && GetWidget()->HasOwnMouseTarget()) ReleaseCapture();
    const CWin32MouseEvent mouseEvent(event);
    const auto tell = [&](CMouseButton::Handler handler) {
        CWidget* const widget = GetWidget();
        if (widget && handler) (widget->GetMouseTarget().*handler)(mouseEvent);
    };
    tell(button.onUp);
    // A release without a press here, as after a press in another window, is no click.
    if (wasDown) tell(button.onClick);
    if (isDoubleClick) tell(button.onDoubleClick);
    if (!button.onUp) ProcessDefault(event);
}

IWidget* GetOrCreateWidgetFor(NativeHandle view) {
    if (!IsWindow(ToWindow(view))) return nullptr;
    CWidgetBase* const widget = GetWidgetBaseFromView(view);
    if (widget) return widget;
    // Released to its window: ProcessEvent deletes the adapter at WM_NCDESTROY, so the caller must
    // not.
    auto adapter = std::make_unique<CWidgetAdapter>(view);
    // The system refuses windows of other threads. Nothing would ever end an adapter without a window.
    return adapter->IsCreated() ? adapter.release() : nullptr;
}

// Null for a window without a half, and for one whose owner is gone.
CWidgetBase* GetWidgetBaseFromView(NativeHandle view) {
    const auto half = CNativeWidget::Find(ToWindow(view));
    return half ? half->GetOwner() : nullptr;
}

} // namespace Brisk::GUI::Private
