/*
 * Turns the begin and end events of one source into at most one open gesture on a CGestures that
 * several sources may share.
 */
#include "datamodel/CaptureSource.h"

namespace Brisk::DataModel {

CCaptureSource::CCaptureSource(const Core::IValueChangedEventProvider& value,
                               const Core::IConstCapture& capture, CGestures& gestures)
    : value_(value), capture_(capture), gestures_(gestures) {
    capture_.GetBeginCaptureEvent().Connect(beginListener_);
    capture_.GetEndCaptureEvent().Connect(endListener_);
    value_.GetValueChangedEvent().Connect(valueListener_);
}

CCaptureSource::~CCaptureSource() {
    capture_.GetBeginCaptureEvent().DisconnectAll(&beginListener_);
    capture_.GetEndCaptureEvent().DisconnectAll(&endListener_);
    value_.GetValueChangedEvent().DisconnectAll(&valueListener_);
    // Gives back a gesture still counted for this source; otherwise the shared count could not
    // return to zero by itself.
    OnEndCapture();
}

void CCaptureSource::OnBeginCapture() {
    if (captured_) return;
    captured_ = true;
    gestures_.Begin();
}

void CCaptureSource::OnEndCapture() {
    if (!captured_) return;
    captured_ = false;
    gestures_.End();
}

} // namespace Brisk::DataModel
