#pragma once

#include "datamodel/CustomAction.h"
#include "gui/core/Events.h"
#include "gui/core/NativeHandle.h"

// Widgets that the application supplies in code. A factory is registered for an element name with
// CSkinUIFactory::RegisterCustomWidgetFactory; each such element of a skin then shows one of its widgets. The
// engine gives it a place, forwards drawing and input, and lets it use the model. GUI thread only.
namespace Brisk::AppEngine {

// Points and sizes are in pixels of the widget.
class ICustomWidgetGraphics {
public:
    virtual ~ICustomWidgetGraphics() = default;
    // What the widget measures where the skin does not say; -1 for what follows the content of the element.
    virtual int GetWidth() const = 0;
    virtual int GetHeight() const = 0;
    // Never negative.
    virtual void SetWidth(int width) = 0;
    virtual void SetHeight(int height) = 0;
    // Into a drawing context of the system: a CGContextRef or an HDC.
    virtual void Draw(GUI::NativeHandle context) = 0;
    // What lies below can show through.
    virtual bool IsTransparent() const = 0;
    // Whether the point takes the mouse.
    virtual bool HitTest(int x, int y) const = 0;
};

// Each operation tells whether the widget handled the event. What it leaves is handled as for any widget.
class ICustomWidgetMouseHandler {
public:
    virtual ~ICustomWidgetMouseHandler() = default;
    virtual bool OnLeftButtonDown(const GUI::IMouseEvent& event) = 0;
    virtual bool OnLeftButtonUp(const GUI::IMouseEvent& event) = 0;
    virtual bool OnLeftClick(const GUI::IMouseEvent& event) = 0;
    virtual bool OnLeftDoubleClick(const GUI::IMouseEvent& event) = 0;
    virtual bool OnRightButtonDown(const GUI::IMouseEvent& event) = 0;
    virtual bool OnRightButtonUp(const GUI::IMouseEvent& event) = 0;
    virtual bool OnRightClick(const GUI::IMouseEvent& event) = 0;
    virtual bool OnRightDoubleClick(const GUI::IMouseEvent& event) = 0;
    virtual bool OnMouseEnter(const GUI::IMouseEvent& event) = 0;
    virtual bool OnMouseMove(const GUI::IMouseEvent& event) = 0;
    virtual bool OnMouseHover(const GUI::IMouseEvent& event) = 0;
    virtual bool OnMouseLeave(const GUI::IEvent& event) = 0;
    virtual bool OnMouseDrag(const GUI::IMouseEvent& event) = 0;
    virtual bool OnMouseWheel(const GUI::IMouseWheelEvent& event) = 0;
};

class ICustomWidgetKeyboardHandler {
public:
    virtual ~ICustomWidgetKeyboardHandler() = default;
    // Asked first. Keys that nobody wants go to the host.
    virtual bool WantsKey(const GUI::IKeyEvent& event) = 0;
    // These two tell whether the widget handled the key.
    virtual bool KeyDown(const GUI::IKeyEvent& event) = 0;
    virtual bool KeyUp(const GUI::IKeyEvent& event) = 0;
    virtual void FocusGained(const GUI::IEvent& event) = 0;
    virtual void FocusLost(const GUI::IEvent& event) = 0;
};

// Through this a widget tells that its picture has changed.
class IAppGuiNotifier {
public:
    virtual ~IAppGuiNotifier() = default;
    virtual void Invalidate(int x, int y, int width, int height) = 0;
};

// What a widget sees of the skin while it links.
class IAppGuiConnect : public virtual IAppModelConnect {
public:
    // Lives as long as the widget.
    virtual IAppGuiNotifier& GetNotifier() = 0;
};

class ICustomWidget {
public:
    virtual ~ICustomWidget() = default;
    // Where the widget reports link errors; may be null. Returns the previous log.
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;
    // Looks up the model objects that the widget works on; true when it found all it needs.
    virtual bool Link(IAppGuiConnect& skin) = 0;
    // Lets go of what Link found.
    virtual void Unlink() = 0;
    // All three stay the widget's, and each may be null: a widget without graphics cannot be seen.
    virtual ICustomWidgetGraphics* GetGraphics() = 0;
    virtual ICustomWidgetKeyboardHandler* GetKeyboardHandler() = 0;
    virtual ICustomWidgetMouseHandler* GetMouseHandler() = 0;
};

class ICustomWidgetFactory {
public:
    virtual ~ICustomWidgetFactory() = default;
    // From the attributes of the element. The caller's; null when they make no widget. The first pass over
    // a skin makes one only to see what it links to.
    virtual ICustomWidget* CreateWidget(const Containers::IConstNamedAttributes& attributes) const = 0;
};

} // namespace Brisk::AppEngine
