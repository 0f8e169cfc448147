/*
 * Hands a custom property value the metadata, preferences and audio settings that it asks for by
 * interface. A step is skipped when its source is null or the value lacks the interface. The audio
 * settings come last, so the value has been offered its objects by then. The callback runs the
 * same steps for each value it is given, unless that is null.
 */
#include "audio/plugin/AudioInit.h"

namespace Brisk::Audio::Plugin {

using Runtime::GetInterface;

void InitCaptureObject(Runtime::IDynamicObject& value,
                       const DataModel::Objects::IConstCustomPropertyInfo* info,
                       Runtime::INamedObjectsFactory* preferences, const DSP::CAudioInitConfig* config) {
    if (auto* const target = info ? GetInterface<IMetadataConnect>(value) : nullptr) {
        // The info keeps a value of its own for us to use; const says only that nobody replaces it.
        auto& source = const_cast<DataModel::Objects::IDynamicPropertyValue&>(info->GetValueFactory());
        if (auto* const metadata = GetInterface<Runtime::INamedObjectsFactory>(source))
            target->ConnectMetadata(*metadata);
    }
    if (auto* const target = preferences ? GetInterface<IPreferencesConnect>(value) : nullptr)
        target->ConnectPreferences(*preferences);
    if (config) InitAudio(value, *config);
}

bool InitAudio(Runtime::IDynamicObject& value, const DSP::CAudioInitConfig& config) {
    auto* const rate = GetInterface<DSP::ISampleRate>(value);
    const bool newRate = rate && rate->GetSampleRate() != config.sampleRate;
    // A rate that is already right is not set again. A new one arrives before the full settings.
    if (newRate) rate->SetSampleRate(config.sampleRate);
    auto* const init = GetInterface<DSP::IAudioInit>(value);
    if (init) init->SetAudioInitConfig(config);
    return newRate || init;
}

void CCustomPropertyValuePostCreateCallback::Execute(DataModel::Objects::IDynamicPropertyValue* value) {
    if (value) InitCaptureObject(*value, info_, preferences_, &config_);
}

} // namespace Brisk::Audio::Plugin
