#pragma once

#include "audio/AudioStream.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/HostBlock.h"
#include "tests/core/system/Fakes.h"

#include <atomic>
#include <mutex>
#include <string>
#include <vector>

namespace Brisk::Audio::Plugin {

// Settings that touch no file, unless given folders with presets.
class CTestSettings : public virtual IStaticSettings {
public:
    explicit CTestSettings(const std::string& factoryPresets = "", const std::string& userPresets = "")
        : paths_(factoryPresets, userPresets) {}

    void Init(const IParamsInfo& inputs, const IParamsInfo& outputs) override {
        std::call_once(initialized_, [&] { defaults_.SetParamsInfo(inputs, outputs); });
    }
    CAudioPluginDefaultSettings& GetDefaultSettings() override { return defaults_; }
    IAudioPluginDataPath& GetDataPath() override { return paths_; }

private:
    struct CPaths : CAudioPluginFilePathsBase {
        CPaths(const std::string& factoryPresets, const std::string& userPresets) {
            presetsFolder_ = factoryPresets;
            userPresetsFolder_ = userPresets;
        }
    };

    CPaths paths_;
    CAudioPluginDefaultSettings defaults_{paths_};
    std::once_flag initialized_;
};

// The smallest wrapper of a plug-in, for no host format: parameter objects, render calls and MIDI.
class CTestWrapper {
public:
    using CParam = DataModel::Objects::CMTCaptureParam;
    using ICaptureParam = DataModel::Objects::ICaptureParam;

    // Takes over the filter and what else the record gives away.
    CTestWrapper(CAudioPluginCreationInfo info, DSP::IFilter* filter, IStaticSettings& settings)
        : plugin(WithFilter(info, filter), settings) {
        AddParams(plugin.GetHostInputParamsInfo(), params);
        AddParams(plugin.GetHostOutputParamsInfo(), outputParams);
        plugin.AttachWrapper(params, outputParams, nullptr, &publishCommand_);
    }
    CTestWrapper(DSP::IFilter* filter, IStaticSettings& settings) : CTestWrapper({}, filter, settings) {}
    ~CTestWrapper() { plugin.Shutdown(); }

    void Initialize(double sampleRate = 48000, int32_t maxBlockSize = 1024, bool resetToDefaults = false) {
        DSP::CFilterInitInfo info;
        info.maxBlockSize = maxBlockSize;
        info.resetToDefaults = resetToDefaults;
        plugin.Initialize(sampleRate, info);
    }

    // One render call over stereo samples in place.
    void Render(float* left, float* right, int32_t frames) {
        const CHostBlock block(plugin);
        Process(left, right, frames);
    }

    // The part between BeginBlock and FinishBlock.
    void Process(float* left, float* right, int32_t frames) {
        plugin.GetBypassManager().SetBypass(params.GetAt(0).GetValue() > 0.5);
        streams_[0].SetBuffer(left, frames);
        streams_[1].SetBuffer(right, frames);
        DSP::CProcessContext context;
        context.inputs = context.outputs = &channels_;
        context.frames = frames;
        context.transport = transport;
        ProcessHostBlock(plugin, context, false);
        PublishOutputs();
    }

    // "Bypass" first.
    CoreUtilities::TCollection<CParam, ICaptureParam, IInputParams> params;
    CoreUtilities::TCollection<CParam, DataModel::Objects::IConstCaptureParam> outputParams;
    // Uses the above.
    CAudioPluginInternalsBase plugin;
    // May be null.
    const DSP::ITransportInfo* transport = nullptr;
    // Control changes that the plug-in had to send, and the last one's value.
    int sentCCs = 0;
    int lastSentCC = -1;
    // By render calls, and by the plug-in while there were none.
    std::atomic<int> publications{0};
    std::atomic<int> idlePublications{0};

private:
    static CAudioPluginCreationInfo WithFilter(CAudioPluginCreationInfo info, DSP::IFilter* filter) {
        info.filter = filter;
        return info;
    }

    template <class Params>
    static void AddParams(const CAudioPluginInternalsBase::IParamsInfo& infos, Params& target) {
        for (int32_t i = 0; i < infos.GetCount(); ++i) {
            CParam& param = target.Emplace();
            param.GetInfo() = infos.GetAt(i);
            param.SetValue(infos.GetAt(i).GetDefault());
        }
    }

    void PublishOutputs() {
        if (!UpdateDueOutputs(plugin)) return;
        MIDI::CMIDIEvent event;
        for (int32_t i = 0; i < outputParams.GetCount(); ++i) {
            if (!plugin.GetOutputCCEvent(i, event)) continue;
            ++sentCCs;
            lastSentCC = event.GetData()[2];
        }
        plugin.PublishOutputObjects();
        ++publications;
    }

    DSP::CAudioStream streams_[2];
    DSP::CAudioStreams channels_{2, streams_};
    System::CCall publishCommand_{[this] { ++idlePublications; }};
};

} // namespace Brisk::Audio::Plugin
