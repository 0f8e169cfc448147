#include "sdk/au/StreamFormat.h"

#include <cstring>

namespace {

constexpr UInt32 FloatFlags = kAudioFormatFlagIsFloat | kAudioFormatFlagIsPacked;

} // namespace

CAStreamBasicDescription::CAStreamBasicDescription(UInt32 channels, bool interleaved, Float64 rate)
    : AudioStreamBasicDescription{} {
    mSampleRate = rate;
    mFormatID = kAudioFormatLinearPCM;
    mFormatFlags = FloatFlags;
    if (!interleaved) mFormatFlags |= kAudioFormatFlagIsNonInterleaved;
    mFramesPerPacket = 1;
    mBitsPerChannel = 8 * sizeof(Float32);
    ChangeNumberChannels(channels);
}

bool CAStreamBasicDescription::IsValid() const {
    const UInt32 flags = mFormatFlags & ~kAudioFormatFlagIsNonInterleaved;
    return mFormatID == kAudioFormatLinearPCM && flags == FloatFlags && mFramesPerPacket == 1 &&
           mBitsPerChannel == 8 * sizeof(Float32) && mSampleRate > 0 && mChannelsPerFrame > 0 &&
           mBytesPerFrame == sizeof(Float32) * UInt64{NumberChannelsPerBuffer()} &&
           mBytesPerPacket == mBytesPerFrame;
}

void CAStreamBasicDescription::ChangeNumberChannels(UInt32 channels) {
    mChannelsPerFrame = channels;
    mBytesPerFrame = mBytesPerPacket = sizeof(Float32) * NumberChannelsPerBuffer();
}

CAAudioChannelLayout::CAAudioChannelLayout(UInt32 channels) : data_(sizeof(AudioChannelLayout) / 4) {
    static constexpr AudioChannelLayoutTag usual[] = {0, kAudioChannelLayoutTag_Mono,
                                                      kAudioChannelLayoutTag_Stereo, 0,
                                                      kAudioChannelLayoutTag_Quadraphonic};
    const AudioChannelLayoutTag tag = channels < std::size(usual) ? usual[channels] : 0;
    data_[0] = tag != 0 ? tag : kAudioChannelLayoutTag_DiscreteInOrder | channels;
}

CAAudioChannelLayout::CAAudioChannelLayout(const AudioChannelLayout& layout)
    : data_(std::max<size_t>(GetSize(layout), sizeof layout) / 4) {
    std::memcpy(data_.data(), &layout, GetSize(layout));
}

UInt64 CAAudioChannelLayout::GetSize(const AudioChannelLayout& layout) {
    return offsetof(AudioChannelLayout, mChannelDescriptions) +
           UInt64{layout.mNumberChannelDescriptions} * sizeof(AudioChannelDescription);
}

UInt32 CAAudioChannelLayout::NumberChannels() const {
    const AudioChannelLayoutTag tag = Get().mChannelLayoutTag;
    return tag == kAudioChannelLayoutTag_UseChannelDescriptions ? Get().mNumberChannelDescriptions
                                                                : tag & 0xFFFF;
}
