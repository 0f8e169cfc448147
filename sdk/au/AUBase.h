#pragma once

#include "sdk/au/AUElement.h"

#include <memory>
#include <mutex>

// The Audio Unit's side of the interface as a class: a plug-in derives from AUEffectBase or AUMIDIEffectBase
// and replaces what it answers itself. Hosts set up and ask on their control threads, render on their audio
// thread, and set parameters on any. Audio formats change only while the unit is not initialised.
//
// Answers are a status, 0 for success. An operation may also throw one.
//
// AUBase.cpp has the calls of the host and the rendering, AUProperties.cpp the properties.
class AUBase {
public:
    explicit AUBase(AudioUnit instance);
    AUBase(const AUBase&) = delete;
    AUBase& operator=(const AUBase&) = delete;
    virtual ~AUBase() = default;
    // Destroys the unit; the host has let go of it.
    virtual void End() { delete this; }

    // A request of the host; see DispatchComponentRequest.
    virtual OSStatus Dispatch(const ComponentParameters& request);
    // Whether Dispatch answers such a request.
    virtual bool CanDispatch(SInt16 what) const;

    // As 0x00MMmmrr: major, minor, revision.
    virtual UInt32 Version() { return 1; }

    // Before rendering. Makes room for the audio.
    virtual OSStatus Initialize();
    virtual void Cleanup() {}
    // Forgets what was rendered.
    virtual OSStatus Reset(AudioUnitScope scope, AudioUnitElement element);

    virtual OSStatus GetPropertyInfo(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                     UInt32& size, bool& writable);
    // There is room for the size that GetPropertyInfo gave.
    virtual OSStatus GetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                 void* data);
    virtual OSStatus SetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                                 const void* data, UInt32 size);

    virtual OSStatus GetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                                  Float32& value);
    virtual OSStatus SetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                                  Float32 value, UInt32 offset);
    virtual OSStatus GetParameterInfo(AudioUnitScope scope, AudioUnitParameterID id,
                                      AudioUnitParameterInfo& info) {
        return kAudioUnitErr_InvalidParameter;
    }

    // Audio thread: the block of one output bus, into its buffer list. The host asks for each bus that it
    // wants, with the same time.
    virtual OSStatus RenderBus(AudioUnitRenderActionFlags& flags, const AudioTimeStamp& time, UInt32 bus,
                               UInt32 frames) = 0;

    // A new dictionary that says whose state it is; the unit adds the state itself.
    virtual OSStatus SaveState(CFPropertyListRef* state);
    // Refuses what another unit saved.
    virtual OSStatus RestoreState(CFPropertyListRef state);
    // A new array of AUPreset*, which stay the unit's. Null only asks whether there are any.
    virtual OSStatus GetPresets(CFArrayRef* presets) { return kAudioUnitErr_InvalidProperty; }
    // Loads the preset and makes it the current one.
    virtual OSStatus NewFactoryPresetSet(const AUPreset& preset) { return kAudioUnitErr_InvalidProperty; }

    // In seconds.
    virtual Float64 GetLatency() { return 0; }
    virtual Float64 GetTailTime() { return 0; }
    virtual bool SupportsTail() { return false; }

    virtual bool BusCountWritable(AudioUnitScope scope) { return false; }
    virtual bool StreamFormatWritable(AudioUnitScope scope, AudioUnitElement element) {
        return !IsInitialized();
    }
    virtual OSStatus ChangeStreamFormat(AudioUnitScope scope, AudioUnitElement element,
                                        const CAStreamBasicDescription& previous,
                                        const CAStreamBasicDescription& next);
    // The number of entries; 0 when the current formats are all there is to choose.
    virtual UInt32 SupportedNumChannels(const AUChannelInfo** infos) { return 0; }
    // An AUInputElement for the input scope, an AUOutputElement for the output scope.
    virtual std::unique_ptr<AUElement> CreateElement(AudioUnitScope scope, AudioUnitElement element);

protected:
    AudioUnit GetComponentInstance() const { return instance_; }
    ComponentDescription GetComponentDescription() const;

    // From the constructor of the class that replaces CreateElement: one global element, and an input and an
    // output bus.
    void CreateElements();
    void SetBusCount(AudioUnitScope scope, UInt32 count);
    UInt32 NumberInputs() const { return static_cast<UInt32>(elements_[kAudioUnitScope_Input].size()); }
    UInt32 NumberOutputs() const { return static_cast<UInt32>(elements_[kAudioUnitScope_Output].size()); }
    AUElement& Globals() const { return *elements_[kAudioUnitScope_Global].front(); }
    // What there is not is a failure.
    AUElement& GetElement(AudioUnitScope scope, AudioUnitElement element) const;
    AUIOElement& GetIOElement(AudioUnitScope scope, AudioUnitElement element) const;
    AUInputElement& GetInput(AudioUnitElement element) const;
    AUOutputElement& GetOutput(AudioUnitElement element) const;

    bool IsInitialized() const { return initialized_; }
    Float64 GetSampleRate() const { return GetOutput(0).GetStreamFormat().mSampleRate; }
    UInt32 GetMaxFramesPerSlice() const { return maxFrames_; }
    const HostCallbackInfo& GetHostCallbackInfo() const { return hostCallbacks_; }
    // Audio thread. True once for each new time.
    bool NeedsToRender(const AudioTimeStamp& time) {
        return renderedTime_.exchange(time.mSampleTime) != time.mSampleTime;
    }

    void SetAFactoryPresetAsCurrent(const AUPreset& preset);
    // For a unit that outlives its end.
    void ForgetListeners();
    // Tells the host, on this thread.
    void PropertyChanged(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element);

private:
    struct CListener {
        AudioUnitPropertyID id;
        AudioUnitPropertyListenerProc proc;
        void* userData;
    };

    struct CRenderNotify {
        AURenderCallback proc;
        void* userData;
    };
    using CRenderNotifies = std::vector<CRenderNotify>;

    OSStatus DoInitialize();
    void DoCleanup();
    OSStatus DoGetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element, void* data,
                           UInt32* size);
    OSStatus ScheduleParameters(const AudioUnitParameterEvent* events, UInt32 count);
    // Sets the parameters to what they have at the end of the block.
    void ApplyRamps(UInt32 frames);
    // Audio thread. Around DoRender: tells those who listen, and remembers a failure.
    OSStatus Render(AudioUnitRenderActionFlags* flags, const AudioTimeStamp& time, UInt32 bus, UInt32 frames,
                    AudioBufferList& data);
    OSStatus DoRender(AudioUnitRenderActionFlags& flags, const AudioTimeStamp& time, UInt32 bus,
                      UInt32 frames, AudioBufferList& data);
    OSStatus SetStreamFormat(AudioUnitScope scope, AudioUnitElement element,
                             const CAStreamBasicDescription& format);
    OSStatus SetPresentPreset(const AUPreset& preset);
    // Without user data those with any.
    void RemovePropertyListener(const CListener& listener, bool hasUserData);
    void ChangeRenderNotifies(const CRenderNotify& notify, bool add);

    const AudioUnit instance_;
    // By scope.
    std::vector<std::unique_ptr<AUElement>> elements_[3];
    std::atomic<bool> initialized_{false};
    UInt32 maxFrames_ = 1156;
    std::atomic<Float64> renderedTime_;
    HostCallbackInfo hostCallbacks_{};
    SInt32 presetNumber_ = -1;
    Brisk::TReleased<CFStringRef> presetName_;

    // Audio thread: what the host has scheduled for the next block.
    std::vector<AudioUnitParameterEvent> ramps_;

    // Not held while they are called, as some of them wait for other threads of the host.
    std::mutex listenersLock_;
    std::vector<CListener> listeners_;

    // The last list is in use. The audio thread may still be in one before it, so they stay until it is
    // known to rest.
    std::vector<std::unique_ptr<const CRenderNotifies>> renderNotifyLists_;
    std::atomic<const CRenderNotifies*> renderNotifies_{nullptr};
    std::atomic<OSStatus> lastRenderError_{noErr};
};

// One signal in, one out, and a way around.
class AUEffectBase : public AUBase {
public:
    using AUBase::AUBase;

    OSStatus GetPropertyInfo(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                             UInt32& size, bool& writable) override;
    OSStatus GetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                         void* data) override;
    OSStatus SetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                         const void* data, UInt32 size) override;

    // Any thread.
    virtual void SetBypassEffect(bool bypass) { bypass_ = bypass; }
    bool ShouldBypassEffect() const { return bypass_; }

protected:
    // Whether the output may take the memory of the input.
    bool ProcessesInPlace() const { return inPlace_; }
    void SetProcessesInPlace(bool inPlace) { inPlace_ = inPlace; }

private:
    std::atomic<bool> bypass_{false};
    std::atomic<bool> inPlace_{false};
};

// An effect that hears MIDI.
class AUMIDIEffectBase : public AUEffectBase {
public:
    using AUEffectBase::AUEffectBase;

    OSStatus Dispatch(const ComponentParameters& request) override;
    bool CanDispatch(SInt16 what) const override;

    // Audio thread. The status comes without its channel, which counts from 0; the frame is one of the next
    // block.
    virtual OSStatus HandleMidiEvent(UInt8 status, UInt8 channel, UInt8 data1, UInt8 data2,
                                     UInt32 startFrame) {
        return noErr;
    }
};
