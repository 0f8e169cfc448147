#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/Reverse.h"
#include "math/Function.h"

namespace Brisk::DataModel::Objects {

// The options with which links bring a value from one parameter to another.
class CParamMapping : public virtual IReverse {
public:
    // Ignored while the last change is being applied: the value that goes out may come back here.
    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return reverse_; }
    Core::IEventProvider& GetReverseChangedEvent() const override { return reverseChangedEvent_; }

    // Maps positions in the ranges of the parameters instead of plain values.
    void SetNormalized(bool normalized);

protected:
    // Applies the new options.
    virtual void OnMappingChanged() = 0;
    bool IsNormalized() const { return normalized_; }
    // Leaves the target alone when the value is only off by rounding: parameters that follow each other would
    // never agree.
    void SetMappedValue(ICaptureParam& target, double value) const;

private:
    bool reverse_ = false;
    bool isReversing_ = false;
    bool normalized_ = false;
    mutable Core::CEventProvider reverseChangedEvent_;
};

// The same with a transfer function between two parameters.
class CParamTransfer : public CParamMapping {
public:
    // A relative link moves the target by the change of the source. Switching it on writes nothing.
    void SetRelative(bool relative);
    bool IsRelative() const { return relative_; }

protected:
    // The value of the target for a value of the source, not clamped.
    double MapValue(const IConstCaptureParam& source, const IConstCaptureParam& target,
                    const Math::IFunction& function, double value) const;
    // What the target becomes when the source goes from one value to another.
    double GetNewValue(const IConstCaptureParam& source, const IConstCaptureParam& target,
                       const Math::IFunction& function, double from, double to) const;

private:
    bool relative_ = false;
};

} // namespace Brisk::DataModel::Objects
