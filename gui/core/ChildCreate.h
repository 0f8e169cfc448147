#pragma once

#include "gui/core/Object.h"

namespace Brisk::GUI {

class ILightWidget;

// Something that is made inside a window or widget, or attached to one. Each operation tells whether it
// exists afterwards.
class IChildCreate {
public:
    virtual ~IChildCreate() = default;
    // A widget becomes the content of the window.
    virtual bool CreateInWindow(IWindow& window) = 0;
    virtual bool CreateOnParent(IWidget& parent) = 0;
    // In the host of the light widget, where that widget lies.
    virtual bool CreateOnLightWidget(ILightWidget& parent) = 0;
};

class ICreatableWidget : public virtual IWidget, public virtual IChildCreate {
public:
    // Makes the view. What was set before is applied to it. May be called again after Destroy.
    virtual bool Create(IWidget& parent) = 0;
};

class ICreatableWindow : public virtual IWindow, public virtual IChildCreate {
public:
    // The owner is a window of the system, or null.
    virtual bool Create(NativeHandle owner) = 0;
};

} // namespace Brisk::GUI
