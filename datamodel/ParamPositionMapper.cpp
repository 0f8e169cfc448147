/*
 * Converts between values and positions along a line or a logarithmic curve. Both directions pass
 * the value through SnapParamValue, so positions of stepped types fall on the steps.
 */
#include "datamodel/ParamPositionMapper.h"

#include <cmath>

namespace Brisk::DataModel::Objects {

double SnapParamValue(EParamType type, double value, double min, double max) {
    switch (type) {
    case EParamType::Boolean:
    case EParamType::TwoState:
        return value - min > (max - min) * 0.5 ? max : min;
    case EParamType::Integer:
        // Fewer than one digit asks for the nearest whole number: 2.5 gives 3 and -2.5 gives -3.
        return RoundToSignificantDigits(-1, value);
    default:
        return value;
    }
}

// Dividing by the range, not multiplying with its reciprocal, is what makes the maximum exactly 1.
double CLinearPositionMapper::ValueToPosition(double value) const {
    // An empty range divides by 1, so its one value gets position 0 instead of a NaN.
    const double range = max_ != min_ ? max_ - min_ : 1;
    return (SnapParamValue(type_, value, min_, max_) - min_) / range;
}

double CLinearPositionMapper::PositionToValue(double position) const {
    const double value = position == 1 ? max_ : min_ + position * (max_ - min_);
    return SnapParamValue(type_, value, min_, max_);
}

IParamPositionMapper* CLinearPositionMapper::Clone() const { return new CLinearPositionMapper(*this); }

CLogPositionMapper::CLogPositionMapper(EParamType type, double min, double max)
    : type_(type), min_(min), max_(max), logRatio_(min == 0 || min == max ? 1 : std::log(max / min)) {}

double CLogPositionMapper::ValueToPosition(double value) const {
    if (min_ == 0) return value == max_ ? 1 : 0;
    return std::log(SnapParamValue(type_, value, min_, max_) / min_) / logRatio_;
}

double CLogPositionMapper::PositionToValue(double position) const {
    // A geometric mean weighted by the position: for real values from 20 to 20000, position 0.5
    // gives about 632.5. At either end one factor is 1.
    return SnapParamValue(type_, std::pow(min_, 1 - position) * std::pow(max_, position), min_, max_);
}

IParamPositionMapper* CLogPositionMapper::Clone() const { return new CLogPositionMapper(*this); }

} // namespace Brisk::DataModel::Objects
