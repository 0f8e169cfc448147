#pragma once

#include "core/EventProvider.h"

namespace Brisk::Core {

// An enabled state with an event after each change.
class IConstEnable {
public:
    virtual ~IConstEnable() = default;
    virtual bool IsEnabled() const = 0;
    virtual IEventProvider& GetEnableChangedEvent() const = 0;
};

class IEnable : public virtual IConstEnable {
public:
    virtual void Enable(bool enable) = 0;
};

// An object that is refreshed on a timer; the time is in milliseconds.
class IRefreshTime {
public:
    static constexpr const char* InterfaceId = "{27D125AE-F5BF-49a3-BFC1-50C5E94910B9}";

    virtual ~IRefreshTime() = default;
    virtual void SetRefreshTime(int ms) = 0;
    virtual int GetRefreshTime() const = 0;
};

class CEnable : public virtual IEnable {
public:
    explicit CEnable(bool enabled) : enabled_(enabled) {}
    bool IsEnabled() const override { return enabled_; }
    IEventProvider& GetEnableChangedEvent() const override { return changedEvent_; }
    void Enable(bool enable) override {
        if (enabled_ == enable) return;
        enabled_ = enable;
        changedEvent_.Notify();
    }

private:
    bool enabled_;
    mutable CEventProvider changedEvent_;
};

} // namespace Brisk::Core
