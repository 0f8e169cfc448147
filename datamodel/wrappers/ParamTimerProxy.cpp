/*
 * Decides for the timer proxy of a parameter which value a tick or a write leaves in it and
 * whether that is announced.
 */
#include "datamodel/wrappers/ParamTimerProxy.h"

#include <cmath>

namespace Brisk::DataModel::Objects {

CConstCaptureParamTimerProxy::CConstCaptureParamTimerProxy(const IConstCaptureParam& source,
                                                           System::ITimerProvider* timerProvider)
    : TConstTimerProxy(source, timerProvider), value_(source.GetValue()) {}

bool CConstCaptureParamTimerProxy::Refresh(bool changed) {
    if (!changed && !polling_) return false;
    const double old = value_;
    value_ = source_.GetValue();
    // Two comparisons instead of !=, so that a NaN on either side is no change while polling.
    return !polling_ || value_ < old || value_ > old;
}

void CCaptureParamTimerProxy::SetValue(double value) {
    const double old = value_;
    // Sources refuse a NaN, so it is not shown either.
    if (!std::isnan(value)) value_ = value;
    const bool wasPending = WriteSource([&] { editableSource_.SetValue(value); });
    // A pending change is announced here as well, because WriteSource has cleared its flag.
    if (value < old || value > old || wasPending) valueChangedEvent_.Notify();
}

} // namespace Brisk::DataModel::Objects
