/*
 * Implements what light widgets have in common: their place in the tree, state, redrawing and the
 * way of input to their controls. The host and the input manager are kept at the root, and the
 * others find them by climbing parent_. Input arrives at the two inner targets, which update the
 * state where needed, call the widget's own targets and then tell listeners. Invalidate runs from
 * a widget up to the host and loses on the way what siblings above cover. Attaching and detaching
 * pass between SetParent, AddChild and RemoveChild, and the manager hears of a leaving widget
 * while the way to it still exists.
 */
#include "gui/light/LightWidgetBase.h"

#include "core/containers/StdIterator.h"
#include "gui/core/GUIUtils.h"
#include "gui/core/Native.h"
#include "gui/light/Children.h"
#include "gui/light/RecursiveGraphics.h"

#include <algorithm>

namespace Brisk::GUI {

namespace {

// Lets the iterator hand out widgets although the list holds ownership entries.
struct CHeldWidget {
    ILightWidget& operator()(Core::TOwnership<ILightWidget>& child) const { return *child.Get(); }
};

Core::C2DRectangle GetArea(const ILightWidget& widget) { return {widget.GetPosition(), widget.GetSize()}; }

// Takes off what the widget and its subtree cover. Both rectangles are in the coordinates of the parent;
// outside the second nothing of the widget shows.
void SubtractOpaqueArea(Core::C2DRectangle& rectangle, const ILightWidget& widget,
                        const Core::C2DRectangle& bounds) {
    // What lies below shines through a faint widget, children included.
    if (!widget.IsVisible() || widget.GetAlpha() < 1) return;
    // A child may reach beyond its parent, but that part does not show and so covers nothing.
    Core::C2DRectangle area = GetArea(widget).Intersection(bounds);
    if (!widget.IsTransparent()) {
        rectangle.Subtract(area);
        return;
    }
    // Spares the walk through the subtree when it cannot touch the rectangle.
    if (area.Intersection(rectangle).IsEmpty()) return;
    const Core::C2DVector offset = widget.GetPosition() - Core::C2DPoint();
    // The children count from this widget's corner. For a widget at (10, 10), a rectangle starting
    // at (15, 12) starts at (5, 2) for them.
    rectangle.Offset(-offset);
    area.Offset(-offset);
    AnyChild(widget, [&](const ILightWidget& child) {
        SubtractOpaqueArea(rectangle, child, area);
        // True stops the walk as soon as nothing is left to cover.
        return rectangle.IsEmpty();
    });
    // The caller's rectangle was changed in place, so it has to go back to the parent's
    // coordinates.
    rectangle.Offset(offset);
}

} // namespace

// Receives the mouse events of the tree for one widget. While the widget is disabled, its controls only hear
// of what ends something: it may still have the focus, or be held. Whatever a handler does to the widget,
// nothing of it is touched once it is gone.
class CLightWidget::CLightMouseTarget : public virtual IMouseTarget {
public:
    explicit CLightMouseTarget(CLightWidget& owner) : owner_(owner) {}

    void OnLeftButtonDown(const IMouseEvent& event) override {
        OnButtonDown(&IMouseTarget::OnLeftButtonDown, event);
    }
    void OnLeftButtonUp(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftButtonUp, event); }
    void OnLeftClick(const IMouseEvent& event) override { PassIfEnabled(&IMouseTarget::OnLeftClick, event); }
    void OnLeftDoubleClick(const IMouseEvent& event) override {
        PassIfEnabled(&IMouseTarget::OnLeftDoubleClick, event);
    }
    void OnRightButtonDown(const IMouseEvent& event) override {
        OnButtonDown(&IMouseTarget::OnRightButtonDown, event);
    }
    void OnRightButtonUp(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightButtonUp, event); }
    void OnRightClick(const IMouseEvent& event) override {
        PassIfEnabled(&IMouseTarget::OnRightClick, event);
    }
    void OnRightDoubleClick(const IMouseEvent& event) override {
        PassIfEnabled(&IMouseTarget::OnRightDoubleClick, event);
    }
    void OnMouseMove(const IMouseEvent& event) override { PassIfEnabled(&IMouseTarget::OnMouseMove, event); }
    void OnMouseDrag(const IMouseEvent& event) override { PassIfEnabled(&IMouseTarget::OnMouseDrag, event); }
    void OnMouseWheel(const IMouseWheelEvent& event) override {
        PassIfEnabled(&IMouseTarget::OnMouseWheel, event);
    }

    void OnMouseEnter(const IMouseEvent& event) override {
        const Core::CLifetime::CWatch watch(owner_.lifetime_);
        // The state changes before the controls hear of the enter. Each of the two steps may
        // destroy the widget, and then its event is not touched.
        if (!SetMouseOver(true) || !Pass(&IMouseTarget::OnMouseEnter, event)) return;
        owner_.mouseOverChangedEvent_.Notify();
        if (watch.IsOver() || !owner_.focusOnMouseOver_) return;
        const IWidget* const host = owner_.GetHostWidget();
        // Passing over a widget of an inactive window leaves the focus where it is.
        if (host && Private::IsInNativeActiveWindow(*host)) owner_.SetFocus(true);
    }

    void OnMouseLeave(const IEvent& event) override {
        if (SetMouseOver(false) && Pass(&IMouseTarget::OnMouseLeave, event))
            owner_.mouseOverChangedEvent_.Notify();
    }

    void OnMouseHover(const IMouseEvent& event) override {
        if (SetMouseOver(true) && Pass(&IMouseTarget::OnMouseHover, event))
            owner_.hoverEvent_.Notify(event.GetPosition());
    }

private:
    // All of these return whether the widget still lives.

    template <class Event>
    bool Pass(void (IMouseTarget::*handler)(const Event&), const Event& event) {
        // The controls come first, the listeners of inputEvent_ second. The widget is checked
        // after each, since either may destroy it.
        const Core::CLifetime::CWatch watch(owner_.lifetime_);
        (owner_.GetMouseTarget().*handler)(event);
        if (!watch.IsOver()) owner_.inputEvent_.Notify(event);
        return !watch.IsOver();
    }

    template <class Event>
    void PassIfEnabled(void (IMouseTarget::*handler)(const Event&), const Event& event) {
        if (owner_.enabled_) Pass(handler, event);
    }

    bool SetMouseOver(bool over) {
        const Core::CLifetime::CWatch watch(owner_.lifetime_);
        // Kept up while the widget is disabled, too, so that the state is right when it is enabled
        // again.
        owner_.mouseOver_ = over;
        owner_.UpdateState();
        return !watch.IsOver();
    }

    void OnButtonDown(void (IMouseTarget::*handler)(const IMouseEvent&), const IMouseEvent& event) {
        // A press can come without an enter before it, hence the mouse is taken to be over the
        // widget here.
        if (!SetMouseOver(true) || !Pass(handler, event)) return;
        // Decided after the handler has run, since it may have disabled or hidden the widget. In
        // that case the controls get a focus loss instead, which ends what the press began.
        if (owner_.enabled_ && owner_.IsVisibleInTree())
            owner_.SetFocus(true);
        else
            // The press itself had the widget disabled or hidden, and may have gone on after that.
            owner_.GetLightKeyboardTarget().OnFocusLost(Private::CDummyEvent());
    }

    CLightWidget& owner_;
};

class CLightWidget::CLightKeyboardTarget : public virtual IKeyboardTarget {
public:
    explicit CLightKeyboardTarget(CLightWidget& owner) : owner_(owner) {}

    void OnKeyDown(const IKeyEvent& event) override {
        if (owner_.enabled_) Pass(&IKeyboardTarget::OnKeyDown, event);
    }
    // Not held back when disabled: the key may have gone down before, and its release has to
    // arrive.
    void OnKeyUp(const IKeyEvent& event) override { Pass(&IKeyboardTarget::OnKeyUp, event); }
    void OnHotKey(const IKeyEvent& event) override {
        if (owner_.enabled_) Pass(&IKeyboardTarget::OnHotKey, event);
    }
    bool WantsKey(const IKeyEvent& event) override {
        const Core::CLifetime::CWatch watch(owner_.lifetime_);
        // The answer is kept in a local because the call may destroy the widget, and this target
        // with it. Pass cannot be used, as it has no room for a result.
        const bool wants = owner_.GetKeyboardTarget().WantsKey(event);
        if (!watch.IsOver()) owner_.inputEvent_.Notify(event);
        return wants;
    }
    void OnFocusGained(const IEvent& event) override {
        OnFocusChanged(&IKeyboardTarget::OnFocusGained, event);
    }
    void OnFocusLost(const IEvent& event) override { OnFocusChanged(&IKeyboardTarget::OnFocusLost, event); }

private:
    template <class Event>
    bool Pass(void (IKeyboardTarget::*handler)(const Event&), const Event& event) {
        const Core::CLifetime::CWatch watch(owner_.lifetime_);
        (owner_.GetKeyboardTarget().*handler)(event);
        if (!watch.IsOver()) owner_.inputEvent_.Notify(event);
        return !watch.IsOver();
    }

    void OnFocusChanged(void (IKeyboardTarget::*handler)(const IEvent&), const IEvent& event) {
        const Core::CLifetime::CWatch watch(owner_.lifetime_);
        // The manager has changed its focus by now, so the state is worked out anew before the
        // controls and the listeners are told.
        owner_.UpdateState();
        if (!watch.IsOver() && Pass(handler, event)) owner_.focusChangedEvent_.Notify();
    }

    CLightWidget& owner_;
};

CLightWidget::CLightWidget()
    : cursor_(new CCursor(GUIUtils::GetSystemCursor(0))),
      lightMouseTarget_(std::make_unique<CLightMouseTarget>(*this)),
      lightKeyboardTarget_(std::make_unique<CLightKeyboardTarget>(*this)),
      recursiveGraphics_(std::make_unique<CRecursiveGraphics>(*this)) {}

CLightWidget::~CLightWidget() {
    // The derived parts are gone by now, so GetSize has to answer from lastDrawerSize_ and must
    // not ask GetGraphics.
    dying_ = true;
    // Leaving comes before the children go. ReleaseWidget looks at ancestors, so this one step
    // clears the input pointers to the whole subtree, and the children are then removed without a
    // manager.
    CLightWidget::SetHost(nullptr, nullptr);
    CLightWidget::RemoveAllChildren();
}

void CLightWidget::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    UpdateState();
    enableChangedEvent_.Notify();
}

NativeHandle CLightWidget::GetNativeWindow() const {
    const IWidget* const host = GetHostWidget();
    return host ? host->GetNativeWindow() : nullptr;
}

void CLightWidget::SetVisible(bool visible) {
    if (visible_ == visible) return;
    const Core::CLifetime::CWatch watch(lifetime_);
    // Has to happen while the widget still counts as shown. Afterwards Invalidate would only mark
    // pictures as stale and leave the old drawing on the screen.
    if (visible_) InvalidateAll();
    visible_ = visible;
    if (visible_)
        InvalidateAll();
    else
        ReleaseInput();
    if (!watch.IsOver()) visibilityChangedEvent_.Notify();
}

bool CLightWidget::IsShown() const {
    // Looks at the widget and its host. Hidden ancestors are the concern of IsVisibleInTree.
    const IWidget* const host = visible_ ? GetHostWidget() : nullptr;
    return host && host->IsShown();
}

void CLightWidget::SetPosition(Core::C2DPoint position) {
    if (position_ == position) return;
    // Once for the place it leaves and once for the one it takes.
    InvalidateAll();
    position_ = position;
    InvalidateAll();
    hostPositionChangedEvent_.Notify();
}

void CLightWidget::BringToFront() {
    // A local is needed, as RemoveChild sets parent_ to null before AddChild runs.
    if (ILightWidget* const parent = parent_) {
        // While this is set, LeaveTree does not tell the manager, so focus and capture survive the
        // short absence.
        restacking_ = true;
        // RemoveChild runs first, as an argument, and returns the ownership mode, so the widget
        // goes back to the end of the list, which is the top, held as it was before.
        parent->AddChild(this, parent->RemoveChild(this));
        restacking_ = false;
    }
    InvalidateAll();
}

bool CLightWidget::IsTransparent() const { return GetGraphics().IsTransparent() || alpha_ < 1; }

void CLightWidget::SetFocus(bool focus) {
    IInputManager* const manager = GetInputManager();
    if (!manager) return;
    // Asking for the focus while the widget or an ancestor is hidden ends in the other branch,
    // which gives up a focus it still has.
    if (focus && IsVisibleInTree())
        manager->SetFocus(this);
    else if (manager->GetFocus() == this)
        manager->SetFocus(nullptr);
}

bool CLightWidget::HasFocus() const {
    const IInputManager* const manager = GetInputManager();
    return manager && manager->GetFocus() == this;
}

void CLightWidget::SetAlpha(float alpha) {
    if (alpha_ == alpha) return;
    alpha_ = alpha;
    InvalidateAll();
    alphaChangedEvent_.Notify();
}

void CLightWidget::SetFocusOnMouseOver(bool focus) {
    if (focusOnMouseOver_ == focus) return;
    focusOnMouseOver_ = focus;
    // The mouse is there already and will send no enter for this.
    if (focus && mouseOver_) SetFocus(true);
}

void CLightWidget::Invalidate(const Core::C2DRectangle& rectangle) {
    if (rectangle.IsEmpty()) return;
    if (!IsShown()) {
        // There is nothing to draw, but the pictures that this widget is part of are out of date, and so is
        // what its host keeps for the time when it is shown again.
        recursiveGraphics_->SetStale();
        if (parent_ && !parent_->IsShown())
            parent_->Invalidate(rectangle);
        else if (visible_ && hostWidget_)
            hostWidget_->InvalidateAll();
        return;
    }
    if (parent_) {
        Core::C2DRectangle visible = rectangle;
        // For a widget at (10, 5), a rectangle from (0, 0) starts at (10, 5) in the parent. What
        // lies outside the parent is then cut off.
        visible.Offset(position_ - Core::C2DPoint());
        const Core::C2DRectangle bounds({}, parent_->GetSize());
        visible = visible.Intersection(bounds);
        bool above = false;
        AnyChild(*parent_, [&](const ILightWidget& sibling) {
            // Siblings come from the bottom up. The flag is tested before it is set, so neither
            // the widget itself nor anything below it is taken off.
            if (above) SubtractOpaqueArea(visible, sibling, bounds);
            above |= &sibling == this;
            return visible.IsEmpty();
        });
        // Fully covered means an empty rectangle, at which the parent returns at once.
        parent_->Invalidate(visible);
    } else {
        // Without a parent, IsShown has just found this very host, so it is not null.
        hostWidget_->Invalidate(rectangle);
    }
    // Listeners get the whole rectangle in the widget's own coordinates, even where siblings cover
    // it.
    invalidatedRectEvent_.Notify(rectangle);
    invalidatedEvent_.Notify();
}

void CLightWidget::InvalidateAll() { Invalidate({{}, GetSize()}); }

void CLightWidget::SetCursor(const ICursor* cursor) { cursor_.reset(cursor ? cursor->Clone() : nullptr); }

Core::C2DPoint CLightWidget::GetPositionInHost() const {
    Core::C2DPoint position = position_;
    // A widget at (5, 5), in a parent at (10, 0), in a root at (0, 20), lies at (15, 25).
    for (const ILightWidget* ancestor = parent_; ancestor; ancestor = ancestor->GetParent())
        position += ancestor->GetPosition() - Core::C2DPoint();
    return position;
}

void CLightWidget::NotifyHostPositionChanged() {
    hostPositionChangedEvent_.Notify();
    AnyChild(*this, [](ILightWidget& child) {
        child.NotifyHostPositionChanged();
        // False keeps AnyChild going through the remaining children.
        return false;
    });
}

IWidget* CLightWidget::GetHostWidget() const { return parent_ ? parent_->GetHostWidget() : hostWidget_; }

IInputManager* CLightWidget::GetInputManager() const {
    return parent_ ? parent_->GetInputManager() : inputManager_;
}

void CLightWidget::SetHost(IWidget* host, IInputManager* inputManager) {
    const Core::CLifetime::CWatch watch(lifetime_);
    // A child leaves by way of its parent, which calls SetParent with null, and that tells the
    // manager. Without a parent the manager is told here, unless it stays the same.
    if (parent_)
        parent_->RemoveChild(this);
    else if (inputManager_ != inputManager)
        LeaveTree();
    if (watch.IsOver()) return;
    hostWidget_ = host;
    inputManager_ = inputManager;
    if (host) ConnectGraphics();
}

// This and the parent's AddChild and RemoveChild call each other; each stops when its half is done.
void CLightWidget::SetParent(ILightWidget* parent, int ownershipMode) {
    const Core::CLifetime::CWatch watch(lifetime_);
    if (parent_ != parent) {
        // Whoever hears that the focus is lost may destroy either.
        const Core::CLifetime::CWatch parentWatch(
            dynamic_cast<const CLightWidget&>(parent ? *parent : *this).lifetime_);
        // Comes before parent_ changes, because the manager is found through the old parent.
        LeaveTree();
        // The old parent drops its entry and calls this method with null. That inner call asks for
        // removal again, finds no entry left, and sets parent_ to null.
        if (!watch.IsOver() && parent_) parent_->RemoveChild(this);
        if (watch.IsOver() || parentWatch.IsOver()) return;
        // Set before AddChild, whose call back to this method then finds the parents equal and
        // does not start over.
        parent_ = parent;
        if (parent) {
            ConnectGraphics();
            parent->AddChild(this, ownershipMode);
        }
    } else if (inputManager_) {
        LeaveTree();
        if (watch.IsOver()) return;
    }
    hostWidget_ = nullptr;
    inputManager_ = nullptr;
}

void CLightWidget::AddChild(ILightWidget* child, int ownershipMode) {
    const Core::CLifetime::CWatch watch(lifetime_);
    const Core::CLifetime::CWatch childWatch(dynamic_cast<const CLightWidget&>(*child).lifetime_);
    // For a new child, SetParent calls AddChild once more. That inner call finds the parent set
    // and appends the entry; back here the entry is found and only gets its mode again.
    child->SetParent(this, ownershipMode);
    if (childWatch.IsOver()) return;
    if (watch.IsOver()) {
        // The ownership was handed over with the call, and there is no list left to hold the
        // child.
        if (ownershipMode == 1) delete child;
        return;
    }
    // Searched from the end, where an entry that was just added stands.
    const auto found = std::find_if(children_.rbegin(), children_.rend(),
                                    [child](const auto& held) { return held.Get() == child; });
    if (found != children_.rend()) {
        found->Set(child, ownershipMode);
        return;
    }
    children_.emplace_back(child, ownershipMode);
    Invalidate(GetArea(*child));
}

int CLightWidget::RemoveChild(ILightWidget* child) {
    const auto found = std::find_if(children_.begin(), children_.end(),
                                    [child](const auto& held) { return held.Get() == child; });
    // Not a child: this ends the mutual calls with SetParent.
    if (found == children_.end()) return 0;
    const int mode = found->GetMode();
    // Taken now, since the child may be gone after SetParent.
    const Core::C2DRectangle area = GetArea(*child);
    // The entry gives the child up before it is erased; otherwise erasing would delete an owned
    // child. The returned mode tells the caller what it takes over, as BringToFront does.
    found->Release();
    children_.erase(found);

    const Core::CLifetime::CWatch watch(lifetime_);
    child->SetParent(nullptr, 0);
    if (!watch.IsOver()) Invalidate(area);
    return mode;
}

void CLightWidget::RemoveAllChildren() {
    const Core::CLifetime::CWatch watch(lifetime_);
    // The list is read afresh in each round, because handlers may remove or add children in
    // between.
    while (!children_.empty()) {
        ILightWidget* const child = children_.front().Get();
        // Its handlers may take the child away, or all of this.
        if (IInputManager* const manager = GetInputManager()) manager->RemoveWidget(*child);
        if (watch.IsOver()) return;
        // The child has gone from the front by itself, so the next round takes whatever stands
        // there now.
        if (children_.empty() || children_.front().Get() != child) continue;

        std::list<Core::TOwnership<ILightWidget>> removed;
        // Moving the entry out keeps its ownership. RemoveChild, called from SetParent, then finds
        // nothing to release, and an owned child is deleted when the local list goes at the end of
        // the round.
        removed.splice(removed.end(), children_, children_.begin());
        Invalidate(GetArea(*child));
        child->SetParent(nullptr, 0);
    }
}

Containers::I2WaysIterator<ILightWidget>* CLightWidget::GetChildren() const {
    // The caller owns the iterator, as AnyChild does with its unique_ptr.
    return new Containers::TStd2WaysIterator<ILightWidget, decltype(children_), CHeldWidget>(children_);
}

const Graphics::I2DGraphics& CLightWidget::GetGraphics() const {
    return const_cast<CLightWidget*>(this)->GetGraphics();
}

Graphics::I2DGraphics& CLightWidget::GetRecursiveGraphics() { return *recursiveGraphics_; }
IKeyboardTarget& CLightWidget::GetLightKeyboardTarget() { return *lightKeyboardTarget_; }
IMouseTarget& CLightWidget::GetLightMouseTarget() { return *lightMouseTarget_; }
void CLightWidget::SetLayered(bool layered) { recursiveGraphics_->SetLayered(layered); }
bool CLightWidget::IsLayered() const { return recursiveGraphics_->IsLayered(); }

Core::C2DPoint CLightWidget::GetScreenPosition() const {
    Core::C2DPoint point;
    ClientToScreen(point);
    return point;
}

void CLightWidget::ClientToScreen(Core::C2DPoint& point) const {
    const IWidget* const host = GetHostWidget();
    // The point stays as it came when there is no host.
    if (!host) return;
    point = Private::WidgetPointToScreen(*host, point + (GetPositionInHost() - Core::C2DPoint()));
}

Core::C2DSize CLightWidget::GetSize() const { return dying_ ? lastDrawerSize_ : GetGraphics().GetSize(); }

void CLightWidget::ConnectGraphics() {
    // Entering a tree happens repeatedly, and a second connection would report each change twice.
    if (graphicsConnected_) return;
    graphicsConnected_ = true;
    const Graphics::I2DGraphics& graphics = GetGraphics();
    graphics.GetInvalidateEvent().Connect(invalidateCommand_);
    graphics.GetSizeChangedEvent().Connect(sizeCommand_);
    // Keeps the size for OnGraphicsSizeChanged, which needs the old one, and for the destructor.
    lastDrawerSize_ = graphics.GetSize();
}

void CLightWidget::DisconnectGraphics() {
    CLightWidget::SetHost(nullptr, nullptr);
    if (!graphicsConnected_) return;
    graphicsConnected_ = false;
    const Graphics::I2DGraphics& graphics = GetGraphics();
    graphics.GetInvalidateEvent().DisconnectAll(&invalidateCommand_);
    graphics.GetSizeChangedEvent().DisconnectAll(&sizeCommand_);
}

void CLightWidget::LeaveTree() {
    IInputManager* const manager = restacking_ ? nullptr : GetInputManager();
    // Told about the root, the manager also ends the adapter's hold on it. ReleaseInput below
    // leaves the widget where it is.
    if (manager) manager->RemoveWidget(*this);
}

void CLightWidget::ReleaseInput() {
    if (IInputManager* const manager = GetInputManager()) manager->ReleaseWidget(*this);
}

bool CLightWidget::IsVisibleInTree() const {
    const ILightWidget* widget = this;
    // Gets past the root only if the widget and its ancestors are visible, so null means yes.
    while (widget && widget->IsVisible())
        widget = widget->GetParent();
    return !widget;
}

void CLightWidget::UpdateState() {
    // The first that applies wins: a disabled widget under the mouse is Disabled, and a focused
    // one under the mouse is MouseOver.
    state_.SetValue(!enabled_    ? EWidgetState::Disabled
                    : mouseOver_ ? EWidgetState::MouseOver
                    : HasFocus() ? EWidgetState::Focused
                                 : EWidgetState::Normal);
}

void CLightWidget::OnGraphicsSizeChanged() {
    // The old area first: when the width shrinks from 100 to 60, the 40 columns set free belong to
    // the parent now and are drawn only because of this call.
    Invalidate({{}, lastDrawerSize_});
    InvalidateAll();
    // Stored before listeners run, so a size change made by one of them starts from the right old
    // size.
    lastDrawerSize_ = GetSize();
    sizeChangedEvent_.Notify();
}

} // namespace Brisk::GUI
