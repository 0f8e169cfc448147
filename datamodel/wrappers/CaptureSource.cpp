#include "datamodel/wrappers/CaptureSource.h"

namespace Brisk::DataModel {

CCaptureSource::~CCaptureSource() {
    // First, so that no gesture begins while the last one is reported as ended.
    listeners_.reset();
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
