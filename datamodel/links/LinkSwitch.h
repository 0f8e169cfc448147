#pragma once

#include "core/Connect.h"
#include "core/Enable.h"

namespace Brisk::DataModel {

// Objects of a model that pass values on. While the model is disabled it pauses them; when it is taken down
// it disconnects them.
class IDisconnectAndPause : public virtual Core::IDisconnect {
public:
    // True stops the object, false lets it catch up and go on.
    virtual void Pause(bool pause) = 0;
};

// The two switches that all links have. A link starts disabled, and acts while it is enabled and not paused.
class CLinkSwitch : public virtual Core::IEnable, public virtual IDisconnectAndPause {
public:
    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }

    void Enable(bool enable) override {
        if (enabled_ == enable) return;
        enabled_ = enable;
        OnSwitched(enable);
        enableChangedEvent_.Notify();
    }
    void Pause(bool pause) override {
        if (paused_ == pause) return;
        paused_ = pause;
        if (!pause && enabled_) OnResumed();
    }

protected:
    CLinkSwitch() = default;
    CLinkSwitch(const CLinkSwitch&) = delete;
    CLinkSwitch& operator=(const CLinkSwitch&) = delete;

    bool IsPaused() const { return paused_; }
    bool IsActive() const { return enabled_ && !paused_; }

    // Starts or stops the link; the flag is set already.
    virtual void OnSwitched(bool on) = 0;
    virtual void OnResumed() {
        Enable(false);
        Enable(true);
    }

private:
    bool enabled_ = false;
    bool paused_ = false;
    mutable Core::CEventProvider enableChangedEvent_;
};

} // namespace Brisk::DataModel
