/*
 * Routes the input of a native widget to single widgets of a light tree, and keeps size and
 * enabled state of the two sides equal. CInput picks a target by hit test, capture or focus, and
 * sends mouse events on in the target's coordinates. The tree calls back through IInputManager
 * when it moves the focus or loses a widget. Changes of the root reach the native widget through
 * two commands, and native events set the root in turn. A handler can end the adapter in the
 * middle of a call, so a watch is taken before handlers run and asked before members are used
 * again.
 */
#include "gui/light/LightWidgetAdapter.h"

#include "core/Lifetime.h"
#include "gui/light/Children.h"

#include <utility>

namespace Brisk::GUI {

namespace {

// For a widget at (30, 10) in the host, the host point (50, 40) becomes (20, 30).
Core::C2DPoint ToWidget(const ILightWidget& widget, Core::C2DPoint hostPoint) {
    return hostPoint + (Core::C2DPoint() - widget.GetPositionInHost());
}

// The left column and the top row of a child still belong to what lies around it.
bool IsInside(const ILightWidget& child, Core::C2DPoint point) {
    // With a child at (10, 10), the point (10, 15) fails on x > 10, while (11, 11) is the first
    // that can pass.
    const Core::C2DRectangle area(child.GetPosition(), child.GetSize());
    return area.Contains(point) && point.x > area.origin.x && point.y > area.origin.y;
}

// Who takes the mouse at a point of the widget: the topmost in its subtree; null for nobody.
ILightWidget* FindWidgetAt(ILightWidget& widget, Core::C2DPoint point) {
    // A hidden widget takes its whole subtree out of the search.
    if (!widget.IsVisible()) return nullptr;
    const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> children(widget.GetChildren());
    // Children are kept from the bottom up, so going backwards finds the topmost first.
    for (children->Last(); !children->IsDone(); children->Previous()) {
        ILightWidget& child = children->Current();
        if (!IsInside(child, point)) continue;
        // Null does not end the search: a child that takes no mouse lets the point fall through to
        // the siblings below it and at last to the parent.
        if (ILightWidget* const found = FindWidgetAt(child, point + (Core::C2DPoint() - child.GetPosition())))
            return found;
    }
    // Checked after the children, so a child of a disabled or insensitive widget can still be
    // found.
    return widget.IsEnabled() && widget.IsMouseSensitive() && widget.HitTest(point) ? &widget : nullptr;
}

} // namespace

// Hands the input of the host to the tree. A handler may destroy any widget, the tree or the adapter:
// RemoveWidget clears the pointers here, so they are read anew after each event that was handed on.
class CLightWidgetAdapter::CInput : public virtual IInputManager,
                                    public virtual IMouseTarget,
                                    public virtual IKeyboardTarget {
public:
    explicit CInput(CLightWidgetAdapter& adapter) : adapter_(adapter) {}

    ILightWidget* FindWidget(Core::C2DPoint point) const {
        ILightWidget* const root = adapter_.GetLightWidget();
        return root && root->IsShown() ? FindWidgetAt(*root, point) : nullptr;
    }
    ILightWidget* GetHover() const { return hover_; }
    // Nothing of the tree is in use any more.
    void Reset() {
        // The leave handler may destroy the adapter, and this object with it; the focus is then
        // left alone.
        const Core::CLifetime::CWatch watch(lifetime_);
        capture_ = nullptr;
        LeaveHover(Private::CDummyEvent());
        if (!watch.IsOver()) SetFocus(nullptr);
    }

    ILightWidget* SetFocus(ILightWidget* widget) override {
        const Core::CLifetime::CWatch watch(lifetime_);
        // The new value is in place before the old widget hears of its loss, so its HasFocus is
        // already false when it works out its state. Setting the same widget again sends no loss.
        ILightWidget* const previous = std::exchange(focus_, widget);
        if (previous && previous != widget) {
            previous->GetLightKeyboardTarget().OnFocusLost(Private::CDummyEvent());
            // The handler may have moved the focus on.
            if (watch.IsOver() || focus_ != widget) return previous;
        }
        // A change of the native focus comes back as an event.
        if (adapter_.HasFocus() != (widget != nullptr))
            adapter_.SetFocus(widget != nullptr);
        else if (widget)
            widget->GetLightKeyboardTarget().OnFocusGained(Private::CDummyEvent());
        return previous;
    }
    ILightWidget* GetFocus() const override { return focus_; }
    ILightWidget* SetCapture(ILightWidget* widget) override { return std::exchange(capture_, widget); }
    ILightWidget* GetCapture() const override { return capture_; }
    bool IsCaptured(const ILightWidget* widget) const override { return capture_ == widget; }

    // Unlike ReleaseWidget, this is for a widget that leaves the tree. When that is the root, the
    // adapter also gives up its hold on it, and GetLightWidget returns null from then on.
    void RemoveWidget(ILightWidget& removed) override {
        const Core::CLifetime::CWatch watch(lifetime_);
        ReleaseWidget(removed);
        if (!watch.IsOver() && &removed == adapter_.GetLightWidget()) adapter_.ReleaseRoot();
    }
    void ReleaseWidget(ILightWidget& released) override {
        const Core::CLifetime::CWatch watch(lifetime_);
        // Climbs from a widget to the root and stops at the released one, so it finds anything in
        // that subtree. For null, or for a widget elsewhere, the result is null.
        const auto isReleased = [&released](const ILightWidget* widget) {
            while (widget && widget != &released)
                widget = widget->GetParent();
            return widget;
        };
        // Hover and focus go the regular way first, with their events, while the widgets can still
        // answer. The silent clearing further down deals only with what those handlers set again.
        if (isReleased(hover_)) LeaveHover(Private::CDummyEvent());
        if (!watch.IsOver() && isReleased(focus_)) SetFocus(nullptr);
        if (watch.IsOver()) return;
        // A handler may have given something back to them.
        if (isReleased(hover_)) hover_ = nullptr;
        if (isReleased(capture_)) capture_ = nullptr;
        if (isReleased(interrupted_)) interrupted_ = nullptr;
        // No second loss event is sent here: focus_ is empty before the native focus is given up.
        if (isReleased(focus_)) {
            focus_ = nullptr;
            adapter_.SetFocus(false);
        }
    }

    void OnLeftButtonDown(const IMouseEvent& event) override {
        OnButtonDown(&IMouseTarget::OnLeftButtonDown, event);
    }
    void OnLeftButtonUp(const IMouseEvent& event) override {
        OnButtonUp(&IMouseTarget::OnLeftButtonUp, &IMouseTarget::OnLeftClick, event);
    }
    // Widgets have had theirs with the button.
    void OnLeftClick(const IMouseEvent&) override {}
    void OnLeftDoubleClick(const IMouseEvent& event) override {
        Send(FindWidget(event.GetPosition()), &IMouseTarget::OnLeftDoubleClick, event);
    }
    void OnRightButtonDown(const IMouseEvent& event) override {
        OnButtonDown(&IMouseTarget::OnRightButtonDown, event);
    }
    void OnRightButtonUp(const IMouseEvent& event) override {
        OnButtonUp(&IMouseTarget::OnRightButtonUp, &IMouseTarget::OnRightClick, event);
    }
    void OnRightClick(const IMouseEvent&) override {}
    void OnRightDoubleClick(const IMouseEvent& event) override {
        Send(GetTarget(event), &IMouseTarget::OnRightDoubleClick, event);
    }

    void OnMouseEnter(const IMouseEvent& event) override;
    void OnMouseMove(const IMouseEvent& event) override;
    void OnMouseHover(const IMouseEvent& event) override {
        Send(FindWidget(event.GetPosition()), &IMouseTarget::OnMouseHover, event);
    }
    void OnMouseLeave(const IEvent& event) override { LeaveHover(event); }
    void OnMouseDrag(const IMouseEvent& event) override;
    void OnMouseWheel(const IMouseWheelEvent& event) override {
        // The wheel follows the focus and not the mouse, so the place of the event plays no part.
        if (focus_) focus_->GetLightMouseTarget().OnMouseWheel(event);
    }

    void OnKeyDown(const IKeyEvent& event) override {
        if (focus_) focus_->GetLightKeyboardTarget().OnKeyDown(event);
    }
    void OnKeyUp(const IKeyEvent& event) override {
        if (focus_) focus_->GetLightKeyboardTarget().OnKeyUp(event);
    }
    void OnHotKey(const IKeyEvent& event) override {
        if (focus_) focus_->GetLightKeyboardTarget().OnHotKey(event);
    }
    bool WantsKey(const IKeyEvent& event) override {
        return focus_ && focus_->GetLightKeyboardTarget().WantsKey(event);
    }
    void OnFocusGained(const IEvent& event) override {
        if (focus_) focus_->GetLightKeyboardTarget().OnFocusGained(event);
    }
    void OnFocusLost(const IEvent&) override {
        capture_ = nullptr;
        // The host still says that it has the focus, and must not be told to give it up once more.
        if (ILightWidget* const previous = std::exchange(focus_, nullptr))
            previous->GetLightKeyboardTarget().OnFocusLost(Private::CDummyEvent());
    }

private:
    using CMouseHandler = void (IMouseTarget::*)(const IMouseEvent&);

    // Static and the last to touch the widget: once the handler has run, neither the widget nor
    // this object is used, and either may be gone. The offset is the negated place in the host, so
    // (-30, -10) for a widget at (30, 10). Null is ignored.
    static void Send(ILightWidget* widget, CMouseHandler handler, const IMouseEvent& event) {
        if (!widget) return;
        const Core::C2DVector offset = Core::C2DPoint() - widget->GetPositionInHost();
        (widget->GetLightMouseTarget().*handler)(Private::CTranslatedMouseEvent(event, offset));
    }

    ILightWidget* GetTarget(const IMouseEvent& event) const {
        return capture_ ? capture_ : FindWidget(event.GetPosition());
    }

    void OnButtonDown(CMouseHandler handler, const IMouseEvent& event) {
        const Core::CLifetime::CWatch watch(lifetime_);
        // The mouse need not have moved here: the window opened under it, or it was dragged from elsewhere.
        if (hover_ != FindWidget(event.GetPosition())) {
            LeaveHover(Private::CEvent(event.GetNativeEvent()));
            if (!watch.IsOver()) EnterHover(FindWidget(event.GetPosition()), event);
        }
        if (watch.IsOver()) return;
        ILightWidget* const target = FindWidget(event.GetPosition());
        // Otherwise the target takes the focus from the widget that another button holds.
        if (!target) EndPress();
        if (watch.IsOver()) return;
        // Set before the handler runs, so a handler that clears or moves the capture has the last
        // word.
        capture_ = target;
        pressed_ = true;
        Send(target, handler, event);
    }

    void OnButtonUp(CMouseHandler up, CMouseHandler click, const IMouseEvent& event) {
        const Core::CLifetime::CWatch watch(lifetime_);
        // After a press on one widget the release belongs to it wherever the mouse is by now.
        // Without a capture it goes to the widget at the point.
        ILightWidget* const target = GetTarget(event);
        // Before the handlers, which may open a menu and wait for it.
        pressed_ = event.IsAnyButtonDown();
        Send(target, up, event);
        if (watch.IsOver()) return;
        // Up and click come from the same event. If the up handler dropped the capture, the two
        // differ and no click follows.
        if (target == capture_) Send(capture_, click, event);
        // With both buttons down, releasing one keeps the capture for the other.
        if (!watch.IsOver() && !event.IsAnyButtonDown()) capture_ = nullptr;
    }

    // The widget loses the focus for a moment, which ends whatever the press began.
    void EndPress() {
        // The exchange makes this run once for a press, however many moves without a button
        // follow.
        if (!std::exchange(pressed_, false)) return;
        ILightWidget* const widget = std::exchange(capture_, nullptr);
        if (!widget || widget != focus_) return;
        const Core::CLifetime::CWatch watch(lifetime_);
        // While the loss handler runs, focus_ is empty and the widget waits in interrupted_.
        // ReleaseWidget clears that field if the widget goes meanwhile, so the pointer read back
        // below is null or still in the tree.
        interrupted_ = std::exchange(focus_, nullptr);
        widget->GetLightKeyboardTarget().OnFocusLost(Private::CDummyEvent());
        if (watch.IsOver()) return;
        // A handler that gave the focus to another widget keeps its choice.
        if (ILightWidget* const alive = std::exchange(interrupted_, nullptr); alive && !focus_)
            SetFocus(alive);
    }
    // When the mouse moves without a button held, a menu or another window took the release.
    void NoticeLostRelease(const IMouseEvent& event) {
        if (!event.IsAnyButtonDown()) EndPress();
    }

    void EnterHover(ILightWidget* widget, const IMouseEvent& event) {
        // Null just leaves nobody under the mouse, as Send ignores it.
        hover_ = widget;
        Send(widget, &IMouseTarget::OnMouseEnter, event);
    }

    void LeaveHover(const IEvent& event) {
        // Emptied before the handler runs, so an event that arrives during it does not make the
        // same widget leave twice.
        if (ILightWidget* const left = std::exchange(hover_, nullptr))
            left->GetLightMouseTarget().OnMouseLeave(event);
    }

    // Needs a capture. Asks the captured widget alone, so a widget lying over it does not count.
    bool IsCaptureHit(const IMouseEvent& event) const {
        return capture_->HitTest(ToWidget(*capture_, event.GetPosition()));
    }

    // The captured widget learns that the mouse left its drawing.
    void LeaveCapture(const IMouseEvent& event) {
        if (!capture_ || !capture_->IsMouseOver() || IsCaptureHit(event)) return;
        // With hover_ empty, a later drag or move back onto the drawing makes the widget enter
        // again.
        hover_ = nullptr;
        const Core::C2DVector offset = Core::C2DPoint() - capture_->GetPositionInHost();
        capture_->GetLightMouseTarget().OnMouseLeave(Private::CTranslatedMouseEvent(event, offset));
    }

    CLightWidgetAdapter& adapter_;
    // Gets the keys and the wheel. None of the widget pointers here owns its widget; ReleaseWidget
    // has to clear each of them, and so any added later.
    ILightWidget* focus_ = nullptr;
    ILightWidget* capture_ = nullptr;
    // Got the last mouse enter.
    ILightWidget* hover_ = nullptr;
    // Gets the focus back.
    ILightWidget* interrupted_ = nullptr;
    // The capture comes from a button that was not released yet.
    bool pressed_ = false;
    Core::CLifetime lifetime_;
};

void CLightWidgetAdapter::CInput::OnMouseEnter(const IMouseEvent& event) {
    const Core::CLifetime::CWatch watch(lifetime_);
    NoticeLostRelease(event);
    if (watch.IsOver()) return;
    // If hover_ is already the widget at this point, it gets another enter without a leave before
    // it.
    if (hover_ != FindWidget(event.GetPosition())) LeaveHover(Private::CEvent(event.GetNativeEvent()));
    if (!watch.IsOver()) EnterHover(FindWidget(event.GetPosition()), event);
}

void CLightWidgetAdapter::CInput::OnMouseMove(const IMouseEvent& event) {
    const Core::CLifetime::CWatch watch(lifetime_);
    NoticeLostRelease(event);
    if (watch.IsOver()) return;
    LeaveCapture(event);
    if (watch.IsOver()) return;
    // Going from one widget to the next, the old one leaves first. The target is then looked up
    // again, because the leave handler may have changed the tree or the capture.
    if (hover_ && hover_ != GetTarget(event)) {
        LeaveHover(Private::CEvent(event.GetNativeEvent()));
        if (watch.IsOver()) return;
    }
    ILightWidget* const target = GetTarget(event);
    // A plain move goes to the widget that was entered before, or to the captured one while the
    // mouse is off its drawing. In the other cases this event counts as the enter, and the moves
    // start with the next one.
    if (target && (target == hover_ || (target == capture_ && !IsCaptureHit(event))))
        Send(target, &IMouseTarget::OnMouseMove, event);
    else
        EnterHover(target, event);
}

void CLightWidgetAdapter::CInput::OnMouseDrag(const IMouseEvent& event) {
    if (!capture_) return;
    const Core::CLifetime::CWatch watch(lifetime_);
    // During a drag only the captured widget can be entered, whatever else lies under the mouse.
    if (!hover_ && IsCaptureHit(event)) EnterHover(capture_, event);
    if (watch.IsOver()) return;
    Send(capture_, &IMouseTarget::OnMouseDrag, event);
    // Comes after the drag, so the widget still gets the drag that took the mouse off its drawing
    // before it hears of the leave.
    if (!watch.IsOver() && hover_) LeaveCapture(event);
}

CLightWidgetAdapter::CLightWidgetAdapter(ILightWidget* root, int ownershipMode)
    : CWidgetEventsTarget(CWidget::GetEventsTarget()),
      root_(root, ownershipMode),
      input_(std::make_unique<CInput>(*this)) {
    SetPaintBufferMode(2);
    // The root must not be null. From here on its subtree finds the host and the input through it.
    root->SetHost(this, input_.get());
    // Connected before the two calls below, which bring over the size and the state that the root
    // has already.
    root->GetEnableChangedEvent().Connect(enableCommand_);
    root->GetSizeChangedEvent().Connect(sizeCommand_);
    OnRootSizeChanged();
    OnRootEnableChanged();
}

CLightWidgetAdapter::~CLightWidgetAdapter() {
    // While there still is a tree that can end what its input began.
    Destroy();
    // Handlers run by Destroy may have taken the root away; ReleaseRoot cannot be called without
    // one.
    if (!root_.Get()) return;
    // Asked before ReleaseRoot, which ends the hold that this answer describes.
    const bool owned = root_.IsOwned();
    ILightWidget* const root = ReleaseRoot();
    // In both branches a CLightWidget reports back to RemoveWidget of input_, which lives until
    // this body ends. As root_ is empty by now, the root is not released a second time.
    if (owned)
        delete root;
    else
        root->SetHost(nullptr, nullptr);
}

void CLightWidgetAdapter::Enable(bool enable) {
    // Only a view would tell the root.
    if (ILightWidget* const root = root_.Get()) root->Enable(enable);
    CWidget::Enable(enable);
}

void CLightWidgetAdapter::SetMouseSensitive(bool sensitive) {
    CWidget::SetMouseSensitive(sensitive);
    if (ILightWidget* const root = root_.Get()) root->SetMouseSensitive(sensitive);
}

void CLightWidgetAdapter::SetCursor(const ICursor* cursor) {
    if (ILightWidget* const root = root_.Get()) root->SetCursor(cursor);
}

ICursor* CLightWidgetAdapter::GetCursor() const {
    return input_->GetHover() ? input_->GetHover()->GetCursor() : nullptr;
}

bool CLightWidgetAdapter::IsPointInside(Core::C2DPoint point) const {
    // Where no light widget takes the mouse, the native widget does not claim the point either.
    return IsMouseSensitive() && input_->FindWidget(point);
}

Graphics::I2DGraphics* CLightWidgetAdapter::GetGraphics() const {
    return root_.Get() ? &root_.Get()->GetRecursiveGraphics() : nullptr;
}

IMouseTarget& CLightWidgetAdapter::GetMouseTarget() { return *input_; }
IKeyboardTarget& CLightWidgetAdapter::GetKeyboardTarget() { return *input_; }

void CLightWidgetAdapter::DetachLightWidget() {
    input_->Reset();
    if (ILightWidget* const root = root_.Get()) root->RemoveAllChildren();
}

void CLightWidgetAdapter::OnSize(const ISizeEvent& event) {
    // The root follows first, so the base class handles the event with the tree already at its new
    // size.
    if (ILightWidget* const root = root_.Get()) root->SetSize(event.GetSize());
    CWidgetEventsTarget::OnSize(event);
}

void CLightWidgetAdapter::OnEnable(const IEnableEvent& event) {
    if (ILightWidget* const root = root_.Get()) root->Enable(event.IsEnabled());
    CWidgetEventsTarget::OnEnable(event);
}

void CLightWidgetAdapter::OnDestroy(const IEvent& event) {
    input_->Reset();
    CWidgetEventsTarget::OnDestroy(event);
}

ILightWidget* CLightWidgetAdapter::ReleaseRoot() {
    // Needs a root. The commands must go with it: a later size change would otherwise run
    // OnRootSizeChanged, which uses root_ without asking whether it is empty.
    ILightWidget* const root = root_.Release();
    root->GetEnableChangedEvent().DisconnectAll(&enableCommand_);
    root->GetSizeChangedEvent().DisconnectAll(&sizeCommand_);
    return root;
}

} // namespace Brisk::GUI
