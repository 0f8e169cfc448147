#pragma once

#include "audio/Filter.h"

#include <algorithm>
#include <vector>

namespace Brisk::Core {

// The last elements of an endless row. Their number is a power of two, so that positions wrap with a mask.
template <class T>
class TCircularBuffer {
public:
    int32_t GetCount() const { return static_cast<int32_t>(elements_.size()); }
    // Makes room for `count` elements; 1 gets room for two. False when there was no change; else all elements
    // are 0.
    bool SetCount(int32_t count) {
        size_t size = count == 1 ? 2 : 1;
        while (size < static_cast<size_t>(std::max(count, 0)))
            size *= 2;
        if (size == elements_.size()) return false;
        elements_.assign(size, T());
        position_ = 0;
        return true;
    }
    void Clear() { std::fill(elements_.begin(), elements_.end(), T()); }

    void Push(T element) { elements_[++position_ & GetMask()] = element; }
    // The same. Returns the element that was added `delay` elements before this one, from 1 to the count.
    T Push(T element, int32_t delay) {
        const T delayed = elements_[(position_ + 1 - static_cast<uint32_t>(delay)) & GetMask()];
        Push(element);
        return delayed;
    }

private:
    size_t GetMask() const { return elements_.size() - 1; }

    std::vector<T> elements_{T()};
    // Of the last one.
    uint32_t position_ = 0;
};

} // namespace Brisk::Core

namespace Brisk::Audio::DSP {

// The dry signal of a plug-in that cannot bypass itself, delayed by its latency, so that switching bypass
// shifts nothing in time. While the plug-in runs, Write keeps the delay lines filled. ProcessBypass does all
// of it for one block.
//
// Channel i works on input i and output i; of a context only the streams and the number of frames are used.
// Audio thread, but for Prepare. SetDelay allocates when the delay rises.
class CMultiChannelDelay {
public:
    // No more than a plug-in can mean in earnest. Greater delays count as this one.
    static constexpr int32_t MaxDelay = 1 << 22;

    explicit CMultiChannelDelay(int32_t channels) : lines_(static_cast<size_t>(channels)) {}

    // Clears all lines. A negative number of channels keeps the present one.
    void Prepare(int32_t delay, int32_t channels);
    // In samples. A line that changes its size starts with silence.
    void SetDelay(int32_t delay);

    // A bypassed block: the outputs are the delayed inputs. Outputs without an input are silent, those
    // without a channel stay as they are. Without any inputs, see Flush.
    bool Process(const CProcessContext& context);
    // A block without inputs lets out what the lines still hold. False when that had ended before.
    bool Flush(const CProcessContext& context);
    void Write(const CProcessContext& context);
    // True when the block is done, as the plug-in is bypassed; else it is the plug-in's turn.
    bool ProcessBypass(const CProcessContext& context, int32_t latency, bool bypassed);

private:
    using CLine = Core::TCircularBuffer<float>;

    int32_t CountChannels(const IAudioStreams& streams) const;
    void Delay(CLine& line, const IAudioStream& input, IAudioStream& output, int32_t frames) const;
    static void Record(CLine& line, const IAudioStream& input, int32_t frames);

    std::vector<CLine> lines_;
    int32_t delay_ = 0;
    int32_t preparedDelay_ = 0;
    // Sent out since the inputs ended.
    int64_t flushed_ = 0;
};

} // namespace Brisk::Audio::DSP
