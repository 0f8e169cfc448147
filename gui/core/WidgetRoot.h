/*
 * Adds to CObjectRoot what a native widget needs besides: mouse flags, a cursor, client area, and
 * its place among other widgets. The flags are plain members that setters store without telling
 * the system or raising an event. What depends on the view is asked of the system in
 * WidgetRoot.cpp.
 */
#pragma once

#include "gui/core/Cursor.h"
#include "gui/core/ObjectRoot.h"

namespace Brisk::GUI {

// The half of every native widget that is the same on all systems.
class CWidgetRoot : public CObjectRoot, public virtual IWidget {
public:
    CWidgetRoot();
    ~CWidgetRoot() override;

    bool IsTransparent() const override;
    void SetFocusOnMouseOver(bool focus) override { focusOnMouseOver_ = focus; }
    bool IsFocusOnMouseOver() const override { return focusOnMouseOver_; }
    bool IsMouseOver() const override { return mouseOver_; }
    bool HitTest(Core::C2DPoint point) const override;
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetHoverEvent() const override { return hoverEvent_; }
    Core::IEventProvider& GetMouseOverChangedEvent() const override { return mouseOverChangedEvent_; }
    // Read when a point is tested: with false, CWidget::IsPointInside refuses every point.
    void SetMouseSensitive(bool sensitive) override { mouseSensitive_ = sensitive; }
    bool IsMouseSensitive() const override { return mouseSensitive_; }
    void InvalidateAll() override;
    void SetCursor(const ICursor* cursor) override;
    // Still owned by the widget; the next SetCursor deletes it.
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
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientRect() const override;

protected:
    // A new alpha shows by drawing again. Nothing is drawn while the widget has no view or is
    // hidden; the stored alpha_ remains for later.
    void ShowAlpha() override { InvalidateAll(); }

    std::unique_ptr<ICursor> cursor_;
    // Mutable, as are the events below, because const getters hand them out for listeners to join.
    mutable Core::CEventProvider mouseOverChangedEvent_;
    mutable Core::TArgEventProvider<const Core::C2DPoint&> hoverEvent_;
    mutable Core::CEventProvider hostPositionChangedEvent_;
    mutable Core::CEventProvider windowChangedEvent_;
    // No method of this class writes it; derived code has to keep it current.
    bool mouseOver_ = false;
    bool mouseSensitive_ = true;
    bool focusOnMouseOver_ = false;

private:
    // One table for all widgets. CObjectRoot holds a reference to it, so it must outlive them.
    static const CNativeCalls NativeCalls;
};

} // namespace Brisk::GUI
