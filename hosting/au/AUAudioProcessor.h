#pragma once

#include "hosting/AudioPlugin.h"
#include "hosting/HostStreams.h"
#include "hosting/MultiChannelDelay.h"
#include "hosting/PluginMIDIOutput.h"
#include "hosting/au/AUBufferList.h"
#include "hosting/au/AUHostParamsAdapter.h"

#include <atomic>
#include <vector>

namespace Brisk::Audio::AUHost {

// Drives the audio and MIDI of an Audio Unit, which it owns and closes. A unit that cannot bypass itself is
// bypassed here, with a dry signal that is as late as the processed one.
//
// Process allocates only for a block longer than any before, or when the unit gets a greater latency. It
// holds its lock for no longer than it takes to hand over MIDI events, and never while the unit renders.
class CAUAudioProcessor : public virtual Plugin::IAudioProcessor {
public:
    // A processor without a unit does nothing.
    explicit CAUAudioProcessor(AudioUnit unit);
    CAUAudioProcessor(const CAUAudioProcessor&) = delete;
    CAUAudioProcessor& operator=(const CAUAudioProcessor&) = delete;
    ~CAUAudioProcessor() override;

    // Described by what the unit says of its buses and channels.
    const DSP::IProcessInfo& GetProcessInfo() const override { return processInfo_; }
    const DSP::IIOConfiguration& GetCurrentIOConfiguration() const override {
        return configuration_ ? *configuration_ : processInfo_;
    }
    int32_t GetTailSize() const override;
    int32_t GetLatency() const override;

    // A unit that refuses the formats or does not start leaves the outputs as they are, until the next Init.
    void Init(const Plugin::CProcessorInitInfo& info, double sampleRate) override;
    void Start() override;
    void Process(const DSP::CProcessContext& context) override;
    void Reset() override {}
    void Stop() override;

    void SetBypass(bool bypass) override;
    bool IsBypassed() const override;

    CAUHostParamsAdapter& GetParameters() override { return parameters_; }
    const CAUHostParamsAdapter& GetConstParameters() const override { return parameters_; }
    void SetParameter(int32_t index, double value) override;

private:
    static constexpr int32_t EventCapacity = 2048;
    // In frames, for a unit that was told no other one.
    static constexpr int32_t DefaultBlockSize = 1024;

    // What the unit calls; the user data is the processor.
    static OSStatus RenderInputCallback(void* userData, AudioUnitRenderActionFlags* flags,
                                        const AudioTimeStamp* time, UInt32 bus, UInt32 frames,
                                        AudioBufferList* data);
    static OSStatus MIDIOutputCallback(void* userData, const AudioTimeStamp* time, UInt32 output,
                                       const MIDIPacketList* packets);
    static OSStatus BeatAndTempoCallback(void* userData, Float64* beat, Float64* tempo);
    static OSStatus MusicalTimeLocationCallback(void* userData, UInt32* samplesToNextBeat, Float32* numerator,
                                                UInt32* denominator, Float64* downBeat);
    static OSStatus TransportStateCallback(void* userData, Boolean* playing, Boolean* changed,
                                           Float64* sample, Boolean* cycling, Float64* cycleStart,
                                           Float64* cycleEnd);

    template <class Function>
    void ForEachBus(Function function) const;
    void InstallCallbacks();
    int32_t GetTime(AudioUnitPropertyID property) const;
    void SetSampleRate() const;
    void SetStreamFormats(AudioUnitScope scope, const Containers::IConstVector<DSP::IBusInfo>& buses);
    int32_t GetMaxBlockSize() const { return maxFrames_ < 1 ? DefaultBlockSize : maxFrames_; }
    void SizeChannels();

    void UpdateTime(const DSP::ITransportInfo* transport);
    void Run(const DSP::CProcessContext& context);
    void SendEvents(const DSP::CProcessContext& context, int32_t start, int32_t end) const;
    size_t RenderBus(size_t bus, size_t channel);
    bool GiveInput(AudioBuffer& buffer, size_t channel, UInt32 frames);

    const AudioUnit unit_;
    CAUHostParamsAdapter parameters_;
    DSP::CProcessInfo processInfo_;
    // One of the process info's; null for the main one.
    const DSP::IIOConfiguration* configuration_ = nullptr;
    const int32_t inputBuses_;
    const int32_t outputBuses_;
    const bool bypassesItself_;
    double sampleRate_ = 44100;
    // Below 1 when the host did not say.
    int32_t maxFrames_ = -1;
    bool formatsAccepted_ = false;
    bool started_ = false;
    std::atomic<bool> bypassed_{false};

    // By channel, across the buses.
    std::vector<const float*> inputs_;
    std::vector<float*> outputs_;
    // By bus.
    std::vector<CAUBufferList> outputLists_;
    DSP::CHostStreams streams_;
    // For units that ask for input without a place for it, by channel; one more for channels that there are
    // not.
    DSP::CDynamicAudioStreams inputCopies_;
    DSP::CMultiChannelDelay bypassDelay_{1};
    // What the unit renders at present: the host's block, or a part of it.
    int32_t sliceFrames_ = 0;

    MIDI::CPluginMIDIOutput midiOutput_{EventCapacity};

    AudioTimeStamp time_{};
    // When the host's block began, on the clock of the time stamp.
    std::atomic<double> blockTime_{0};
    struct CTransport {
        double tempo = 0;
        double beat = 0;
        int32_t numerator = 0;
        uint32_t denominator = 0;
        double barStart = 0;
        bool playing = false;
        double sample = 0;
        bool cycling = false;
        double cycleStart = 0;
        double cycleEnd = 0;
    } transport_;
    // As the unit heard it last.
    bool reportedPlaying_ = false;
};

} // namespace Brisk::Audio::AUHost
