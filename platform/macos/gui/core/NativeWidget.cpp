/*
 * Joins a framework widget to a system view through a half that both sides can reach. A view made
 * by Create gets a runtime class with a pointer to its half; an existing view is adopted by
 * swapping its class, and its half is found in a locked map. The methods in CMethods take the
 * system's calls, find the half and pass input, focus, frame and drawing on to the widget, or
 * leave them to the superclass. A handler may end the widget, so code that goes on after one looks
 * for the owner again; Unlink cuts the ties.
 */
#include "platform/macos/gui/core/NativeWidget.h"

#include "core/LateDestruction.h"
#include "core/Lock.h"
#include "core/system/CriticalSection.h"
#include "gui/core/Native.h"
#include "gui/core/Widget.h"
#include "gui/core/WidgetAdapter.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Drawing.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/Text.h"
#include "platform/macos/gui/core/Views.h"

#include <map>

namespace Brisk::GUI::Private {
namespace {

// The paint buffer mode that keeps a bitmap between two drawings.
constexpr int KeptBuffer = 2;

// Leads from a view to its half.
constexpr char HalfVariable[] = "m_GUIWidgetBaseMember";

// An object that exists already cannot get a variable. Made before the list of adapters, it outlives them.
struct CAdoptedViews {
    // Guards the map, which Adopt and Unlink change and Find reads.
    System::CCriticalSection lock;
    // Neither views nor halves are owned here, so Unlink has to erase the entry before one of them
    // goes.
    std::map<id, CNativeWidget*> halves;
};

CAdoptedViews& GetAdoptedViews() {
    static CAdoptedViews views;
    return views;
}

id GetNotificationCenter() { return SendClass("NSNotificationCenter", "defaultCenter"); }

// Without them the system's window tells the view under the mouse of each move.
constexpr char AddTrackingAreaSelector[] = "addTrackingArea:";

// What lies under the mouse in the window of the view.
bool IsUnderMouse(id view, id event) {
    // Starts at the topmost view, so that whatever lies over this view is found instead. A
    // sub-view under the mouse also gives false, as only the view itself counts.
    id root = view;
    while (const id parent = Send<id>(root, "superview"))
        root = parent;
    const auto point = Send<NSPoint>(event, "locationInWindow");
    return Send<id>(root, "hitTest:", Send<NSPoint>(root, "convertPoint:fromView:", point, nullptr)) == view;
}

// What the user does with the mouse besides its buttons asks for nothing.
int GetUserTurns(id event) {
    switch (GetType(event)) {
    case EEventType::LeftMouseDown:
    case EEventType::LeftMouseUp:
    case EEventType::RightMouseDown:
    case EEventType::RightMouseUp:
    case EEventType::KeyDown:
    case EEventType::KeyUp:
        return Core::CCallFromOutside::ByUser;
    default:
        return Core::CCallFromOutside::ByItself;
    }
}

// Lets OnMouseButton serve both buttons with the same code: member pointers pick the button's
// state and its handlers.
struct CButtonEvents {
    using Handler = void (IMouseTarget::*)(const IMouseEvent&);

    bool CButtonStates::*state;
    Handler onDown, onUp, onClick, onDoubleClick;
};

constexpr CButtonEvents LeftButton = {&CButtonStates::left, &IMouseTarget::OnLeftButtonDown,
                                      &IMouseTarget::OnLeftButtonUp, &IMouseTarget::OnLeftClick,
                                      &IMouseTarget::OnLeftDoubleClick};
constexpr CButtonEvents RightButton = {&CButtonStates::right, &IMouseTarget::OnRightButtonDown,
                                       &IMouseTarget::OnRightButtonUp, &IMouseTarget::OnRightClick,
                                       &IMouseTarget::OnRightDoubleClick};

} // namespace

// Each finds the half of its view. A view that has lost its widget behaves like one of the system.
struct CNativeWidget::CMethods {
    static void OnInput(id self, SEL selector, id event) {
        const Core::CCallFromOutside call(GetUserTurns(event));
        // A handler may remove the view. This reference, and the shared pointer to the half below,
        // keep both alive until the call is over.
        const CRetained alive = CRetained::Share(self);
        const auto half = Find(self);
        // One method serves all the input selectors, so the default action has to carry the
        // selector that was really called.
        CNativeMessage message(self, event, [=] { CallSuper(&OnInput, self, selector, event); });
        if (!half) return message.CallDefault();
        half->OnInput(message);
        half->NotifyInput(&message);
    }

    static void OnMouseMoved(id self, SEL, id event) {
        const Core::CCallFromOutside call(Core::CCallFromOutside::ByItself);
        if (const auto half = Find(self)) half->OnTracking(event);
    }

    static id OnHitTest(id self, SEL selector, NSPoint point) {
        const id hit = CallSuper(&OnHitTest, self, selector, point);
        const auto half = Find(self);
        const CWidget* const widget = half ? half->GetWidget() : nullptr;
        // Only a hit on the view itself is tested further. A sub-view has already decided for
        // itself, and an adapter has no shape of its own.
        if (hit != self || !widget) return hit;
        // The system hands over the point in the coordinates of the superview.
        const auto inside = Send<NSPoint>(self, "convertPoint:fromView:", point, Send<id>(self, "superview"));
        // Null lets the system look on behind the view where the widget's shape leaves it open.
        return widget->IsPointInside(CSpace::Of(self).FromMouse(inside)) ? hit : nullptr;
    }

    static BOOL AcceptsFirstResponder(id self, SEL selector) {
        const auto half = Find(self);
        CWidget* const widget = half ? half->GetWidget() : nullptr;
        // A widget with a keyboard or mouse target of its own takes the focus even where the
        // superclass would refuse it.
        return (widget && (widget->HasOwnKeyboardTarget() || widget->HasOwnMouseTarget())) ||
               (half && CallSuper(&AcceptsFirstResponder, self, selector));
    }

    // Serves both becomeFirstResponder and resignFirstResponder. The superclass is asked only when
    // the default of the message is called, and its reply lands in the local answer, which the
    // half reads by reference after its handlers have run.
    template <bool Focus>
    static BOOL OnFocus(id self, SEL selector) {
        const Core::CCallFromOutside call;
        const CRetained alive = CRetained::Share(self);
        // Who loses the focus, or gets it, may take the view away. The window would keep its bare address.
        const auto isThere = [self] { return !Focus || Send<id>(self, "window"); };
        // Only gaining the focus needs a window; a view can lose it at any time.
        if (!isThere()) return false;
        const auto half = Find(self);
        if (!half) return CallSuper(&OnFocus<Focus>, self, selector);
        bool answer = false;
        CNativeMessage message(self, nullptr,
                               [&] { answer = CallSuper(&OnFocus<Focus>, self, selector) != NO; });
        // Looks at the window once more, since the handlers have run in between.
        return half->OnFocus(Focus, message, answer) && isThere();
    }

    static BOOL CanBecomeKeyView(id self, SEL) {
        const auto half = Find(self);
        return !half || half->acceptsKeyView;
    }

    // The click that activates a window also reaches a view that has a half, instead of only
    // raising the window.
    static BOOL AcceptsFirstMouse(id self, SEL, id) { return Find(self) != nullptr; }

    static void OnDealloc(id self, SEL selector) {
        const Core::CCallFromOutside call;
        // The view counts its last reference already: nobody may take another one.
        const auto half = Find(self);
        // Comes before the superclass, while the view can still be used to undo tracking and the
        // link.
        if (half) half->OnDestroyed();
        // An adapter lives as long as its view.
        const CWidgetBase* const adapter = half && !half->GetWidget() ? half->GetOwner() : nullptr;
        // After this the view must not be touched. The half lives on through the shared pointer,
        // and the adapter until the next line.
        CallSuper(&OnDealloc, self, selector);
        delete adapter;
    }

    static void SetHidden(id self, SEL selector, BOOL hidden) {
        const Core::CCallFromOutside call;
        // The superclass goes first, because OnHidden asks the view for its new state.
        CallSuper(&SetHidden, self, selector, hidden);
        if (const auto half = Find(self)) half->OnHidden();
    }

    static void SetEnabled(id self, SEL selector, BOOL enabled) {
        const Core::CCallFromOutside call;
        CallSuper(&SetEnabled, self, selector, enabled);
        if (const auto half = Find(self)) half->OnEnabled(enabled);
    }

    static void OnMovedToWindow(id self, SEL selector) {
        const Core::CCallFromOutside call;
        CallSuper(&OnMovedToWindow, self, selector);
        if (const auto half = Find(self)) half->OnMovedToWindow();
    }

    static void SetShouldNotMove(id self, SEL, BOOL shouldNotMove) {
        if (const auto half = Find(self)) half->shouldNotMove_ = shouldNotMove;
    }

    // The address of this method matters too: OnFrame compares it with what the view's class
    // answers.
    static BOOL ShouldNotMove(id self, SEL) {
        const auto half = Find(self);
        return !half || half->shouldNotMove_;
    }

    static void OnDraw(id self, SEL selector, NSRect rectangle) {
        const Core::CCallFromOutside call;
        CNativeMessage message(self, nullptr, [=] { CallSuper(&OnDraw, self, selector, rectangle); });
        if (const auto half = Find(self)) half->OnDraw(message, rectangle);
    }

    static BOOL IsOpaque(id self, SEL selector) {
        const auto half = Find(self);
        return half && half->GetOwner() ? !half->GetOwner()->IsTransparent()
                                        : CallSuper(&IsOpaque, self, selector);
    }
};

// Tries the view's own variable first and then the map, where adopted views are. The shared
// pointer returned keeps the half alive even if a handler ends the widget during the call.
std::shared_ptr<CNativeWidget> CNativeWidget::Find(id view) {
    auto* half = static_cast<CNativeWidget*>(GetPointer(view, HalfVariable));
    if (!half) {
        CAdoptedViews& adopted = GetAdoptedViews();
        const Core::CAutoLock lock(adopted.lock);
        const auto entry = adopted.halves.find(view);
        if (entry != adopted.halves.end()) half = entry->second;
    }
    return half ? half->shared_from_this() : nullptr;
}

id CNativeWidget::GetView() const { return owner_ ? static_cast<id>(owner_->native_) : nullptr; }

// Null for an adapter as well as for no owner, which is how the code tells a real widget from an
// adopted view.
CWidget* CNativeWidget::GetWidget() const { return dynamic_cast<CWidget*>(owner_); }

Class CNativeWidget::GetViewClass(const char* superclass, const char* name, bool adopted) const {
    // The superclass is part of the name, since the same widget name over two superclasses needs
    // two classes.
    return GetOrCreateClass(MakeUniqueClassName(name) + "_" + superclass, superclass, [&](Class viewClass) {
        for (const char* const selector :
             {"mouseDown:", "mouseDragged:", "mouseUp:", "rightMouseDown:", "rightMouseDragged:",
              "rightMouseUp:", "otherMouseDown:", "otherMouseDragged:", "otherMouseUp:", "keyDown:", "keyUp:",
              "flagsChanged:", "scrollWheel:"})
            AddMethod(viewClass, selector, &CMethods::OnInput);
        AddMethod(viewClass, "becomeFirstResponder", &CMethods::OnFocus<true>);
        AddMethod(viewClass, "resignFirstResponder", &CMethods::OnFocus<false>);
        AddMethod(viewClass, "canBecomeKeyView", &CMethods::CanBecomeKeyView);
        AddMethod(viewClass, "dealloc", &CMethods::OnDealloc);
        AddMethod(viewClass, "setHidden:", &CMethods::SetHidden);
        AddMethod(viewClass, "setEnabled:", &CMethods::SetEnabled);
        AddMethod(viewClass, "viewDidMoveToWindow", &CMethods::OnMovedToWindow);
        AddMethod(viewClass, SetShouldNotMoveSelector, &CMethods::SetShouldNotMove);
        AddMethod(viewClass, ShouldNotMoveSelector, &CMethods::ShouldNotMove);
        // An adopted view keeps its own drawing, hit testing and opacity, and gets no variable.
        if (adopted) return;
        // Where the system has tracking areas, moves reach the mouse observer, and this method
        // would be a second way for them.
        if (!class_respondsToSelector(GetClassByName(superclass), sel_registerName(AddTrackingAreaSelector)))
            AddMethod(viewClass, "mouseMoved:", &CMethods::OnMouseMoved);
        AddMethod(viewClass, "hitTest:", &CMethods::OnHitTest);
        AddMethod(viewClass, "acceptsFirstResponder", &CMethods::AcceptsFirstResponder);
        AddMethod(viewClass, "acceptsFirstMouse:", &CMethods::AcceptsFirstMouse);
        AddMethod(viewClass, "drawRect:", &CMethods::OnDraw);
        AddMethod(viewClass, "isOpaque", &CMethods::IsOpaque);
        AddPointer(viewClass, HalfVariable);
        AddMethods(viewClass);
    });
}

// GetViewClass comes here last, and only for views made by Create.
void CNativeWidget::AddMethods(Class) const {}

// Ends a former view first, even when the new one then fails. True means that the widget has a
// view at the end, which may be another one than the one made here, as handlers can replace it.
bool CNativeWidget::Create(NativeHandle parent) {
    Destroy();
    const id parentView = AsView(parent);
    if (!parentView) return false;
    const CAutoreleasePool pool;
    // The handlers below may delete the owner, and this half must last until the end of the
    // method.
    const auto keepHalf = shared_from_this();
    const Core::C2DRectangle rectangle(owner_->position_, owner_->size_);
    const CRetained view(
        Send<id>(Send<id>(reinterpret_cast<id>(GetViewClass(viewClass_, className_, false)), "alloc"),
                 "initWithFrame:", CSpace::Of(parentView).ToNative(rectangle)));
    if (!view.Get()) return false;
    // The view does not know its half yet, so setting the state the widget already has sends no
    // events.
    SetNativeWidgetVisible(view.Get(), owner_->visible_);
    SetNativeWidgetEnabled(view.Get(), owner_->enabled_);
    Send(view.Get(), "setAlphaValue:", owner_->alpha_);

    SetPointer(view.Get(), HalfVariable, this);
    owner_->native_ = view.Get();
    Bind();
    // Adding the view may call OnMovedToWindow at once, so the half, native_ and the thread have
    // to be set before.
    Send(parentView, "addSubview:", view.Get());
    // Adding may already have ended the view, so OnCreate is asked only if there is one. When it
    // refuses, only the view made here is destroyed, not one that a handler put in its place.
    if (GetView() && !OnCreate() && GetView() == view.Get()) Destroy();
    // Meanwhile it may have ended, or got another view, which is complete.
    if (GetView() != view.Get()) return GetView();

    StartTracking();
    lastSize_ = owner_->GetSize();
    lastPosition_ = owner_->GetPosition();
    // The last size and position are already the current ones, so OnFrame tells the widget's
    // target both but leaves out the changed events. The one for the size follows here, if the
    // owner is still there.
    OnFrame();
    if (owner_) owner_->sizeChangedEvent_.Notify();
    return GetView();
}

void CNativeWidget::Destroy() {
    const id view = GetView();
    if (!view) return;
    const auto keepHalf = shared_from_this();
    const CRetained alive = CRetained::Share(view);
    DestroyNativeWidget(view);
    // The reference above keeps the view from being deallocated before this point. If it is still
    // linked, nobody has told its end yet; OnDestroyed does so and unlinks it, so that the later
    // dealloc finds no half and tells nothing twice.
    if (GetView() == view) OnDestroyed();
}

void CNativeWidget::ForgetOwner() {
    const id view = GetView();
    // Read before Unlink, which clears formerClass_. An adopted view belongs to others and is not
    // destroyed.
    const bool isOwnView = !formerClass_;
    // Unlinks before the view is destroyed, so that its dealloc finds no half and sends nothing to
    // an owner that is going.
    Unlink();
    owner_ = nullptr;
    if (isOwnView) DestroyNativeWidget(view);
}

void CNativeWidget::Adopt(id view) {
    // A view that has a half already is left alone, so that it never gets a second one.
    if (!view || Find(view)) return;
    CAdoptedViews& adopted = GetAdoptedViews();
    const Class viewClass = GetViewClass(GetClassName(object_getClass(view)), "GUIWidgetAdapter", true);
    // Asked before the class is swapped, because afterwards CanBecomeKeyView would answer with
    // this very field.
    acceptsKeyView = Send<bool>(view, "canBecomeKeyView");
    owner_->native_ = view;
    lastSize_ = owner_->GetSize();
    lastPosition_ = owner_->GetPosition();
    {
        const Core::CAutoLock lock(adopted.lock);
        // Entered before the class is swapped, so that the new methods find the half from their
        // first call on.
        adopted.halves[view] = this;
    }
    // Also marks the view as adopted: Unlink gives this class back, and ForgetOwner then spares
    // the view.
    formerClass_ = SetObjectClass(view, viewClass);
    Bind();
    StartTracking();
}

// Ends everything between the view and this half.
void CNativeWidget::Unlink() {
    // Posted commands and timers are stopped first, and even without a view, since they lead to
    // this half.
    threadInvoker.SetThread(nullptr);
    threadInvoker.ClearPending();
    timerProvider.SetRunLoop(nullptr);
    refreshPending_ = false;
    hasFocus = false;
    shouldNotMove_ = false;
    const id view = GetView();
    if (!view) return;
    EndNativeMenuOver(view);
    OnUnlink();
    StopTracking();
    if (formerClass_) {
        // Another module may have put its class on top of this one, which then stays and does nothing.
        const bool isLast = class_getSuperclass(object_getClass(view)) == formerClass_;
        // With another class on top, setting the former one would take that class off as well.
        if (isLast) SetObjectClass(view, formerClass_);
        formerClass_ = nullptr;
        CAdoptedViews& adopted = GetAdoptedViews();
        const Core::CAutoLock lock(adopted.lock);
        adopted.halves.erase(view);
    } else {
        SetPointer(view, HalfVariable, nullptr);
    }
    // Comes last, because StopTracking still reaches the view through native_.
    owner_->native_ = nullptr;
}

// Ties commands and timers to the thread that calls Create or Adopt, whose run loop then serves
// them.
void CNativeWidget::Bind() {
    threadInvoker.SetThread(SendClass("NSThread", "currentThread"));
    timerProvider.SetRunLoop(SendClass("NSRunLoop", "currentRunLoop"));
}

void CNativeWidget::StartTracking() {
    const id view = GetView();
    frameObserver_.emplace([this](id) { OnFrame(); });
    // Asks for the changes of this view only. The notification center does not keep its observer
    // alive, so StopTracking has to remove it before letting it go.
    Send(GetNotificationCenter(), "addObserver:selector:name:object:", frameObserver_->Get(),
         CActionTarget::GetSelector(), GetSystemText("NSViewFrameDidChangeNotification"), view);
    Send(view, "setPostsFrameChangedNotifications:", true);
    mouseObserver_.emplace([this](id event) { OnTracking(event); });
    UpdateTrackingArea();
}

void CNativeWidget::StopTracking() {
    // The frame observer stands for the whole tracking: without it there is nothing to undo.
    if (!frameObserver_) return;
    Send(GetNotificationCenter(), "removeObserver:", frameObserver_->Get());
    frameObserver_.reset();
    if (trackingArea_.Get()) Send(GetView(), "removeTrackingArea:", trackingArea_.Get());
    trackingArea_ = {};
    if (trackingTag_) Send(GetView(), "removeTrackingRect:", std::exchange(trackingTag_, 0));
    // Goes after the area and the rectangle, which send their events to it but do not keep it
    // alive.
    mouseObserver_.reset();
}

// A tracking area follows the view by itself and is made once. A tracking rectangle stays where it
// was set, so OnFrame and OnMovedToWindow come here to replace it.
void CNativeWidget::UpdateTrackingArea() {
    const id view = GetView();
    // Without the observer tracking has not begun, as when the view is added to its parent before
    // StartTracking.
    if (!mouseObserver_ || trackingArea_.Get()) return;
    const auto bounds = Send<NSRect>(view, "bounds");
    if (Send<bool>(view, "respondsToSelector:", sel_registerName(AddTrackingAreaSelector))) {
        constexpr int enteredAndExited = 1, moved = 2, inActiveApplication = 0x40, followsView = 0x200,
                      alsoWhileDragging = 0x400;
        trackingArea_ = Make("NSTrackingArea", "initWithRect:options:owner:userInfo:", bounds,
                             enteredAndExited | moved | inActiveApplication | followsView | alsoWhileDragging,
                             mouseObserver_->Get(), nullptr);
        return Send(view, AddTrackingAreaSelector, trackingArea_.Get());
    }
    // Tells when the mouse leaves the view.
    if (trackingTag_) Send(view, "removeTrackingRect:", trackingTag_);
    // Tells the system whether the mouse is inside already, so that leaving is reported even if it
    // was never seen to enter.
    trackingTag_ = Send<long>(view, "addTrackingRect:owner:userData:assumeInside:", bounds,
                              mouseObserver_->Get(), nullptr, owner_->IsMouseOver());
    // A window sends no moves unless it is asked to. The view may not have a window yet;
    // OnMovedToWindow repeats this when it gets one.
    Send(Send<id>(view, "window"), "setAcceptsMouseMovedEvents:", true);
}

void CNativeWidget::Invalidate(const Core::C2DRectangle* rectangle) {
    const id view = GetView();
    if (!view) return;
    if (rectangle)
        Send(view, "setNeedsDisplayInRect:", CSpace::Of(view).ToNative(*rectangle));
    else
        Send(view, "setNeedsDisplay:", true);
    // Keeps at most one refresh on its way, however many areas are invalidated. The flag takes the
    // result of Post, so that a post that failed is tried again next time.
    if (postsRefresh && !refreshPending_) refreshPending_ = threadInvoker.Post(&refreshCommand_, false);
}

void CNativeWidget::Refresh() {
    // Cleared before drawing, so that an Invalidate made while drawing can post the next refresh.
    refreshPending_ = false;
    Send(GetView(), "displayIfNeeded");
}

bool CNativeWidget::IsOpaqueByDefault() const {
    const id view = GetView();
    // Goes past IsOpaque to the superclass, since IsOpaque itself would ask the owner.
    return view && CallSuper(&CMethods::IsOpaque, view, sel_registerName("isOpaque"));
}

void CNativeWidget::SetPaintBufferMode(int mode) {
    paintBufferMode_ = mode;
    // Only the kept mode uses the bitmap, so the other modes give its memory back.
    if (mode != KeptBuffer) buffer_.reset();
}

// Needs a CWidget as its owner. False makes Create destroy the view again.
bool CNativeWidget::OnCreate() {
    return GetWidget()->GetEventsTarget().OnCreate(
        COSXOpenEvent(Core::C2DRectangle(owner_->GetPosition(), owner_->GetSize())));
}

// The view is still linked while the handlers run. They may delete the owner, so it is unlinked
// here only if the owner is left; the callers hold the half meanwhile.
void CNativeWidget::OnDestroyed() {
    owner_->destroyedEvent_.Notify();
    if (CWidget* const widget = GetWidget()) widget->GetEventsTarget().OnDestroy(CDummyEvent());
    NotifyInput(nullptr);
    if (owner_) Unlink();
}

void CNativeWidget::OnFrame() {
    const auto keepHalf = shared_from_this();
    const Core::C2DSize size = owner_->GetSize();
    const Core::C2DPoint position = owner_->GetPosition();
    const bool sizeChanged = size != lastSize_;
    const bool positionChanged = position != lastPosition_;
    // Several modules may have their class on the view; one of them moves the children.
    const id view = GetView();
    // Only the module whose class is topmost finds its own function here, so the children are
    // moved once and not once for each module. They move by the old and the new height, so this
    // comes before lastSize_ is set.
    if (class_getMethodImplementation(object_getClass(view), sel_registerName(ShouldNotMoveSelector)) ==
        reinterpret_cast<IMP>(reinterpret_cast<Function>(&CMethods::ShouldNotMove)))
        MoveChildrenWithTop(view, lastSize_.height, size.height);
    // Stored before the handlers run, so that a handler that changes the frame again is compared
    // with these values.
    lastSize_ = size;
    lastPosition_ = position;
    UpdateTrackingArea();
    OnFrameChanged();
    if (owner_ && sizeChanged) owner_->sizeChangedEvent_.Notify();
    if (owner_ && positionChanged) owner_->hostPositionChangedEvent_.Notify();
    NotifyInput(nullptr);
}

void CNativeWidget::OnFrameChanged() {
    // The widget is looked up for each call, because OnSize may end it before OnMove.
    if (CWidget* const widget = GetWidget()) widget->GetEventsTarget().OnSize(COSXSizeEvent(lastSize_));
    if (CWidget* const widget = GetWidget())
        widget->GetEventsTarget().OnMove(COSXPositionEvent(lastPosition_));
}

void CNativeWidget::OnMovedToWindow() {
    UpdateTrackingArea();
    owner_->windowChangedEvent_.Notify();
}

void CNativeWidget::OnHidden() {
    // Asks for the view's own state; a hidden parent does not count.
    const bool visible = !Send<bool>(GetView(), "isHidden");
    // The exchange gives the old state, so hiding a hidden view tells nothing.
    if (owner_->visible_.exchange(visible) != visible) owner_->visibilityChangedEvent_.Notify();
}

void CNativeWidget::OnEnabled(bool enabled) {
    if (CWidget* const widget = GetWidget()) widget->GetEventsTarget().OnEnable(COSXEnableEvent(enabled));
    if (owner_) owner_->OnNativeEnabled(enabled);
}

bool CNativeWidget::OnFocus(bool focus, CNativeMessage& message, const bool& answer) {
    if (focus) PrepareForFocus();
    // A widget's handler decides whether the system's own action runs, by calling the default of
    // the message or not. For an adapter it runs in any case.
    if (CWidget* const widget = GetWidget()) {
        IKeyboardTarget& target = widget->GetKeyboardTarget();
        const CEvent event(&message);
        focus ? target.OnFocusGained(event) : target.OnFocusLost(event);
    } else {
        message.CallDefault();
    }
    // A view that has gone can always lose the focus, and never have it.
    if (!GetView()) return !focus;
    CWidget* const widget = GetWidget();
    // A refusal by the superclass, or a default that was never called, stops the change, except
    // for a widget with a target of its own.
    if (!answer && !(widget && (widget->HasOwnKeyboardTarget() || widget->HasOwnMouseTarget()))) return false;
    SetHasFocus(focus);
    // The event sent by SetHasFocus may have ended the view too, so the rule from above holds once
    // more.
    return GetView() || !focus;
}

void CNativeWidget::SetHasFocus(bool focus) {
    // Tells only a real change. Unlink clears the field directly, without an event.
    if (owner_ && std::exchange(hasFocus, focus) != focus) owner_->focusChangedEvent_.Notify();
}

void CNativeWidget::NotifyInput(INativeEvent* event) {
    if (owner_) owner_->inputEvent_.Notify(CEvent(event));
}

void CNativeWidget::OnInput(CNativeMessage& message) {
    CWidget* const widget = GetWidget();
    // The view of an adapter keeps the system's behaviour for its input.
    if (!widget || !message.GetNSEvent()) return message.CallDefault();
    const EEventType type = GetType(message.GetNSEvent());
    switch (type) {
    case EEventType::LeftMouseDown:
    case EEventType::LeftMouseUp:
    case EEventType::RightMouseDown:
    case EEventType::RightMouseUp:
        return OnMouseButton(message);
    case EEventType::LeftMouseDragged:
    case EEventType::RightMouseDragged:
    // Of the other buttons only drags are told; their presses and releases go to the system.
    case EEventType::OtherMouseDragged:
        return widget->GetMouseTarget().OnMouseDrag(COSXMouseEvent(message, buttons_));
    case EEventType::ScrollWheel:
        return widget->GetMouseTarget().OnMouseWheel(COSXMouseWheelEvent(message));
    case EEventType::KeyDown:
    case EEventType::KeyUp: {
        const COSXKeyEvent event(message);
        IKeyboardTarget& target = widget->GetKeyboardTarget();
        // A key that the target does not want goes to the superclass, which can pass it on to the
        // next responder.
        if (!target.WantsKey(event)) return message.CallDefault();
        return type == EEventType::KeyDown ? target.OnKeyDown(event) : target.OnKeyUp(event);
    }
    case EEventType::FlagsChanged:
        return OnModifiers(message);
    default:
        return message.CallDefault();
    }
}

void CNativeWidget::OnMouseButton(CNativeMessage& message) {
    const id nsEvent = message.GetNSEvent();
    const EEventType type = GetType(nsEvent);
    const bool isLeft = type == EEventType::LeftMouseDown || type == EEventType::LeftMouseUp;
    const bool isDown = type == EEventType::LeftMouseDown || type == EEventType::RightMouseDown;
    const CButtonEvents& button = isLeft ? LeftButton : RightButton;
    const long clicks = Send<long>(nsEvent, "clickCount");

    // Set before the event is made from it, so the event is built with the state after the press
    // or release.
    const bool wasDown = std::exchange(buttons_.*button.state, isDown);
    const COSXMouseEvent event(message, buttons_);
    // Looks for the widget before each call, since the handler called before may have ended it.
    const auto tell = [&](CButtonEvents::Handler handler) {
        if (CWidget* const widget = GetWidget()) (widget->GetMouseTarget().*handler)(event);
    };
    if (isDown) {
        // An odd count is a first press and an even one a second. A double click thus gives down,
        // up, click, up, double click, with no second down.
        if (clicks % 2 != 0) return tell(button.onDown);
        // The framework has no second press, but a text of the system selects a word with it.
        if (!GetWidget()->HasOwnMouseTarget()) message.CallDefault();
        return;
    }
    tell(button.onUp);
    // A release whose press went elsewhere makes no click.
    if (!wasDown) return;
    // With a count of 3 the release is a click again. With 4 it is a double click for the left
    // button and nothing for the right one, and 0 is nothing for both.
    if (clicks % 2 != 0)
        tell(button.onClick);
    else if (isLeft ? clicks != 0 : clicks == 2)
        tell(button.onDoubleClick);
}

void CNativeWidget::OnModifiers(CNativeMessage& message) {
    constexpr std::pair<long, EKeyCode> modifiers[] = {{OptionFlag, EKeyCode::Alt},
                                                       {ShiftFlag, EKeyCode::Shift}};
    const long flags = Send<long>(message.GetNSEvent(), "modifierFlags");
    // Leaves only the keys that differ from last time: if Alt is pressed while Shift is held, only
    // Alt is told.
    const long changed = std::exchange(modifierFlags_, flags) ^ flags;
    for (const auto& [flag, code] : modifiers) {
        CWidget* const widget = GetWidget();
        if (!widget || !(changed & flag)) continue;
        const COSXModifierKeyEvent event(message, code);
        IKeyboardTarget& target = widget->GetKeyboardTarget();
        // A flag that is set now means that the key went down, a cleared one that it came up.
        if (target.WantsKey(event)) (flags & flag) ? target.OnKeyDown(event) : target.OnKeyUp(event);
    }
    // The superclass gets the event even when a target has used it.
    message.CallDefault();
}

void CNativeWidget::OnTracking(id event) {
    // Tracking observers call this directly, without the references that the input methods hold,
    // so both are taken here.
    const auto keepHalf = shared_from_this();
    const CRetained alive = CRetained::Share(GetView());
    // No method of the superclass stands behind this call, so the message has no default.
    CNativeMessage message(alive.Get(), event, nullptr);
    // The mouse coming in has no case of its own: the first move finds it out.
    const EEventType type = GetType(event);
    if (type == EEventType::MouseMoved)
        OnMouseMoved(message);
    else if (type == EEventType::MouseExited)
        OnMouseLeft();
    NotifyInput(&message);
}

void CNativeWidget::OnMouseMoved(CNativeMessage& message) {
    // Shared by all halves: the one the mouse was over last. It is weak, so a widget that has
    // ended is simply forgotten.
    static std::weak_ptr<CNativeWidget> lastUnderMouse;
    const auto last = lastUnderMouse.lock();
    // Moves are also reported to a view that lies under another one, and such a view has to count
    // as left.
    if (!IsUnderMouse(GetView(), message.GetNSEvent())) return OnMouseLeft();
    if (last.get() != this) {
        lastUnderMouse = weak_from_this();
        // The former one is left before this one is entered. If its own exit is reported later,
        // OnMouseLeft does nothing again.
        if (last) last->OnMouseLeft();
    }
    // The other one's handler may have ended this widget.
    if (!owner_) return;
    const ICursor* const cursor = owner_->GetCursor();
    SetNativeCursor(cursor ? cursor->GetNativeHandle() : nullptr);
    CWidget* widget = GetWidget();
    if (!widget) return;

    const COSXMouseEvent event(message, buttons_);
    // Inside the view but outside the widget's shape the mouse counts as gone.
    if (!widget->IsPointInside(event.GetPosition())) return OnMouseLeft();
    // Set before the handler runs, so the widget already counts as under the mouse there, and
    // entering is told once for each stay.
    if (!std::exchange(widget->mouseOver_, true)) {
        widget->GetMouseTarget().OnMouseEnter(event);
        if (owner_) owner_->mouseOverChangedEvent_.Notify();
    }
    // Entering may have ended the widget, so it is looked up again.
    widget = GetWidget();
    if (widget) widget->GetMouseTarget().OnMouseMove(event);
}

void CNativeWidget::OnMouseLeft() {
    CWidget* const widget = GetWidget();
    // The exchange lets leaving be told only once, whichever of the ways here comes first.
    if (!widget || !std::exchange(widget->mouseOver_, false)) return;
    widget->GetMouseTarget().OnMouseLeave(CDummyEvent());
    if (owner_) owner_->mouseOverChangedEvent_.Notify();
}

void CNativeWidget::OnDraw(CNativeMessage& message, const NSRect& rectangle) {
    CWidget* const widget = GetWidget();
    Graphics::I2DGraphics* const graphics = widget ? widget->GetGraphics() : nullptr;
    // Without graphics of its own the view is drawn by its superclass.
    if (!graphics) return message.CallDefault();
    const bool isKept = paintBufferMode_ == KeptBuffer;
    // The bitmap is handed over only in the kept mode; otherwise nothing is left from one drawing
    // to the next.
    DrawOnView(GetView(), *graphics, rectangle, widget->IsTransparent(), isKept ? &buffer_ : nullptr);
}

IWidget* GetOrCreateWidgetFor(NativeHandle view) {
    if (!AsView(view)) return nullptr;
    CWidgetBase* const widget = GetWidgetBaseFromView(view);
    // The caller does not own a new adapter: OnDealloc deletes it together with its view.
    return widget ? widget : new CWidgetAdapter(view);
}

CWidgetBase* GetWidgetBaseFromView(NativeHandle view) {
    const auto half = CNativeWidget::Find(AsView(view));
    return half ? half->GetOwner() : nullptr;
}

} // namespace Brisk::GUI::Private
