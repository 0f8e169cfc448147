#include "platform/macos/gui/core/NativeWindow.h"

#include "core/LateDestruction.h"
#include "gui/core/Button.h"
#include "gui/core/Native.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/Text.h"
#include "platform/macos/gui/core/Views.h"

#include <utility>

namespace Brisk::GUI::Private {
namespace {

constexpr char HalfVariable[] = "m_GUIWindowBaseMember";

// A text field takes over what was typed, and lets go of the window.
void EndEditing(id window) { Send(window, "makeFirstResponder:", nullptr); }

id GetNotificationCenter() { return SendClass("NSNotificationCenter", "defaultCenter"); }

} // namespace

struct CNativeWindow::CObserver {
    CObserver(const char* notification, id observed, CActionTarget::Action action)
        : window(observed), target(std::move(action)) {
        Send(GetNotificationCenter(), "addObserver:selector:name:object:", target.Get(),
             CActionTarget::GetSelector(), GetSystemText(notification), window);
    }
    ~CObserver() { Send(GetNotificationCenter(), "removeObserver:", target.Get()); }

    // Not used once it has closed.
    const id window;
    const CActionTarget target;
};

// Each finds the half of its window. A window that has lost it behaves like one of the system.
struct CNativeWindow::CMethods {
    static void OnKey(id self, SEL selector, id event) {
        const Core::CCallFromOutside call(Core::CCallFromOutside::ByUser);
        const CRetained alive = CRetained::Share(self);
        CNativeMessage message(self, event, [=] { CallSuper(&OnKey, self, selector, event); });
        if (const auto half = Find(self))
            half->OnKey(message);
        else
            message.CallDefault();
    }

    static BOOL CanBecomeKeyWindow(id self, SEL) { return Find(self) != nullptr; }

    static void OnActivation(id self, SEL selector) {
        const Core::CCallFromOutside call;
        CallSuper(&OnActivation, self, selector);
        if (const auto half = Find(self)) half->OnActivation();
    }

    static BOOL ShouldClose(id self, SEL, id) {
        if (const auto half = Find(self)) half->closeRequested_ = true;
        return YES;
    }

    static id GetOwningWindow(id self, SEL) {
        const auto half = Find(self);
        return half ? half->GetParent() : nullptr;
    }

    static void OnDealloc(id self, SEL selector) {
        const Core::CCallFromOutside call;
        if (const auto half = Find(self)) half->OnClosed();
        CallSuper(&OnDealloc, self, selector);
    }
};

CNativeWindow::CNativeWindow() = default;
CNativeWindow::~CNativeWindow() = default;

std::shared_ptr<CNativeWindow> CNativeWindow::Find(id window) {
    auto* const half = static_cast<CNativeWindow*>(GetPointer(window, HalfVariable));
    return half ? half->shared_from_this() : nullptr;
}

id CNativeWindow::GetWindow() const { return owner_ ? static_cast<id>(owner_->native_) : nullptr; }

id CNativeWindow::GetParent() const {
    return parentObserver_ ? parentObserver_->window : Send<id>(GetWindow(), "parentWindow");
}

Class CNativeWindow::GetWindowClass(const char* superclass) const {
    return GetOrCreateClass(MakeUniqueClassName("CWindow") + "_" + superclass, superclass,
                            [](Class windowClass) {
                                AddPointer(windowClass, HalfVariable);
                                AddMethod(windowClass, "keyDown:", &CMethods::OnKey);
                                AddMethod(windowClass, "keyUp:", &CMethods::OnKey);
                                AddMethod(windowClass, "canBecomeKeyWindow", &CMethods::CanBecomeKeyWindow);
                                AddMethod(windowClass, "becomeKeyWindow", &CMethods::OnActivation);
                                AddMethod(windowClass, "resignKeyWindow", &CMethods::OnActivation);
                                AddMethod(windowClass, "windowShouldClose:", &CMethods::ShouldClose);
                                AddMethod(windowClass, OwningWindowSelector, &CMethods::GetOwningWindow);
                                AddMethod(windowClass, "dealloc", &CMethods::OnDealloc);
                            });
}

bool CNativeWindow::Create(id parent, const char* windowClass, long style) {
    Destroy();
    if (!GetApplication()) return false;
    const CAutoreleasePool pool;
    const auto keepHalf = shared_from_this();
    const Core::C2DRectangle rectangle(owner_->position_, owner_->size_);
    const auto content = SendClass<NSRect>(
        "NSWindow", "contentRectForFrameRect:styleMask:", CSpace::OfScreen().ToNative(rectangle), style);
    constexpr int buffered = 2;
    // It holds itself until it is closed.
    const id window =
        Send<id>(Send<id>(reinterpret_cast<id>(GetWindowClass(windowClass)), "alloc"),
                 "initWithContentRect:styleMask:backing:defer:", content, style, buffered, true);
    if (!window) return false;
    const CRetained alive = CRetained::Share(window);
    Send(window, "setReleasedWhenClosed:", true);
    SetNativeWindowPosition(window, rectangle.origin);
    SetNativeWindowTitle(window, owner_->title_.GetString());
    SetNativeWindowAlpha(window, owner_->alpha_);
    Send(window, "setAutorecalculatesKeyViewLoop:", true);

    SetPointer(window, HalfVariable, this);
    owner_->native_ = window;
    threadInvoker.SetThread(SendClass("NSThread", "currentThread"));
    timerProvider.SetRunLoop(SendClass("NSRunLoop", "currentRunLoop"));
    observers_.push_back(Observe("NSWindowDidResizeNotification", window, &CNativeWindow::OnResized));
    observers_.push_back(Observe("NSWindowDidMoveNotification", window, &CNativeWindow::OnMoved));
    observers_.push_back(Observe("NSWindowWillCloseNotification", window, &CNativeWindow::OnClosing));
    SetParent(parent);
    ShowNativeWindow(window, owner_->visible_);
    if (CWindow* const widget = GetCreatable();
        widget && !widget->GetEventsTarget().OnCreate(COSXOpenEvent(rectangle)))
        Destroy();
    if (!GetWindow()) return false;
    // A window that is created once more has the default button of the last time.
    if (IButton* const button = owner_->GetDefaultButtonManager().GetDefaultButton())
        button->SetDefault(true);
    return true;
}

void CNativeWindow::Destroy() {
    const id window = GetWindow();
    if (!window) return;
    const auto keepHalf = shared_from_this();
    const CRetained alive = CRetained::Share(window);
    CloseNativeWindow(window);
    if (GetWindow() == window) OnClosed();
}

void CNativeWindow::ForgetOwner() {
    const id window = GetWindow();
    Unlink();
    owner_ = nullptr;
    EndEditing(window);
    CloseNativeWindow(window);
}

void CNativeWindow::Unlink() {
    threadInvoker.SetThread(nullptr);
    threadInvoker.ClearPending();
    timerProvider.SetRunLoop(nullptr);
    observers_.clear();
    parentObserver_.reset();
    closeRequested_ = false;
    SetPointer(GetWindow(), HalfVariable, nullptr);
    owner_->native_ = nullptr;
}

void CNativeWindow::SetParent(id parent) {
    parentObserver_.reset();
    const id window = GetWindow();
    Send(Send<id>(window, "parentWindow"), "removeChildWindow:", window);
    if (!window || !parent) return;
    parentObserver_ = Observe("NSWindowWillCloseNotification", parent, &CNativeWindow::Destroy);
    const auto level = Send<long>(parent, "level");
    if (Send<long>(window, "level") < level) Send(window, "setLevel:", level);
}

// Not with the system's own modal loop: it ends when anybody stops any, and does not notice all that timers
// do.
void CNativeWindow::RunModal() {
    const id window = GetWindow();
    if (!window) return;
    const CAutoreleasePool pool;
    const auto keepHalf = shared_from_this();
    const CRetained alive = CRetained::Share(window);
    const id application = GetApplication();
    void* const session = Send<void*>(application, "beginModalSessionForWindow:", window);
    while (GetWindow() == window) {
        const CAutoreleasePool turnPool;
        Send<long>(application, "runModalSession:", session);
        if (GetWindow() == window)
            Send<bool>(SendClass("NSRunLoop", "currentRunLoop"),
                       "runMode:beforeDate:", GetSystemText("NSModalPanelRunLoopMode"),
                       SendClass("NSDate", "dateWithTimeIntervalSinceNow:", 0.02));
    }
    Send(application, "endModalSession:", session);
}

std::unique_ptr<CNativeWindow::CObserver> CNativeWindow::Observe(const char* notification, id window,
                                                                 void (CNativeWindow::*handler)()) {
    return std::make_unique<CObserver>(notification, window, [this, handler](id) {
        const auto keepHalf = shared_from_this();
        (this->*handler)();
    });
}

CWindow* CNativeWindow::GetCreatable() const { return dynamic_cast<CWindow*>(owner_); }

void CNativeWindow::NotifyInput(INativeEvent* event) {
    if (owner_) owner_->inputEvent_.Notify(CEvent(event));
}

void CNativeWindow::OnKey(CNativeMessage& message) {
    const COSXKeyEvent event(message);
    const bool isDown = GetType(message.GetNSEvent()) == EEventType::KeyDown;
    if (isDown && event.GetKeyCode() == EKeyCode::Escape && owner_->closeOnEscape_) return Destroy();
    if (CWindow* const widget = GetCreatable()) {
        IKeyboardTarget& target = widget->GetKeyboardTarget();
        if (target.WantsKey(event)) return isDown ? target.OnKeyDown(event) : target.OnKeyUp(event);
    }
    // The host gets what is typed in a dialog of the plug-in. A key that comes back is nobody's.
    const id parent = GetParent();
    if (!parent || std::exchange(isForwardingKey_, true)) return message.CallDefault();
    Send(parent, "sendEvent:", message.GetNSEvent());
    isForwardingKey_ = false;
}

void CNativeWindow::OnActivation() { owner_->focusChangedEvent_.Notify(); }

void CNativeWindow::OnResized() {
    owner_->GetSize();
    owner_->GetPosition();
    owner_->movedEvent_.Notify();
    if (owner_) owner_->sizeChangedEvent_.Notify();
    NotifyInput(nullptr);
}

void CNativeWindow::OnMoved() {
    owner_->GetPosition();
    owner_->movedEvent_.Notify();
    NotifyInput(nullptr);
}

// Whoever hears of the text may want to close the window, which then has closed already.
void CNativeWindow::OnClosing() {
    const id window = GetWindow();
    OnClosed();
    EndEditing(window);
}

void CNativeWindow::OnClosed() {
    if (std::exchange(closeRequested_, false)) owner_->closedByUserEvent_.Notify();
    if (owner_) owner_->destroyedEvent_.Notify();
    if (CWindow* const widget = GetCreatable()) widget->GetEventsTarget().OnDestroy(CDummyEvent());
    NotifyInput(nullptr);
    if (owner_) Unlink();
}

} // namespace Brisk::GUI::Private
