#pragma once

#include "platform/macos/Released.h"
#include "sdk/au/StreamFormat.h"

#include <atomic>
#include <optional>
#include <vector>

// What an Audio Unit has parameters or audio for: the unit as a whole, or one of its buses. Failures are
// thrown as a status, which becomes the answer to the host.
class AUElement {
public:
    AUElement() = default;
    AUElement(const AUElement&) = delete;
    AUElement& operator=(const AUElement&) = delete;
    virtual ~AUElement() = default;

    // Numbered from 0.
    void UseIndexedParameters(UInt32 count) { parameters_ = std::vector<std::atomic<Float32>>(count); }
    UInt32 NumberParameters() const { return static_cast<UInt32>(parameters_.size()); }
    // Any thread.
    Float32 GetParameter(AudioUnitParameterID id) const { return parameters_[CheckID(id)]; }
    void SetParameter(AudioUnitParameterID id, Float32 value) { parameters_[CheckID(id)] = value; }

    // Null without one.
    CFStringRef GetName() const { return name_.get(); }
    void SetName(CFStringRef name);

private:
    AudioUnitParameterID CheckID(AudioUnitParameterID id) const;

    std::vector<std::atomic<Float32>> parameters_;
    Brisk::TReleased<CFStringRef> name_;
};

// The buffers of a bus: views of memory that is the bus's own or another's.
class AUBufferList {
public:
    // Makes room for blocks of this format, so that the audio thread needs none.
    void Allocate(const CAStreamBasicDescription& format, UInt32 frames);
    // Points the views to the own memory, which keeps what it held.
    AudioBufferList& Prepare(UInt32 frames);
    // Points them to the memory of a list with as many buffers or fewer.
    void Share(const AudioBufferList& other);
    // Since the last Allocate, neither of the two may have happened; that is a failure.
    AudioBufferList& Get();

private:
    AudioBufferList& GetList() { return *reinterpret_cast<AudioBufferList*>(list_.data()); }

    std::vector<Float32> memory_;
    // The list's header and its buffers, in units of 8 bytes.
    std::vector<UInt64> list_;
    UInt32 buffers_ = 0;
    UInt32 channelsPerBuffer_ = 0;
    size_t maxFrames_ = 0;
    bool valid_ = false;
};

class AUIOElement : public AUElement {
public:
    const CAStreamBasicDescription& GetStreamFormat() const { return format_; }
    void SetStreamFormat(const CAStreamBasicDescription& format) { format_ = format; }
    UInt32 NumberChannels() const { return format_.mChannelsPerFrame; }

    void AllocateBuffer(UInt32 maxFrames) { buffers_.Allocate(format_, maxFrames); }
    // Whether the unit has buffers of its own for this bus; otherwise it works on the host's.
    bool WillAllocateBuffer() const { return willAllocate_; }
    void SetWillAllocateBuffer(bool allocate) { willAllocate_ = allocate; }
    // Audio thread.
    AudioBufferList& PrepareBuffer(UInt32 frames) { return buffers_.Prepare(frames); }
    AudioBufferList& GetBufferList() { return buffers_.Get(); }
    void SetBufferList(const AudioBufferList& other) { buffers_.Share(other); }

    // The layouts that the host may choose from: fills the array unless it is null, gives their number.
    virtual UInt32 GetChannelLayoutTags(AudioChannelLayoutTag* tags) { return 0; }
    // The size of the layout, which is copied unless `layout` is null; 0 when there are no layouts.
    virtual UInt32 GetAudioChannelLayout(AudioChannelLayout* layout, bool& writable) { return 0; }
    virtual OSStatus SetAudioChannelLayout(const AudioChannelLayout& layout) {
        return kAudioUnitErr_InvalidProperty;
    }
    virtual OSStatus RemoveAudioChannelLayout() { return noErr; }

private:
    CAStreamBasicDescription format_;
    AUBufferList buffers_;
    bool willAllocate_ = true;
};

class AUInputElement : public AUIOElement {
public:
    // Where the audio comes from: a function of the host, or another unit. Each replaces the other.
    void SetCallback(const AURenderCallbackStruct& callback);
    void SetConnection(const AudioUnitConnection& connection);
    bool HasSource() const { return callback_.inputProc || connection_.sourceAudioUnit; }
    // Audio thread. Fills the buffer list.
    OSStatus PullInput(AudioUnitRenderActionFlags& flags, const AudioTimeStamp& time,
                       AudioUnitElement element, UInt32 frames);

private:
    AURenderCallbackStruct callback_{};
    AudioUnitConnection connection_{};
};

class AUOutputElement : public AUIOElement {};
