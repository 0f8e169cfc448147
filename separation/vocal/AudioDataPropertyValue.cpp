/*
 * Implements a property value that holds its samples behind a shared pointer, next to a
 * description of them. Copying goes through the assignment operator, which shares or duplicates
 * the samples depending on refCounted. A state consists of the description, a sample count and the
 * raw bytes; reading checks the count against the bytes and fills a new vector instead of the old
 * one. Incremental streams may leave fields out without that being a failure.
 */
#include "separation/vocal/AudioDataPropertyValue.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/SharedData.h"

#include <cmath>
#include <cstring>
#include <utility>

using Brisk::DataModel::Objects::IDynamicPropertyValue;
using Brisk::Serialization::IReadDataStream;
using Brisk::Serialization::IWriteDataStream;

template struct Brisk::Runtime::TStaticFactory<Morra::CAudioDataPropertyValue, IDynamicPropertyValue>;

namespace Morra {
namespace {

bool ReadCount(const IReadDataStream& stream, int64_t& count) {
    // An empty value has a short count, which streams in memory tell from a long one.
    int32_t shortCount = 0;
    if (stream.ReadInt64("audioDataSize", count)) return true;
    if (!stream.ReadInt("audioDataSize", shortCount)) return false;
    count = shortCount;
    return true;
}

bool ReadChannelCount(const IReadDataStream& stream, uint32_t& count) {
    int32_t value = static_cast<int32_t>(count);
    const bool read = stream.ReadInt("channelsCount", value);
    count = static_cast<uint32_t>(value);
    return read;
}

// States come from outside, and this is played. No recording gets 60 dB above full scale, so what does is
// damaged, as is what is no number.
void SilenceDamage(CAudioDataPropertyValue::Samples& samples) {
    // A factor of 1000 is 60 dB. The comparison is false for NaN, so that becomes 0 like 1000.5 or
    // an infinity, while -1000 stays.
    constexpr float Loudest = 1000;
    for (float& sample : samples)
        sample = std::fabs(sample) <= Loudest ? sample : 0;
}

} // namespace

CAudioDataPropertyValue& CAudioDataPropertyValue::operator=(const CAudioDataPropertyValue& other) {
    if (this == &other) return *this;
    CopyDescription(other);
    // Decided after CopyDescription, because refCounted has just been taken from other: the source
    // settles whether samples are shared. Without samples there is nothing to duplicate, and the
    // null pointer is taken over.
    const bool share = refCounted || !other.samples_;
    samples_ = share ? other.samples_ : std::make_shared<Samples>(*other.samples_);
    return *this;
}

void CAudioDataPropertyValue::CopyDescription(const CAudioDataPropertyValue& other) {
    sampleRate = other.sampleRate;
    startSampleIndex = other.startSampleIndex;
    refCounted = other.refCounted;
    channelCount = other.channelCount;
    interleaved = other.interleaved;
    take = other.take;
}

void CAudioDataPropertyValue::Swap(CAudioDataPropertyValue& other) noexcept {
    std::swap(sampleRate, other.sampleRate);
    std::swap(startSampleIndex, other.startSampleIndex);
    std::swap(refCounted, other.refCounted);
    std::swap(channelCount, other.channelCount);
    std::swap(interleaved, other.interleaved);
    std::swap(take, other.take);
    samples_.swap(other.samples_);
}

// Makes no private copy: while the samples are shared, writing to them changes them for the other
// holders too.
CAudioDataPropertyValue::Samples& CAudioDataPropertyValue::EditSamples() {
    if (!samples_) samples_ = std::make_shared<Samples>();
    return *samples_;
}

int64_t CAudioDataPropertyValue::GetFrameCount() const {
    return samples_ && channelCount > 0 ? static_cast<int64_t>(samples_->size() / channelCount) : 0;
}

void* CAudioDataPropertyValue::GetInterface(const char* id) {
    return const_cast<void*>(GetConstInterface(id));
}

const void* CAudioDataPropertyValue::GetConstInterface(const char* id) const {
    if (!id) return nullptr;
    // The cast comes before the conversion to void*, because a virtual base may lie at another
    // address than the object.
    if (std::strcmp(id, ISongContent::InterfaceId) == 0) return static_cast<const ISongContent*>(this);
    return std::strcmp(id, ClassId) == 0 ? this : nullptr;
}

bool CAudioDataPropertyValue::IsEqual(const IDynamicPropertyValue& value) const {
    const auto* const other = Find(value);
    if (!other || sampleRate != other->sampleRate || startSampleIndex != other->startSampleIndex ||
        refCounted != other->refCounted || channelCount != other->channelCount)
        return false;
    // Also true when neither has samples. Ref-counted values with separate vectors differ even if
    // the contents agree, which spares comparing minutes of audio. Differences in interleaved and
    // take do not count.
    if (samples_ == other->samples_) return true;
    return !refCounted && samples_ && other->samples_ && *samples_ == *other->samples_;
}

bool CAudioDataPropertyValue::Serialize(IWriteDataStream& stream) const {
    bool ok = stream.WriteDouble("sampleRate", sampleRate);
    ok = stream.WriteInt64("startSampleIndex", startSampleIndex) && ok;
    ok = stream.WriteBool("refCounted", refCounted) && ok;
    ok = stream.WriteInt("channelsCount", static_cast<int32_t>(channelCount)) && ok;
    ok = stream.WriteBool("interleaved", interleaved) && ok;
    if (!samples_ || samples_->empty()) return stream.WriteInt("audioDataSize", 0) && ok;
    ok = stream.WriteInt64("audioDataSize", static_cast<int64_t>(samples_->size())) && ok;
    return WriteSamples(stream) && ok;
}

bool CAudioDataPropertyValue::WriteSamples(IWriteDataStream& stream) const {
    const uint64_t size = samples_->size() * sizeof(float);
    if (!refCounted) return stream.WriteData("audioData", samples_->data(), size);
    // The pointer made here shares ownership of the vector but points to its first float, so
    // whoever holds it keeps the samples alive.
    return WriteSharedData(stream, "audioData", {samples_, samples_->data()}, size);
}

bool CAudioDataPropertyValue::DeSerialize(const IReadDataStream& stream) {
    // refCounted still has its old value here. An incremental stream may leave the audio out, so
    // the samples have to survive until ReadSamples.
    if (refCounted && !stream.IsIncremental()) ReleaseSamples();
    take = {};
    take.time = std::chrono::steady_clock::now();
    bool ok = stream.ReadDouble("sampleRate", sampleRate);
    ok = stream.ReadInt64("startSampleIndex", startSampleIndex) && ok;
    ok = stream.ReadBool("refCounted", refCounted) && ok;
    ok = ReadChannelCount(stream, channelCount) && ok;
    ok = stream.ReadBool("interleaved", interleaved) && ok;
    return ReadSamples(stream) && (ok || stream.IsIncremental());
}

// Fills new samples, since the old ones may be shared with the audio thread. A damaged state gets no more
// memory than it holds samples.
bool CAudioDataPropertyValue::ReadSamples(const IReadDataStream& stream) {
    // The present size serves as the count when a difference brings audio without one.
    int64_t count = static_cast<int64_t>(EditSamples().size());
    const bool counted = ReadCount(stream, count);
    uint64_t size = 0;
    const bool present = stream.ReadData("audioData", nullptr, size);
    // Differences leave out what stays the same.
    const bool complete = counted || stream.IsIncremental();
    if (!counted && !present) return complete;

    samples_ = std::make_shared<Samples>();
    if (count == 0) return complete;
    // Checked before memory is taken: 12 bytes fit a count of 3, 10 bytes fit none, and a negative
    // count never matches. On failure an empty vector remains.
    if (size % sizeof(float) != 0 || count != static_cast<int64_t>(size / sizeof(float))) return false;
    samples_->resize(static_cast<size_t>(count));
    const bool read = stream.ReadData("audioData", samples_->data(), size);
    SilenceDamage(*samples_);
    return read && complete;
}

} // namespace Morra
