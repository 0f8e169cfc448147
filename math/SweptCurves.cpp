/*
 * Keeps clones of timed curves and evaluates between them. The ring knows only times and slot
 * numbers; curves_ holds the curve of a time under the same number. AddCurve lets the ring choose
 * the slot, and Apply asks it for two slots and a fraction and blends their values. Both
 * containers must therefore have the same size, which SetMaxCurvesCount sets up and DeSerialize
 * checks after a read.
 */
#include "math/SweptCurves.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/ContainerSerializer.h"
#include "core/serialization/TypeSerializer.h"
#include "math/Constant.h"
#include "math/Operand.h"

// Instantiating the factory entry registers the class, so that a stored surface can be made again
// by its class id.
template struct Brisk::Runtime::TStaticFactory<Brisk::Math::CSweptCurvesFunction,
                                               Brisk::Math::IBinaryFunction>;

namespace Brisk::Math {

CSweptCurvesFunction::CSlot& CSweptCurvesFunction::CSlot::operator=(const CSlot& other) {
    if (this != &other) Set(other.curve_ ? other.curve_->Clone() : nullptr);
    return *this;
}

bool CSweptCurvesFunction::CSlot::Serialize(Serialization::IWriteDataStream& stream) const {
    return Serialization::CTypeSerializer(curve_.get()).Serialize(stream);
}

bool CSweptCurvesFunction::CSlot::DeSerialize(const Serialization::IReadDataStream& stream) {
    IFunction* curve = curve_.get();
    const bool read = Serialization::TRuntimeDeSerializer<IFunction>(&curve).DeSerialize(stream);
    // Changes that cannot be read leave the curve as it is.
    const bool isKept = !read && stream.IsIncremental();
    // After a read in place the pointer is unchanged, and Set must not get it: reset would delete
    // the very curve it is to keep.
    if (curve != curve_.get() && !isKept) Set(curve);
    return read;
}

void CSweptCurvesFunction::ClearDefault() { default_.Set(new CConstantFunction(0)); }

void CSweptCurvesFunction::SetMaxCurvesCount(uint32_t count) {
    ring_.SetCapacity(count);
    curves_.SetSize(0, true);
    // The size that the ring really took, not the one asked for: 5 curves get 8 slots.
    curves_.SetSize(ring_.GetCapacity(), true);
    for (CSlot& slot : curves_)
        slot.Set(nullptr);
}

bool CSweptCurvesFunction::AddCurve(double time, const IFunction& curve) {
    // The ring decides first, so a refused time costs no Clone and leaves the stored curves alone.
    // In a full ring the slot is that of the oldest curve, which Set destroys.
    const int32_t slot = ring_.Add(time);
    if (slot < 0) return false;
    curves_[slot].Set(curve.Clone());
    return true;
}

// Stored data may lack a curve that the ring counts.
double CSweptCurvesFunction::EvaluateSlot(int32_t slot, double x) const {
    const IFunction* const curve = curves_[slot].Get();
    return (curve ? curve : default_.Get())->Evaluate(x);
}

double CSweptCurvesFunction::Apply(double t, double x) const {
    CSweptRing::SPlace place;
    if (!ring_.Find(t, place)) return default_.Get()->Evaluate(x);
    const double a = EvaluateSlot(place.from, x);
    // With the values 2 and 6 and the fraction 0.25 this gives 3. At the newest curve both slots
    // are the same and one evaluation is enough.
    return place.from == place.to ? a : a + (EvaluateSlot(place.to, x) - a) * place.fraction;
}

bool CSweptCurvesFunction::Serialize(Serialization::IWriteDataStream& stream) const {
    return AllTrue({stream.WriteInt("version", 1),
                    stream.WriteObject("values", Serialization::TVectorSerializer(curves_, "value")),
                    ring_.Serialize(stream), stream.WriteObject("defaultValue", default_)});
}

bool CSweptCurvesFunction::DeSerialize(const Serialization::IReadDataStream& stream) {
    Serialization::TDynamicVectorDeSerializer<decltype(curves_)> curves(curves_, "value");
    const bool curvesRead = stream.ReadObject("values", curves);
    const bool timesRead = ring_.DeSerializeTimes(stream);
    if (!timesRead && !stream.IsIncremental()) ring_.ClearTimes();
    const bool stateRead = ring_.DeSerializeState(stream);
    const bool defaultRead = stream.ReadObject("defaultValue", default_);
    if (!default_.Get() || (!defaultRead && !stream.IsIncremental())) ClearDefault();

    // Curves, times and indices are separate entries, so they may each be read well and still not
    // fit together. In an incremental stream a missing entry just means no change and is no
    // failure.
    if (ring_.IsSound(curves_.GetSize()))
        return (curvesRead && timesRead && stateRead && defaultRead) || stream.IsIncremental();
    ring_.Discard();
    curves_.SetSize(0, true);
    ClearDefault();
    return stream.IsIncremental();
}

} // namespace Brisk::Math
