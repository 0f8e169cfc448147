/*
 * Samples a source object on a timer and keeps the samples in a history, which is shown as a curve
 * or a surface. Each tick adds the source's present value at the time of a running watch and then
 * notifies the listeners. The small overloads at the top take up what differs between the two
 * histories, so that one template serves both. The duration and the refresh time together decide
 * how many samples the history may hold, so a change of either sets the capacity again.
 */
#include "datamodel/wrappers/ObjectOverTime.h"

#include "math/Constant.h"

#include <algorithm>

namespace Brisk::DataModel::Objects {

namespace {

// What differs between the two histories.

void SetCapacity(Math::CSweptValues& history, uint32_t count) { history.SetMaxPointsCount(count); }
void SetCapacity(Math::CSweptCurvesFunction& history, uint32_t count) { history.SetMaxCurvesCount(count); }

void AddSample(Math::CSweptValues& history, double time, double value) { history.AddPoint(time, value); }
void AddSample(Math::CSweptCurvesFunction& history, double time, const Math::IFunction& curve) {
    history.AddCurve(time, curve);
}

void SetDefault(Math::CSweptValues& history, double value) { history.SetDefaultValue(value); }
void SetDefault(Math::CSweptCurvesFunction& history, double value) {
    history.SetDefaultFunction(Math::CConstantFunction(value));
}

// Describes the value axes and returns the default value.
double Describe(CCurveInfo& info, const IConstParamInfo& source) {
    info.SetYInfo(source);
    return source.GetDefault();
}
// The surface has one axis more than its source. The x axis of the curve becomes y and its values
// become z, which leaves x for the time that SetDuration describes.
double Describe(CSurfaceInfo& info, const IConstCurveInfo& source) {
    info.SetYInfo(source.GetXInfo());
    info.SetZInfo(source.GetYInfo());
    return source.GetYInfo().GetDefault();
}

// Only surfaces announce that their history was reset.
void NotifyReset(const IConstCurveInfo&, Core::INotify&) {}
void NotifyReset(const IConstSurfaceInfo&, Core::INotify& event) { event.Notify(); }

} // namespace

template <class History, class Source, class InfoI, class Info>
TObjectOverTime<History, Source, InfoI, Info>::TObjectOverTime(const Source& source,
                                                               System::ITimerProvider* timerProvider,
                                                               int refreshTime)
    : timer_(timerProvider, this, &TObjectOverTime::OnTimer, refreshTime) {
    SetSource(source);
    SetDuration(10000);
    watch_.Restart();
}

template <class History, class Source, class InfoI, class Info>
void TObjectOverTime<History, Source, InfoI, Info>::SetSource(const Source& source) {
    // Disconnect clears the source and sets the default to 0, so it has to come before the new
    // ones are stored.
    Disconnect();
    source_ = &source;
    SetDefault(history_, Describe(this->info_, source.GetInfo()));
}

template <class History, class Source, class InfoI, class Info>
void TObjectOverTime<History, Source, InfoI, Info>::Disconnect() {
    source_ = nullptr;
    SetDefault(history_, 0);
    NotifyReset(this->info_, this->valueChangedEvent_);
}

template <class History, class Source, class InfoI, class Info>
void TObjectOverTime<History, Source, InfoI, Info>::SetDuration(int ms) {
    duration_ = static_cast<float>(ms) * 0.001f;
    history_.SetDuration(duration_);
    // One sample for each tick within the duration: 10000 ms at a refresh time of 50 ms make 10 *
    // 1000 / 50 = 200. A negative duration gives 0, as a negative number has no defined conversion
    // to an unsigned one.
    SetCapacity(history_, static_cast<uint32_t>(std::max(duration_ * 1000 / GetRefreshTime(), 0.0)));
    this->info_.SetXInfo(CParamInfo(EParamType::Real, "time", "s", "", nullptr, nullptr, -ms * 0.001, 0, 0));
    NotifyReset(this->info_, this->valueChangedEvent_);
}

template <class History, class Source, class InfoI, class Info>
void TObjectOverTime<History, Source, InfoI, Info>::SetRefreshTime(int ms) {
    // At least 1 ms, because the period is a divisor in the next line.
    timer_.SetPeriod(std::max(ms, 1));
    SetCapacity(history_, static_cast<uint32_t>(std::max(duration_ * 1000 / GetRefreshTime(), 0.0)));
}

template <class History, class Source, class InfoI, class Info>
void TObjectOverTime<History, Source, InfoI, Info>::OnTimer() {
    if (paused_ || !source_) return;
    // In double precision: a float would lose the ticks of an editor that stays open for days.
    AddSample(history_, watch_.GetElapsedMs() * 0.001, source_->GetValue());
    this->valueChangedEvent_.Notify();
}

// The members are defined here and not in the header, so another kind of history needs a line of
// its own here to link.
template class TObjectOverTime<Math::CSweptValues, IConstCaptureParam, IConstCurveInfo, CCurveInfo>;
template class TObjectOverTime<Math::CSweptCurvesFunction, IConstCaptureCurve, IConstSurfaceInfo,
                               CSurfaceInfo>;

} // namespace Brisk::DataModel::Objects
