/*
 * Keeps the parameters, names and audio buffers of a unit's elements. A buffer list is first given
 * room with Allocate; after that, Prepare or Share has to point its views somewhere before Get
 * hands them out. An input bus prepares its own memory in PullInput and has its source fill it.
 * Failures inside the helpers are thrown, while PullInput returns the status of its source.
 */
#include "sdk/au/AUElement.h"

#include <algorithm>

void AUElement::SetName(CFStringRef name) {
    name_.reset(name ? static_cast<CFStringRef>(CFRetain(name)) : nullptr);
}

AudioUnitParameterID AUElement::CheckID(AudioUnitParameterID id) const {
    if (id >= parameters_.size()) throw OSStatus{kAudioUnitErr_InvalidParameter};
    return id;
}

void AUBufferList::Allocate(const CAStreamBasicDescription& format, UInt32 frames) {
    buffers_ = format.NumberBuffers();
    channelsPerBuffer_ = format.NumberChannelsPerBuffer();
    maxFrames_ = frames;
    memory_.assign(maxFrames_ * format.mChannelsPerFrame, 0);
    // Rounded to whole UInt64 units, which also aligns the pointers. With 64-bit pointers, two
    // buffers take 8 + 2 * 16 = 40 bytes, so 5 units.
    list_.assign((offsetof(AudioBufferList, mBuffers) + buffers_ * sizeof(AudioBuffer)) / sizeof list_[0], 0);
    valid_ = false;
}

AudioBufferList& AUBufferList::Prepare(UInt32 frames) {
    if (frames > maxFrames_) throw OSStatus{kAudioUnitErr_TooManyFramesToProcess};
    AudioBufferList& list = GetList();
    list.mNumberBuffers = buffers_;
    // Buffers lie maxFrames_ apart, however short the block is, so a channel's memory stays put
    // between blocks. With room for 1156 frames and one channel per buffer, the second starts at
    // sample 1156.
    for (UInt32 i = 0; i < buffers_; ++i)
        list.mBuffers[i] = {channelsPerBuffer_,
                            static_cast<UInt32>(frames * channelsPerBuffer_ * sizeof(Float32)),
                            memory_.data() + i * maxFrames_ * channelsPerBuffer_};
    valid_ = true;
    return list;
}

void AUBufferList::Share(const AudioBufferList& other) {
    if (other.mNumberBuffers > buffers_) throw OSStatus{-1};
    AudioBufferList& list = GetList();
    list.mNumberBuffers = other.mNumberBuffers;
    std::copy_n(other.mBuffers, other.mNumberBuffers, list.mBuffers);
    valid_ = true;
}

AudioBufferList& AUBufferList::Get() {
    if (!valid_) throw OSStatus{-1};
    return GetList();
}

void AUInputElement::SetCallback(const AURenderCallbackStruct& callback) {
    callback_ = callback;
    connection_ = {};
}

void AUInputElement::SetConnection(const AudioUnitConnection& connection) {
    connection_ = connection;
    callback_ = {};
}

OSStatus AUInputElement::PullInput(AudioUnitRenderActionFlags& flags, const AudioTimeStamp& time,
                                   AudioUnitElement element, UInt32 frames) {
    AudioBufferList& list = PrepareBuffer(frames);
    if (connection_.sourceAudioUnit)
        return AudioUnitRender(connection_.sourceAudioUnit, &flags, &time, connection_.sourceOutputNumber,
                               frames, &list);
    if (!callback_.inputProc) return kAudioUnitErr_NoConnection;
    return callback_.inputProc(callback_.inputProcRefCon, &flags, &time, element, frames, &list);
}
