#pragma once

#include "datamodel/CaptureObject.h"

// Objects that derive their value from others follow them through these two.
namespace Brisk::DataModel {

// The gestures on several sources seen as one: it begins with the first and ends with the last.
class CGestures {
public:
    virtual ~CGestures() = default;

    void Begin() {
        if (count_++ == 0) OnGesture(true);
    }
    void End() {
        if (count_ > 0 && --count_ == 0) OnGesture(false);
    }

protected:
    // Forgets what is under way and reports nothing.
    void ForgetGestures() { count_ = 0; }
    virtual void OnGesture(bool begin) = 0;

private:
    unsigned count_ = 0;
};

// Listens to one source for as long as it lives; the source outlives it. A source that leaves in mid-gesture
// ends its gesture; one that comes in mid-gesture counts from its next.
class CCaptureSource {
public:
    template <class Source>
    CCaptureSource(const Source& source, CGestures& gestures) : CCaptureSource(source, source, gestures) {}
    CCaptureSource(const CCaptureSource&) = delete;
    CCaptureSource& operator=(const CCaptureSource&) = delete;
    virtual ~CCaptureSource();

protected:
    virtual void OnValueChanged() = 0;

private:
    CCaptureSource(const Core::IValueChangedEventProvider& value, const Core::IConstCapture& capture,
                   CGestures& gestures);
    void OnBeginCapture();
    void OnEndCapture();
    void OnSourceValueChanged() { OnValueChanged(); }

    const Core::IValueChangedEventProvider& value_;
    const Core::IConstCapture& capture_;
    CGestures& gestures_;
    bool captured_ = false;
    Core::TCommand<CCaptureSource> beginListener_{this, &CCaptureSource::OnBeginCapture};
    Core::TCommand<CCaptureSource> endListener_{this, &CCaptureSource::OnEndCapture};
    Core::TCommand<CCaptureSource> valueListener_{this, &CCaptureSource::OnSourceValueChanged};
};

} // namespace Brisk::DataModel
