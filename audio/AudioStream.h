#pragma once

#include "core/DynamicVector.h"
#include "core/containers/InterfaceVector.h"

#include <cstdint>
#include <memory>

// Audio travels as streams: a stream is one channel of a block. Everything here is for one thread at a time,
// which during processing is the audio thread; only what says so allocates.
namespace Brisk::Audio::DSP {

// Sample i lies `i * GetStride()` floats behind the data pointer. A stride of 0 repeats one sample. A stream
// that is marked silent holds zeros, so that readers may skip it.
class IAudioStream {
public:
    virtual ~IAudioStream() = default;
    // Both may be null: a channel that the host left out.
    virtual const float* GetData() const = 0;
    // Takes the silent mark away, as the caller is about to write.
    virtual float* GetDataForWrite() = 0;
    // In samples.
    virtual int32_t GetLength() const = 0;
    virtual int32_t GetStride() const = 0;
    virtual bool IsSilent() const = 0;
    // Marking a stream silent clears it.
    virtual void SetSilent(bool silent) = 0;
};

using IAudioStreams = Containers::IVector<IAudioStream>;
using IConstAudioStreams = Containers::IConstVector<IAudioStream>;

// A view over a buffer, normally the host's, to which SetBuffer points it at each render call.
class CAudioStream : public virtual IAudioStream {
public:
    // `size` counts floats, not samples: it is the number of samples times the stride. `offset` is the first
    // sample's index in the buffer, such as the channel of an interleaved one. An owned buffer comes from
    // new[].
    explicit CAudioStream(float* buffer = nullptr, int32_t size = 0, int32_t offset = 0, int32_t stride = 1,
                          bool owned = false);
    // Allocates a buffer of its own when the other owns one, else shares the other's.
    CAudioStream(const CAudioStream& other);
    CAudioStream(CAudioStream&&) noexcept = default;
    CAudioStream& operator=(const CAudioStream& other) { return *this = CAudioStream(other); }
    CAudioStream& operator=(CAudioStream&&) noexcept = default;

    // Moves the view to a buffer that stays the caller's. `silent` says that it holds zeros already.
    void SetBuffer(float* buffer, int32_t size, int32_t offset = 0, int32_t stride = 1, bool silent = false);

    const float* GetData() const override { return buffer_ ? buffer_ + offset_ : nullptr; }
    float* GetDataForWrite() override;
    int32_t GetLength() const override { return stride_ == 0 ? size_ : size_ / stride_; }
    int32_t GetStride() const override { return stride_; }
    bool IsSilent() const override { return silent_; }
    void SetSilent(bool silent) override;

private:
    std::unique_ptr<float[]> owned_;
    float* buffer_;
    int32_t offset_;
    int32_t size_;
    int32_t stride_;
    bool silent_ = false;
};

// A vector over an array of streams, which it owns when told so.
class CAudioStreams : public virtual IAudioStreams {
public:
    CAudioStreams(int32_t count, CAudioStream* streams, bool owned = false)
        : owned_(owned ? streams : nullptr), streams_(streams), count_(streams ? count : 0) {}

    int32_t GetCount() const override { return count_; }
    const CAudioStream& GetAt(int32_t index) const override { return streams_[index]; }
    CAudioStream& GetAt(int32_t index) override { return streams_[index]; }

private:
    std::unique_ptr<CAudioStream[]> owned_;
    CAudioStream* streams_;
    int32_t count_;
};

// A stream with samples of its own.
class CDynamicAudioStream : public virtual IAudioStream {
public:
    // Keeps the samples that fit; new ones are 0. Allocates only beyond the greatest length so far.
    void SetLength(int32_t length);

    const float* GetData() const override { return samples_.GetData(); }
    float* GetDataForWrite() override;
    int32_t GetLength() const override { return samples_.GetSize(); }
    int32_t GetStride() const override { return 1; }
    bool IsSilent() const override { return silent_; }
    // Every change of the mark clears the samples.
    void SetSilent(bool silent) override;

private:
    Core::TDynamicVector<float, Core::CStepGrowthStrategy> samples_;
    bool silent_ = false;
};

using CDynamicAudioStreams = CoreUtilities::TDynamicCollection<CDynamicAudioStream, IAudioStream>;

// One value for every sample.
class CEmptyStream : public virtual IAudioStream {
public:
    explicit CEmptyStream(int32_t length = 0) : length_(length) {}

    const float* GetData() const override { return &value_; }
    float* GetDataForWrite() override { return &value_; }
    int32_t GetLength() const override { return length_; }
    int32_t GetStride() const override { return 0; }
    bool IsSilent() const override { return !(value_ > 0 || value_ < 0); }
    void SetSilent(bool silent) override {
        if (silent) value_ = 0;
    }

private:
    float value_ = 0;
    int32_t length_;
};

// Silence on any number of channels, small enough for the stack: all elements are the same stream.
class CEmptyStreams : public virtual IAudioStreams {
public:
    CEmptyStreams(int32_t count, int32_t frames) : stream_(frames), count_(count) {}

    int32_t GetCount() const override { return count_; }
    const IAudioStream& GetAt(int32_t) const override { return stream_; }
    IAudioStream& GetAt(int32_t) override { return stream_; }

private:
    CEmptyStream stream_;
    int32_t count_;
};

// Copies n samples. A silent source only marks a destination of exactly n samples; a source without data
// reads as silence.
void CopyAudioStream(const IAudioStream& source, IAudioStream& destination, int32_t n);
// Stream by stream. Destinations without a source are cleared.
void CopyAudioStreams(const IConstAudioStreams& source, IAudioStreams& destination, int32_t n);
// The same, but further destinations repeat the last source.
void CopyAudioStreamsSpread(const IConstAudioStreams& source, IAudioStreams& destination, int32_t n);

// Clears the first n samples; a stream of exactly n samples becomes silent.
void ClearAudioStream(IAudioStream& stream, int32_t n);
void ClearAudioStreams(IAudioStreams& streams);

// Whether each stream is marked silent or has no sample above the threshold.
bool AreStreamsSilent(const IConstAudioStreams& streams, float threshold);

// Writes from + (to - from) * position, where the position moves by `step` per sample and stays within 0..1.
// True while the fade is under way. A source with fewer streams than the output repeats its last one, and an
// empty one is silence. Outputs may share their memory with the source of the same index. A maximum of -1
// means all outputs.
bool CrossfadeAudioStreams(const IConstAudioStreams& from, const IConstAudioStreams& to,
                           IAudioStreams& output, int32_t frames, float& position, int32_t maximum,
                           float step);

} // namespace Brisk::Audio::DSP
