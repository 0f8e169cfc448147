#pragma once

#include "gui/core/Cursor.h"
#include "gui/core/Object.h"

namespace Brisk::GUI {

namespace Private {
class CNativeWidget;
}

// The half of every native widget that is the same on all systems: its state and its events. The widget can
// be set up before its view exists. Queries are answered by the view when there is one, else from what was
// set.
class CWidgetRoot : public virtual IWidget, protected virtual IWindowProc {
public:
    CWidgetRoot() = default;
    CWidgetRoot(const CWidgetRoot&) = delete;
    CWidgetRoot& operator=(const CWidgetRoot&) = delete;
    ~CWidgetRoot() override;

    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }
    void Enable(bool enable) override;
    NativeHandle GetNativeWindow() const override;

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    bool IsShown() const override;
    Core::IEventProvider& GetVisibilityChangedEvent() const override { return visibilityChangedEvent_; }
    void SetPosition(Core::C2DPoint position) override;
    void Offset(Core::C2DVector offset) override;
    Core::C2DPoint GetPosition() const override;
    void BringToFront() override;
    bool IsTransparent() const override;
    void SetFocus(bool focus) override;
    bool HasFocus() const override;
    Core::IEventProvider& GetFocusChangedEvent() const override { return focusChangedEvent_; }
    void SetAlpha(float alpha) override;
    float GetAlpha() const override { return alpha_; }
    Core::IEventProvider& GetAlphaChangedEvent() const override { return alphaChangedEvent_; }
    Core::TIArgEventProvider<const IEvent&>& GetInputEvent() const override { return inputEvent_; }

    void SetFocusOnMouseOver(bool focus) override { focusOnMouseOver_ = focus; }
    bool IsFocusOnMouseOver() const override { return focusOnMouseOver_; }
    bool IsMouseOver() const override { return mouseOver_; }
    bool HitTest(Core::C2DPoint point) const override;
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetHoverEvent() const override { return hoverEvent_; }
    Core::IEventProvider& GetMouseOverChangedEvent() const override { return mouseOverChangedEvent_; }
    void SetMouseSensitive(bool sensitive) override { mouseSensitive_ = sensitive; }
    bool IsMouseSensitive() const override { return mouseSensitive_; }
    void InvalidateAll() override;
    void SetCursor(const ICursor* cursor) override;
    ICursor* GetCursor() const override { return cursor_.get(); }
    Core::C2DPoint GetPositionInHost() const override { return GetNativePosition(); }
    Core::IEventProvider& GetHostPositionChangedEvent() const override { return hostPositionChangedEvent_; }

    NativeHandle GetNativeHandle() const override { return native_; }
    IWidget* GetParent() const override;
    void SetParent(IWidget& parent) override;
    Containers::IIterator<IWidget>* GetChildren() const override;
    void MoveAbove(IWidget& sibling) override;
    Core::C2DPoint GetNativePosition() const override;
    Core::C2DPoint GetScreenPosition() const override;
    Core::IEventProvider& GetWindowChangedEvent() const override { return windowChangedEvent_; }

    void Destroy() override;
    Core::IEventProvider& GetDestroyedEvent() const override { return destroyedEvent_; }
    bool IsCreated() const override { return native_; }
    void SetSize(Core::C2DSize size) override;
    Core::C2DSize GetSize() const override;
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientRect() const override;
    Core::IEventProvider& GetDeletedEvent() const override { return deletedEvent_; }

protected:
    // The system's half keeps the state in step with the view and raises the events.
    friend class Private::CNativeWidget;

    NativeHandle native_ = nullptr;
    std::unique_ptr<ICursor> cursor_;
    mutable Core::CEventProvider mouseOverChangedEvent_;
    bool mouseOver_ = false;
    mutable Core::CEventProvider deletedEvent_;
    mutable Core::CEventProvider destroyedEvent_;
    mutable Core::CEventProvider sizeChangedEvent_;
    mutable Core::CEventProvider focusChangedEvent_;
    mutable Core::TArgEventProvider<const Core::C2DPoint&> hoverEvent_;
    mutable Core::TArgEventProvider<const IEvent&> inputEvent_;
    mutable Core::CEventProvider alphaChangedEvent_;
    mutable Core::CEventProvider enableChangedEvent_;
    mutable Core::CEventProvider visibilityChangedEvent_;
    mutable Core::CEventProvider hostPositionChangedEvent_;
    mutable Core::CEventProvider windowChangedEvent_;
    bool enabled_ = true;
    // Set, or last read from the view. (0, 0) leaves the size of a new window to the system.
    mutable Core::C2DSize size_;
    bool visible_ = true;
    mutable Core::C2DPoint position_;
    float alpha_ = 1;
    bool mouseSensitive_ = true;
    bool focusOnMouseOver_ = false;
};

} // namespace Brisk::GUI
