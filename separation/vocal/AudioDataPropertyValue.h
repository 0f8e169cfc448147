#pragma once

#include "audio/SongContent.h"
#include "datamodel/CustomProperty.h"

#include <chrono>
#include <cstdint>
#include <memory>
#include <vector>

namespace Morra {

// Audio as the value of a custom property: what the filter recorded, and the vocal that was separated from
// it.
//
// A ref-counted value shares its samples with its copies, so minutes of audio pass from thread to thread and
// into the plug-in's state without being copied. Shared samples are never written again: whoever writes
// samples is still the only holder. Values that are not ref-counted copy their samples.
class CAudioDataPropertyValue : public virtual Brisk::DataModel::Objects::IDynamicPropertyValue,
                                public virtual Brisk::Audio::DSP::ISongContent {
public:
    static constexpr const char* ClassId = "{E535F1DD-F574-43A2-8027-E130735845CB}";
    // Interleaved: channel c of frame k lies at k * channelCount + c.
    using Samples = std::vector<float>;

    explicit CAudioDataPropertyValue(bool isRefCounted = true) : refCounted(isRefCounted) {}
    CAudioDataPropertyValue(const CAudioDataPropertyValue& other) { *this = other; }
    CAudioDataPropertyValue& operator=(const CAudioDataPropertyValue& other);

    // The value as audio, or null when it is of another class.
    static const CAudioDataPropertyValue* Find(const IDynamicPropertyValue& value) {
        return static_cast<const CAudioDataPropertyValue*>(value.GetConstInterface(ClassId));
    }

    // All but the samples.
    void CopyDescription(const CAudioDataPropertyValue& other);
    // Neither copies nor frees any samples.
    void Swap(CAudioDataPropertyValue& other) noexcept;

    // Null when there are none.
    const Samples* GetSamples() const { return samples_.get(); }
    // The same for writing, an empty vector when there was none.
    Samples& EditSamples();
    void ReleaseSamples() { samples_.reset(); }
    int64_t GetFrameCount() const;

    bool HasContent() const override { return GetFrameCount() > 0; }

    // The value itself under its class id, and what else it is under the ids of that.
    void* GetInterface(const char* id) override;
    const void* GetConstInterface(const char* id) const override;
    IDynamicPropertyValue* Clone() const override { return new CAudioDataPropertyValue(*this); }
    // Ref-counted values are equal when they share their samples, others when the samples are equal.
    bool IsEqual(const IDynamicPropertyValue& other) const override;

    const char* GetTypeId() const override { return ClassId; }
    bool Serialize(Brisk::Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Brisk::Serialization::IReadDataStream& stream) override;

    // In Hz.
    double sampleRate = 0;
    // Where in the host's song the first frame lies.
    int64_t startSampleIndex = -1;
    bool refCounted;
    uint32_t channelCount = 0;
    // Stored, and otherwise without effect.
    bool interleaved = false;

    // How a recording went, for whoever shows it. Neither stored nor compared.
    struct CTake {
        // When it came: from the host or out of a state. A vocal has that of its recording.
        std::chrono::steady_clock::time_point time;
        // Where in the host's song it ends.
        int64_t endSampleIndex = -1;
        // The host left out parts in between, which are silent.
        bool hasGaps = false;
        // There is nothing to hear in it.
        bool isSilent = false;
        // The next one had begun before this one came out.
        bool isFollowed = false;
    };
    CTake take;

private:
    bool WriteSamples(Brisk::Serialization::IWriteDataStream& stream) const;
    bool ReadSamples(const Brisk::Serialization::IReadDataStream& stream);

    std::shared_ptr<Samples> samples_;
};

} // namespace Morra
