#pragma once

#include "audio/Filter.h"
#include "audio/plugin/AudioInit.h"
#include "audio/plugin/PluginEditor.h"
#include "audio/plugin/PresetsManager.h"

// A hosted plug-in, whatever its format. A host makes the plug-in, initialises the processor as soon as it
// knows the audio settings and again with every change, and then processes; it opens the editor in a native
// parent and idles it from a timer. GUI thread, but for what says otherwise.
namespace Brisk::Audio::DSP {

inline bool operator==(const CAudioInitConfig& a, const CAudioInitConfig& b) {
    return a.sampleRate == b.sampleRate && a.maxBlockSize == b.maxBlockSize &&
           a.inputsCount == b.inputsCount && a.outputsCount == b.outputsCount &&
           a.inputBussesCount == b.inputBussesCount && a.outputBussesCount == b.outputBussesCount;
}

// Says with which audio settings a plug-in is to run. A slot finds it among its metadata.
class IAudioInitConfig {
public:
    static constexpr const char* InterfaceId = "{A0BE585B-1E48-4115-926B-735420DD2024}";

    virtual ~IAudioInitConfig() = default;
    virtual CAudioInitConfig GetConfig(const IProcessInfo& plugin,
                                       const CAudioInitConfig& requested) const = 0;
};

} // namespace Brisk::Audio::DSP

namespace Brisk::Audio::Plugin {

// resetToDefaults says that the plug-in has just come into its slot. Hosted processors get a variationSlots
// of 2, which has no meaning for them.
using CProcessorInitInfo = DSP::CFilterInitInfo;

class IAudioProcessor {
public:
    using IParameters = Containers::IVector<DataModel::Objects::ICaptureParam>;
    using IConstParameters = Containers::IConstVector<DataModel::Objects::ICaptureParam>;

    virtual ~IAudioProcessor() = default;
    virtual const DSP::IProcessInfo& GetProcessInfo() const = 0;
    virtual const DSP::IIOConfiguration& GetCurrentIOConfiguration() const = 0;
    // In samples; -1 when the plug-in does not say.
    virtual int32_t GetTailSize() const = 0;
    virtual int32_t GetLatency() const = 0;

    // The processor is started afterwards. Never during Process, like Start and Stop.
    virtual void Init(const CProcessorInitInfo& info, double sampleRate) = 0;
    virtual void Start() = 0;
    // Audio thread.
    virtual void Process(const DSP::CProcessContext& context) = 0;
    virtual void Reset() = 0;
    virtual void Stop() = 0;

    virtual void SetBypass(bool bypass) = 0;
    virtual bool IsBypassed() const = 0;

    virtual IParameters& GetParameters() = 0;
    // The same objects.
    virtual const IConstParameters& GetConstParameters() const = 0;
    // Any thread. An index beyond the last parameter does nothing.
    virtual void SetParameter(int32_t index, double value) = 0;
};

// Stores and restores the plug-in's state. The destructor unloads the plug-in.
class IAudioPlugin : public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{E900AD5C-B0A3-480f-A963-328411029EE6}";

    virtual const DSP::IConstFilterProductInfo& GetProductInfo() const = 0;
    virtual IAudioProcessor& GetProcessor() = 0;
    // Null for a plug-in without one.
    virtual IPluginEditor* GetEditor() = 0;
    virtual Containers::IVector<IPreset>& GetPresets() = 0;
};

} // namespace Brisk::Audio::Plugin
