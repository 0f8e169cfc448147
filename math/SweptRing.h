#pragma once

#include "core/DynamicVector.h"
#include "core/serialization/DataStream.h"

#include <cstdint>

namespace Brisk::Math {

// When the last points of a history were taken: a ring of rising times in seconds. What was taken lies in the
// owner's slots of the same numbers. Without a capacity the ring takes no points.
class CSweptRing {
public:
    // Where a moment lies: between two slots, or in one when both are the same.
    struct SPlace {
        int32_t from;
        int32_t to;
        double fraction;
    };

    // Empties the ring. The capacity becomes a power of two that is at least the count.
    void SetCapacity(uint32_t count);
    int32_t GetCapacity() const { return times_.GetSize(); }

    void SetDuration(double seconds) { duration_ = seconds; }

    // The slot of the new point, or -1 when the time is not later than that of the newest.
    int32_t Add(double time);

    // The moment `t` seconds after the newest point, which is before it when negative. False outside the
    // history. Any thread.
    bool Find(double t, SPlace& place) const;

    bool Serialize(Serialization::IWriteDataStream& stream) const;
    bool DeSerializeTimes(const Serialization::IReadDataStream& stream);
    bool DeSerializeState(const Serialization::IReadDataStream& stream);

    // False when what was read is no ring for that many slots.
    bool IsSound(int32_t slots) const;
    void ClearTimes() { times_.SetSize(0, true); }
    // Takes the capacity too; the duration stays.
    void Discard();

private:
    double GetTime(int32_t index) const { return times_[GetSlot(index)]; }
    int32_t GetSlot(int32_t index) const {
        return static_cast<int32_t>(static_cast<uint32_t>(index) & mask_);
    }

    Core::TDynamicVector<double, Core::CStepGrowthStrategy> times_;
    // The newest point's slot; -1 before the first.
    int32_t currentIndex_ = -1;
    uint32_t mask_ = 0;
    int32_t pointsCount_ = 0;
    // Only kept for the owner.
    double duration_ = 0;
    // Tells where a search begins.
    double pointsPerSecond_ = 0;
};

} // namespace Brisk::Math
