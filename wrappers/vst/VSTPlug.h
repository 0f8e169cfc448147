#pragma once

#include "audio/BufferMIDITarget.h"
#include "audio/plugin/HostBlock.h"
#include "core/CharString.h"
#include "core/Command.h"
#include "sdk/vst2/AudioEffect.h"
#include "wrappers/vst/VSTMIDITarget.h"
#include "wrappers/vst/VSTParamsAdapter.h"

#include <atomic>
#include <vector>

namespace BriskExt::VSTPlugin {

// A plug-in instance in a VST2 host. The host's parameters are "Bypass", the filter's inputs, and then the
// outputs that the filter computes, named "OUT:...". The state is one chunk: the text of the document that
// all formats store.
//
// Requests come on the host's GUI thread, blocks and events on its audio thread, and parameters on any.
//
// VSTPlug.cpp builds the instance, VSTPlugParameters.cpp has its parameters, texts and state, and
// VSTPlugProcessing.cpp what comes with blocks.
class CVSTPlug : public AudioEffectX, public virtual Brisk::Serialization::ISerializable {
public:
    CVSTPlug(audioMasterCallback host, const Brisk::Audio::Plugin::CAudioPluginCreationInfo& info);
    ~CVSTPlug() override;

    void open() override;
    void end() override;
    void suspend() override;
    void resume() override;
    void processReplacing(float** inputs, float** outputs, int32_t frames) override;

    void setParameter(int32_t index, float value) override;
    float getParameter(int32_t index) override;
    void setParameterAutomated(int32_t index, float value) override;
    void getParameterName(int32_t index, char* text) override;
    void getParameterLabel(int32_t index, char* text) override;
    void getParameterDisplay(int32_t index, char* text) override;
    bool setBypass(bool onOff) override;

    // There is one program, which only the plug-in's own presets change.
    void setProgram(int32_t) override {}
    void getProgramName(char* name) override;
    bool getProgramNameIndexed(int32_t category, int32_t index, char* text) override;
    // Valid until the next call or resume.
    int32_t getChunk(void** data, bool isPreset) override;
    int32_t setChunk(const void* data, int32_t byteSize, bool isPreset) override;

    int32_t processEvents(const VstEvents* events) override;
    int32_t getNumMidiInputChannels() override { return 16; }
    int32_t getNumMidiOutputChannels() override { return 16; }

    bool getInputProperties(int32_t index, VstPinProperties* properties) override;
    bool getOutputProperties(int32_t index, VstPinProperties* properties) override;
    bool setSpeakerArrangement(const VstSpeakerArrangement* input,
                               const VstSpeakerArrangement* output) override;
    int32_t getGetTailSize() override;

    bool getEffectName(char* name) override;
    bool getVendorString(char* text) override;
    bool getProductString(char* text) override;
    int32_t getVendorVersion() override;
    VstPlugCategory getPlugCategory() override;
    int32_t canDo(const char* text) override;

    bool Serialize(Brisk::Serialization::IWriteDataStream& stream) const override {
        return SerializeState(stream);
    }
    bool DeSerialize(const Brisk::Serialization::IReadDataStream& stream) override {
        return DeserializeState(stream);
    }

protected:
    // What the host gets from a plug-in without outputs; further outputs repeat the last input.
    virtual void CopyInputsToOutputs(float** inputs, float** outputs, int32_t frames);
    virtual bool SerializeState(Brisk::Serialization::IWriteDataStream& stream) const;
    virtual bool DeserializeState(const Brisk::Serialization::IReadDataStream& stream);
    // On top of the filter's latency.
    virtual int32_t GetExtraLatency() const { return 0; }

private:
    using IIOConfiguration = Brisk::Audio::DSP::IIOConfiguration;

    // The channels that the host uses on one side, and what it calls them.
    struct CSide {
        void Narrow(const VstSpeakerArrangement& arrangement, int32_t available);

        int32_t channels = 0;
        // -1 while the host did not say.
        int32_t arrangementType = -1;
    };

    Brisk::Audio::DSP::IFilter& GetFilter() const { return *internals_.GetFilter(); }
    // Null beyond the host's parameters.
    CVSTParamAdapter* FindParam(int32_t index);
    bool IsBypassed() const { return inputParams_.GetAt(0).GetValue() > 0.5; }
    bool IsOutput(int32_t index) const { return index >= inputParams_.GetCount(); }

    void Initialize(int32_t ioConfigIndex);
    // -1 when there is none with these channels.
    int32_t FindIOConfiguration(int32_t inputs, int32_t outputs) const;
    template <class Channels>
    static bool GetPinProperties(int32_t index, VstPinProperties& pin, const Channels& current,
                                 const Brisk::Containers::IConstVector<Brisk::Audio::DSP::IBusInfo>& buses,
                                 const Channels& all, const CSide& side);

    void ProcessBlock(float** inputs, float** outputs, int32_t frames);
    void PublishOutputs();
    void PublishOutput(int32_t index, double value);
    void SendMIDI();
    void ReadTailSize() { tailSize_ = GetFilter().GetTailSize(); }

    void OnOutputsPublished();
    void OnDisplayTimer();
    void OnStateChanged() { updateDisplay(); }

    Brisk::Audio::Plugin::CAudioPluginInternals internals_;
    CVSTParamsAdapter inputParams_;
    CConstVSTParamsAdapter outputParams_;

    CSide input_;
    CSide output_;
    // Views of the host's buffers, one for each channel that the filter can have.
    std::vector<Brisk::Audio::DSP::CAudioStream> inputStreams_;
    std::vector<Brisk::Audio::DSP::CAudioStream> outputStreams_;
    std::atomic<int32_t> tailSize_{0};
    bool hostSendsTime_ = false;

    // What came in for the next block.
    Brisk::Audio::MIDI::CBufferMIDITarget midiInput_{CVSTMIDITarget::Capacity};
    CVSTMIDITarget midiOutput_;
    // Here, as the audio thread must not make new ones.
    Brisk::Audio::Plugin::CMIDICCMessage ccMessage_;

    Brisk::Core::CCharString chunk_;

    // The latency changed, which the host wants to hear outside of the audio thread.
    std::atomic<bool> ioChanged_{false};
    Brisk::Core::TCommand<CVSTPlug> outputsPublished_{this, &CVSTPlug::OnOutputsPublished};
    Brisk::Core::TCommand<CVSTPlug> displayTimer_{this, &CVSTPlug::OnDisplayTimer};
    Brisk::Core::TCommand<CVSTPlug> stateChanged_{this, &CVSTPlug::OnStateChanged};

    const Brisk::Audio::Plugin::CShutdown shutdown_{internals_};
};

// A new instance for the host, which takes over the filter and the GUI of the record. Null, with both
// destroyed, when there is no filter or the host speaks no VST2.
AudioEffect* CreateVSTPlugin(audioMasterCallback host, int32_t uniqueID,
                             const Brisk::Audio::Plugin::CAudioPluginCreationInfo& info);

// "3.0.1" as the number 3001: the digits behind the first point are the hundreds, tens and ones.
int32_t GetVSTVersion(const char* version);

} // namespace BriskExt::VSTPlugin
