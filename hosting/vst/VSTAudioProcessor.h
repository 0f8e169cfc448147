#pragma once

#include "hosting/AudioPlugin.h"
#include "hosting/HostStreams.h"
#include "hosting/MultiChannelDelay.h"
#include "hosting/PluginMIDIOutput.h"
#include "hosting/vst/VSTHostParamsAdapter.h"
#include "sdk/vst2/MidiEvents.h"

#include <atomic>
#include <vector>

namespace Brisk::Audio::VSTHost {

// Drives a plug-in's audio and MIDI. One that cannot bypass itself is bypassed here, with a dry signal that
// is as late as the processed one.
//
// Process allocates only for a block longer than any before, or when the plug-in gets more channels or a
// greater latency. It holds its lock for no longer than it takes to hand over MIDI events.
class CVSTAudioProcessor : public virtual Plugin::IAudioProcessor {
public:
    explicit CVSTAudioProcessor(CVSTEffect effect);
    CVSTAudioProcessor(const CVSTAudioProcessor&) = delete;
    CVSTAudioProcessor& operator=(const CVSTAudioProcessor&) = delete;

    const DSP::IProcessInfo& GetProcessInfo() const override { return processInfo_; }
    const DSP::IIOConfiguration& GetCurrentIOConfiguration() const override { return configuration_; }
    int32_t GetTailSize() const override;
    int32_t GetLatency() const override { return effect_->Get()->initialDelay; }

    void Init(const Plugin::CProcessorInitInfo& info, double sampleRate) override;
    void Start() override { Switch(true); }
    void Process(const DSP::CProcessContext& context) override;
    void Reset() override {}
    void Stop() override { Switch(false); }

    void SetBypass(bool bypass) override;
    bool IsBypassed() const override { return bypassed_; }

    CVSTHostParamsAdapter& GetParameters() override { return parameters_; }
    const CVSTHostParamsAdapter& GetConstParameters() const override { return parameters_; }
    void SetParameter(int32_t index, double value) override;

    // For what the plug-in asks its host; any thread.
    double GetSampleRate() const { return sampleRate_; }
    // In frames.
    int32_t GetMaxBlockSize() const;
    // The plug-in gets the time from now on. The record is valid during a block.
    VstTimeInfo& GetTimeInfo();
    // False when not every MIDI event was taken.
    bool ReceiveEvents(const VstEvents* events);

private:
    static constexpr int32_t EventCapacity = 2048;
    // For a plug-in that was told no other one.
    static constexpr int32_t DefaultBlockSize = 1024;

    void Switch(bool on);
    bool SetSpeakerArrangement(int32_t inputs, int32_t outputs) const;
    void SizeChannels();

    void Run(const DSP::CProcessContext& context);
    void SendEvents(const DSP::CProcessContext& context, int32_t start, int32_t end);
    void UpdateTime(const DSP::ITransportInfo* transport);
    void AdvanceTime(int32_t frames);

    CVSTEffect effect_;
    CVSTHostParamsAdapter parameters_;
    DSP::CProcessInfo processInfo_;
    DSP::CIOConfiguration configuration_;
    std::atomic<double> sampleRate_{44100};
    // Below 1 when the host did not say.
    std::atomic<int32_t> maxBlockSize_{-1};
    bool started_ = false;
    std::atomic<bool> bypassed_{false};
    const bool bypassesItself_;

    // By the plug-in's channel.
    std::vector<float*> inputs_;
    std::vector<float*> outputs_;
    DSP::CHostStreams streams_;
    DSP::CMultiChannelDelay bypassDelay_{1};

    TVstMidiEvents<EventCapacity> events_;
    // Where the plug-in's present block starts in that of the host.
    std::atomic<int32_t> start_{0};

    MIDI::CPluginMIDIOutput midiOutput_{EventCapacity};

    std::atomic<bool> wantsTime_;
    VstTimeInfo time_{};
};

} // namespace Brisk::Audio::VSTHost
