#pragma once

#include "audio/plugin/AudioPluginInternals.h"
#include "core/serialization/MemDataObject.h"

#include <vector>

namespace Brisk::Audio::Plugin {

// All that an instance saves, as it was at one moment. The inputs are shared, since their values never
// change: a snapshot costs next to nothing, however much audio is among them.
class CAudioPluginInternalsBase::CSnapshot {
public:
    // Waits for the thread of the model, but not for that of the GUI.
    explicit CSnapshot(const CAudioPluginInternalsBase& plugin);
    CSnapshot(const CSnapshot&) = delete;
    CSnapshot& operator=(const CSnapshot&) = delete;

    // The document. All is written that can be; false when anything could not.
    bool Write(Serialization::IWriteDataStream& stream, EStateUse use = EStateUse::Song) const;
    const char* GetPresetFile() const { return presetFile_.get(); }
    // The number of changes of many values at once that came before it.
    uint32_t GetChange() const { return change_; }

private:
    template <class T>
    using Items = std::vector<DSP::TItemReference<Core::IRefCountItem<T>>>;
    using BoolValue = Core::TIValue<bool>;

    template <class Settings>
    bool WriteCCSettings(const char* defaultName, const char* settingsName, const BoolValue& isDefault,
                         const Settings& settings);

    const uint32_t change_;
    const std::unique_ptr<char[]> presetFile_;
    // What the document holds before the inputs and after them.
    Serialization::CMemDataObject start_;
    Serialization::CMemDataObject end_;
    bool isComplete_ = true;
    bool hasParams_ = false;
    std::vector<double> params_;
    Items<const char*> strings_;
    Items<const Math::IFunction&> curves_;
    Items<const Math::IBinaryFunction&> surfaces_;
    Items<const DataModel::Objects::IDynamicPropertyValue&> customProperties_;
};

} // namespace Brisk::Audio::Plugin
