/*
 * Keeps a value of its own ahead of a slower parameter. SetValue stores and notifies at once; the
 * time link, whose source is this object, then moves the driven parameter. Changes come back
 * through valueListener_ and are taken over only when neither SetValue nor a step of the link is
 * under way, so intermediate steps never become the value.
 */
#include "datamodel/links/CaptureParamAnimation.h"

#include <utility>

namespace Brisk::DataModel::Objects {

CCaptureParamAnimation::CCaptureParamAnimation(System::ITimerProvider* timerProvider, ICaptureParam* param)
    : CEnable(true), timeLink_(timerProvider, nullptr, nullptr) {
    timeLink_.Enable(true);
    if (param) CCaptureParamAnimation::Connect(*param);
}

void CCaptureParamAnimation::Connect(ICaptureParam& param) {
    Disconnect();
    param_ = &param;
    info_.CopyFrom(param.GetInfo());
    timeLink_.SetTargetObject(&param);
    // Before the link sees this parameter, so that nothing moves.
    SetValue(param.GetValue());
    timeLink_.SetLinkedObject(this);
    param.GetValueChangedEvent().Connect(valueListener_);
    param.GetInfo().GetChangeEvent().Connect(infoListener_);
}

void CCaptureParamAnimation::Disconnect() {
    if (param_) {
        param_->GetValueChangedEvent().DisconnectAll(&valueListener_);
        param_->GetInfo().GetChangeEvent().DisconnectAll(&infoListener_);
    }
    param_ = nullptr;
    timeLink_.Disconnect();
}

void CCaptureParamAnimation::SetValue(double value) {
    // Equal values end here, and so does NaN, for which both comparisons are false.
    if (!(value < value_ || value > value_)) return;
    // A listener may call SetValue again; restoring the outer state keeps the flag set until the
    // outermost call is done.
    const bool outer = std::exchange(inSetValue_, true);
    value_ = value;
    valueChangedEvent_.Notify();
    inSetValue_ = outer;
}

void CCaptureParamAnimation::Enable(bool enable) {
    if (enable == IsEnabled()) return;
    // Zero makes a running movement jump to its end unless the link is paused; duration_ keeps the
    // wanted time for the next enabling.
    timeLink_.SetDuration(enable ? duration_ : 0);
    CEnable::Enable(enable);
}

void CCaptureParamAnimation::SetDuration(int ms) {
    duration_ = ms;
    if (IsEnabled()) timeLink_.SetDuration(ms);
}

void CCaptureParamAnimation::OnTargetValueChanged() {
    if (!inSetValue_ && !timeLink_.IsApplyingAnimation()) SetValue(param_->GetValue());
}

} // namespace Brisk::DataModel::Objects
