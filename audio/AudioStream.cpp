/*
 * Gives access to single audio channels through a data pointer, a length, a stride and a silent
 * mark, and copies, clears, tests and crossfades them. The free functions read samples through
 * CSource, which stands in a constant zero for a missing buffer, so their loops need no null test
 * on the source. They write through GetDataForWrite, which in the streams here also drops the
 * silent mark. Copying and clearing take SetSilent as a shortcut only where it covers exactly the
 * samples asked for.
 */
#include "audio/AudioStream.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Brisk::Audio::DSP {

namespace {

constexpr float Zero = 0;

// Where the samples of a stream lie. A stream without data reads as silence.
struct CSource {
    CSource() = default;
    explicit CSource(const IAudioStream& stream) {
        if (!stream.GetData()) return;
        data = stream.GetData();
        stride = stream.GetStride();
    }

    // With a stride of 0 the pointer stays on this one zero however long a loop runs.
    const float* data = &Zero;
    int32_t stride = 0;
};

// With a stride of 0 all samples are one.
void Clear(float* data, int32_t stride, int32_t n) {
    if (!data || n < 1) return;
    if (stride == 1) {
        std::fill_n(data, n, 0.0f);
        return;
    }
    for (int32_t count = stride == 0 ? 1 : n; count > 0; --count, data += stride)
        *data = 0;
}

// With one stream, index 1 gives min(1, 0) = 0. An empty collection would give -1, so callers test
// the count first.
int32_t Last(const IConstAudioStreams& streams, int32_t index) {
    return std::min(index, streams.GetCount() - 1);
}

CSource Repeat(const IConstAudioStreams& streams, int32_t index) {
    return streams.GetCount() > 0 ? CSource(streams.GetAt(Last(streams, index))) : CSource();
}

// A single value must lie below the threshold, samples may reach it.
bool IsStreamSilent(const IAudioStream& stream, float threshold) {
    const int32_t length = stream.GetLength();
    // The mark decides without a look at the samples, and a stream of no length counts as silent.
    if (stream.IsSilent() || length < 1) return true;
    const CSource source(stream);
    if (source.stride == 0) return std::fabs(*source.data) < threshold;
    const float* sample = source.data;
    for (int32_t i = 0; i < length; ++i, sample += source.stride)
        if (std::fabs(*sample) > threshold) return false;
    return true;
}

} // namespace

CAudioStream::CAudioStream(float* buffer, int32_t size, int32_t offset, int32_t stride, bool owned)
    : owned_(owned ? buffer : nullptr), buffer_(buffer), offset_(offset), size_(size), stride_(stride) {}

CAudioStream::CAudioStream(const CAudioStream& other)
    : IAudioStream(),
      buffer_(other.buffer_),
      offset_(other.offset_),
      size_(other.size_),
      stride_(other.stride_),
      silent_(other.silent_) {
    if (!other.owned_) return;
    const int32_t length = GetLength();
    // Reaches just past the last sample that can be read. The right channel of four interleaved
    // stereo frames has size 8, offset 1 and stride 2, so its length is 4 and 1 + 3 * 2 + 1 = 8
    // floats are copied.
    const int32_t floats = length < 1 ? 0 : offset_ + (length - 1) * stride_ + 1;
    if (floats > 0) owned_ = std::make_unique<float[]>(static_cast<size_t>(floats));
    buffer_ = owned_.get();
    std::copy_n(other.buffer_, floats, buffer_);
}

void CAudioStream::SetBuffer(float* buffer, int32_t size, int32_t offset, int32_t stride, bool silent) {
    // Frees the stream's own buffer first, so `buffer` must not point into it.
    owned_.reset();
    buffer_ = buffer;
    size_ = size;
    offset_ = offset;
    stride_ = stride;
    // Taken at the caller's word: nothing is cleared here, and a later SetSilent(true) finds the
    // mark set and clears nothing either.
    silent_ = silent;
}

float* CAudioStream::GetDataForWrite() {
    silent_ = false;
    return buffer_ ? buffer_ + offset_ : nullptr;
}

void CAudioStream::SetSilent(bool silent) {
    // GetDataForWrite drops the mark, so the mark has to be set after the clearing, not before.
    if (silent && !silent_) Clear(GetDataForWrite(), stride_, GetLength());
    silent_ = silent;
}

void CDynamicAudioStream::SetLength(int32_t length) {
    const int32_t old = GetLength();
    samples_.SetSize(length, false);
    // The silent mark can stay as it was, because the added samples are zeros. Growing from 4 to 6
    // fills indexes 4 and 5.
    if (length > old) std::fill(samples_.begin() + old, samples_.end(), 0.0f);
}

float* CDynamicAudioStream::GetDataForWrite() {
    silent_ = false;
    return samples_.GetData();
}

void CDynamicAudioStream::SetSilent(bool silent) {
    if (silent == silent_) return;
    silent_ = silent;
    std::fill(samples_.begin(), samples_.end(), 0.0f);
}

void CopyAudioStream(const IAudioStream& source, IAudioStream& destination, int32_t n) {
    if (&source == &destination) return;
    const int32_t stride = destination.GetStride();
    // Equal start and stride mean that the samples are already in place.
    if (source.GetData() == destination.GetData() && source.GetStride() == stride) return;
    // SetSilent clears the whole destination: with n = 64 and a length of 128, the last 64 samples
    // would be lost. The source must reach n for its mark to cover every sample asked for.
    if (source.IsSilent() && source.GetLength() >= n && destination.GetLength() == n) {
        destination.SetSilent(true);
        return;
    }
    float* to = destination.GetDataForWrite();
    if (!to || n < 1) return;
    CSource from(source);
    if (from.stride == 1 && stride == 1) {
        // The two ranges may overlap, which memcpy would not allow.
        std::memmove(to, from.data, sizeof(float) * static_cast<size_t>(n));
        return;
    }
    // A destination of stride 0 has room for one value and takes the first sample; a source of
    // stride 0 spreads its value over all n.
    for (int32_t count = stride == 0 ? 1 : n; count > 0; --count, to += stride, from.data += from.stride)
        *to = *from.data;
}

void CopyAudioStreams(const IConstAudioStreams& source, IAudioStreams& destination, int32_t n) {
    const int32_t copied = source.GetCount();
    for (int32_t i = 0; i < destination.GetCount(); ++i) {
        if (i < copied)
            CopyAudioStream(source.GetAt(i), destination.GetAt(i), n);
        else
            ClearAudioStream(destination.GetAt(i), n);
    }
}

void CopyAudioStreamsSpread(const IConstAudioStreams& source, IAudioStreams& destination, int32_t n) {
    // Without a source the destinations keep what they hold, whereas CopyAudioStreams clears them.
    if (source.GetCount() == 0) return;
    for (int32_t i = 0; i < destination.GetCount(); ++i)
        CopyAudioStream(source.GetAt(Last(source, i)), destination.GetAt(i), n);
}

void ClearAudioStream(IAudioStream& stream, int32_t n) {
    if (stream.GetLength() == n)
        stream.SetSilent(true);
    else
        Clear(stream.GetDataForWrite(), stream.GetStride(), n);
}

void ClearAudioStreams(IAudioStreams& streams) {
    for (int32_t i = 0; i < streams.GetCount(); ++i) {
        IAudioStream& stream = streams.GetAt(i);
        // Without its mark, so that a buffer that was filled behind it is cleared, too.
        stream.GetDataForWrite();
        stream.SetSilent(true);
    }
}

bool AreStreamsSilent(const IConstAudioStreams& streams, float threshold) {
    for (int32_t i = 0; i < streams.GetCount(); ++i)
        if (!IsStreamSilent(streams.GetAt(i), threshold)) return false;
    return true;
}

// Each output runs the same ramp, starting again at `position`, and the step is added after a
// sample is written. From 0 with a step of 0.25, four frames use the gains 0, 0.25, 0.5 and 0.75;
// the position ends at 1 and the result is false.
bool CrossfadeAudioStreams(const IConstAudioStreams& from, const IConstAudioStreams& to,
                           IAudioStreams& output, int32_t frames, float& position, int32_t maximum,
                           float step) {
    int32_t count = output.GetCount();
    if (maximum >= 0) count = std::min(count, maximum);
    float gain = position;
    // From the last on: further outputs repeat a source whose memory its own output may share.
    for (int32_t i = count - 1; i >= 0; --i) {
        CSource a = Repeat(from, i);
        CSource b = Repeat(to, i);
        IAudioStream& stream = output.GetAt(i);
        float sink;
        float* out = stream.GetDataForWrite();
        const int32_t stride = out ? stream.GetStride() : 0;
        // A missing output still runs the loop, writing to `sink` with stride 0, so that the gain
        // ends where it would with a buffer.
        if (!out) out = &sink;
        gain = position;
        for (int32_t n = 0; n < frames; ++n) {
            *out = *a.data + (*b.data - *a.data) * gain;
            gain += step;
            // Clamped after every step, so a fade stops exactly at 0 or 1. A NaN fails the
            // comparison and becomes 0.
            gain = gain >= 0 ? std::min(gain, 1.0f) : 0.0f;
            a.data += a.stride;
            b.data += b.stride;
            out += stride;
        }
    }
    // When no output was processed, this is the old position, so the fade does not advance.
    position = gain;
    return position > 0 && position < 1;
}

} // namespace Brisk::Audio::DSP
