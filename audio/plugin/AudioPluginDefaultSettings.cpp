/*
 * Keeps the user's settings in memory and merges them with an XML file that other processes write,
 * too. Load starts from the defaults, reads the file over them and keeps a snapshot in known_.
 * Save compares the present state with that snapshot and applies just the differences to a fresh
 * reading of the file. Serialize and DeSerialize serve both the file and these in-memory objects.
 * SetParamsInfo has to come before Load, because it makes the controller settings that Load fills.
 * fileLock_ is taken before the locks of the single settings.
 */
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
using Serialization::CIncrementalMemDataObject;
using Serialization::CXmlDataObject;
using Serialization::IReadDataStream;
using Serialization::IWriteDataStream;

// DeSerialize does not look for fields that are newer than the stream. A file of version 2 gives
// the default refresh rate and -1 as the program change channel; one of version 3 has its rate
// read and still gives -1.
constexpr int32_t StoredVersion = 4;
constexpr int32_t FirstVersionWithRefreshRate = 3;
constexpr int32_t FirstVersionWithProgramChanges = 4;

constexpr int32_t ControllerCount = 128;
constexpr int32_t ChannelCount = 16;

} // namespace

// Fills the settings without notifying. The Reset that takes a target does not lock, so the lock
// is held around it here.
void CAudioPluginDefaultSettings::CCCSettings::SetRanges(const Ranges& paramRanges) {
    CAutoLock guard(lock);
    ranges = paramRanges;
    settings.SetSize(static_cast<int32_t>(ranges.size()));
    Reset(settings);
}

// Notifies with the lock held: a listener that reads the settings back through Get enters the same
// lock again on this thread.
void CAudioPluginDefaultSettings::CCCSettings::Set(const IConstMIDICCSettings& source) {
    CAutoLock guard(lock);
    CopyMIDICCSettings(source, settings);
    changedEvent.Notify();
}

void CAudioPluginDefaultSettings::CCCSettings::Get(IMIDICCSettings& target) const {
    CAutoLock guard(lock);
    CopyMIDICCSettings(settings, target);
}

void CAudioPluginDefaultSettings::CCCSettings::Reset() {
    CAutoLock guard(lock);
    Reset(settings);
}

// Every parameter gets a controller of its own: those of channel 1 first, then those of the next channels.
// Inputs that need no more than one channel listen to all. Outputs start at the second controller, since the
// first one selects banks.
void CAudioPluginDefaultSettings::CCCSettings::Reset(IMIDICCSettings& target) const {
    // The target may have more or fewer settings than there are parameters; the surplus on either
    // side is left alone. The ranges are read without a lock, which relies on SetRanges having run
    // before.
    const int32_t count = std::min(target.GetCount(), static_cast<int32_t>(ranges.size()));
    // With 100 inputs each gets channel 0, which stands for all channels. With 200, input 130 gets
    // channel 130 / 128 % 16 + 1 = 2 and controller 2. Output 127 has position 128, hence channel
    // 2 and controller 0. From position 2048 on the channels begin again at 1.
    const bool anyChannel = forInputs && count <= ControllerCount;
    for (int32_t i = 0; i < count; ++i) {
        const Range& range = ranges[static_cast<size_t>(i)];
        const int32_t position = forInputs ? i : i + 1;
        IMIDICCSetting& setting = target.GetAt(i);
        setting.SetChannel(anyChannel ? 0 : position / ControllerCount % ChannelCount + 1);
        setting.SetMIDIEnabled(false);
        setting.SetAutomationEnabled(forInputs);
        setting.SetNumber(position % ControllerCount);
        setting.SetMin(range.min);
        setting.SetMax(range.max);
    }
}

bool CAudioPluginDefaultSettings::CCCSettings::Write(IWriteDataStream& stream, const char* name) const {
    CAutoLock guard(lock);
    return stream.WriteObject(name, Serialization::TVectorSerializer(settings.GetItems(), "item"));
}

bool CAudioPluginDefaultSettings::CCCSettings::Read(const IReadDataStream& stream, const char* name) {
    CAutoLock guard(lock);
    Serialization::TVectorDeSerializer reader(settings.GetItems(), "item");
    return stream.ReadObject(name, reader);
}

// known_ starts as an empty object and not as null, because Save dereferences it even when Load
// has not run.
CAudioPluginDefaultSettings::CAudioPluginDefaultSettings(const IAudioPluginDataPath& paths)
    : paths_(paths),
      dataFolder_(GetPluginDataFolderPath()),
      skinFile_(paths.GetDefaultSkinFilePath()),
      known_(std::make_unique<CIncrementalMemDataObject>()) {}

void CAudioPluginDefaultSettings::SetParamsInfo(const IParamsInfo& inputs, const IParamsInfo& outputs) {
    const auto getRanges = [](const IParamsInfo& infos) {
        Ranges ranges;
        for (int32_t i = 0; i < infos.GetCount(); ++i)
            ranges.push_back({infos.GetAt(i).GetMin(), infos.GetAt(i).GetMax()});
        return ranges;
    };
    inputs_.SetRanges(getRanges(inputs));
    outputs_.SetRanges(getRanges(outputs));
}

void CAudioPluginDefaultSettings::SetSkinFile(const char* path) {
    CAutoLock lock(skinLock_);
    skinFile_ = path;
}

// The copy is made under the lock, so a SetSkinFile on another thread cannot change the text that
// the caller gets.
void CAudioPluginDefaultSettings::GetSkinFile(char*& path) const {
    CAutoLock lock(skinLock_);
    path = skinFile_.CreateCopy();
}

void CAudioPluginDefaultSettings::GetDefaultSkinFile(char*& path) const {
    path = Core::CCharString(paths_.GetDefaultSkinFilePath()).CreateCopy();
}

// An equal rate causes no event. NaN is neither less nor greater than the old rate, so it is
// dropped as well. The new rate is stored before the event, for listeners that read it back.
void CAudioPluginDefaultSettings::SetOutputRefreshRate(double rate) {
    const double old = refreshRate_;
    if (!(rate < old || rate > old)) return;
    refreshRate_ = rate;
    refreshRateChangedEvent_.Notify();
}

// Raises no events for the controller settings and the rate, so whoever needs the loaded values
// has to fetch them afterwards. A file that cannot be read leaves the defaults. The snapshot comes
// last: taken earlier, it would make what was just loaded look like a change of the user's.
void CAudioPluginDefaultSettings::Load() {
    if (!*paths_.GetGlobalPrefsFilePath()) return;
    CAutoLock lock(fileLock_);
    SetSkinFile(paths_.GetDefaultSkinFilePath());
    inputs_.Reset();
    outputs_.Reset();
    refreshRate_ = defaultRefreshRate_.load();
    ReadFile();
    known_ = std::make_unique<CIncrementalMemDataObject>();
    Serialize(*known_);
}

// Suppose the snapshot has rate 50, the user sets 25 here, and another process has stored a new
// skin. The differences hold just the rate, so the file ends up with the new skin and 25. The
// other skin goes into the file but not into this object.
bool CAudioPluginDefaultSettings::Save() {
    if (!*paths_.GetGlobalPrefsFilePath()) return true;
    CAutoLock lock(fileLock_);
    auto current = std::make_unique<CIncrementalMemDataObject>(known_.get());
    CIncrementalMemDataObject changes;
    Serialize(*current);
    changes.SetDifference(*known_, *current);

    // Held until the method returns, so no process that takes the same lock can write between the
    // reading and the writing below.
    const System::CFileLock file(paths_.GetGlobalPrefsFilePath());
    // A second object takes the file's contents, so this one's values stay as they are. It needs
    // the same ranges and default rate to fill what the file lacks in the same way.
    CAudioPluginDefaultSettings stored(paths_);
    stored.inputs_.SetRanges(inputs_.ranges);
    stored.outputs_.SetRanges(outputs_.ranges);
    stored.refreshRate_ = defaultRefreshRate_.load();
    stored.defaultRefreshRate_ = defaultRefreshRate_.load();
    // A lost or damaged file is written anew.
    const bool readable = stored.ReadFile();
    if (readable) stored.DeSerialize(changes);
    // On failure known_ stays as it was, and the next call finds the same differences again.
    if (!(readable ? stored : *this).WriteFile()) return false;
    // current still refers to the object in known_, which the next assignment destroys.
    current->SetPrevious(nullptr);
    known_ = std::move(current);
    return true;
}

bool CAudioPluginDefaultSettings::ReadFile() {
    CXmlDataObject document("Root", 0);
    if (!document.LoadFile(paths_.GetGlobalPrefsFilePath())) return false;
    // What the file lacks keeps its default.
    DeSerialize(document);
    return true;
}

bool CAudioPluginDefaultSettings::WriteFile() const {
    CXmlDataObject document("GlobalSettings", 0);
    return Serialize(document) && document.SaveFile(paths_.GetGlobalPrefsFilePath());
}

// Each write stands before its "&& ok", so a failed field does not keep the later ones from being
// written. The skin's path is made relative to the data folder, and DeSerialize resolves it
// against the folder of the module that reads it.
bool CAudioPluginDefaultSettings::Serialize(IWriteDataStream& stream) const {
    System::CFilePath skinFile;
    {
        CAutoLock lock(skinLock_);
        skinFile = skinFile_.GetString();
    }
    skinFile.MakeRelative(dataFolder_.c_str());
    bool ok = stream.WriteInt("version", StoredVersion);
    ok = stream.WriteString("skinFile", skinFile.GetString()) && ok;
    ok = inputs_.Write(stream, "inputCCSettings") && ok;
    ok = outputs_.Write(stream, "outputCCSettings") && ok;
    ok = stream.WriteDouble("outputRefreshRate", refreshRate_) && ok;
    return stream.WriteInt("programChangeChannel", programChangeChannel_) && ok;
}

bool CAudioPluginDefaultSettings::DeSerialize(const IReadDataStream& stream) {
    int32_t version = 0;
    bool ok = stream.ReadInt("version", version);
    // A stream of changes lacks what stayed the same, the version included.
    if (stream.IsIncremental()) version = StoredVersion;

    // Adopt takes over the text, so it is not freed here. A stream without a skin leaves the
    // present one.
    char* text = nullptr;
    const bool hasSkin = stream.ReadString("skinFile", text);
    if (hasSkin) {
        System::CFilePath skinFile;
        skinFile.Adopt(text);
        skinFile.MakeAbsolute(dataFolder_.c_str());
        SetSkinFile(skinFile.GetString());
    }
    ok = hasSkin && ok;
    ok = inputs_.Read(stream, "inputCCSettings") && ok;
    ok = outputs_.Read(stream, "outputCCSettings") && ok;

    // For a field that the version should have, the present value is the fallback if reading
    // fails.
    double rate = version < FirstVersionWithRefreshRate ? defaultRefreshRate_ : refreshRate_;
    if (version >= FirstVersionWithRefreshRate) ok = stream.ReadDouble("outputRefreshRate", rate) && ok;
    refreshRate_ = rate;
    int32_t channel = version < FirstVersionWithProgramChanges ? -1 : programChangeChannel_.load();
    if (version >= FirstVersionWithProgramChanges) ok = stream.ReadInt("programChangeChannel", channel) && ok;
    programChangeChannel_ = channel;
    // Fields are expected to be absent from a stream of changes, so that is no failure there.
    return ok || stream.IsIncremental();
}

} // namespace Brisk::Audio::Plugin
