#pragma once

#include "hosting/au/AUAudioProcessor.h"
#include "hosting/au/AUEditorAdapter.h"
#include "hosting/au/AUIdentity.h"

#include <memory>
#include <string>
#include <vector>

namespace Brisk::Audio::AUHost {

// A factory preset of a unit, by the number that the unit gives it.
class CAUPreset : public virtual Plugin::IPreset {
public:
    CAUPreset(AudioUnit unit, int32_t number) : unit_(unit), number_(number) {}

    // As the unit names it now. Valid until the next call.
    const char* GetName() const override;
    bool Load() override;

private:
    AudioUnit unit_;
    int32_t number_;
    mutable std::string name_;
};

// An Audio Unit as any hosted plug-in. GUI thread, but for what the processor says.
class CAUPluginAdapter : public virtual Plugin::IAudioPlugin {
public:
    struct CBundleEntry {
        CAUIdentity identity;
        std::string name;
    };

    // Null when no such unit is installed, or when it does not open.
    static std::unique_ptr<CAUPluginAdapter> Create(const CAUIdentity& identity);
    // The units in a ".component" bundle that are installed and can be hosted.
    static std::vector<CBundleEntry> ListBundleComponents(const char* path);
    // Where units are installed.
    static const char* GetDefaultFolder() { return "/Library/Audio/Plug-ins/Components"; }

    // Takes over the open unit.
    CAUPluginAdapter(AudioUnit unit, const char* name, const char* vendor, const CAUIdentity& identity);
    CAUPluginAdapter(const CAUPluginAdapter&) = delete;
    CAUPluginAdapter& operator=(const CAUPluginAdapter&) = delete;

    const DSP::IConstFilterProductInfo& GetProductInfo() const override { return productInfo_; }
    CAUAudioProcessor& GetProcessor() override { return processor_; }
    CAUEditorAdapter* GetEditor() override { return editor_.get(); }
    Containers::IVector<Plugin::IPreset>& GetPresets() override { return presets_; }

    // See CAUStateData. The state of another unit is refused.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    using CPresets =
        CoreUtilities::TCollection<CAUPreset, Plugin::IPreset, Containers::IVector<Plugin::IPreset>>;

    void ReadChunk(const Serialization::IReadDataStream& stream) const;

    DSP::CFilterProductInfo productInfo_;
    const AudioUnit unit_;
    const CAUIdentity auId_;
    // Closes the unit, which the rest uses.
    CAUAudioProcessor processor_;
    CPresets presets_;
    std::unique_ptr<CAUEditorAdapter> editor_;
};

} // namespace Brisk::Audio::AUHost
