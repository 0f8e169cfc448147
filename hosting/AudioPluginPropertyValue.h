#pragma once

#include "audio/FilterProperties.h"
#include "hosting/ProcessorIOMap.h"

namespace Brisk::Audio::PluginHost {

// Shares a loaded plug-in, which goes with the last reference. That must happen on the GUI thread: a plug-in
// whose filter takes slot values as custom properties asks for guiThreadCustomProperties.
using IPluginHandle = Core::IRefCountItem<Plugin::IAudioPlugin*>;

// The value of a slot: a custom property that holds a hosted plug-in with its state and channel map, or what
// is known of a plug-in that is missing here. Reading a state loads nothing: anybody may have written it, and
// nobody may want the plug-in. Whoever has the value loads it: the plug-in whose input it is, or the slot
// that shows it. GUI thread.
class IAudioPluginPropertyValue : public virtual DataModel::Objects::IDynamicPropertyValue,
                                  public virtual DSP::IAudioInit,
                                  public virtual Plugin::IPreferencesConnect,
                                  public virtual Plugin::IMetadataConnect,
                                  public virtual Plugin::IStoredPlugin {
public:
    static constexpr const char* InterfaceId = "{1CB9A905-C305-400d-8779-1D74B17255AB}";

    // Of the plug-in, or the name that the value remembers.
    virtual Core::CCharString GetPluginName() const = 0;
    // Null when no plug-in is loaded. Whoever keeps it adds a reference.
    virtual IPluginHandle* GetPlugin() const = 0;
    virtual DSP::CProcessorIOMap& GetIOMap() = 0;
    virtual void SetIOMap(const DSP::CProcessorIOMap& map) = 0;
};

// What the slot values of all formats share. Copies share the loaded plug-in. Every change of the audio
// settings or the map initialises it again; that never happens while the sample rate is 0.
class CAudioPluginPropertyValue : public virtual IAudioPluginPropertyValue {
public:
    static constexpr const char* InterfaceId = "{5E522DDD-C426-466f-ACBD-6CBAA35C2FE6}";

    void* GetInterface(const char* id) override;
    const void* GetConstInterface(const char* id) const override;
    // Only for the same loaded plug-in with the same map: whoever holds an equal value may drop this one.
    bool IsEqual(const IDynamicPropertyValue& other) const override;

    IPluginHandle* GetPlugin() const override { return plugin_; }
    DSP::CProcessorIOMap& GetIOMap() override { return ioMap_; }
    void SetIOMap(const DSP::CProcessorIOMap& map) override;
    void SetAudioInitConfig(const DSP::CAudioInitConfig& config) override;
    // Takes "AudioInitConfig" from the metadata. It applies from the next initialisation on.
    void ConnectMetadata(Runtime::INamedObjectsFactory& metadata) override;
    void DisconnectMetadata() override { initConfigPolicy_ = {}; }

protected:
    CAudioPluginPropertyValue() = default;
    CAudioPluginPropertyValue(const CAudioPluginPropertyValue&) = default;
    CAudioPluginPropertyValue& operator=(const CAudioPluginPropertyValue&) = delete;

    Plugin::IAudioPlugin* GetLoadedPlugin() const { return plugin_ ? plugin_->Get() : nullptr; }
    // Null unloads. A plug-in that comes new into the slot is initialised.
    void SetLoadedPlugin(std::unique_ptr<Plugin::IAudioPlugin> plugin);
    const DSP::CProcessorIOMap& GetStoredIOMap() const { return ioMap_; }
    // Leaves the plug-in alone. False when nothing changed.
    bool StoreIOMap(const DSP::CProcessorIOMap& map);
    void InitPlugin(bool firstInit) const;

private:
    using IPolicyHandle = Core::IRefCountItem<const DSP::IAudioInitConfig*>;

    DSP::CAudioInitConfig audioConfig_;
    DSP::TItemReference<IPluginHandle> plugin_;
    DSP::CProcessorIOMap ioMap_;
    DSP::TItemReference<IPolicyHandle> initConfigPolicy_;
};

// The index of the configuration that comes closest to these numbers of channels, then of buses; -1 when none
// is closer than the main one. A negative number of channels stands for that of the main configuration.
int32_t FindClosestIOConfiguration(const DSP::IProcessInfo& info, int32_t inputs, int32_t outputs,
                                   int32_t inputBuses, int32_t outputBuses);

} // namespace Brisk::Audio::PluginHost
