#pragma once

#include "core/Iterator.h"
#include "core/Value.h"
#include "gui/core/Object.h"

namespace Brisk::GUI {

class IKeyboardTarget;
class ILightWidget;
class IMouseTarget;

// Keyboard focus and mouse capture of one tree of light widgets. Owns no widget.
class IInputManager {
public:
    virtual ~IInputManager() = default;
    // Both setters return the previous widget.
    virtual ILightWidget* SetFocus(ILightWidget* widget) = 0;
    virtual ILightWidget* GetFocus() const = 0;
    virtual ILightWidget* SetCapture(ILightWidget* widget) = 0;
    virtual ILightWidget* GetCapture() const = 0;
    virtual bool IsCaptured(const ILightWidget* widget) const = 0;
    // The widget leaves the tree with all below it, perhaps for good: none of them keeps focus, capture or
    // the mouse.
    virtual void RemoveWidget(ILightWidget& widget) = 0;
    // The same for a widget that stays where it is.
    virtual void ReleaseWidget(ILightWidget& widget) = 0;
};

// A widget without a view of the system. A tree of them is drawn into one native widget, the host, and takes
// its input from there. Positions are in the parent; the root lies at (0, 0) of the host.
class ILightWidget : public virtual IWidgetBase {
public:
    // Tells the whole subtree.
    virtual void NotifyHostPositionChanged() = 0;
    virtual IWidget* GetHostWidget() const = 0;
    virtual IInputManager* GetInputManager() const = 0;
    // Makes the widget a root. Owns neither; null twice takes it off its host.
    virtual void SetHost(IWidget* host, IInputManager* inputManager) = 0;

    virtual ILightWidget* GetParent() const = 0;
    virtual void SetParent(ILightWidget* parent, int ownershipMode) = 0;
    // The new child lies on top. With mode 1 it dies with its parent.
    virtual void AddChild(ILightWidget* child, int ownershipMode) = 0;
    // Returns the mode of the child, which lives on; 0 when it was none.
    virtual int RemoveChild(ILightWidget* child) = 0;
    virtual void RemoveAllChildren() = 0;
    // A new iterator, from the bottom up, that the caller destroys.
    virtual Containers::I2WaysIterator<ILightWidget>* GetChildren() const = 0;

    virtual Graphics::I2DGraphics& GetGraphics() = 0;
    virtual const Graphics::I2DGraphics& GetGraphics() const = 0;
    // Draws the widget with its subtree.
    virtual Graphics::I2DGraphics& GetRecursiveGraphics() = 0;
    // Through these two the tree delivers input.
    virtual IKeyboardTarget& GetLightKeyboardTarget() = 0;
    virtual IMouseTarget& GetLightMouseTarget() = 0;
    virtual Core::TIValue<EWidgetState>& GetStateValue() = 0;
    // Keeps a picture of the subtree and draws it anew only after a change.
    virtual void SetLayered(bool layered) = 0;
    virtual bool IsLayered() const = 0;
    virtual Core::C2DPoint GetScreenPosition() const = 0;

    virtual Core::IEventProvider& GetInvalidatedEvent() const = 0;
    virtual Core::TIArgEventProvider<const Core::C2DRectangle&>& GetInvalidatedRectEvent() const = 0;
    // The heads of the widget's own chains.
    virtual IKeyboardTarget& GetKeyboardTarget() = 0;
    virtual IMouseTarget& GetMouseTarget() = 0;
};

// What the ancestors leave visible of a widget, in the coordinates of the host.
Core::C2DRectangle GetVisibleRectangle(const ILightWidget& widget);

} // namespace Brisk::GUI
