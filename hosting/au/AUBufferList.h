#pragma once

#include <CoreAudio/CoreAudioTypes.h>

#include <vector>

namespace Brisk::Audio::AUHost {

// A list of the system with any number of buffers, one for each channel.
class CAUBufferList {
public:
    explicit CAUBufferList(size_t channels)
        : words_((offsetof(AudioBufferList, mBuffers) + channels * sizeof(AudioBuffer)) / sizeof(UInt64)),
          channels_(channels) {
        Restore();
    }

    // After a unit had the list: whatever number it left there, the buffers are still the same ones.
    void Restore() { Get().mNumberBuffers = static_cast<UInt32>(channels_); }

    AudioBufferList& Get() { return *reinterpret_cast<AudioBufferList*>(words_.data()); }
    AudioBuffer* begin() { return Get().mBuffers; }
    AudioBuffer* end() { return begin() + channels_; }

private:
    std::vector<UInt64> words_;
    size_t channels_;
};

} // namespace Brisk::Audio::AUHost
