#pragma once

#include "core/Lifetime.h"
#include "core/Ownership.h"
#include "gui/core/Cursor.h"
#include "gui/core/InputTargets.h"
#include "gui/core/LightWidget.h"

#include <list>
#include <memory>

namespace Brisk::GUI {

// Base of all light widgets. A derived class brings its drawer and, when it reacts to input, its own mouse
// and keyboard targets, whose next target is the one of this class. The size of the widget is that of its
// drawer.
//
//   class CLamp : public CLightWidget {
//   public:
//       CLamp() { ConnectGraphics(); }
//       ~CLamp() override { DisconnectGraphics(); }
//       CLampDrawer& GetGraphics() override { return drawer_; }
//   ...
//
// A widget that leaves its tree, is hidden or is destroyed gives up focus, capture and hover, and so does all
// below it. One that is disabled keeps them, but its controls hear of no input that could change anything.
// Input handlers may destroy the widget, its tree or the host. GUI thread only.
class CLightWidget : public virtual ILightWidget {
public:
    CLightWidget();
    CLightWidget(const CLightWidget&) = delete;
    CLightWidget& operator=(const CLightWidget&) = delete;
    ~CLightWidget() override;

    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }
    // Of this widget alone.
    void Enable(bool enable) override;
    NativeHandle GetNativeWindow() const override;

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    // The ancestors are not asked: a hidden one draws nothing of its subtree.
    bool IsShown() const override;
    Core::IEventProvider& GetVisibilityChangedEvent() const override { return visibilityChangedEvent_; }
    void SetPosition(Core::C2DPoint position) override;
    void Offset(Core::C2DVector offset) override { SetPosition(position_ + offset); }
    Core::C2DPoint GetPosition() const override { return position_; }
    void BringToFront() override;
    bool IsTransparent() const override;
    void SetFocus(bool focus) override;
    bool HasFocus() const override;
    Core::IEventProvider& GetFocusChangedEvent() const override { return focusChangedEvent_; }
    void SetAlpha(float alpha) override;
    float GetAlpha() const override { return alpha_; }
    Core::IEventProvider& GetAlphaChangedEvent() const override { return alphaChangedEvent_; }
    Core::TIArgEventProvider<const IEvent&>& GetInputEvent() const override { return inputEvent_; }

    void SetFocusOnMouseOver(bool focus) override;
    bool IsFocusOnMouseOver() const override { return focusOnMouseOver_; }
    bool IsMouseOver() const override { return mouseOver_; }
    // Of this widget alone.
    bool HitTest(Core::C2DPoint point) const override { return GetGraphics().HitTest(point); }
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetHoverEvent() const override { return hoverEvent_; }
    Core::IEventProvider& GetMouseOverChangedEvent() const override { return mouseOverChangedEvent_; }
    // A widget that is not sensitive leaves the mouse to what lies below; its children still get it.
    void SetMouseSensitive(bool sensitive) override { mouseSensitive_ = sensitive; }
    bool IsMouseSensitive() const override { return mouseSensitive_; }
    void Invalidate(const Core::C2DRectangle& rectangle) override;
    void InvalidateAll() override;
    void SetCursor(const ICursor* cursor) override;
    ICursor* GetCursor() const override { return cursor_.get(); }
    Core::C2DPoint GetPositionInHost() const override;
    // Comes when the widget itself moved, and from NotifyHostPositionChanged.
    Core::IEventProvider& GetHostPositionChangedEvent() const override { return hostPositionChangedEvent_; }
    void NotifyHostPositionChanged() override;

    IWidget* GetHostWidget() const override;
    IInputManager* GetInputManager() const override;
    void SetHost(IWidget* host, IInputManager* inputManager) override;
    ILightWidget* GetParent() const override { return parent_; }
    void SetParent(ILightWidget* parent, int ownershipMode) override;
    void AddChild(ILightWidget* child, int ownershipMode) override;
    int RemoveChild(ILightWidget* child) override;
    void RemoveAllChildren() override;
    Containers::I2WaysIterator<ILightWidget>* GetChildren() const override;

    Graphics::I2DGraphics& GetGraphics() override = 0;
    const Graphics::I2DGraphics& GetGraphics() const override;
    Graphics::I2DGraphics& GetRecursiveGraphics() override;
    IKeyboardTarget& GetLightKeyboardTarget() override;
    IMouseTarget& GetLightMouseTarget() override;
    Core::TIValue<EWidgetState>& GetStateValue() override { return state_; }
    void SetLayered(bool layered) override;
    bool IsLayered() const override;
    Core::C2DPoint GetScreenPosition() const override;
    // A point of the widget; unchanged without a host.
    void ClientToScreen(Core::C2DPoint& point) const;

    Core::IEventProvider& GetInvalidatedEvent() const override { return invalidatedEvent_; }
    Core::TIArgEventProvider<const Core::C2DRectangle&>& GetInvalidatedRectEvent() const override {
        return invalidatedRectEvent_;
    }
    void SetSize(Core::C2DSize size) override { GetGraphics().SetSize(size); }
    Core::C2DSize GetSize() const override;
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    // Those of this class drop every event; the chains of derived classes end in them.
    IKeyboardTarget& GetKeyboardTarget() override { return keyboardControl_; }
    IMouseTarget& GetMouseTarget() override { return mouseControl_; }

protected:
    // Last in the constructor: the widget follows its drawer.
    void ConnectGraphics();
    // First in the destructor: takes the widget out of its tree while it is still whole.
    void DisconnectGraphics();

    // For handlers of derived classes that go on after a call that may destroy the widget.
    Core::CLifetime lifetime_;

private:
    class CLightKeyboardTarget;
    class CLightMouseTarget;
    class CRecursiveGraphics;

    void LeaveTree();
    void ReleaseInput();
    // Nothing around it is hidden either.
    bool IsVisibleInTree() const;
    void UpdateState();
    void OnGraphicsSizeChanged();

    // From the bottom up.
    mutable std::list<Core::TOwnership<ILightWidget>> children_;
    bool visible_ = true;
    bool enabled_ = true;
    bool mouseSensitive_ = true;
    bool mouseOver_ = false;
    bool focusOnMouseOver_ = false;
    bool graphicsConnected_ = false;
    // The derived class is gone, and its drawer with it.
    bool dying_ = false;
    // The widget is on its way to the top and leaves nothing.
    bool restacking_ = false;
    Core::C2DPoint position_;
    float alpha_ = 1;
    Core::TValue<EWidgetState> state_{EWidgetState::Normal};
    std::unique_ptr<ICursor> cursor_;
    ILightWidget* parent_ = nullptr;
    // Of the root only.
    IWidget* hostWidget_ = nullptr;
    IInputManager* inputManager_ = nullptr;

    mutable Core::CEventProvider visibilityChangedEvent_;
    mutable Core::CEventProvider enableChangedEvent_;
    mutable Core::CEventProvider invalidatedEvent_;
    mutable Core::CEventProvider sizeChangedEvent_;
    mutable Core::CEventProvider mouseOverChangedEvent_;
    mutable Core::CEventProvider focusChangedEvent_;
    mutable Core::CEventProvider alphaChangedEvent_;
    mutable Core::CEventProvider hostPositionChangedEvent_;
    mutable Core::TArgEventProvider<const Core::C2DRectangle&> invalidatedRectEvent_;
    mutable Core::TArgEventProvider<const Core::C2DPoint&> hoverEvent_;
    mutable Core::TArgEventProvider<const IEvent&> inputEvent_;

    CKeyboardTarget keyboardControl_;
    CMouseTarget mouseControl_;
    const std::unique_ptr<CLightMouseTarget> lightMouseTarget_;
    const std::unique_ptr<CLightKeyboardTarget> lightKeyboardTarget_;
    const std::unique_ptr<CRecursiveGraphics> recursiveGraphics_;
    Core::TArgCommand<CLightWidget, const Core::C2DRectangle&> invalidateCommand_{this,
                                                                                  &CLightWidget::Invalidate};
    Core::TCommand<CLightWidget> sizeCommand_{this, &CLightWidget::OnGraphicsSizeChanged};
    Core::C2DSize lastDrawerSize_;
};

} // namespace Brisk::GUI
