#pragma once

#include "core/DynamicVector.h"
#include "math/FunctionObject.h"
#include "math/SweptRing.h"

#include <cstdint>
#include <memory>

namespace Brisk::Math {

// The recent history of a curve as a surface: f(0, x) is its newest value at x, f(-2, x) the one two seconds
// earlier. Between two stored curves it is a straight line, outside of them the default function. The number
// of curves is set first: without it the history takes none.
class CSweptCurvesFunction : public TFunctionObject<CSweptCurvesFunction, IBinaryFunction> {
public:
    static constexpr const char* ClassId = "{D4E5AB2C-72BD-446e-BC18-BA7745DCA94A}";

    CSweptCurvesFunction() { ClearDefault(); }

    // Empties the history. Rounds up to a power of two.
    void SetMaxCurvesCount(uint32_t count);
    // In seconds; stored for the owner.
    void SetDuration(double seconds) { ring_.SetDuration(seconds); }
    // Both keep a Clone.
    void SetDefaultFunction(const IFunction& function) { default_.Set(function.Clone()); }
    // False, without a change, when the time is not later than that of the newest curve.
    bool AddCurve(double time, const IFunction& curve);

    double Apply(double t, double x) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // Discards a history that is damaged.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    // An owned curve, or none, stored as a typed value. A copy owns a Clone.
    class CSlot : public virtual Serialization::ISerializable {
    public:
        CSlot() = default;
        CSlot(const CSlot& other) : CSlot() { *this = other; }
        CSlot& operator=(const CSlot& other);

        void Set(IFunction* curve) { curve_.reset(curve); }
        const IFunction* Get() const { return curve_.get(); }

        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    private:
        std::unique_ptr<IFunction> curve_;
    };

    void ClearDefault();
    double EvaluateSlot(int32_t slot, double x) const;

    // Never empty.
    CSlot default_;
    Core::TDynamicVector<CSlot, Core::CStepGrowthStrategy, Core::TEqualOperatorCopier> curves_;
    CSweptRing ring_;
};

} // namespace Brisk::Math
