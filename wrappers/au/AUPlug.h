#pragma once

#include "audio/BufferMIDITarget.h"
#include "audio/plugin/HostBlock.h"
#include "core/Command.h"
#include "sdk/au/AUBase.h"
#include "wrappers/au/AUMIDITarget.h"
#include "wrappers/au/AUParamAdapter.h"

#include <atomic>
#include <vector>

namespace BriskExt::AUPlugin {

// A plug-in instance in an Audio Unit host. The host's parameters are "Bypass", the filter's inputs, and then
// the outputs that the filter computes, named "OUT:..."; all have values from 0 to 1. The state is the text
// of the document that all formats store, in the unit's class info. The editor comes from another bundle,
// which asks for the GUI by a private property.
//
// Requests come on the host's control threads, blocks and events on its audio thread, and parameters on any.
//
// AUPlug.cpp builds the unit, AUPlugParameters.cpp has its parameters, AUPlugProperties.cpp its other
// properties with the state, and AUPlugProcessing.cpp what comes with blocks.
class CAUPlug : public AUMIDIEffectBase {
public:
    using CMakeInfo = Brisk::Audio::Plugin::CAudioPluginCreationInfo (*)();

    // What the private property of the GUI is called, for the editor's bundle.
    static constexpr AudioUnitPropertyID GUIProperty = 64000;

    // The record is that of the product; it has a filter.
    CAUPlug(AudioUnit instance, CMakeInfo makeInfo);

    void End() override;
    UInt32 Version() override;

    OSStatus Initialize() override;
    OSStatus Reset(AudioUnitScope scope, AudioUnitElement element) override;
    OSStatus RenderBus(AudioUnitRenderActionFlags& flags, const AudioTimeStamp& time, UInt32 bus,
                       UInt32 frames) override;
    OSStatus HandleMidiEvent(UInt8 status, UInt8 channel, UInt8 data1, UInt8 data2,
                             UInt32 startFrame) override;

    OSStatus GetPropertyInfo(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                             UInt32& size, bool& writable) override;
    OSStatus GetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                         void* data) override;
    OSStatus SetProperty(AudioUnitPropertyID id, AudioUnitScope scope, AudioUnitElement element,
                         const void* data, UInt32 size) override;

    OSStatus GetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                          Float32& value) override;
    OSStatus SetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                          Float32 value, UInt32 offset) override;
    OSStatus GetParameterInfo(AudioUnitScope scope, AudioUnitParameterID id,
                              AudioUnitParameterInfo& info) override;
    // The host's switch and the parameter "Bypass" are one.
    void SetBypassEffect(bool bypass) override;

    OSStatus SaveState(CFPropertyListRef* state) override;
    OSStatus RestoreState(CFPropertyListRef state) override;
    OSStatus GetPresets(CFArrayRef* presets) override;
    OSStatus NewFactoryPresetSet(const AUPreset& preset) override;

    Float64 GetLatency() override;
    Float64 GetTailTime() override;
    bool SupportsTail() override { return true; }

    OSStatus ChangeStreamFormat(AudioUnitScope scope, AudioUnitElement element,
                                const CAStreamBasicDescription& previous,
                                const CAStreamBasicDescription& next) override;
    UInt32 SupportedNumChannels(const AUChannelInfo** infos) override;
    std::unique_ptr<AUElement> CreateElement(AudioUnitScope scope, AudioUnitElement element) override;

private:
    using CStreams = std::vector<Brisk::Audio::DSP::CAudioStream>;
    using IBuses = Brisk::Containers::IConstVector<Brisk::Audio::DSP::IBusInfo>;
    using IIOConfiguration = Brisk::Audio::DSP::IIOConfiguration;

    Brisk::Audio::DSP::IFilter& GetFilter() const { return *internals_.GetFilter(); }
    // Null beyond the host's parameters.
    CAUParamAdapter* FindParam(AudioUnitParameterID id);
    bool IsBypassParamOn() const { return inputParams_.GetAt(0).GetValue() > 0.5; }
    UInt32 CountParams() const {
        return static_cast<UInt32>(inputParams_.GetCount() + outputParams_.GetCount());
    }

    void InitElements();
    void InitParams();
    void InitChannelInfos();

    // -1 when none fits the formats of the buses.
    int32_t FindIOConfiguration() const;
    bool IsChannelCountSupported(AudioUnitScope scope, AudioUnitElement element, UInt32 channels) const;
    UInt32 CountBuses(AudioUnitScope scope) const {
        return scope == kAudioUnitScope_Input ? NumberInputs() : NumberOutputs();
    }
    int32_t CountChannels(AudioUnitScope scope, const IBuses& buses, int32_t available) const;
    void NameBuses(AudioUnitScope scope, const IBuses& buses);

    // These point the streams at the host's audio. True when the first input has some.
    bool PullInputs(AudioUnitRenderActionFlags flags, const AudioTimeStamp& time, UInt32 frames);
    bool CanProcessInPlace(UInt32 bus) const;
    void PrepareOutputs(UInt32 renderedBus, UInt32 frames);
    void ProcessBlock(int32_t frames);
    // What the filter has nothing for.
    void SilenceRest(AudioUnitRenderActionFlags& flags, UInt32 bus, int32_t frames);
    void PublishOutputs(const CAUMIDITarget& midiOutput);
    void ReadTailSize() { tailSize_ = GetFilter().GetTailSize(); }
    void OnOutputsPublished();
    void OnStateChanged() { PropertyChanged(kAudioUnitProperty_ClassInfo, kAudioUnitScope_Global, 0); }

    // New texts that the caller releases; null when there is none.
    CFStringRef CopyStringFromValue(AudioUnitParameterID id, const Float32* value);
    bool ValueFromString(AudioUnitParameterID id, CFStringRef text, Float32& value);

    Brisk::Audio::Plugin::CAudioPluginInternals internals_;
    CAUParamsAdapter inputParams_;
    CConstAUParamsAdapter outputParams_;
    // By the host's parameter.
    std::vector<double> initialValues_;
    // The channel counts that the host may choose from, if it may.
    std::vector<AUChannelInfo> channelInfos_;
    // Handed out to the host.
    std::vector<AUPreset> presets_;
    std::vector<Brisk::TReleased<CFStringRef>> presetNames_;

    // Views of the host's buffers, one for each channel of the filter.
    CStreams inputStreams_;
    CStreams outputStreams_;
    // The memory of channels that the host left out: one is read, the other written.
    float silence_ = 0;
    float sink_ = 0;
    // It has no audio.
    const bool isMIDIProcessor_;
    // The host renders to a file.
    std::atomic<bool> isOffline_{false};
    AudioTimeStamp renderTime_{};
    std::atomic<int32_t> latency_{0};
    std::atomic<int32_t> tailSize_{0};

    // What came in for the next block.
    Brisk::Audio::MIDI::CBufferMIDITarget midiInput_{2048};
    AUMIDIOutputCallbackStruct midiOutput_{};
    // Here, as the audio thread must not make new ones.
    Brisk::Audio::Plugin::CMIDICCMessage ccMessage_;

    Brisk::Core::TCommand<CAUPlug> outputsPublished_{this, &CAUPlug::OnOutputsPublished};
    Brisk::Core::TCommand<CAUPlug> stateChanged_{this, &CAUPlug::OnStateChanged};

    const Brisk::Audio::Plugin::CShutdown shutdown_{internals_};
};

// "3.0.1" as 0x030001: major, minor and revision. With one dot, the digits behind it are minor and revision.
UInt32 GetAUVersion(const char* version);

} // namespace BriskExt::AUPlugin
