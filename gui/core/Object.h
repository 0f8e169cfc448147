#pragma once

#include "core/Enable.h"
#include "core/Iterator.h"
#include "core/system/ThreadInvoker.h"
#include "gui/core/Events.h"
#include "gui/core/NativeHandle.h"
#include "gui/graphics/2DGraphics.h"

// How the rest of the system sees what is on the screen:
//
//   IObject        anything: windows, native widgets, light widgets
//   IWidgetBase    both kinds of widget. A light widget has no view of the system; it lives in a native one.
//   ISystemObject  what has an object of the system behind it, for some time of its life
//   IWidget        a native widget
//   IWindow        a top-level window
//
// Setters act and notify on a change only. GUI thread only, but for the thread invoker.
namespace Brisk::GUI {

class CDefaultButtonManager;
class ICursor;

class IObject : public virtual Core::IEnable, public virtual Graphics::I2DSize {
public:
    // The window that contains the object; of a window, its owner.
    virtual NativeHandle GetNativeWindow() const = 0;

    virtual void SetVisible(bool visible) = 0;
    virtual bool IsVisible() const = 0;
    // Whether it can be seen: visible in visible surroundings.
    virtual bool IsShown() const = 0;
    virtual Core::IEventProvider& GetVisibilityChangedEvent() const = 0;

    // Of the top left corner in the parent; of a window, on the screen.
    virtual void SetPosition(Core::C2DPoint position) = 0;
    virtual void Offset(Core::C2DVector offset) = 0;
    virtual Core::C2DPoint GetPosition() const = 0;

    virtual void BringToFront() = 0;
    virtual bool IsTransparent() const = 0;
    virtual void SetFocus(bool focus) = 0;
    virtual bool HasFocus() const = 0;
    virtual Core::IEventProvider& GetFocusChangedEvent() const = 0;

    // From 0, invisible, to 1, opaque.
    virtual void SetAlpha(float alpha) = 0;
    virtual float GetAlpha() const = 0;
    virtual Core::IEventProvider& GetAlphaChangedEvent() const = 0;

    // Brings every input event after the object handled it.
    virtual Core::TIArgEventProvider<const IEvent&>& GetInputEvent() const = 0;
};

class IWidgetBase : public virtual IObject {
public:
    // What drawers show; the index of the state's image or colour.
    enum class EWidgetState : int32_t { Disabled, Normal, Focused, MouseOver };

    virtual void SetFocusOnMouseOver(bool focus) = 0;
    virtual bool IsFocusOnMouseOver() const = 0;
    virtual bool IsMouseOver() const = 0;
    virtual bool HitTest(Core::C2DPoint point) const = 0;
    // The mouse rests at this point.
    virtual Core::TIArgEventProvider<const Core::C2DPoint&>& GetHoverEvent() const = 0;
    virtual Core::IEventProvider& GetMouseOverChangedEvent() const = 0;
    virtual void SetMouseSensitive(bool sensitive) = 0;
    virtual bool IsMouseSensitive() const = 0;

    virtual void Invalidate(const Core::C2DRectangle& rectangle) = 0;
    virtual void InvalidateAll() = 0;

    // Keeps a clone; null for no cursor of its own.
    virtual void SetCursor(const ICursor* cursor) = 0;
    virtual ICursor* GetCursor() const = 0;

    virtual Core::C2DPoint GetPositionInHost() const = 0;
    virtual Core::IEventProvider& GetHostPositionChangedEvent() const = 0;
};

class ISystemObject {
public:
    virtual ~ISystemObject() = default;
    // Ends the object of the system; this one lives on and can be created again.
    virtual void Destroy() = 0;
    virtual Core::IEventProvider& GetDestroyedEvent() const = 0;
    virtual bool IsCreated() const = 0;
    virtual Core::C2DSize GetClientSize() const = 0;
    // In the object's coordinates; of a window, on the screen.
    virtual Core::C2DRectangle GetClientRect() const = 0;
    // Both exist as long as this object, and work while the object of the system does. Commands that are
    // posted and have not run when it ends are dropped.
    virtual System::ITimerProvider& GetTimerProvider() const = 0;
    virtual System::IThreadInvoker& GetThreadInvoker() const = 0;
    // This object itself is about to go. Listeners may still disconnect from its events.
    virtual Core::IEventProvider& GetDeletedEvent() const = 0;
};

// Does with a message what the system does when no framework is there.
class IWindowProc {
public:
    virtual ~IWindowProc() = default;
    // Null does nothing.
    virtual void ProcessDefault(INativeEvent* event) = 0;
};

class IWidget : public virtual IWidgetBase, public virtual ISystemObject {
public:
    static constexpr const char* InterfaceId = "{38101C8C-BF9A-4DC9-A467-2ED34D14D7CB}";

    // Null before creation.
    virtual NativeHandle GetNativeHandle() const = 0;
    // A view that the framework did not make is given a widget. Null for the content of a window.
    virtual IWidget* GetParent() const = 0;
    virtual void SetParent(IWidget& parent) = 0;
    // A new iterator over the children, from the bottom up, that the caller destroys.
    virtual Containers::IIterator<IWidget>* GetChildren() const = 0;
    // Puts this widget just above its sibling.
    virtual void MoveAbove(IWidget& sibling) = 0;

    // Whether the keyboard can move the focus here.
    virtual bool IsKeyboardFocusable() const = 0;
    virtual void SetKeyboardFocusable(bool focusable) = 0;
    virtual Core::C2DPoint GetNativePosition() const = 0;
    virtual Core::C2DPoint GetScreenPosition() const = 0;
    // The widget moved into another window, or out of one.
    virtual Core::IEventProvider& GetWindowChangedEvent() const = 0;

    // 0 draws directly, 1 through an off-screen surface of the system, 2 through a bitmap that is kept.
    virtual void SetPaintBufferMode(int32_t mode) = 0;
    // Draws what was invalidated at the next turn of the message loop instead of when the system finds time.
    virtual void SetRefreshPosting(bool posting) = 0;
};

class IWindow : public virtual IObject, public virtual ISystemObject {
public:
    virtual NativeHandle GetNativeHandle() const = 0;
    // Above the windows of all programs.
    virtual void ShowOnTop() = 0;
    // Comes before the destroyed event when the user closed the window.
    virtual Core::IEventProvider& GetClosedByUserEvent() const = 0;
    virtual Core::IEventProvider& GetMovedEvent() const = 0;

    virtual void SetTitle(const char* title) = 0;
    virtual const char* GetTitle() const = 0;

    virtual IWidget* GetContentWidget() const = 0;
    // The window's inside follows the size of the widget. With mode 1 the window destroys it.
    virtual void SetContentWidget(IWidget* widget, int ownershipMode) = 0;
    virtual CDefaultButtonManager& GetDefaultButtonManager() = 0;
    virtual void SetCloseOnEscape(bool close) = 0;
    // This window closes with its owner and never lies below it.
    virtual void SetOwnerWindow(NativeHandle owner) = 0;
};

} // namespace Brisk::GUI
