/*
 * Finds the two stored times around a moment in the past and how far it lies between them. Add
 * writes the times round a ring whose size is a power of two and keeps an average rate of points.
 * Find uses that rate to guess an index, then walks to the exact place. It relies on times that
 * grow from the oldest point to the newest, which Add enforces. SetCapacity comes first; after a
 * read, IsSound tells whether sizes and indices fit together before they are used.
 */
#include "math/SweptRing.h"

#include "core/serialization/ContainerSerializer.h"
#include "math/Operand.h"

#include <algorithm>

namespace Brisk::Math {

namespace {

constexpr uint32_t MaxCapacity = 1u << 30;

// A power of two lets a mask wrap the indices: 5 gives 8. A single point gets 2 slots, as blending
// needs a pair.
uint32_t ChooseCapacity(uint32_t count) {
    if (count == 1) return 2;
    uint32_t capacity = 1;
    // Without the limit a count above 2^31 would double the capacity until it wraps to 0, and the
    // loop would not end.
    while (capacity < std::min(count, MaxCapacity))
        capacity *= 2;
    return capacity;
}

bool ReadOrClear(const Serialization::IReadDataStream& stream, const char* name, int32_t& value) {
    const bool read = stream.ReadInt(name, value);
    if (!read && !stream.IsIncremental()) value = 0;
    return read;
}

bool ReadOrClear(const Serialization::IReadDataStream& stream, const char* name, double& value) {
    const bool read = stream.ReadDouble(name, value);
    if (!read && !stream.IsIncremental()) value = 0;
    return read;
}

} // namespace

void CSweptRing::SetCapacity(uint32_t count) {
    const uint32_t capacity = ChooseCapacity(count);
    times_.SetSize(static_cast<int32_t>(capacity), true);
    std::fill(times_.begin(), times_.end(), 0.0);
    mask_ = capacity - 1;
    // One before the first slot, so that the first Add lands in slot 0.
    currentIndex_ = -1;
    // The old rate may stay: Find uses it only from two points on, and by then Add has set it
    // anew.
    pointsCount_ = 0;
}

int32_t CSweptRing::Add(double time) {
    // Written as a negation so that a NaN is refused too once there is a point.
    if (GetCapacity() == 0 || (pointsCount_ > 0 && !(time > GetTime(currentIndex_)))) return -1;
    currentIndex_ = GetSlot(currentIndex_ + 1);
    pointsCount_ = std::min(pointsCount_ + 1, GetCapacity());
    times_[currentIndex_] = time;
    if (pointsCount_ >= 2) {
        // The index of the oldest point may be negative before it is wrapped: with 4 slots, all
        // full, and the newest in slot 1 it is -2, which is slot 2.
        const double span = time - GetTime(currentIndex_ + 1 - pointsCount_);
        pointsPerSecond_ = static_cast<float>(pointsCount_ - 1) / span;
    }
    return currentIndex_;
}

bool CSweptRing::Find(double t, SPlace& place) const {
    if (pointsCount_ == 0) return false;
    place = {currentIndex_, currentIndex_, 0};
    if (t >= 0) return true;
    if (pointsCount_ == 1) return false;

    // Evenly spaced points are found at once; from there the walk makes it exact for any spacing.
    const double time = GetTime(currentIndex_) + t;
    // From here on indices are not wrapped, so that older always means smaller, even below 0.
    const int32_t oldest = currentIndex_ - pointsCount_ + 1;
    // With points one second apart and t = -2.5 the guess is 2 points back; the walk goes on to
    // the third, and the fraction is 0.5.
    const double steps = pointsPerSecond_ * t + 0.5;
    // The comparison comes before the cast because a far offset would not fit an int32_t. A NaN
    // starts at the oldest point and walks out of the ring, so Find gives false.
    int32_t i = steps > -pointsCount_ ? currentIndex_ + static_cast<int32_t>(std::min(steps, 0.0)) : oldest;
    i = std::max(i, oldest);
    // Stops one before the newest, so that a point i + 1 is left to blend with.
    while (i < currentIndex_ - 1 && time > GetTime(i))
        ++i;
    while (i >= oldest && !(time >= GetTime(i)))
        --i;
    if (i < oldest) return false;
    // The newest point itself, when the offset is lost in the rounding.
    if (i == currentIndex_) return true;
    const double start = GetTime(i);
    place = {GetSlot(i), GetSlot(i + 1), (time - start) / (GetTime(i + 1) - start)};
    return true;
}

bool CSweptRing::Serialize(Serialization::IWriteDataStream& stream) const {
    return AllTrue({stream.WriteObject("times", Serialization::TVectorSerializer(times_, "time")),
                    stream.WriteInt("currentIndex", currentIndex_),
                    stream.WriteInt("mask", static_cast<int32_t>(mask_)),
                    stream.WriteInt("pointsCount", pointsCount_), stream.WriteDouble("duration", duration_),
                    stream.WriteDouble("pointsPerSecond", pointsPerSecond_)});
}

bool CSweptRing::DeSerializeTimes(const Serialization::IReadDataStream& stream) {
    Serialization::TDynamicVectorDeSerializer<decltype(times_)> reader(times_, "time");
    return stream.ReadObject("times", reader);
}

bool CSweptRing::DeSerializeState(const Serialization::IReadDataStream& stream) {
    auto mask = static_cast<int32_t>(mask_);
    const bool read =
        AllTrue({ReadOrClear(stream, "currentIndex", currentIndex_), ReadOrClear(stream, "mask", mask),
                 ReadOrClear(stream, "pointsCount", pointsCount_), ReadOrClear(stream, "duration", duration_),
                 ReadOrClear(stream, "pointsPerSecond", pointsPerSecond_)});
    // A mask that could not be read is 0 in a full stream, which IsSound rejects for any ring it
    // accepts in size.
    mask_ = static_cast<uint32_t>(mask);
    return read;
}

bool CSweptRing::IsSound(int32_t slots) const {
    const int32_t capacity = GetCapacity();
    // A power of two shares no bit with the number below it: 8 & 7 is 0, but 6 & 5 is 4.
    const bool isRing = capacity == slots && capacity >= 2 && (capacity & (capacity - 1)) == 0 &&
                        mask_ == static_cast<uint32_t>(capacity) - 1;
    // An index of -1 is right only while there are no points; otherwise Find would start from a
    // slot that was never filled.
    return isRing && pointsCount_ >= 0 && pointsCount_ <= capacity && currentIndex_ < capacity &&
           currentIndex_ >= (pointsCount_ > 0 ? 0 : -1);
}

void CSweptRing::Discard() {
    ClearTimes();
    mask_ = 0;
    currentIndex_ = 0;
    pointsCount_ = 0;
}

} // namespace Brisk::Math
