#pragma once

#include "audio/plugin/AudioPluginInternals.h"
#include "hosting/AudioPlugin.h"

#include <atomic>
#include <memory>

namespace Brisk::Audio::Plugin {

// A product's filter as a plug-in that can be hosted, without any format in between.
class CAudioPluginFromCore : public virtual IAudioPlugin {
public:
    // Takes over what the record gives away, or the internals when there are any already.
    CAudioPluginFromCore(const char* name, const CAudioPluginCreationInfo& info,
                         CAudioPluginInternalsBase* internals = nullptr);
    // On any thread, also while the editor is open on another one.
    ~CAudioPluginFromCore() override;

    class CAudioProcessor;

    const DSP::IConstFilterProductInfo& GetProductInfo() const override {
        return internals_->GetProductInfo();
    }
    IAudioProcessor& GetProcessor() override;
    IPluginEditor* GetEditor() override { return editor_.get(); }
    // Those that come with the product.
    Containers::IVector<IPreset>& GetPresets() override;

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return internals_->SaveState(stream);
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        return internals_->LoadState(stream);
    }

private:
    std::unique_ptr<CAudioPluginInternalsBase> internals_;
    std::unique_ptr<CAudioProcessor> processor_;
    std::unique_ptr<CPluginEditor> editor_;
};

// Its parameters are "Bypass", the filter's inputs, and then the outputs that the filter computes.
class CAudioPluginFromCore::CAudioProcessor : public virtual IAudioProcessor {
public:
    // The internals are new, and outlive the processor, which shuts them down.
    explicit CAudioProcessor(CAudioPluginInternalsBase& internals);
    CAudioProcessor(const CAudioProcessor&) = delete;
    CAudioProcessor& operator=(const CAudioProcessor&) = delete;
    ~CAudioProcessor() override { internals_.Shutdown(); }

    const DSP::IProcessInfo& GetProcessInfo() const override { return GetFilter().GetProcessInfo(); }
    const DSP::IIOConfiguration& GetCurrentIOConfiguration() const override {
        return GetFilter().GetCurrentIOConfiguration();
    }
    int32_t GetTailSize() const override { return GetFilter().GetTailSize(); }
    int32_t GetLatency() const override { return GetFilter().GetLatency(); }

    void Init(const CProcessorInitInfo& info, double sampleRate) override;
    // Initialises the filter again.
    void Start() override;
    void Process(const DSP::CProcessContext& context) override;
    void Reset() override;
    void Stop() override;

    // Leaves a gesture of the user under way.
    void SetBypass(bool bypass) override;
    bool IsBypassed() const override { return parameters_.GetAt(0).GetValue() > 0.5; }

    IParameters& GetParameters() override { return parameters_; }
    const IConstParameters& GetConstParameters() const override { return parameters_; }
    void SetParameter(int32_t index, double value) override;

private:
    // Outputs are published from the audio thread.
    using CParameters =
        CoreUtilities::TCollection<COutputParam, DataModel::Objects::ICaptureParam, IParameters>;

    DSP::IFilter& GetFilter() const { return *internals_.GetFilter(); }
    void Initialize(const CProcessorInitInfo& info);
    void HandleMIDI(const DSP::CProcessContext& context);
    bool IsSilent(const DSP::CProcessContext& context) const;
    // The target may be null.
    void PublishOutputs(MIDI::IMIDITarget* target);
    void CopyOutputs();

    CAudioPluginInternalsBase& internals_;
    CParameters parameters_;
    Containers::TVectorAdapter<DataModel::Objects::ICaptureParam, CParameters> inputs_;
    Containers::TConstVectorAdapter<DataModel::Objects::IConstCaptureParam, CParameters> outputs_;
    Core::TCommand<CAudioProcessor> copyOutputs_{this, &CAudioProcessor::CopyOutputs};
    // Here, as the audio thread must not make new ones.
    CMIDICCMessage ccMessage_;

    CProcessorInitInfo info_;
    double sampleRate_ = 44100;
};

} // namespace Brisk::Audio::Plugin
