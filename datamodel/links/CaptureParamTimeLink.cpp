/*
 * Supplies the straight-line steps of a timed movement, whose ends are fixed when it begins: a
 * quarter of the way from 2 to 10 gives 4.
 */
#include "datamodel/links/CaptureParamTimeLink.h"

namespace Brisk::DataModel::Objects {

bool CCaptureParamTimeLink::PrepareAnimation() {
    if (!source_ || !target_) return false;
    startValue_ = target_->GetValue();
    endValue_ = source_->GetValue();
    return startValue_ != endValue_;
}

bool CCaptureParamTimeLink::ApplyAnimation(double t) {
    if (!target_) return true;
    if (target_->GetValue() == endValue_) return false;
    target_->SetValue(t == 1 ? endValue_ : (endValue_ - startValue_) * t + startValue_);
    // Tested again because a listener of SetValue may have detached the target.
    return !target_ || target_->GetValue() != endValue_;
}

} // namespace Brisk::DataModel::Objects
