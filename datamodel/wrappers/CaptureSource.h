#pragma once

#include "datamodel/CaptureListeners.h"

#include <optional>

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
    CCaptureSource(const Source& source, CGestures& gestures) : gestures_(gestures) {
        listeners_.emplace(source, this, &CCaptureSource::OnValueChanged, &CCaptureSource::OnBeginCapture,
                           &CCaptureSource::OnEndCapture);
    }
    CCaptureSource(const CCaptureSource&) = delete;
    CCaptureSource& operator=(const CCaptureSource&) = delete;
    virtual ~CCaptureSource();

protected:
    virtual void OnValueChanged() = 0;

private:
    void OnBeginCapture();
    void OnEndCapture();

    CGestures& gestures_;
    bool captured_ = false;
    std::optional<TCaptureListeners<CCaptureSource>> listeners_;
};

} // namespace Brisk::DataModel
