/*
 * Holds the Audio Unit of a slot by identity and name, with its state either in the loaded unit
 * or, while there is none, in savedState_. Reading and writing go to the loaded unit first and to
 * savedState_ otherwise, so a state survives being loaded and stored where the unit is missing.
 * When DeSerialize meets another identity, it drops the unit and keeps the new state until
 * LoadStoredPlugin opens the new unit and hands it over.
 */
#include "hosting/au/AUPluginPropertyValue.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/NamedValue.h"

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

// The saved state is copied in depth, so that each value can change or drop its own.
CAUPluginPropertyValue::CAUPluginPropertyValue(const CAUPluginPropertyValue& other)
    : CAudioPluginPropertyValue(other),
      pluginID_(other.pluginID_),
      pluginName_(other.pluginName_),
      savedState_(other.savedState_ ? std::make_unique<CAUStateData>(*other.savedState_) : nullptr) {}

const void* CAUPluginPropertyValue::GetConstInterface(const char* id) const {
    // The pointer must be to exactly this class, because IsEqual casts it back from void; a
    // pointer to a base could have another address.
    return id && std::strcmp(id, ClassId) == 0 ? this : CAudioPluginPropertyValue::GetConstInterface(id);
}

bool CAUPluginPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* const value = static_cast<const CAUPluginPropertyValue*>(other.GetConstInterface(ClassId));
    // Null means a value of another class. The plug-in's name and the saved state are not compared
    // here.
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
    SetLoadedPlugin(OpenUnit(identity));
    // After a failure an empty state takes the unit's place, so that ReadPluginState has something
    // to fill; with neither it would read nothing.
    savedState_ = GetPlugin() ? nullptr : std::make_unique<CAUStateData>();
    return GetPlugin() != nullptr;
}

bool CAUPluginPropertyValue::LoadStoredPlugin(System::CChosenFiles*) {
    if (GetPlugin()) return true;
    std::unique_ptr<Plugin::IAudioPlugin> unit = OpenUnit(pluginID_);
    if (!unit) return false;
    // Taken before the move, which leaves the pointer null but does not move the plug-in itself.
    Plugin::IAudioPlugin& plugin = *unit;
    SetLoadedPlugin(std::move(unit));
    // The saved state is dropped only once the unit is open, so a failed attempt keeps it for the
    // next. What the unit makes of it does not change the result.
    if (savedState_) plugin.DeSerialize(savedState_->GetData());
    savedState_.reset();
    return true;
}

// Part of the stored format, with the manufacturer before the subtype: type 1, subtype 2 and
// manufacturer 3 give "plugin1_3_2".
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
    // Not counted in the result; DeSerialize takes a missing flag for true.
    stream.WriteBool("savedState", state != nullptr);
    if (state) written &= stream.WriteObject(GetStateName().c_str(), *state);
    return written;
}

// What a unit cannot read of its state stays as it is.
void CAUPluginPropertyValue::ReadPluginState(const Serialization::IReadDataStream& stream) {
    Serialization::IDeSerialize* state = savedState_.get();
    if (Plugin::IAudioPlugin* const plugin = GetLoadedPlugin()) state = plugin;
    if (!state) return;
    // Older values do not number it.
    for (const std::string& name : {GetStateName(), std::string("plugin")}) {
        Serialization::CHeldReader reader(state);
        stream.ReadObject(name.c_str(), reader);
        // Being held decides, not the result of the read, so a state that is read only in part
        // does not lead on to the older name.
        if (reader.IsHeld()) break;
    }
}

bool CAUPluginPropertyValue::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool incremental = stream.IsIncremental();
    DSP::CProcessorIOMap map = GetStoredIOMap();
    // A full stream without a map resets it, while an incremental one leaves it alone.
    if (!stream.ReadObject("ioMap", map) && !incremental) map = {};
    const bool isMapChanged = StoreIOMap(map);

    if (!ReadValue(stream, "pluginName", pluginName_) && !incremental) pluginName_ = "";
    // Starts from the present codes, so a stream with nothing but a new subtype changes only that
    // one.
    CAUIdentity identity = pluginID_;
    const bool hasIdentity = identity.Read(stream, StoredIdentity);
    if (identity != pluginID_) {
        // Unit and saved state both belong to the old identity, so they go together. The new unit
        // is not opened here.
        SetLoadedPlugin(nullptr);
        pluginID_ = identity;
        savedState_ = std::make_unique<CAUStateData>();
    }

    bool isStateHeld = true;
    stream.ReadBool("savedState", isStateHeld);
    // Must follow the change of identity, since the name of the state is made from pluginID_.
    if (isStateHeld) ReadPluginState(stream);
    if (isMapChanged) InitPlugin(false);
    // Whatever else is missing, the slot knows its unit.
    return hasIdentity || incremental;
}

} // namespace Brisk::Audio::AUHost
