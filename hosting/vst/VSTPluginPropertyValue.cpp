/*
 * Keeps a plug-in slot usable whether or not its plug-in can be loaded, by holding path, id, name
 * and state beside the plug-in. Every change of plug-in ends in SetPlugin: loading and reading go
 * through Replace, while LoadStoredPlugin and Relocate call it directly. Reading stored data opens
 * no module; it records what is wanted and collects the state, which SetPlugin hands over once a
 * later load succeeds. Serialize takes the state from the loaded plug-in if there is one, else
 * from savedState_.
 */
#include "hosting/vst/VSTPluginPropertyValue.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/NamedValue.h"
#include "core/system/FilePath.h"

#include <cstring>

using Brisk::Audio::PluginHost::IAudioPluginPropertyValue;
using Brisk::Audio::VSTHost::CVSTPluginPropertyValue;
using Brisk::DataModel::Objects::IDynamicPropertyValue;

template struct Brisk::Runtime::TStaticFactory<CVSTPluginPropertyValue, IAudioPluginPropertyValue>;
template struct Brisk::Runtime::TStaticFactory<CVSTPluginPropertyValue, IDynamicPropertyValue>;

namespace Brisk::Audio::VSTHost {

using DataModel::Objects::ICaptureString;
using System::CFilePath;

namespace {

// Takes over an array made with new[] and frees it after the copy. The text must not be null, as a
// std::string is built from it.
std::string Take(char* text) { return std::unique_ptr<char[]>(text).get(); }

std::string GetFileNameWithoutExtension(const char* path) {
    return Take(CFilePath(path).GetFileNameWithoutExtension());
}

} // namespace

// The held state is copied deeply, so reading into one value leaves the other alone. The folder
// setting stays shared, because its one lock has to cover the reads of all copies.
CVSTPluginPropertyValue::CVSTPluginPropertyValue(const CVSTPluginPropertyValue& other)
    : CAudioPluginPropertyValue(other),
      path_(other.path_),
      storedPath_(other.storedPath_),
      pluginName_(other.pluginName_),
      pluginID_(other.pluginID_),
      pluginsPath_(other.pluginsPath_),
      savedState_(other.savedState_ ? std::make_unique<CVSTStateData>(*other.savedState_) : nullptr) {}

// The pointer is that of this very class, so a caller must cast the void pointer back to it and
// not to a base. A null id goes to the base class.
const void* CVSTPluginPropertyValue::GetConstInterface(const char* id) const {
    return id && std::strcmp(id, ClassId) == 0 ? this : CAudioPluginPropertyValue::GetConstInterface(id);
}

// The best source wins: the loaded plug-in, then the name it last gave or that was stored, then
// the file name, such as Lead for Lead.dll.
Core::CCharString CVSTPluginPropertyValue::GetPluginName() const {
    if (const Plugin::IAudioPlugin* plugin = GetLoadedPlugin()) return plugin->GetProductInfo().GetName();
    if (!pluginName_.IsEmpty()) return pluginName_;
    return GetFileNameWithoutExtension(GetPath()).c_str();
}

// The first name in the list that yields a string wins. A value that is already connected keeps
// its setting until DisconnectPreferences.
void CVSTPluginPropertyValue::ConnectPreferences(Runtime::INamedObjectsFactory& preferences) {
    for (const char* name : System::PluginFolderSettings) {
        if (pluginsPath_) return;
        void* const setting = preferences.CreateObject(name, ICaptureString::InterfaceId);
        if (setting) pluginsPath_ = std::make_shared<CPluginsPath>(static_cast<ICaptureString*>(setting));
    }
}

Core::CCharString CVSTPluginPropertyValue::GetVSTPluginsPath() const {
    CFilePath path(pluginsPath_ ? pluginsPath_->Get().c_str() : GetDefaultVSTPluginsPath());
    path.Normalize();
    return path.GetString();
}

// The only place where the plug-in changes.
void CVSTPluginPropertyValue::SetPlugin(CAdapter adapter, const char* path, int32_t pluginID) {
    // Without a new plug-in there must be a place for state, even an empty one, since
    // ReadPluginState reads into it. The outgoing plug-in is asked before it is unloaded below,
    // and only if the id stays the same, as its state is of no use to another.
    if (!adapter) {
        if (!savedState_) savedState_ = std::make_unique<CVSTStateData>();
        if (const Plugin::IAudioPlugin* plugin = GetLoadedPlugin(); plugin && pluginID_ == pluginID)
            plugin->Serialize(savedState_->GetData());
    }
    CFilePath file(path);
    file.Normalize();
    path_ = file.GetString();
    // From here GetPath returns path_ again. DeSerialize therefore sets storedPath_ only after
    // this has run.
    storedPath_ = "";
    pluginID_ = pluginID;
    if (!adapter) return SetLoadedPlugin(nullptr);
    // The plug-in's own id replaces the requested one: asked for with 0, a plug-in that reports 77
    // is stored as 77.
    pluginID_ = adapter->GetUniqueID();
    pluginName_ = adapter->GetProductInfo().GetName();
    // The reference is taken first because adapter is null after the move.
    CVSTPluginAdapter& plugin = *adapter;
    SetLoadedPlugin(std::move(adapter));
    // The state is dropped after this, since Serialize asks the plug-in itself as long as one is
    // loaded.
    if (savedState_) plugin.DeSerialize(savedState_->GetData());
    savedState_.reset();
}

// By another plug-in, or the same one from another file.
void CVSTPluginPropertyValue::Replace(CAdapter adapter, const char* path, int32_t pluginID) {
    if (pluginID != pluginID_) {
        // Both belong to another plug-in.
        savedState_.reset();
        pluginName_ = "";
    }
    SetPlugin(std::move(adapter), path, pluginID);
}

bool CVSTPluginPropertyValue::LoadPlugin(const char* path, int32_t pluginID) {
    CAdapter adapter = CVSTPluginAdapter::LoadPlugin(path, pluginID);
    // The plug-in's own id counts, not the requested one. If the slot holds a state for 77 and the
    // file is loaded with 0, Replace compares 77 with 77 and keeps the state. After a failure the
    // requested id is recorded.
    const int32_t loadedID = adapter ? adapter->GetUniqueID() : pluginID;
    Replace(std::move(adapter), path, loadedID);
    return GetPlugin() != nullptr;
}

bool CVSTPluginPropertyValue::LoadStoredPlugin(System::CChosenFiles* chosenFiles) {
    if (GetPlugin()) return true;
    const Core::CCharString path = GetPath(), userFolder = GetVSTPluginsPath();
    // Skins can write this setting, so it is the user's only if he picked the folder for that.
    if (chosenFiles && System::CChosenFiles::PluginFoldersOfThisSession().Has(userFolder))
        chosenFiles->Add(userFolder);
    // A null list allows every path. With a list, a file outside the default folder must be
    // covered by it, or the module is not even opened.
    const bool isAllowed =
        !chosenFiles || CFilePath::IsInside(path, GetDefaultVSTPluginsPath()) || chosenFiles->Has(path);
    CAdapter adapter = isAllowed ? CVSTPluginAdapter::LoadPlugin(path, pluginID_) : nullptr;
    // Path, id and held state are still untouched here, so another attempt can follow.
    if (!adapter) return false;
    // The file holds another plug-in now. Old states don't say which one it was.
    if (pluginID_ != 0 && adapter->GetUniqueID() != pluginID_) savedState_.reset();
    SetPlugin(std::move(adapter), path, pluginID_);
    return true;
}

bool CVSTPluginPropertyValue::Relocate(const char* path) {
    CAdapter adapter = CVSTPluginAdapter::LoadPlugin(path, pluginID_);
    if (!adapter || adapter->GetUniqueID() != pluginID_) return false;
    SetPlugin(std::move(adapter), path, pluginID_);
    return true;
}

// With id 1234 the state is stored as plugin1234, so a value does not pick up the numbered state
// of another plug-in.
std::string CVSTPluginPropertyValue::GetStateName() const { return "plugin" + std::to_string(pluginID_); }

bool CVSTPluginPropertyValue::Serialize(Serialization::IWriteDataStream& stream) const {
    CFilePath path(storedPath_);
    // A path that came from a state is written back unchanged. Otherwise the folder and the
    // extension go: with the user's folder /plug, /plug/Synths/Lead.dll becomes Synths/Lead, which
    // GetModulePath can complete on either system.
    if (storedPath_.IsEmpty()) {
        path = path_.GetString();
        path.MakeRelative(GetVSTPluginsPath());
        path = (Take(path.GetFolder()) + GetFileNameWithoutExtension(path.GetString())).c_str();
        path.ConvertSeparators();
    }

    const Plugin::IAudioPlugin* const plugin = GetLoadedPlugin();
    const Serialization::ISerialize* state = savedState_.get();
    if (plugin) state = plugin;
    stream.WriteObject("ioMap", GetStoredIOMap());
    stream.WriteString("type", "vst");
    stream.WriteString("path", path.GetString());
    stream.WriteInt("pluginID", pluginID_);
    stream.WriteBool("savedState", state != nullptr);
    if (state) stream.WriteObject(GetStateName().c_str(), *state);
    stream.WriteString("pluginName", GetPluginName());
    return true;
}

// The full path of what was stored without the user's folder and the extension.
Core::CCharString CVSTPluginPropertyValue::GetModulePath(const char* stored) const {
    CFilePath path(stored);
    path.Normalize();
    // An empty path stays empty; otherwise it would turn into the user's folder with an extension.
    if (*path.GetString() == 0) return {};
    path.MakeAbsolute(GetVSTPluginsPath());
    return (std::string(path.GetString()) + "." + GetVSTPluginExtension()).c_str();
}

// What a plug-in cannot read of its state stays as it is.
void CVSTPluginPropertyValue::ReadPluginState(const Serialization::IReadDataStream& stream) {
    Serialization::IDeSerialize* state = savedState_.get();
    if (Plugin::IAudioPlugin* plugin = GetLoadedPlugin()) state = plugin;
    if (!state) return;
    // Older values do not number it.
    for (const std::string& name : {GetStateName(), std::string("plugin")}) {
        // The numbered name comes first, and the first name that is held ends the search, so an
        // older entry cannot overwrite it.
        Serialization::CHeldReader reader(state);
        stream.ReadObject(name.c_str(), reader);
        if (reader.IsHeld()) break;
    }
    // Nor do they say which plug-in of the file it is.
    if (savedState_ && pluginID_ == 0) savedState_->GetData().ReadInt("uniqueID", pluginID_);
}

bool CVSTPluginPropertyValue::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool incremental = stream.IsIncremental();
    // Reading changes a copy, so that StoreIOMap can tell whether the map differs. InitPlugin has
    // to wait until the state is in.
    DSP::CProcessorIOMap map = GetStoredIOMap();
    if (!stream.ReadObject("ioMap", map) && !incremental) map = {};
    const bool isMapChanged = StoreIOMap(map);

    // In a complete stream a missing id means 0; in a difference it means unchanged.
    int32_t pluginID = incremental ? pluginID_ : 0;
    const bool hasID = stream.ReadInt("pluginID", pluginID);
    Core::CCharString stored = storedPath_;
    const bool hasPath = ReadValue(stream, "path", stored);
    const Core::CCharString path = hasPath ? GetModulePath(stored) : GetPath();
    // When path and id both stay the same, a loaded plug-in is kept and just gets its new state
    // below.
    if ((hasPath || hasID) && (path != GetPath() || pluginID != pluginID_)) {
        Replace(nullptr, path, pluginID);
        storedPath_ = stored;
    }

    // States without this flag are searched as well. The read must come after Replace, which
    // decides the id in the state's name and where the state goes.
    bool isStateHeld = true;
    stream.ReadBool("savedState", isStateHeld);
    if (isStateHeld) ReadPluginState(stream);
    if (!ReadValue(stream, "pluginName", pluginName_) && !incremental) pluginName_ = "";
    if (isMapChanged) InitPlugin(false);
    // Whatever else is missing, the slot knows its plug-in.
    return hasPath || incremental;
}

} // namespace Brisk::Audio::VSTHost
