#pragma once

#include "gui/core/Events.h"
#include "gui/core/Object.h"

// Input runs along a chain: each target handles an event or passes it to the next one. The last target gives
// it back to the system. A widget has one chain for the mouse and one for the keyboard, and is asked for
// their heads at every event. Targets own nothing.
namespace Brisk::GUI {

class IMouseTarget {
public:
    virtual ~IMouseTarget() = default;
    // The second press of a double click is no button-down; its release is a double click, not a click.
    virtual void OnLeftButtonDown(const IMouseEvent& event) = 0;
    virtual void OnLeftButtonUp(const IMouseEvent& event) = 0;
    virtual void OnLeftClick(const IMouseEvent& event) = 0;
    virtual void OnLeftDoubleClick(const IMouseEvent& event) = 0;
    virtual void OnRightButtonDown(const IMouseEvent& event) = 0;
    virtual void OnRightButtonUp(const IMouseEvent& event) = 0;
    virtual void OnRightClick(const IMouseEvent& event) = 0;
    virtual void OnRightDoubleClick(const IMouseEvent& event) = 0;
    virtual void OnMouseEnter(const IMouseEvent& event) = 0;
    virtual void OnMouseMove(const IMouseEvent& event) = 0;
    // The mouse rests over the widget.
    virtual void OnMouseHover(const IMouseEvent& event) = 0;
    // Where the mouse went need not be known.
    virtual void OnMouseLeave(const IEvent& event) = 0;
    // A move with a button held.
    virtual void OnMouseDrag(const IMouseEvent& event) = 0;
    virtual void OnMouseWheel(const IMouseWheelEvent& event) = 0;
};

class IKeyboardTarget {
public:
    virtual ~IKeyboardTarget() = default;
    virtual void OnKeyDown(const IKeyEvent& event) = 0;
    virtual void OnKeyUp(const IKeyEvent& event) = 0;
    virtual void OnHotKey(const IKeyEvent& event) = 0;
    // Asked before every key down and key up. Keys that nobody wants go on to the system, and so to the host.
    virtual bool WantsKey(const IKeyEvent& event) = 0;
    virtual void OnFocusGained(const IEvent& event) = 0;
    virtual void OnFocusLost(const IEvent& event) = 0;
};

// Passes everything on: base of targets that care about some events only. Without a next target the chain
// ends here.
class CMouseTarget : public virtual IMouseTarget {
public:
    explicit CMouseTarget(IMouseTarget* next = nullptr) : next_(next) {}
    explicit CMouseTarget(IMouseTarget& next) : next_(&next) {}
    CMouseTarget(const CMouseTarget&) = delete;
    CMouseTarget& operator=(const CMouseTarget&) = delete;

    void OnLeftButtonDown(const IMouseEvent& event) override;
    void OnLeftButtonUp(const IMouseEvent& event) override;
    void OnLeftClick(const IMouseEvent& event) override;
    void OnLeftDoubleClick(const IMouseEvent& event) override;
    void OnRightButtonDown(const IMouseEvent& event) override;
    void OnRightButtonUp(const IMouseEvent& event) override;
    void OnRightClick(const IMouseEvent& event) override;
    void OnRightDoubleClick(const IMouseEvent& event) override;
    void OnMouseEnter(const IMouseEvent& event) override;
    void OnMouseMove(const IMouseEvent& event) override;
    void OnMouseHover(const IMouseEvent& event) override;
    void OnMouseLeave(const IEvent& event) override;
    void OnMouseDrag(const IMouseEvent& event) override;
    void OnMouseWheel(const IMouseWheelEvent& event) override;

private:
    IMouseTarget* next_;
};

class CKeyboardTarget : public virtual IKeyboardTarget {
public:
    explicit CKeyboardTarget(IKeyboardTarget* next = nullptr) : next_(next) {}
    explicit CKeyboardTarget(IKeyboardTarget& next) : next_(&next) {}
    CKeyboardTarget(const CKeyboardTarget&) = delete;
    CKeyboardTarget& operator=(const CKeyboardTarget&) = delete;

    void OnKeyDown(const IKeyEvent& event) override;
    void OnKeyUp(const IKeyEvent& event) override;
    void OnHotKey(const IKeyEvent& event) override;
    bool WantsKey(const IKeyEvent& event) override;
    void OnFocusGained(const IEvent& event) override;
    void OnFocusLost(const IEvent& event) override;

private:
    IKeyboardTarget* next_;
};

// The ends of every chain: they let the system do what it would have done without the framework.

class CNativeMouseTarget : public virtual IMouseTarget {
public:
    explicit CNativeMouseTarget(IWindowProc& owner) : owner_(owner) {}

    void OnLeftButtonDown(const IMouseEvent& event) override {
        owner_.ProcessDefault(event.GetNativeEvent());
    }
    void OnLeftButtonUp(const IMouseEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnLeftClick(const IMouseEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnLeftDoubleClick(const IMouseEvent& event) override {
        owner_.ProcessDefault(event.GetNativeEvent());
    }
    void OnRightButtonDown(const IMouseEvent& event) override {
        owner_.ProcessDefault(event.GetNativeEvent());
    }
    void OnRightButtonUp(const IMouseEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnRightClick(const IMouseEvent&) override {}
    void OnRightDoubleClick(const IMouseEvent& event) override {
        owner_.ProcessDefault(event.GetNativeEvent());
    }
    void OnMouseEnter(const IMouseEvent&) override {}
    void OnMouseMove(const IMouseEvent&) override {}
    void OnMouseHover(const IMouseEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnMouseLeave(const IEvent&) override {}
    void OnMouseDrag(const IMouseEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnMouseWheel(const IMouseWheelEvent& event) override {
        owner_.ProcessDefault(event.GetNativeEvent());
    }

private:
    IWindowProc& owner_;
};

class CNativeKeyboardTarget : public virtual IKeyboardTarget {
public:
    explicit CNativeKeyboardTarget(IWindowProc& owner) : owner_(owner) {}

    void OnKeyDown(const IKeyEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnKeyUp(const IKeyEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnHotKey(const IKeyEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    bool WantsKey(const IKeyEvent&) override { return false; }
    void OnFocusGained(const IEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnFocusLost(const IEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }

private:
    IWindowProc& owner_;
};

} // namespace Brisk::GUI
