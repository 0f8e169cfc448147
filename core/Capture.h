#pragma once

#include "core/EventProvider.h"

namespace Brisk::Core {

// Whether a user gesture on a value is under way.
class IConstCapture {
public:
    virtual ~IConstCapture() = default;
    virtual IEventProvider& GetBeginCaptureEvent() const = 0;
    virtual IEventProvider& GetEndCaptureEvent() const = 0;
    virtual bool IsCaptured() const = 0;
};

class ICapture : public virtual IConstCapture {
public:
    virtual void BeginCapture() = 0;
    virtual void EndCapture() = 0;
};

// Repeated begins or ends change and notify nothing.
class CCapture : public virtual ICapture {
public:
    IEventProvider& GetBeginCaptureEvent() const override { return beginEvent_; }
    IEventProvider& GetEndCaptureEvent() const override { return endEvent_; }
    bool IsCaptured() const override { return captured_; }

    void BeginCapture() override {
        if (captured_) return;
        captured_ = true;
        beginEvent_.Notify();
    }

    void EndCapture() override {
        if (!captured_) return;
        captured_ = false;
        endEvent_.Notify();
    }

protected:
    // For derived classes; the capture state itself never notifies it.
    mutable CEventProvider changedEvent_;

private:
    mutable CEventProvider beginEvent_;
    mutable CEventProvider endEvent_;
    bool captured_ = false;
};

} // namespace Brisk::Core
