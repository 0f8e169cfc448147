#pragma once

#include <AudioUnit/AudioUnit.h>

#include <vector>

// Samples of 32 bits, with the channels in buffers of their own or interleaved in one.
class CAStreamBasicDescription : public AudioStreamBasicDescription {
public:
    explicit CAStreamBasicDescription(UInt32 channels = 2, bool interleaved = false, Float64 rate = 44100);
    explicit CAStreamBasicDescription(const AudioStreamBasicDescription& other)
        : AudioStreamBasicDescription(other) {}

    // Whether it is what this class describes.
    bool IsValid() const;
    bool IsInterleaved() const { return (mFormatFlags & kAudioFormatFlagIsNonInterleaved) == 0; }
    UInt32 NumberBuffers() const { return IsInterleaved() ? 1 : mChannelsPerFrame; }
    UInt32 NumberChannelsPerBuffer() const { return IsInterleaved() ? mChannelsPerFrame : 1; }
    // Keeps sample format and interleaving.
    void ChangeNumberChannels(UInt32 channels);
};

// What each channel of a bus is for.
class CAAudioChannelLayout {
public:
    // The usual layout for so many channels.
    explicit CAAudioChannelLayout(UInt32 channels);
    explicit CAAudioChannelLayout(const AudioChannelLayout& layout);

    // In bytes, descriptions included.
    static UInt64 GetSize(const AudioChannelLayout& layout);

    const AudioChannelLayout& Get() const {
        return *reinterpret_cast<const AudioChannelLayout*>(data_.data());
    }
    UInt32 NumberChannels() const;

private:
    std::vector<UInt32> data_;
};
