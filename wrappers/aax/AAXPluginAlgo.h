#pragma once

#include "audio/BufferMIDITarget.h"
#include "audio/plugin/HostBlock.h"
#include "sdk/aax/Interface.h"
#include "wrappers/aax/AAXPluginParameter.h"

#include <vector>

namespace BriskExt::AAXPlugin {

// The fields of a component's context.
enum EContextField : int32_t {
    BypassField,
    // The address of the instance's CAAXPluginAlgo.
    AlgorithmField,
    InputField,
    OutputField,
    FramesField,
    MIDIInputField,
    MIDIOutputField,
    // Only in components with a side-chain.
    SideChainField,
};

// What an instance does on the host's audio thread.
class CAAXPluginAlgo {
public:
    // All outlive it.
    CAAXPluginAlgo(Brisk::Audio::Plugin::CAudioPluginInternalsBase& internals,
                   CAAXPluginParamsAdapter& inputParams, CAAXPluginConstParamsAdapter& outputParams);
    CAAXPluginAlgo(const CAAXPluginAlgo&) = delete;
    CAAXPluginAlgo& operator=(const CAAXPluginAlgo&) = delete;

    // Those of the component that the host has chosen.
    void SetHostChannelCounts(int32_t inputs, int32_t outputs);
    // Before the first block. The host's objects are there as long as it processes.
    void Init(double sampleRate, AAX_IController& controller, AAX_ITransport* transport);

    // Audio thread. The block is silent when anything fails, and after the end of the instance.
    void Process(AAX_Context context) noexcept;

    // Gives the host what the filter has computed while the host was silent.
    void UpdateOutputParams();

private:
    using IIOConfiguration = Brisk::Audio::DSP::IIOConfiguration;
    using CStreams = std::vector<Brisk::Audio::DSP::CAudioStream>;

    Brisk::Audio::DSP::IFilter& GetFilter() const { return *internals_.GetFilter(); }
    // -1 when none has the host's channels.
    int32_t FindConfiguration() const;

    void ProcessBlock(AAX_Context context);
    void ReadMIDIInput(AAX_IMIDINode* node);
    Brisk::Audio::DSP::CAudioStreams WrapInputs(AAX_Context context, int32_t frames);
    Brisk::Audio::DSP::CAudioStreams WrapOutputs(AAX_Context context, int32_t frames);
    // What the host gets from a plug-in without outputs.
    void CopyInputsToOutputs(AAX_Context context, int32_t frames) const;
    void PushOutputs(AAX_IMIDINode* midiOutput);
    void ReportLatency();

    Brisk::Audio::Plugin::CAudioPluginInternalsBase& internals_;
    CAAXPluginParamsAdapter& inputParams_;
    CAAXPluginConstParamsAdapter& outputParams_;

    int32_t hostInputs_ = 0;
    int32_t hostOutputs_ = 0;
    // All that the host has for this instance, on further buses, too.
    int32_t outputTotal_ = 0;
    bool hasSideChain_ = false;
    // Views of the host's buffers, one for each channel that the filter can have.
    CStreams inputStreams_;
    CStreams outputStreams_;
    // The memory of channels that the host does not have: one is read, the other written.
    float silence_ = 0;
    float sink_ = 0;
    double sampleRate_ = 0;

    Brisk::Audio::MIDI::CBufferMIDITarget midiInput_{2048};
    // Here, as the audio thread must not make new ones.
    Brisk::Audio::Plugin::CMIDICCMessage ccMessage_;

    AAX_IController* controller_ = nullptr;
    AAX_ITransport* transport_ = nullptr;
    int32_t reportedLatency_ = 0;
};

// What the host calls for the blocks of all instances.
void ProcessAlgorithmInstances(const AAX_Context* first, const AAX_Context* last);

} // namespace BriskExt::AAXPlugin
