#pragma once

#include "gui/core/Events.h"
#include "gui/core/Object.h"

// What happens to a native widget or window itself. As with input, targets form a chain; classes that build
// their content when they are created put themselves in front of the one that they were given.
namespace Brisk::GUI {

class IWidgetBaseEventsTarget {
public:
    virtual ~IWidgetBaseEventsTarget() = default;
    virtual void OnSize(const ISizeEvent& event) = 0;
    virtual void OnMove(const IPositionEvent& event) = 0;
    virtual void OnEnable(const IEnableEvent& event) = 0;
};

class IWidgetEventsTarget : public virtual IWidgetBaseEventsTarget {
public:
    // False ends the object of the system again, and creation fails.
    virtual bool OnCreate(const IWindowCreateEvent& event) = 0;
    virtual void OnDestroy(const IEvent& event) = 0;
    // A message that has no operation of its own.
    virtual void OnNativeMessage(const IEvent& event) = 0;
};

class CWidgetEventsTarget : public virtual IWidgetEventsTarget {
public:
    explicit CWidgetEventsTarget(IWidgetEventsTarget& next) : next_(next) {}

    void OnSize(const ISizeEvent& event) override { next_.OnSize(event); }
    void OnMove(const IPositionEvent& event) override { next_.OnMove(event); }
    void OnEnable(const IEnableEvent& event) override { next_.OnEnable(event); }
    bool OnCreate(const IWindowCreateEvent& event) override { return next_.OnCreate(event); }
    void OnDestroy(const IEvent& event) override { next_.OnDestroy(event); }
    void OnNativeMessage(const IEvent& event) override { next_.OnNativeMessage(event); }

private:
    IWidgetEventsTarget& next_;
};

// The end of the chain: lets the system do its part. Events whose default processing is done already, or must
// not be done again, come here without a message of the system.
class CNativeWidgetEventsHandler : public virtual IWidgetEventsTarget {
public:
    explicit CNativeWidgetEventsHandler(IWindowProc& owner) : owner_(owner) {}

    void OnSize(const ISizeEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnMove(const IPositionEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnEnable(const IEnableEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    bool OnCreate(const IWindowCreateEvent&) override { return true; }
    void OnDestroy(const IEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }
    void OnNativeMessage(const IEvent& event) override { owner_.ProcessDefault(event.GetNativeEvent()); }

private:
    IWindowProc& owner_;
};

} // namespace Brisk::GUI
