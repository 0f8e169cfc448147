#pragma once

#include "datamodel/CaptureEvents.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/links/CaptureParamTimeLink.h"

namespace Brisk::DataModel::Objects {

// A parameter that stands in for another one, the driven parameter. What is written to it is its value at
// once, and the driven parameter moves there over a duration. Enabled is whether it moves or jumps. A change
// of the driven parameter by someone else becomes this one's value and ends the movement.
//
// The driven parameter belongs to someone else; it dies after Disconnect or the animation. The timer provider
// outlives the animation and ticks on the thread that owns both parameters.
class CCaptureParamAnimation
    : public TEditableCaptureObject<TConstCaptureObject<double, IConstParamInfo, CParamInfo>>,
      public virtual TICaptureObjectWrapper<double, IConstParamInfo>,
      public virtual Core::TIConnect<ICaptureParam>,
      public Core::CEnable,
      public virtual IDisconnectAndPause,
      public virtual Core::IRefreshTime {
public:
    explicit CCaptureParamAnimation(System::ITimerProvider* timerProvider, ICaptureParam* param = nullptr);
    ~CCaptureParamAnimation() override { CCaptureParamAnimation::Disconnect(); }

    // Leaves the previous parameter, and takes over the value and the info of this one.
    void Connect(ICaptureParam& param) override;
    void Disconnect() override;

    double GetValue() const override { return value_; }
    // Not clamped; the driven parameter does that.
    void SetValue(double value) override;

    void Enable(bool enable) override;
    void SetDuration(int ms);
    void SetRefreshTime(int ms) override { timeLink_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timeLink_.GetRefreshTime(); }
    void Pause(bool pause) override { timeLink_.Pause(pause); }

private:
    void OnTargetValueChanged();
    void OnTargetInfoChanged() { info_.CopyFrom(param_->GetInfo()); }

    ICaptureParam* param_ = nullptr;
    double value_ = 0;
    int duration_ = CCaptureParamTimeLink::DefaultDuration;
    bool inSetValue_ = false;
    Core::TCommand<CCaptureParamAnimation> valueListener_{this,
                                                          &CCaptureParamAnimation::OnTargetValueChanged};
    Core::TCommand<CCaptureParamAnimation> infoListener_{this, &CCaptureParamAnimation::OnTargetInfoChanged};
    // From this parameter to the driven one.
    CCaptureParamTimeLink timeLink_;
};

} // namespace Brisk::DataModel::Objects
