#pragma once

#include "core/system/CriticalSection.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/vst/VSTPluginAdapter.h"
#include "hosting/vst/VSTStateData.h"

namespace Brisk::Audio::VSTHost {

// The value of a slot with a VST 2.4 plug-in. It finds the plug-in again by its path below the folder for
// such plug-ins and by its id, on the other system, too; as long as the plug-in is missing it keeps its
// state.
class CVSTPluginPropertyValue : public PluginHost::CAudioPluginPropertyValue {
public:
    static constexpr const char* ClassId = "{37B3E375-2258-4189-8507-350088B68F4C}";

    CVSTPluginPropertyValue() = default;
    CVSTPluginPropertyValue(const CVSTPluginPropertyValue& other);

    // Where plug-ins are installed, and what their files are called, without the dot.
    static const char* GetDefaultVSTPluginsPath();
    static const char* GetVSTPluginExtension();
    // The user's folder for plug-ins, or the default one.
    Core::CCharString GetVSTPluginsPath() const;

    // Of the file that the plug-in is in or was looked for.
    Core::CCharString GetPath() const { return storedPath_.IsEmpty() ? path_ : GetModulePath(storedPath_); }

    // The id picks a plug-in of a shell, else it is 0. After a failure the value holds a missing plug-in.
    bool LoadPlugin(const char* path, int32_t pluginID);
    // For a missing plug-in, which gets its state back. False changes nothing: the file holds another one.
    bool Relocate(const char* path);

    // The value itself under its class id.
    const void* GetConstInterface(const char* id) const override;
    IDynamicPropertyValue* Clone() const override { return new CVSTPluginPropertyValue(*this); }
    Core::CCharString GetPluginName() const override;
    bool LoadStoredPlugin(System::CChosenFiles* chosenFiles) override;
    // Takes the string "vst_plugins_path", the user's folder.
    void ConnectPreferences(Runtime::INamedObjectsFactory& preferences) override;
    void DisconnectPreferences() override { pluginsPath_.reset(); }

    const char* GetTypeId() const override { return ClassId; }
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    using CAdapter = std::unique_ptr<CVSTPluginAdapter>;

    // The user's setting. Copies of a value are saved on several threads at once, and one thread alone may
    // read the string.
    class CPluginsPath {
    public:
        explicit CPluginsPath(const DataModel::Objects::ICaptureString* setting) : setting_(setting) {}
        std::string Get() const {
            const Core::CAutoLock lock(lock_);
            return setting_->GetValue();
        }

    private:
        mutable System::CCriticalSection lock_;
        const std::unique_ptr<const DataModel::Objects::ICaptureString> setting_;
    };

    void Replace(CAdapter adapter, const char* path, int32_t pluginID);
    void SetPlugin(CAdapter adapter, const char* path, int32_t pluginID);
    Core::CCharString GetModulePath(const char* stored) const;
    std::string GetStateName() const;
    void ReadPluginState(const Serialization::IReadDataStream& stream);

    Core::CCharString path_;
    // As a state had it, and gets it again: which file that means may only show with the user's folder. Empty
    // once a plug-in was loaded.
    Core::CCharString storedPath_;
    // As the plug-in called itself last.
    Core::CCharString pluginName_;
    // Of the loaded plug-in, or the one that was asked for.
    int32_t pluginID_ = 0;
    // Shared with the copies.
    std::shared_ptr<const CPluginsPath> pluginsPath_;
    // Only while no plug-in is loaded.
    std::unique_ptr<CVSTStateData> savedState_;
};

} // namespace Brisk::Audio::VSTHost
