#pragma once

#include "datamodel/ParamValueToText.h"

// Between a parameter's value and its normalised position, which is 0 at the minimum and 1 at the maximum.
// Sliders, host automation and viewers work with positions.
namespace Brisk::DataModel::Objects {

class IParamPositionMapper {
public:
    virtual ~IParamPositionMapper() = default;
    // Neither operation clamps.
    virtual double ValueToPosition(double value) const = 0;
    virtual double PositionToValue(double position) const = 0;
    // A new copy that the caller owns.
    virtual IParamPositionMapper* Clone() const = 0;
};

// Conforms a value to the type: two-state types take the nearer end of the range (the minimum half-way),
// integers the nearest whole number, not clamped. Real values stay.
double SnapParamValue(EParamType type, double value, double min, double max);

// A straight line. Both ends map exactly.
class CLinearPositionMapper : public virtual IParamPositionMapper {
public:
    CLinearPositionMapper(EParamType type, double min, double max) : type_(type), min_(min), max_(max) {}

    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;
    IParamPositionMapper* Clone() const override;

    void SetType(EParamType type) { type_ = type; }
    void SetMin(double min) { min_ = min; }
    void SetMax(double max) { max_ = max; }

private:
    EParamType type_;
    double min_;
    double max_;
};

// Equal ratios take equal distances; for ranges with 0 < min < max. Both ends map exactly.
class CLogPositionMapper : public virtual IParamPositionMapper {
public:
    CLogPositionMapper(EParamType type, double min, double max);

    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;
    IParamPositionMapper* Clone() const override;

private:
    EParamType type_;
    double min_;
    double max_;
    double logRatio_;
};

} // namespace Brisk::DataModel::Objects
