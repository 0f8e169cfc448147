#pragma once

#include "datamodel/ParamInfo.h"
#include "datamodel/wrappers/TimerProxy.h"

namespace Brisk::DataModel::Objects {

// The timer proxy of a parameter. It keeps the value of the last tick.
class CConstCaptureParamTimerProxy
    : public TConstTimerProxy<TIConstCaptureObjectTimerProxy<IConstCaptureParam>, const IConstCaptureParam> {
public:
    CConstCaptureParamTimerProxy(const IConstCaptureParam& source, System::ITimerProvider* timerProvider);

    double GetValue() const override { return value_; }

    // Polling reads the source on every tick and notifies real changes only; this also finds changes of
    // sources that do not notify. Without it every reported change is passed on.
    void SetPolling(bool polling) { polling_ = polling; }

protected:
    bool Refresh(bool changed) override;

    double value_;

private:
    bool polling_ = false;
};

// Writes reach the source at once. The proxy shows what was written until the source changes again, also when
// the source clamped it.
class CCaptureParamTimerProxy
    : public TEditableProxy<CConstCaptureParamTimerProxy,
                            TICaptureObjectTimerProxy<IConstCaptureParam, ICaptureParam>, ICaptureParam> {
public:
    using TEditableProxy::TEditableProxy;

    void SetValue(double value) override;
};

} // namespace Brisk::DataModel::Objects
