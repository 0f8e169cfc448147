#pragma once

#include "audio/BaseCoreDSPFilter.h"
#include "separation/vocal/Recorder.h"
#include "separation/vocal/VocalResampler.h"

namespace Morra {

constexpr const char* ProductVersion = "3.0.1";
constexpr const char* ProductCopyright = "Copyright Stellwerk. All rights reserved.";

// The product's processing. In the mode Record it passes the host's mix through and records it while the
// transport plays. In the mode Play it takes the vocal that was separated from the recording, its input
// "Separated Data", out of the mix and puts it back with another gain and pan.
//
// A recording ends when the transport stops, the mode changes, or the host interrupts the sound (Init,
// Reset). It then comes out as "Recorded Audio". After a jump back, as in a loop, it waits until the host is
// past its end.
//
// "Empty Recorded Audio" describes the same recording without its samples, so that listeners need not copy
// minutes of audio to learn that there is a new one.
class CMorraFilter : public Brisk::Audio::DSP::CBaseCoreDSPFilter {
public:
    enum EInput : int32_t { InputMode, InputGain, InputPan };
    enum EMode : int32_t { ModePlay, ModeRecord };
    enum EOutput : int32_t { OutputRecordedAudio, OutputEmptyRecordedAudio, OutputCount };

    CMorraFilter();
    // The same settings, without any audio.
    CMorraFilter(const CMorraFilter& other);
    CMorraFilter& operator=(const CMorraFilter&) = delete;

    IFilter* Clone() const override { return new CMorraFilter(*this); }
    const Brisk::Audio::DSP::IConstFilterProductInfo& GetProductInfo() const override;
    const IParamsInfo& GetInputParamsInfo() const override;
    bool IsSongParam(int32_t inputParam) const override { return inputParam == InputMode; }
    const ICustomPropertiesInfo& GetInputCustomPropertiesInfo() const override;
    const Brisk::Audio::DSP::IProcessInfo& GetProcessInfo() const override;
    void SetInputProperties(const Brisk::Audio::DSP::IConstFilterProperties& properties) override;

    void PublishOutputs() override;
    const ICustomPropertiesInfo& GetOutputCustomPropertiesInfo() const override;
    const ICustomPropertiesValues& GetOutputCustomPropertiesValues() const override { return outputValues_; }
    IDirtyFlags& GetOutputCustomPropertiesDirty() override { return outputFlags_; }

protected:
    void OnInit(const Brisk::Audio::DSP::CFilterInitInfo& info) override;
    void OnReset() override;
    void DoProcess(const Brisk::Audio::DSP::CProcessContext& context) override;
    // Recordings go on through silence.
    bool ProcessWhenIdle() override { return true; }

private:
    using IAudioStreams = Brisk::Audio::DSP::IAudioStreams;
    using IVariations = Brisk::Audio::DSP::IConstFilterPropertiesVariations;
    using ITransportInfo = Brisk::Audio::DSP::ITransportInfo;

    // The vocal's place in the mix, and how it moves with each sample.
    struct CVocalMix {
        double gain = 1;
        double pan = 0;
        double gainFactor = 1;
        double panStep = 0;
    };

    void BeginVariations(const IVariations& variations, int32_t frames);
    void UpdateRecording(const ITransportInfo& transport, int32_t frames);
    void EndRecording(bool playsOn);
    void ProcessAudio(const IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames,
                      const ITransportInfo* transport);
    void PassThrough(const IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames) const;
    void RemixVocal(const CAudioDataPropertyValue& separated, const IAudioStreams& inputs,
                    IAudioStreams& outputs, int32_t frames, int64_t position) const;
    // Calls mix(frame, left, right), which changes the two samples.
    template <class Mix>
    void ForEachFrame(const IAudioStreams& inputs, IAudioStreams& outputs, int32_t frames, Mix mix) const;

    int32_t mode_ = ModeRecord;
    CVocalMix vocal_;
    CVocalResampler separatedAudio_;
    CRecorder recorder_;
    CAudioDataPropertyValue recordedAudio_{false};
    CAudioDataPropertyValue emptyRecordedAudio_{false};
    Brisk::Containers::TPointersValueVector<Brisk::DataModel::Objects::IDynamicPropertyValue> outputValues_;
    Brisk::Containers::Vector<Brisk::Core::IDirty, Brisk::Core::CDirty> outputFlags_;
};

} // namespace Morra
