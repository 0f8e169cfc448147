/*
 * Keeps a quantity's samples in two parallel arrays, the times in ring_ and the values in values_,
 * and interpolates between them. The ring decides which slot a new point takes and between which
 * slots a moment lies; the values just follow those slot numbers. Both arrays must therefore have
 * the same size, which SetMaxPointsCount sets up and DeSerialize checks.
 */
#include "math/SweptValues.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/ContainerSerializer.h"
#include "math/Operand.h"

#include <algorithm>

template struct Brisk::Runtime::TStaticFactory<Brisk::Math::CSweptValues, Brisk::Math::IFunction>;

namespace Brisk::Math {

void CSweptValues::SetMaxPointsCount(uint32_t count) {
    ring_.SetCapacity(count);
    values_.SetSize(ring_.GetCapacity(), true);
    std::fill(values_.begin(), values_.end(), 0.0);
}

bool CSweptValues::AddPoint(double time, double value) {
    const int32_t slot = ring_.Add(time);
    if (slot < 0) return false;
    values_[slot] = value;
    return true;
}

double CSweptValues::Apply(double t) const {
    CSweptRing::SPlace place;
    if (!ring_.Find(t, place)) return defaultValue_;
    const double a = values_[place.from];
    // Values 2 and 6 with a fraction of 0.25 give 2 + 4 * 0.25 = 3.
    return place.from == place.to ? a : a + (values_[place.to] - a) * place.fraction;
}

bool CSweptValues::Serialize(Serialization::IWriteDataStream& stream) const {
    return AllTrue({stream.WriteInt("version", 1),
                    stream.WriteObject("values", Serialization::TVectorSerializer(values_, "value")),
                    ring_.Serialize(stream), stream.WriteDouble("defaultValue", defaultValue_)});
}

bool CSweptValues::DeSerialize(const Serialization::IReadDataStream& stream) {
    int32_t version = 0;
    Serialization::TDynamicVectorDeSerializer<decltype(values_)> values(values_, "value");
    const bool defaultRead = stream.ReadDouble("defaultValue", defaultValue_);
    if (!defaultRead && !stream.IsIncremental()) defaultValue_ = 0;
    // The list is evaluated before AllTrue runs, so a failed read does not keep the later ones
    // from happening.
    const bool read = AllTrue({stream.ReadInt("version", version), stream.ReadObject("values", values),
                               ring_.DeSerializeTimes(stream), ring_.DeSerializeState(stream), defaultRead});
    if (ring_.IsSound(values_.GetSize())) return read || stream.IsIncremental();
    // This takes the capacity too, so SetMaxPointsCount has to be called again before points are
    // accepted.
    ring_.Discard();
    values_.SetSize(0, true);
    defaultValue_ = 0;
    return stream.IsIncremental();
}

} // namespace Brisk::Math
