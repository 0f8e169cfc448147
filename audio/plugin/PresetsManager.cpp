/*
 * Builds one numbered list of programs from the factory presets and the user's preset folder,
 * loads and saves presets, and tracks the current one. Factory programs start at 0 and user
 * programs follow on from their end. The factory list is built once, in the constructor; a refresh
 * that finds other paths appends a new user list and leaves the earlier ones in place, so that
 * presets already handed out stay valid. lock_ guards the user lists and what is current.
 * loadLock_ keeps program loads apart and is taken before lock_, which is released again before a
 * preset loads.
 */
#include "audio/plugin/PresetsManager.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginInternals.h"
#include "audio/plugin/StateDocument.h"
#include "core/RandomGenerator.h"
#include "core/serialization/ContainerSerializer.h"
#include "core/system/DirectoryWalker.h"
#include "core/system/FilePath.h"

#include <boost/algorithm/string/case_conv.hpp>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <set>

namespace Brisk::Audio::Plugin {

using Core::CAutoLock;
using System::CFilePath;

namespace {

constexpr const char* PresetExtension = ".preset";
constexpr const char* DefaultPresetName = "Default";

bool IsPresetFile(const CFilePath& path) {
    const std::unique_ptr<char[]> extension(path.GetExtension());
    return std::strcmp(extension.get(), PresetExtension) == 0;
}

Core::CCharString GetPresetName(const char* path) {
    return Core::CCharString(CFilePath(path).GetFileNameWithoutExtension(), true);
}

// False also for a document that holds no state at all.
bool LoadDocument(const char* path, CStateDocument& document) {
    int32_t version = 0;
    Serialization::CHeldReader inputs;
    // One of the two entries is enough, so a document without "version" still passes when it has
    // "inputParams".
    return document.LoadFile(path) &&
           (document.ReadInt("version", version) || document.ReadObject("inputParams", inputs));
}

// Presets have names that files cannot have.
std::string GetFileName(std::string name) {
    // "A/B: Lead" becomes "A_B_ Lead". Different names can become equal this way, which
    // WriteFactoryPresets resolves.
    const auto isForbidden = [](char c) { return std::strchr("<>:\"/\\|?*", c) != nullptr; };
    std::replace_if(name.begin(), name.end(), isForbidden, '_');
    return name;
}

// The names in a folder, sorted: programs keep their numbers on every file system.
std::vector<std::string> GetEntries(const char* folder) {
    std::vector<std::string> names;
    System::CDirectoryWalker walker(folder);
    for (walker.First(); !walker.IsEnd(); walker.Next())
        names.emplace_back(walker.GetCurrent());
    // Compares characters, not numbers: "Bank 10" comes before "Bank 2".
    std::sort(names.begin(), names.end());
    return names;
}

// IsDefaultPreset compares paths as strings, so both sides go through here first.
std::string Normalize(const std::string& path) {
    CFilePath normalized(path.c_str());
    normalized.Normalize();
    return normalized.GetString();
}

std::string Join(const char* folder, const std::string& name) {
    CFilePath path(folder);
    path.Append(name.c_str());
    return path.GetString();
}

} // namespace

// Load is LoadFor with the ordinary use; only LoadDefaultPreset asks for the other one.
class CPresetsManager::CPreset : public virtual IPreset {
public:
    CPreset(CPresetsManager& manager, int32_t program, const char* name)
        : manager_(manager), program_(program), name_(name) {}

    const char* GetName() const override { return name_.GetString(); }
    bool Load() override { return LoadFor(EStateUse::Preset); }
    virtual bool LoadFor(EStateUse use) = 0;
    // As a preset file, without a change to the plug-in.
    virtual bool Export(const char* path) const = 0;

protected:
    CPresetsManager& manager_;
    // Fixed for the life of the object. When a refresh finds changes, the new list gets new
    // objects with numbers of their own.
    const int32_t program_;

private:
    const Core::CCharString name_;
};

// Keeps only the path and reads the file at each load, so changed contents take effect without a
// refresh.
class CPresetsManager::CFilePreset : public CPreset {
public:
    CFilePreset(CPresetsManager& manager, int32_t program, const char* path)
        : CPreset(manager, program, GetPresetName(path)), path_(path) {}

    bool LoadFor(EStateUse use) override {
        CStateDocument document;
        // Checked before anything changes: an unreadable file leaves the plug-in and the current
        // program as they were, and Step can go on to the next preset.
        if (!LoadDocument(path_.GetString(), document)) return false;
        const CAudioPluginInternalsBase::CStateChange change(manager_.plugin_);
        manager_.SetCurrentProgram(program_);
        return manager_.plugin_.LoadState(document, path_.GetString(), use);
    }
    bool Export(const char* path) const override {
        CStateDocument document;
        // Goes through a document instead of copying the file, so that a file without a state is
        // not exported.
        return LoadDocument(path_.GetString(), document) && document.SaveFile(path);
    }

private:
    const Core::CCharString path_;
};

// One that the filter carries in its code. The program is its index there.
class CPresetsManager::CFilterPreset : public CPreset, private virtual Serialization::ISerialize {
public:
    CFilterPreset(CPresetsManager& manager, int32_t program, const DSP::ILegacyPreset& preset)
        : CPreset(manager, program, preset.GetName()), preset_(preset) {}

    bool LoadFor(EStateUse) override {
        const CAudioPluginInternalsBase::CStateChange change(manager_.plugin_);
        manager_.SetCurrentProgram(program_);
        IInputParams* const params = manager_.plugin_.GetHostInputParams();
        // Without host parameters there is nothing to set, but the program has been selected,
        // which counts as success.
        if (!params) return true;
        params->GetAt(0).SetValue(0);
        Core::CRandomGenerator random;
        // Host parameter 0 is the bypass, so the filter's values are shifted by one: host
        // parameter 3 takes value 2. Song parameters keep what they have.
        for (int32_t i = 1; i < params->GetCount(); ++i)
            if (!manager_.plugin_.IsSongParam(i)) Apply(params->GetAt(i), i - 1, random);
        return true;
    }

    // Random values are no state that a file could hold.
    bool Export(const char* path) const override {
        // Writes the entries that LoadDocument looks for, so the result can be loaded as a file
        // preset. The file is saved only after all entries were written.
        CStateDocument document;
        return preset_.GetType() == 0 && document.WriteInt("version", StateVersion) &&
               document.WriteString("progName", GetName()) && document.WriteObject("inputParams", *this) &&
               document.SaveFile(path);
    }

private:
    double GetValue(int32_t index) const {
        // A preset may have fewer values than the filter has parameters. With 3 values for 5
        // parameters, the last two get 0.
        const DSP::IConstParamsValues& values = preset_.GetValues();
        return index < values.GetCount() ? values.GetValue(index) : 0;
    }

    // The inputs as a state has them: the bypass, then those of the filter.
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        const IInputParams* const params = manager_.plugin_.GetHostInputParams();
        const int32_t count = params ? params->GetCount() : 0;
        Serialization::CItemNames names("p");
        // The count comes from the plug-in, the values from the preset. `ok` stands on the right
        // below, so the remaining items are still written after one fails.
        bool ok = stream.WriteInt("count", count);
        for (int32_t i = 0; i < count; ++i)
            ok = stream.WriteDouble(names.Item(i), i == 0 ? 0 : GetValue(i - 1)) && ok;
        return ok;
    }

    void Apply(DataModel::Objects::ICaptureParam& param, int32_t index,
               Core::CRandomGenerator& random) const {
        double value = GetValue(index);
        // Type 0 sets the stored value. Type 1 uses it as a switch: nonzero draws a random value
        // from the parameter's range, 0 leaves the parameter alone. Other types change nothing.
        const bool randomize = preset_.GetType() == 1 && value != 0;
        if (preset_.GetType() != 0 && !randomize) return;
        if (randomize) value = random.NextUniform(param.GetInfo().GetMin(), param.GetInfo().GetMax());
        param.BeginCapture();
        param.SetValue(value);
        param.EndCapture();
    }

    const DSP::ILegacyPreset& preset_;
};

// What one look at a folder found. It never changes afterwards.
struct CPresetsManager::CPresetList {
    using Folder = Containers::Folder<int32_t>;

    explicit CPresetList(const char* name, int32_t first = 0) : firstProgram(first), folder(name) {}

    // One past the last program, and thus the number that the next preset added will get.
    int32_t GetEnd() const { return firstProgram + presets.GetCount(); }
    // Null when the folder itself has none of that name.
    CPreset* FindInFolder(const char* name);
    // Depth first: the presets of a folder come after those of its sub-folders. A link to a folder that it
    // lies in is left out.
    void Scan(CPresetsManager& manager, const char* path, Folder& node, bool isTop);

    const int32_t firstProgram;
    CoreUtilities::TCollection<CPreset, IPreset, IPresets> presets;
    Folder folder;
    // The first program of each bank.
    std::vector<int32_t> bankStarts;
    // All that was found, to tell whether another look finds the same.
    std::vector<std::string> paths;

private:
    bool IsBeingScanned(const std::string& path) const;

    std::vector<std::string> scannedFolders_;
};

CPresetsManager::CPreset* CPresetsManager::CPresetList::FindInFolder(const char* name) {
    for (int32_t i = 0; i < folder.GetItems().GetCount(); ++i) {
        // The folder's items are indexes into `presets`, not program numbers. Presets of
        // sub-folders are in `presets` too, but not among these items.
        CPreset& preset = presets.GetAt(folder.GetItems().GetAt(i));
        if (std::strcmp(preset.GetName(), name) == 0) return &preset;
    }
    return nullptr;
}

bool CPresetsManager::CPresetList::IsBeingScanned(const std::string& path) const {
    return std::any_of(scannedFolders_.begin(), scannedFolders_.end(), [&](const std::string& folder) {
        std::error_code error;
        // Compares what the paths lead to, so a link matches its target. An error counts as no
        // match.
        return std::filesystem::equivalent(folder, path, error);
    });
}

void CPresetsManager::CPresetList::Scan(CPresetsManager& manager, const char* path, Folder& node,
                                        bool isTop) {
    const std::vector<std::string> names = GetEntries(path);
    // Holds just the chain from the top folder down to this one. A folder linked from a separate
    // branch is therefore scanned again; only a loop is cut.
    scannedFolders_.emplace_back(path);
    for (const std::string& name : names) {
        const std::string entry = Join(path, name);
        if (name == "." || name == ".." || !CFilePath::IsFolder(entry.c_str()) || IsBeingScanned(entry))
            continue;
        // Folders are recorded too, since even an empty one takes a bank number.
        paths.push_back(entry);
        // Taken before the recursion, while GetEnd is still the number of the folder's first
        // preset. Deeper folders start no bank but belong to the one above them.
        if (isTop) bankStarts.push_back(GetEnd());
        Scan(manager, entry.c_str(), node.AddFolder(name.c_str()), false);
    }
    scannedFolders_.pop_back();
    // Presets lying directly in the top folder form the last bank, which exists only if there are
    // any. If user programs start at 10, with folders of 3 and 2 presets and one loose preset,
    // bankStarts is 10, 13, 15.
    bool startsBank = isTop;
    for (const std::string& name : names) {
        const std::string entry = Join(path, name);
        if (!IsPresetFile(entry.c_str()) || CFilePath::IsFolder(entry.c_str())) continue;
        paths.push_back(entry);
        if (std::exchange(startsBank, false)) bankStarts.push_back(GetEnd());
        // The index must be taken before Emplace raises the count.
        node.AddItem(presets.GetCount());
        presets.Emplace<CFilePreset>(manager, GetEnd(), entry.c_str());
    }
}

// The name of the default file is appended to the user folder as it is, so that path has to end
// with a separator.
CPresetsManager::CPresetsManager(CAudioPluginInternalsBase& plugin, const IAudioPluginDataPath& paths)
    : plugin_(plugin),
      userFolder_(paths.GetUserPresetsFolderPath()),
      defaultPresetFile_(userFolder_.empty() ? ""
                                             : Normalize(userFolder_ + DefaultPresetName + PresetExtension)),
      factoryList_(std::make_unique<CPresetList>("Factory Presets")) {
    const DSP::ILegacyPresets& filterPresets = plugin.GetFilter()->GetLegacyPresets();
    for (int32_t i = 0; i < filterPresets.GetCount(); ++i) {
        factoryList_->folder.AddItem(i);
        factoryList_->presets.Emplace<CFilterPreset>(*this, i, filterPresets.Get(i));
    }
    // Files count only when the filter brings no presets of its own. isTop is false because all
    // factory presets are bank 0 and need no bank starts.
    if (filterPresets.GetCount() == 0)
        factoryList_->Scan(*this, paths.GetPresetsFolderPath(), factoryList_->folder, false);
    // Needs the finished factory list for the first user number. It adds a list even without a
    // user folder, so there is one for GetUserList.
    RefreshPresets();
}

CPresetsManager::~CPresetsManager() = default;

IPresetsManager::IPresets& CPresetsManager::GetFactoryPresets() { return factoryList_->presets; }

const IPresetsManager::IPresetsFolder& CPresetsManager::GetFactoryPresetsFolder() const {
    return factoryList_->folder;
}

IPresetsManager::IPresets& CPresetsManager::GetUserPresets() {
    CAutoLock lock(lock_);
    // The reference is used after the lock is gone. That works because a list does not change once
    // it is in userLists_.
    return GetUserList().presets;
}

const IPresetsManager::IPresetsFolder& CPresetsManager::GetUserPresetsFolder() const {
    CAutoLock lock(lock_);
    return GetUserList().folder;
}

void CPresetsManager::RefreshPresets() {
    CAutoLock lock(lock_);
    auto list = std::make_unique<CPresetList>("User Presets", factoryList_->GetEnd());
    if (!userFolder_.empty()) list->Scan(*this, userFolder_.c_str(), list->folder, true);
    // Only paths are compared, as contents are read at each load. If they match, the new list is
    // dropped and the present objects stay in use.
    if (!userLists_.empty() && list->paths == GetUserList().paths) return;
    userLists_.push_back(std::move(list));
    // A "Default" directly in the user folder wins over one in the factory list; ones in
    // sub-folders do not count.
    defaultPreset_ = GetUserList().FindInFolder(DefaultPresetName);
    if (!defaultPreset_) defaultPreset_ = factoryList_->FindInFolder(DefaultPresetName);
}

char* CPresetsManager::GetCurrentPresetName() const {
    CAutoLock lock(lock_);
    // A copy, for another thread may replace the string as soon as the lock is released.
    return currentName_.CreateCopy();
}

char* CPresetsManager::GetCurrentPresetFile() const {
    CAutoLock lock(lock_);
    return currentFile_.CreateCopy();
}

void CPresetsManager::SetCurrentPreset(const char* name, const char* file) {
    {
        CAutoLock lock(lock_);
        // Null keeps the old value, as SetCurrentProgram does with the file.
        if (name) currentName_ = name;
        if (file) currentFile_ = file;
    }
    // Outside of the lock, so that listeners do not run under it.
    programChangedEvent_.Notify();
}

int32_t CPresetsManager::GetProgramCount() const { return GetUserList().GetEnd(); }

// Takes no lock: the callers here hold lock_ while they look up a program.
IPreset* CPresetsManager::FindProgram(int32_t number) const {
    if (number < 0 || number >= GetProgramCount()) return nullptr;
    CPresetList& list = number < factoryList_->GetEnd() ? *factoryList_ : GetUserList();
    // With 10 factory programs, number 12 is preset 2 of the user list.
    return &list.presets.GetAt(number - list.firstProgram);
}

IPreset* CPresetsManager::FindProgram(int32_t bank, int32_t program) const {
    // The limit matters: without it, a number past the factory presets would run on into the
    // user's.
    if (bank == 0) return program < factoryList_->GetEnd() ? FindProgram(program) : nullptr;
    const std::vector<int32_t>& starts = GetUserList().bankStarts;
    const auto index = static_cast<size_t>(bank);
    if (index > starts.size()) return nullptr;
    // Bank n begins at starts[n - 1] and ends where the next begins, the last one at the end of
    // all programs. With starts 10, 13, 15 and 16 programs, bank 2 has the end 15, so its program
    // 1 is number 14 and its program 2 does not exist.
    const int32_t end = index < starts.size() ? starts[index] : GetProgramCount();
    return program < end - starts[index - 1] ? FindProgram(starts[index - 1] + program) : nullptr;
}

void CPresetsManager::SetCurrentProgram(int32_t number) {
    int32_t bank = 0;
    const char* name = nullptr;
    {
        CAutoLock lock(lock_);
        currentProgram_ = number;
        const std::vector<int32_t>& starts = GetUserList().bankStarts;
        // The reverse of FindProgram: the number of starts up to and including `number` is the
        // bank. With starts 10, 13, 15, program 12 gives 1 and program 13 gives 2. Factory
        // programs stay at 0.
        if (number >= factoryList_->GetEnd())
            bank =
                static_cast<int32_t>(std::upper_bound(starts.begin(), starts.end(), number) - starts.begin());
        if (const IPreset* const preset = FindProgram(number)) name = preset->GetName();
    }
    // A program change without a bank select stays in this bank.
    plugin_.GetProgramChange().SetBank(bank);
    // The name is still valid without the lock, since it belongs to a preset in a list that is
    // kept.
    SetCurrentPreset(name, nullptr);
}

bool CPresetsManager::Step(int32_t by) {
    CAutoLock loadLock(loadLock_);
    std::vector<IPreset*> presets;
    {
        CAutoLock lock(lock_);
        const int32_t count = GetProgramCount();
        // Lists every program once in the order of the steps, wrapping at both ends. With 3
        // programs, current 2 and a step of 1, that is 0, 1, 2, so the current one comes last.
        for (int32_t program = currentProgram_, i = 0; i < count; ++i) {
            program += by;
            if (program < 0) program = count - 1;
            if (program >= count) program = 0;
            presets.push_back(FindProgram(program));
        }
    }
    // Stops at the first that loads, passing over unreadable files. lock_ must be free by now, as
    // loading takes it in SetCurrentProgram.
    return std::any_of(presets.begin(), presets.end(), [](IPreset* preset) { return preset->Load(); });
}

void CPresetsManager::SelectProgram(int32_t bank, int32_t program) {
    if (bank < 0 || program < 0) return;
    // User files may have come or gone since the last look, while bank 0 is fixed from
    // construction on.
    if (bank != 0) RefreshPresets();
    IPreset* preset = nullptr;
    {
        CAutoLock lock(lock_);
        preset = FindProgram(bank, program);
    }
    LoadProgram(preset);
}

void CPresetsManager::LoadProgram(IPreset* preset) {
    // SelectProgram passes on null when the bank or program does not exist; the current one then
    // stays.
    if (!preset) return;
    CAutoLock lock(loadLock_);
    preset->Load();
}

bool CPresetsManager::IsDefaultPreset(const char* path) const {
    return path && defaultPresetFile_ == Normalize(path);
}

bool CPresetsManager::SavePreset(const char* path) {
    {
        CAutoLock lock(lock_);
        // Set before SaveState, so that the new name and file are already current while the state
        // is written.
        currentName_ = GetPresetName(path);
        currentFile_ = path;
    }
    CStateDocument document;
    const EStateUse use = IsDefaultPreset(path) ? EStateUse::DefaultPreset : EStateUse::Preset;
    const bool saved = plugin_.SaveState(document, use) && document.SaveFile(path);
    // Lets a new file become a program, and a new default preset take effect, at once.
    RefreshPresets();
    programChangedEvent_.Notify();
    return saved;
}

bool CPresetsManager::LoadPreset(const char* path) {
    CStateDocument document;
    return LoadDocument(path, document) && plugin_.LoadState(document, path, EStateUse::Preset);
}

bool CPresetsManager::SaveDefaultPreset() {
    return !defaultPresetFile_.empty() && SavePreset(defaultPresetFile_.c_str());
}

bool CPresetsManager::LoadDefaultPreset() {
    CPreset* preset = nullptr;
    {
        CAutoLock lock(lock_);
        preset = defaultPreset_;
    }
    // Having no default preset, or one that fails to load, is not an error: the inputs get their
    // own defaults, hence the constant result.
    if (!preset || !preset->LoadFor(EStateUse::DefaultPreset)) plugin_.ResetInputsToDefaults();
    return true;
}

void CPresetsManager::DeleteDefaultPreset() {
    std::remove(defaultPresetFile_.c_str());
    // Finds the default anew, which falls back to the factory's "Default" if there is one.
    RefreshPresets();
}

void CPresetsManager::WriteFactoryPresets() const {
    if (userFolder_.empty() || factoryList_->presets.GetCount() == 0) return;
    const std::string folder = Join(userFolder_.c_str(), "Factory");
    CFilePath::CreateFolderRecursive(folder.c_str());
    // Names used in this run, in lower case. They are entered whether or not the file exists, so
    // the same presets get the same file names each time. "Lead", "lead" and "LEAD" become "Lead",
    // "lead 2" and "LEAD 3".
    std::set<std::string> names;
    for (int32_t i = 0; i < factoryList_->presets.GetCount(); ++i) {
        const CPreset& preset = factoryList_->presets.GetAt(i);
        const std::string start = GetFileName(preset.GetName());
        std::string name = start;
        // Some file systems know no letter case.
        for (int number = 2; !names.insert(boost::algorithm::to_lower_copy(name)).second; ++number)
            name = start + " " + std::to_string(number);
        const std::string file = Join(folder.c_str(), name + PresetExtension);
        // An existing file is kept, with whatever the user has changed in it. Presets with random
        // values yield no file.
        if (!CFilePath::Exists(file.c_str())) preset.Export(file.c_str());
    }
}

} // namespace Brisk::Audio::Plugin
