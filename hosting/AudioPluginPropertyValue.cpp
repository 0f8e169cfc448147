#include "hosting/AudioPluginPropertyValue.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace Brisk::Audio::PluginHost {

namespace {

// A new handle comes with a reference for its creator, which the result takes over.
template <class I>
DSP::TItemReference<Core::IRefCountItem<I*>> Share(std::unique_ptr<I> object) {
    if (!object) return {};
    auto* const item = new Core::MTRefCountItem<I*, Core::OwnedPtr<I>>(object.release());
    const DSP::TItemReference<Core::IRefCountItem<I*>> reference(item);
    item->Release();
    return reference;
}

int32_t Limit(int32_t requested, int32_t mapped, int32_t available) {
    return std::min(mapped >= 0 ? mapped : requested, available);
}

} // namespace

const void* CAudioPluginPropertyValue::GetConstInterface(const char* id) const {
    if (!id) return nullptr;
    const auto is = [=](const char* other) { return std::strcmp(id, other) == 0; };
    if (is(IAudioPluginPropertyValue::InterfaceId))
        return static_cast<const IAudioPluginPropertyValue*>(this);
    if (is(InterfaceId)) return this;
    if (is(IAudioInit::InterfaceId)) return static_cast<const IAudioInit*>(this);
    if (is(IPreferencesConnect::InterfaceId)) return static_cast<const IPreferencesConnect*>(this);
    if (is(IMetadataConnect::InterfaceId)) return static_cast<const IMetadataConnect*>(this);
    if (is(IStoredPlugin::InterfaceId)) return static_cast<const IStoredPlugin*>(this);
    if (is(Plugin::IAudioPlugin::InterfaceId)) return GetLoadedPlugin();
    if (is(DSP::CProcessorIOMap::InterfaceId)) return ioMap_.IsCustom() ? &ioMap_ : nullptr;
    return nullptr;
}

void* CAudioPluginPropertyValue::GetInterface(const char* id) {
    return const_cast<void*>(GetConstInterface(id));
}

bool CAudioPluginPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* const value = Runtime::GetInterface<CAudioPluginPropertyValue>(other);
    return value && plugin_ && plugin_ == value->plugin_ && ioMap_ == value->ioMap_;
}

void CAudioPluginPropertyValue::SetIOMap(const DSP::CProcessorIOMap& map) {
    if (StoreIOMap(map)) InitPlugin(false);
}

bool CAudioPluginPropertyValue::StoreIOMap(const DSP::CProcessorIOMap& map) {
    if (ioMap_ == map) return false;
    ioMap_ = map;
    return true;
}

void CAudioPluginPropertyValue::SetAudioInitConfig(const DSP::CAudioInitConfig& config) {
    if (audioConfig_ == config) return;
    audioConfig_ = config;
    InitPlugin(false);
}

void CAudioPluginPropertyValue::ConnectMetadata(Runtime::INamedObjectsFactory& metadata) {
    void* const policy = metadata.CreateObject("AudioInitConfig", DSP::IAudioInitConfig::InterfaceId);
    initConfigPolicy_ =
        Share(std::unique_ptr<const DSP::IAudioInitConfig>(static_cast<DSP::IAudioInitConfig*>(policy)));
}

void CAudioPluginPropertyValue::SetLoadedPlugin(std::unique_ptr<Plugin::IAudioPlugin> plugin) {
    plugin_ = Share(std::move(plugin));
    InitPlugin(true);
}

void CAudioPluginPropertyValue::InitPlugin(bool firstInit) const {
    if (!plugin_ || !(audioConfig_.sampleRate > 0)) return;
    Plugin::IAudioProcessor& processor = GetLoadedPlugin()->GetProcessor();
    const DSP::IProcessInfo& process = processor.GetProcessInfo();
    const DSP::CAudioInitConfig config =
        initConfigPolicy_ ? initConfigPolicy_->Get()->GetConfig(process, audioConfig_) : audioConfig_;

    Plugin::CProcessorInitInfo info;
    info.resetToDefaults = firstInit;
    info.maxBlockSize = config.maxBlockSize;
    info.variationSlots = 2;
    info.inputChannels = Limit(config.inputsCount, ioMap_.GetInputsCount(), process.GetInputs().GetCount());
    info.outputChannels =
        Limit(config.outputsCount, ioMap_.GetOutputsCount(), process.GetOutputs().GetCount());
    info.ioConfigIndex = FindClosestIOConfiguration(process, info.inputChannels, info.outputChannels,
                                                    config.inputBussesCount, config.outputBussesCount);
    processor.Init(info, config.sampleRate);
}

int32_t FindClosestIOConfiguration(const DSP::IProcessInfo& info, int32_t inputs, int32_t outputs,
                                   int32_t inputBuses, int32_t outputBuses) {
    if (inputs < 0) inputs = info.GetInputs().GetCount();
    if (outputs < 0) outputs = info.GetOutputs().GetCount();

    // How much more a configuration has than was asked for.
    struct CExcess {
        int32_t GetChannelDistance() const { return std::abs(inputs) + std::abs(outputs); }
        int32_t GetBusDistance() const { return std::abs(inputBuses) + std::abs(outputBuses); }
        bool IsCloserThan(const CExcess& best) const {
            if (GetChannelDistance() != best.GetChannelDistance())
                return GetChannelDistance() < best.GetChannelDistance();
            // Buses that are missing are worse than buses too many.
            return (inputBuses >= 0 || best.inputBuses < 0) && (outputBuses >= 0 || best.outputBuses < 0) &&
                   GetBusDistance() < best.GetBusDistance();
        }

        int32_t inputs;
        int32_t outputs;
        int32_t inputBuses;
        int32_t outputBuses;
    };
    const auto measure = [&](const DSP::IIOConfiguration& configuration) {
        return CExcess{configuration.GetInputs().GetCount() - inputs,
                       configuration.GetOutputs().GetCount() - outputs,
                       configuration.GetInputBuses().GetCount() - inputBuses,
                       configuration.GetOutputBuses().GetCount() - outputBuses};
    };

    CExcess best = measure(info);
    int32_t bestIndex = -1;
    for (int32_t i = 0; i < info.GetIOConfigurations().GetCount(); ++i) {
        const CExcess excess = measure(info.GetIOConfigurations().GetAt(i));
        if (excess.GetChannelDistance() + excess.GetBusDistance() == 0) return i;
        if (!excess.IsCloserThan(best)) continue;
        best = excess;
        bestIndex = i;
    }
    return bestIndex;
}

} // namespace Brisk::Audio::PluginHost
