#include "audio/plugin/AudioPluginDefaultSettings.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/MIDIController.h"
#include "core/serialization/ContainerSerializer.h"
#include "core/serialization/XmlDataObject.h"
#include "core/system/FileLock.h"
#include "core/system/FilePath.h"

#include <algorithm>

namespace Brisk::Audio::Plugin {
namespace {

using Core::CAutoLock;
using Serialization::CXmlDataObject;

constexpr int32_t StoredVersion = 4;
constexpr int32_t FirstVersionWithRefreshRate = 3;
constexpr int32_t FirstVersionWithProgramChanges = 4;

constexpr int32_t ControllerCount = 128;
constexpr int32_t ChannelCount = 16;

// Goes through the controllers of channel 1, then through those of the next channels.
void BindTo(IMIDICCSetting& setting, int32_t position, bool anyChannel, bool automation) {
    setting.SetChannel(anyChannel ? 0 : position / ControllerCount % ChannelCount + 1);
    setting.SetMIDIEnabled(false);
    setting.SetAutomationEnabled(automation);
    setting.SetNumber(position % ControllerCount);
}

} // namespace

void CAudioPluginDefaultSettings::CCCSettings::Set(const IConstMIDICCSettings& source) {
    CAutoLock guard(lock);
    CopyMIDICCSettings(source, settings);
    changedEvent.Notify();
}

void CAudioPluginDefaultSettings::CCCSettings::Get(IMIDICCSettings& target) const {
    CAutoLock guard(lock);
    CopyMIDICCSettings(settings, target);
}

bool CAudioPluginDefaultSettings::CCCSettings::Write(Serialization::IWriteDataStream& stream,
                                                     const char* name) const {
    CAutoLock guard(lock);
    return stream.WriteObject(name, Serialization::TVectorSerializer(settings.GetItems(), "item"));
}

bool CAudioPluginDefaultSettings::CCCSettings::Read(const Serialization::IReadDataStream& stream,
                                                    const char* name) {
    CAutoLock guard(lock);
    Serialization::TVectorDeSerializer reader(settings.GetItems(), "item");
    return stream.ReadObject(name, reader);
}

CAudioPluginDefaultSettings::CAudioPluginDefaultSettings(const IAudioPluginDataPath& paths)
    : paths_(paths),
      dataFolder_(GetPluginDataFolderPath()),
      skinFile_(paths.GetDefaultSkinFilePath()),
      known_(std::make_unique<Serialization::CIncrementalMemDataObject>()) {}

void CAudioPluginDefaultSettings::SetParamsInfo(const IParamsInfo& inputs, const IParamsInfo& outputs) {
    const auto getRanges = [](const IParamsInfo& infos) {
        std::vector<Range> ranges;
        for (int32_t i = 0; i < infos.GetCount(); ++i)
            ranges.push_back({infos.GetAt(i).GetMin(), infos.GetAt(i).GetMax()});
        return ranges;
    };
    SetRanges(getRanges(inputs), getRanges(outputs));
}

void CAudioPluginDefaultSettings::SetRanges(std::vector<Range> inputs, std::vector<Range> outputs) {
    inputs_.settings.SetSize(static_cast<int32_t>(inputs.size()));
    inputs_.ranges = std::move(inputs);
    outputs_.settings.SetSize(static_cast<int32_t>(outputs.size()));
    outputs_.ranges = std::move(outputs);
    Reset();
}

void CAudioPluginDefaultSettings::Reset() {
    SetSkinFile(paths_.GetDefaultSkinFilePath());
    {
        CAutoLock lock(inputs_.lock);
        ResetInputCCSettings(inputs_.settings);
    }
    {
        CAutoLock lock(outputs_.lock);
        ResetOutputCCSettings(outputs_.settings);
    }
    refreshRate_ = defaultRefreshRate_.load();
}

void CAudioPluginDefaultSettings::ResetInputCCSettings(IMIDICCSettings& settings) const {
    const int32_t count = std::min(settings.GetCount(), static_cast<int32_t>(inputs_.ranges.size()));
    for (int32_t i = 0; i < count; ++i) {
        BindTo(settings.GetAt(i), i, count <= ControllerCount, true);
        settings.GetAt(i).SetMin(inputs_.ranges[static_cast<size_t>(i)].min);
        settings.GetAt(i).SetMax(inputs_.ranges[static_cast<size_t>(i)].max);
    }
}

void CAudioPluginDefaultSettings::ResetOutputCCSettings(IMIDICCSettings& settings) const {
    const int32_t count = std::min(settings.GetCount(), static_cast<int32_t>(outputs_.ranges.size()));
    for (int32_t i = 0; i < count; ++i) {
        BindTo(settings.GetAt(i), i + 1, false, false);
        settings.GetAt(i).SetMin(outputs_.ranges[static_cast<size_t>(i)].min);
        settings.GetAt(i).SetMax(outputs_.ranges[static_cast<size_t>(i)].max);
    }
}
