/*
 * Maps parameter values to view positions and back. ValueToPosition normalizes the value to the
 * whole range, applies curve and direction, rounds to a discrete position, then applies zoom and
 * offset; PositionToValue undoes these steps in the opposite order. The count of positions follows
 * the parameter's info unless the parameter is real, and zooming can multiply it. Setters announce
 * changes through the config event, on which views recompute their position, so fields have to be
 * stored before it is sent.
 */
#include "datamodel/controls/ParamViewerConfig.h"

#include <algorithm>
#include <cmath>

namespace Brisk::DataModel::Controls {

namespace {

constexpr double MaxCount = INT32_MAX;

// The whole part; -1, which stands for no discrete positions, for what cannot be a count.
int32_t ToPositionsCount(double count) {
    // The limit is applied as a double, before the cast, which would be undefined for larger
    // numbers. A NaN fails the comparison and gives -1.
    return count > -1 ? static_cast<int32_t>(std::min(count, MaxCount)) : -1;
}

// A NaN, which a logarithm can give, becomes 0.
double ClampPosition(double position) { return position > 0 ? std::min(position, 1.0) : 0; }

} // namespace

CParamViewerConfig::CParamViewerConfig(const Objects::IConstParamInfo& info) : info_(&info) {
    // Both function pointers have no initial value, so they are set before anything can evaluate
    // them.
    Objects::GetParamValueCurveFunctions(Objects::EParamValueCurve::Linear, positionToValue_,
                                         valueToPosition_);
    RefreshFromInfo();
}

void CParamViewerConfig::SetParamInfo(const Objects::IConstParamInfo& info) {
    info_ = &info;
    infoListener_.Follow(info_->GetChangeEvent());
    // Runs before the info event, so its listeners already find the count that belongs to the new
    // info.
    RefreshFromInfo();
    infoChangedEvent_.Notify();
}

// A real parameter keeps the count that was given to it.
void CParamViewerConfig::RefreshFromInfo() {
    const int32_t natural = GetNaturalPositionsCount();
    if (natural != -1) SetPositionsCountSilently(natural);
    configChangedEvent_.Notify();
}

void CParamViewerConfig::SetReverse(bool reverse) {
    if (reverse_ == reverse) return;
    reverse_ = reverse;
    reverseChangedEvent_.Notify();
    configChangedEvent_.Notify();
}

void CParamViewerConfig::SetValueCurve(Objects::EParamValueCurve curve) {
    Objects::GetParamValueCurveFunctions(curve, positionToValue_, valueToPosition_);
    configChangedEvent_.Notify();
}

void CParamViewerConfig::SetCurveFunctions(const Math::IFunction& positionToValue,
                                           const Math::IFunction& valueToPosition) {
    positionToValue_ = &positionToValue;
    valueToPosition_ = &valueToPosition;
    configChangedEvent_.Notify();
}

// A NaN is no zoom and no offset.
void CParamViewerConfig::SetZoom(double zoom) {
    if (!(zoom < zoom_ || zoom > zoom_)) return;
    zoom_ = std::max(zoom, 1.0);
    zoomChangedEvent_.Notify();
    configChangedEvent_.Notify();
}

void CParamViewerConfig::SetOffset(double offset) {
    if (!(offset < offset_ || offset > offset_)) return;
    offset_ = offset;
    offsetChangedEvent_.Notify();
    configChangedEvent_.Notify();
}

int32_t CParamViewerConfig::GetNaturalPositionsCount() const {
    switch (info_->GetType()) {
    case Objects::EParamType::Boolean:
    case Objects::EParamType::TwoState:
        return 2;
    case Objects::EParamType::Integer:
        // Both ends count: a range from 0 to 10 has 11 positions.
        return ToPositionsCount(info_->GetMax() - info_->GetMin() + 1);
    default:
        return -1;
    }
}

void CParamViewerConfig::SetPositionsCountSilently(int32_t count) {
    const int32_t natural = GetNaturalPositionsCount();
    // With 11 values, a request for 101 or for -1 becomes 11, while 5 stays 5. Fine mode relies on
    // this limit to notice that it is refused.
    if (info_->GetType() != Objects::EParamType::Real && (count < 0 || count > natural)) count = natural;
    positionsCount_ = count == 0 ? 1 : std::max(count, -1);
}

void CParamViewerConfig::SetPositionsCount(int32_t count) {
    const int32_t old = positionsCount_;
    SetPositionsCountSilently(count);
    if (positionsCount_ != old) configChangedEvent_.Notify();
}

void CParamViewerConfig::ResetPositionsCount() { SetPositionsCount(GetNaturalPositionsCount()); }

// By how much the zoom multiplies the steps between positions; a whole number. Multiplied up, since a
// quotient of logarithms can miss an exact power.
double CParamViewerConfig::GetPositionsFactor() const {
    if (!positionsZoom_) return 1;
    // The cap also ends the loop below for an infinite zoom. With a zoom of 10 and a factor of 2,
    // the loop goes 2, 4, 8 and stops, because 16 exceeds 10.
    const double zoom = std::min(zoom_, MaxCount);
    double factor = 1;
    if (positionsZoomFactor_ <= 1)
        factor = std::floor(zoom);
    else
        while (factor * positionsZoomFactor_ <= zoom)
            factor *= positionsZoomFactor_;
    if (maxPositionsZoom_ != -1) factor = std::min<double>(factor, maxPositionsZoom_);
    return std::max(factor, 1.0);
}

int32_t CParamViewerConfig::GetZoomedPositionsCount() const {
    if (positionsCount_ < 1) return positionsCount_;
    // The steps between positions multiply, not the positions: 11 positions with a factor of 8
    // give 10 * 8 + 1 = 81.
    return ToPositionsCount((positionsCount_ - 1) * GetPositionsFactor() + 1);
}

double CParamViewerConfig::GetVisiblePositionsCount() const {
    if (positionsCount_ < 1) return positionsCount_;
    // In the same case a zoom of 10 shows 80 / 10 + 1 = 9 of them.
    return (positionsCount_ - 1) * GetPositionsFactor() / zoom_ + 1;
}

double CParamViewerConfig::GetDefaultPosition(bool clamp) const {
    return ValueToPosition(info_->GetDefault(), clamp);
}

double CParamViewerConfig::GetMinPosition(bool clamp) const {
    // In a reversed view the low end of the widget stands for the maximum.
    return ValueToPosition(reverse_ ? info_->GetMax() : info_->GetMin(), clamp);
}

double CParamViewerConfig::GetMaxPosition(bool clamp) const {
    return ValueToPosition(reverse_ ? info_->GetMin() : info_->GetMax(), clamp);
}

double CParamViewerConfig::Quantize(double position) const {
    const int32_t count = GetZoomedPositionsCount();
    if (count < 1) return position;
    // A single position has no steps to divide by.
    if (count == 1) return 0;
    const double steps = count - 1;
    // Rounds to the nearest step: with 11 positions, 0.26 becomes 2.6 + 0.5 = 3.1, cut to 3, which
    // is 0.3.
    return std::trunc(position * steps + 0.5) / steps;
}

double CParamViewerConfig::Normalize(double value) const {
    const double min = info_->GetMin();
    const double max = info_->GetMax();
    // The logarithmic scale takes precedence over the mapper. From 20 to 20000, the value 200 lies
    // at log(10) / log(1000), a third of the way. An empty range gives 0 instead of a division by
    // zero.
    if (logarithmic_) return min == 0 || min == max ? 0 : std::log(value / min) / std::log(max / min);
    if (useParamMapper_) return info_->GetPositionMapper().ValueToPosition(value);
    return min == max ? 0 : (value - min) / (max - min);
}

// The end of the range comes out exactly.
double CParamViewerConfig::Denormalize(double position) const {
    const double min = info_->GetMin();
    const double max = info_->GetMax();
    if (!logarithmic_ && useParamMapper_) return info_->GetPositionMapper().PositionToValue(position);
    if (logarithmic_ && min == 0) return 0;
    if (position == 1) return max;
    return logarithmic_ ? std::pow(max / min, position) * min : min + position * (max - min);
}

double CParamViewerConfig::ValueToPosition(double value, bool clamp) const {
    double position = valueToPosition_->Evaluate(Normalize(value));
    if (reverse_) position = 1 - position;
    // With a zoom of 2 and an offset of 1 the view shows the upper half: 0.75 becomes 1.5 - 1 =
    // 0.5, and 0.25 becomes -0.5, outside of the view.
    position = Quantize(position) * zoom_ - (zoom_ - 1) * offset_;
    return clamp ? ClampPosition(position) : position;
}

double CParamViewerConfig::PositionToValue(double position) const {
    // Undoes zoom and offset first, so 0.5 in that view is (0.5 + 1) / 2 = 0.75 again. Rounding
    // comes before the reversal because ValueToPosition rounds after it.
    position = Quantize((position + (zoom_ - 1) * offset_) / zoom_);
    if (reverse_) position = 1 - position;
    const double value = Denormalize(positionToValue_->Evaluate(position));
    return Objects::SnapParamValue(info_->GetType(), value, info_->GetMin(), info_->GetMax());
}

} // namespace Brisk::DataModel::Controls
