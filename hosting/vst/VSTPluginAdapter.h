#pragma once

#include "hosting/vst/VSTAudioProcessor.h"
#include "hosting/vst/VSTEditorAdapter.h"

#include <memory>
#include <string>
#include <vector>

namespace Brisk::Audio::VSTHost {

// One program of a plug-in.
class CVSTPreset : public virtual Plugin::IPreset {
public:
    CVSTPreset(CVSTEffect effect, int32_t index) : effect_(std::move(effect)), index_(index) {}

    // As the plug-in names it now. Valid until the next call.
    const char* GetName() const override;
    bool Load() override;

private:
    CVSTEffect effect_;
    int32_t index_;
    mutable std::string name_;
};

// A VST 2.4 plug-in as any hosted one, and its host as the plug-in sees it. Loading, listing and closing
// belong to the GUI thread; the plug-in may call its host from any thread.
class CVSTPluginAdapter : public virtual Plugin::IAudioPlugin {
public:
    struct CPluginEntry {
        // 0 for the only plug-in of a module.
        int32_t uniqueID;
        std::string name;
    };
    struct CFreeModule {
        void operator()(void* module) const;
    };
    using CModule = std::unique_ptr<void, CFreeModule>;

    // Null when there is no plug-in to be had from the file. The id picks one of a shell's plug-ins, else it
    // is 0.
    static std::unique_ptr<CVSTPluginAdapter> LoadPlugin(const char* path, int32_t pluginID);
    // Several for a shell; empty when the file is no plug-in.
    static std::vector<CPluginEntry> ListModulePlugins(const char* path);
    // What each plug-in gets to call.
    static intptr_t HostCallback(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr,
                                 float opt);

    // Takes over a plug-in that its module has just made. The default name is for one that does not know its
    // own.
    CVSTPluginAdapter(AEffect& effect, CModule module, const char* defaultName);
    CVSTPluginAdapter(const CVSTPluginAdapter&) = delete;
    CVSTPluginAdapter& operator=(const CVSTPluginAdapter&) = delete;
    ~CVSTPluginAdapter() override;

    int32_t GetUniqueID() const { return effect_->Get()->uniqueID; }

    const DSP::IConstFilterProductInfo& GetProductInfo() const override { return productInfo_; }
    CVSTAudioProcessor& GetProcessor() override { return processor_; }
    CVSTEditorAdapter* GetEditor() override { return editor_.get(); }
    Containers::IVector<Plugin::IPreset>& GetPresets() override { return presets_; }

    // See CVSTStateData. The state of another plug-in is refused.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    using CPresets =
        CoreUtilities::TCollection<CVSTPreset, Plugin::IPreset, Containers::IVector<Plugin::IPreset>>;

    static std::shared_ptr<VstHostedEffect> Open(AEffect& effect, CVSTPluginAdapter* adapter);

    intptr_t Answer(int32_t opcode, int32_t index, intptr_t value, void* ptr);
    void ReadProductInfo(const char* defaultName);
    bool ReadParameters(const Serialization::IReadDataStream& stream);
    void ReadChunk(const Serialization::IReadDataStream& stream, bool isPreset) const;
    void ReadProgram(const Serialization::IReadDataStream& stream) const;

    // Before this the plug-in gets the answers of a host that knows nothing yet.
    std::atomic<bool> open_{false};
    CModule module_;
    std::shared_ptr<VstHostedEffect> effect_;
    DSP::CFilterProductInfo productInfo_;
    CVSTAudioProcessor processor_;
    std::unique_ptr<CVSTEditorAdapter> editor_;
    CPresets presets_;
};

} // namespace Brisk::Audio::VSTHost
