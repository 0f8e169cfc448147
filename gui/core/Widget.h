#pragma once

#include "gui/core/ChildCreate.h"
#include "gui/core/InputTargets.h"
#include "gui/core/WidgetBase.h"
#include "gui/core/WidgetEventsTarget.h"

namespace Brisk::GUI {

// A native widget that makes its own view. Derived classes say where (Create), what is drawn (GetGraphics)
// and who gets the events: the heads of the three chains, asked for at every event. By default every chain
// only gives the event back to the system. Shows the arrow as its cursor.
class CWidget : public CWidgetBase, public virtual ICreatableWidget {
public:
    bool CreateInWindow(IWindow& window) override;
    bool CreateOnParent(IWidget& parent) override { return Create(parent); }
    bool CreateOnLightWidget(ILightWidget& parent) override;

    // Make a plain view. On Windows, children are cut out of what the widget draws when `clipChildren` is
    // set, and only with `doubleClicks` there are any. macOS does the first by itself and always has the
    // second.
    bool CreateInNativeParent(NativeHandle parent, bool clipChildren = false, bool doubleClicks = false);
    bool CreateInParent(IWidget& parent, bool clipChildren = false, bool doubleClicks = false);

    bool IsTransparent() const override;
    void SetSize(Core::C2DSize size) override;
    // Whether the widget takes the mouse at this point. Where it does not, what lies below gets it.
    virtual bool IsPointInside(Core::C2DPoint point) const;

    // Null for a widget that the system draws.
    virtual Graphics::I2DGraphics* GetGraphics() const { return nullptr; }
    virtual IWidgetEventsTarget& GetEventsTarget() { return eventsHandler_; }
    virtual IMouseTarget& GetMouseTarget() { return mouseTarget_; }
    virtual IKeyboardTarget& GetKeyboardTarget() { return keyboardTarget_; }

protected:
    friend class Private::CNativeWidget;

    explicit CWidget(std::shared_ptr<Private::CNativeWidget> half = nullptr);

    // Whether somebody else than the system wants the events.
    bool HasOwnMouseTarget() { return &GetMouseTarget() != &mouseTarget_; }
    bool HasOwnKeyboardTarget() { return &GetKeyboardTarget() != &keyboardTarget_; }

private:
    CNativeWidgetEventsHandler eventsHandler_{*this};
    CNativeMouseTarget mouseTarget_{*this};
    CNativeKeyboardTarget keyboardTarget_{*this};
};

// A native widget that draws and handles its input through the framework.
class CCustomWidget : public CWidget {
public:
    explicit CCustomWidget(bool doubleClicks) : doubleClicks_(doubleClicks) {}
    bool Create(IWidget& parent) override { return CreateInParent(parent, true, doubleClicks_); }

private:
    bool doubleClicks_;
};

// Keeps the framework's widgets apart from the views of the host that they are placed in.
class CIsolationWidget : public CWidget {
public:
    bool Create(IWidget& parent) override { return CreateInNativeParent(parent.GetNativeHandle()); }
};

} // namespace Brisk::GUI
