#include "hosting/au/AUPluginPropertyValue.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/NamedValue.h"
#include "hosting/au/AUPluginAdapter.h"

#include <cstring>

using Brisk::Audio::AUHost::CAUPluginPropertyValue;
using Brisk::Audio::PluginHost::IAudioPluginPropertyValue;
using Brisk::DataModel::Objects::IDynamicPropertyValue;

template struct Brisk::Runtime::TStaticFactory<CAUPluginPropertyValue, IAudioPluginPropertyValue>;
template struct Brisk::Runtime::TStaticFactory<CAUPluginPropertyValue, IDynamicPropertyValue>;

namespace Brisk::Audio::AUHost {

namespace {

constexpr const char* StoredIdentity = "pluginID";

} // namespace

CAUPluginPropertyValue::CAUPluginPropertyValue(const CAUPluginPropertyValue& other)
    : CAudioPluginPropertyValue(other),
      pluginID_(other.pluginID_),
      pluginName_(other.pluginName_),
      savedState_(other.savedState_ ? std::make_unique<CAUStateData>(*other.savedState_) : nullptr) {}

const void* CAUPluginPropertyValue::GetConstInterface(const char* id) const {
    return id && std::strcmp(id, ClassId) == 0 ? this : CAudioPluginPropertyValue::GetConstInterface(id);
}

bool CAUPluginPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* const value = static_cast<const CAUPluginPropertyValue*>(other.GetConstInterface(ClassId));
    return value && pluginID_ == value->pluginID_ && CAudioPluginPropertyValue::IsEqual(other);
}

Core::CCharString CAUPluginPropertyValue::GetPluginName() const {
    const Plugin::IAudioPlugin* const plugin = GetLoadedPlugin();
    return plugin ? plugin->GetProductInfo().GetName() : pluginName_.GetString();
}

bool CAUPluginPropertyValue::LoadPlugin(const CAUIdentity& identity, const char* name) {
    // Before the next one opens: some units exist only once.
    SetLoadedPlugin(nullptr);
    pluginName_ = name;
    pluginID_ = identity;
    SetLoadedPlugin(CAUPluginAdapter::Create(identity));
    savedState_ = GetPlugin() ? nullptr : std::make_unique<CAUStateData>();
    return GetPlugin() != nullptr;
}

std::string CAUPluginPropertyValue::GetStateName() const {
    return "plugin" + std::to_string(pluginID_.type) + "_" + std::to_string(pluginID_.manufacturer) + "_" +
           std::to_string(pluginID_.subType);
}

bool CAUPluginPropertyValue::Serialize(Serialization::IWriteDataStream& stream) const {
    const Serialization::ISerialize* state = savedState_.get();
    if (const Plugin::IAudioPlugin* const plugin = GetLoadedPlugin()) state = plugin;
    bool written = stream.WriteObject("ioMap", GetStoredIOMap());
    written &= stream.WriteString("type", "au");
    written &= stream.WriteString("pluginName", pluginName_);
    written &= pluginID_.Write(stream, StoredIdentity);
    stream.WriteBool("savedState", state != nullptr);
    if (state) written &= stream.WriteObject(GetStateName().c_str(), *state);
    return written;
}

// Older values do not number it. False when there is none, or an older one cannot be read.
bool CAUPluginPropertyValue::ReadPluginState(const Serialization::IReadDataStream& stream) {
    Serialization::IDeSerialize* state = savedState_.get();
    if (Plugin::IAudioPlugin* const plugin = GetLoadedPlugin()) state = plugin;
    return !state || stream.ReadObject(GetStateName().c_str(), *state) || stream.ReadObject("plugin", *state);
}

bool CAUPluginPropertyValue::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool incremental = stream.IsIncremental();
    DSP::CProcessorIOMap map = GetStoredIOMap();
    if (!stream.ReadObject("ioMap", map) && !incremental) map = {};
    bool isMapChanged = StoreIOMap(map);

    Core::CCharString type;
    bool complete = ReadValue(stream, "type", type);
    const bool hasName = ReadValue(stream, "pluginName", pluginName_);
    if (!hasName && !incremental) pluginName_ = "";
    CAUIdentity identity = pluginID_;
    complete &= identity.Read(stream, StoredIdentity) && hasName;
    if (identity != pluginID_) {
        LoadPlugin(identity, Core::CCharString(pluginName_));
        // That has initialised the unit with the new map.
        isMapChanged = false;
    }

    bool isStateHeld = incremental;
    complete &= stream.ReadBool("savedState", isStateHeld);
    if (isStateHeld) complete &= ReadPluginState(stream);
    if (isMapChanged) InitPlugin(false);
    return complete || incremental;
}

} // namespace Brisk::Audio::AUHost
