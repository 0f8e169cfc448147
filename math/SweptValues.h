#pragma once

#include "core/DynamicVector.h"
#include "math/FunctionObject.h"
#include "math/SweptRing.h"

#include <cstdint>

namespace Brisk::Math {

// The recent history of a quantity as a function of time: f(0) is its newest value, f(-2) the one two seconds
// earlier. Between the stored points it is a straight line, outside of them the default value. The number of
// points is set first: without it the history takes none.
class CSweptValues : public TFunctionObject<CSweptValues, IFunction> {
public:
    static constexpr const char* ClassId = "{852FDB81-5DDA-4440-9598-AF98A8CFBC3D}";

    // Empties the history. Rounds up to a power of two.
    void SetMaxPointsCount(uint32_t count);
    // In seconds; stored for the owner.
    void SetDuration(double seconds) { ring_.SetDuration(seconds); }
    void SetDefaultValue(double value) { defaultValue_ = value; }
    // Allocates nothing. False, without a change, when the time is not later than that of the newest point.
    bool AddPoint(double time, double value);

    double Apply(double t) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // Discards a history that is damaged.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    double defaultValue_ = 0;
    Core::TDynamicVector<double, Core::CStepGrowthStrategy> values_;
    CSweptRing ring_;
};

} // namespace Brisk::Math
