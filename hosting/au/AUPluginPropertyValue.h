#pragma once

#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/au/AUIdentity.h"
#include "hosting/au/AUStateData.h"

#include <memory>

namespace Brisk::Audio::AUHost {

// An installed unit. Null when there is none, as on systems without Audio Units.
std::unique_ptr<Plugin::IAudioPlugin> OpenUnit(const CAUIdentity& identity);

// The value of a slot with an Audio Unit. As long as the unit is missing here, the value keeps its state.
class CAUPluginPropertyValue : public PluginHost::CAudioPluginPropertyValue {
public:
    static constexpr const char* ClassId = "{79935EFF-4C1D-46F0-8D57-A07A821A3345}";

    CAUPluginPropertyValue() = default;
    CAUPluginPropertyValue(const CAUPluginPropertyValue& other);

    // The name is for a unit that turns out to be missing. False then.
    bool LoadPlugin(const CAUIdentity& identity, const char* name);

    // The value itself under its class id.
    const void* GetConstInterface(const char* id) const override;
    IDynamicPropertyValue* Clone() const override { return new CAUPluginPropertyValue(*this); }
    bool IsEqual(const IDynamicPropertyValue& other) const override;
    Core::CCharString GetPluginName() const override;
    // Units are found by their identity, among those that are installed.
    bool LoadStoredPlugin(System::CChosenFiles* chosenFiles) override;
    void ConnectPreferences(Runtime::INamedObjectsFactory&) override {}
    void DisconnectPreferences() override {}

    const char* GetTypeId() const override { return ClassId; }
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    std::string GetStateName() const;
    void ReadPluginState(const Serialization::IReadDataStream& stream);

    CAUIdentity pluginID_;
    Core::CCharString pluginName_;
    // Only while no unit is loaded.
    std::unique_ptr<CAUStateData> savedState_;
};

} // namespace Brisk::Audio::AUHost
