#pragma once

#include "core/Connect.h"
#include "core/runtime/NamedObjectsFactory.h"
#include "core/system/ChosenFiles.h"
#include "datamodel/CustomProperty.h"

// What a custom property value may ask of the plug-in that it lives in. A value answers these interfaces by
// id, or not at all.
namespace Brisk::Audio::DSP {

struct CAudioInitConfig {
    double sampleRate = 0;
    // The most frames in one block.
    int32_t maxBlockSize = 0;
    // Channels, -1 to let the receiver choose.
    int32_t inputsCount = -1;
    int32_t outputsCount = -1;
    int32_t inputBussesCount = 0;
    int32_t outputBussesCount = 0;
};

class IAudioInit {
public:
    static constexpr const char* InterfaceId = "{8A9E5CCD-CA2F-4624-9AB6-BFC70768FEBE}";

    virtual ~IAudioInit() = default;
    virtual void SetAudioInitConfig(const CAudioInitConfig& config) = 0;
};

class ISampleRate {
public:
    static constexpr const char* InterfaceId = "{574C8AD2-6323-4f69-8F26-2E156B5F914C}";

    virtual ~ISampleRate() = default;
    virtual void SetSampleRate(double sampleRate) = 0;
    virtual double GetSampleRate() const = 0;
};

} // namespace Brisk::Audio::DSP

namespace Brisk::Audio::Plugin {

// Receives objects of the plug-in's global model. The factory lives during the call only; what the receiver
// creates with it stays with the receiver until it is disconnected.
class IPreferencesConnect {
public:
    static constexpr const char* InterfaceId = "{E00CA5A9-58FA-4e78-B724-556D1F9F9E2D}";

    virtual ~IPreferencesConnect() = default;
    virtual void ConnectPreferences(Runtime::INamedObjectsFactory& preferences) = 0;
    virtual void DisconnectPreferences() = 0;
};

// The same for objects that the property's info carries.
class IMetadataConnect {
public:
    static constexpr const char* InterfaceId = "{0C7CC0AC-17AF-464C-B487-4463DAC47516}";

    virtual ~IMetadataConnect() = default;
    virtual void ConnectMetadata(Runtime::INamedObjectsFactory& metadata) = 0;
    virtual void DisconnectMetadata() = 0;
};

// Stands for another plug-in. Reading a state does not load that: it may have to wait for its surroundings,
// or nobody may want it.
class IStoredPlugin {
public:
    static constexpr const char* InterfaceId = "{0E6B1B0C-5D0F-4E43-9C35-7E0B4A5D1F82}";

    virtual ~IStoredPlugin() = default;
    // Loads the plug-in that a state names and gives it its own state. Its file must lie where plug-ins
    // are installed or be one that the user chose; null allows any. A folder of the settings that he
    // picked is remembered there. True when there is a plug-in now.
    virtual bool LoadStoredPlugin(System::CChosenFiles* chosenFiles) = 0;
};

// Gives a new value its surroundings, as far as it asks for them. Every pointer may be null.
void InitCaptureObject(Runtime::IDynamicObject& value,
                       const DataModel::Objects::IConstCustomPropertyInfo* info,
                       Runtime::INamedObjectsFactory* preferences, const DSP::CAudioInitConfig* config);

// Only the audio settings. False when the value asks for none or has them already.
bool InitAudio(Runtime::IDynamicObject& value, const DSP::CAudioInitConfig& config);

// Gives its surroundings to each value that a deserializer creates; connect it to the info of the property
// first.
class CCustomPropertyValuePostCreateCallback
    : public virtual Core::TIArgCommand<DataModel::Objects::IDynamicPropertyValue*>,
      public virtual Core::TIConnect<const DataModel::Objects::IConstCustomPropertyInfo> {
public:
    // The preferences may be null; they outlive the callback.
    CCustomPropertyValuePostCreateCallback(Runtime::INamedObjectsFactory* preferences,
                                           const DSP::CAudioInitConfig& config)
        : preferences_(preferences), config_(config) {}

    void Execute(DataModel::Objects::IDynamicPropertyValue* value) override;
    void Connect(const DataModel::Objects::IConstCustomPropertyInfo& info) override { info_ = &info; }

private:
    Runtime::INamedObjectsFactory* preferences_;
    DSP::CAudioInitConfig config_;
    const DataModel::Objects::IConstCustomPropertyInfo* info_ = nullptr;
};

} // namespace Brisk::Audio::Plugin
