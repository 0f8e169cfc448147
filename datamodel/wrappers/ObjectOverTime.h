#pragma once

#include "core/Enable.h"
#include "core/system/PreciseCPUWatch.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/RefreshTimer.h"
#include "math/SweptCurves.h"
#include "math/SweptValues.h"

// Read-only objects that show the recent history of another: a parameter's as a curve, a curve's as a
// surface. Time runs from minus the duration to 0, the last sample, in seconds. They live on the thread of
// their timer provider, which outlives them like the source.
namespace Brisk::DataModel::Objects {

template <class History, class Source, class InfoI, class Info>
class TObjectOverTime : public TConstCaptureObject<const typename InfoI::Function&, InfoI, Info>,
                        public virtual TIConstCaptureObjectWrapper<const typename InfoI::Function&, InfoI>,
                        public virtual Core::IRefreshTime {
public:
    // The same object each time; it changes in place.
    const typename InfoI::Function& GetValue() const override { return history_; }

    // Both empty the history.
    void SetRefreshTime(int ms) override;
    void SetDuration(int ms);
    int GetRefreshTime() const override { return timer_.GetPeriod(); }

    // Stops the sampling; time goes on.
    void SetPaused(bool paused) { paused_ = paused; }
    bool IsPaused() const { return paused_; }

    // Leaves the source. The samples stay.
    void Disconnect() override;

protected:
    TObjectOverTime(const Source& source, System::ITimerProvider* timerProvider, int refreshTime);

    void SetSource(const Source& source);

private:
    void OnTimer();

    const Source* source_ = nullptr;
    History history_;
    double duration_ = 0;
    bool paused_ = false;
    System::CPreciseCPUWatch watch_;
    TRefreshTimer<TObjectOverTime> timer_;
};

using CCurveOverTimeBase =
    TObjectOverTime<Math::CSweptValues, IConstCaptureParam, IConstCurveInfo, CCurveInfo>;
using CSurfaceOverTimeBase =
    TObjectOverTime<Math::CSweptCurvesFunction, IConstCaptureCurve, IConstSurfaceInfo, CSurfaceInfo>;
extern template class TObjectOverTime<Math::CSweptValues, IConstCaptureParam, IConstCurveInfo, CCurveInfo>;
extern template class TObjectOverTime<Math::CSweptCurvesFunction, IConstCaptureCurve, IConstSurfaceInfo,
                                      CSurfaceInfo>;

// Before the oldest sample it has the parameter's default.
class CCurveFromParamOverTime : public CCurveOverTimeBase {
public:
    CCurveFromParamOverTime(const IConstCaptureParam& param, System::ITimerProvider* timerProvider)
        : TObjectOverTime(param, timerProvider, 50) {}
    void SetParam(const IConstCaptureParam& param) { SetSource(param); }
};

// f(t, x) is the curve at x, t seconds from the last sample. Before the oldest sample it has the default of
// the curve's value axis.
class CCaptureSurfaceFromCurveOverTime : public CSurfaceOverTimeBase {
public:
    CCaptureSurfaceFromCurveOverTime(const IConstCaptureCurve& curve, System::ITimerProvider* timerProvider)
        : TObjectOverTime(curve, timerProvider, 100) {}
    void SetCurve(const IConstCaptureCurve& curve) { SetSource(curve); }
};

} // namespace Brisk::DataModel::Objects
