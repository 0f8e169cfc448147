/*
 * Loads a VST 2 library, wraps the effect that its entry point makes, answers the effect's
 * questions to its host, and stores and restores its state. LoadPlugin creates the effect and
 * hands it to an adapter, which opens it and builds the processor, the editor and the presets
 * around it. The effect's resvd1 field carries the adapter's address, by which the static
 * HostCallback finds the instance to ask. Before the adapter is open and after its destructor has
 * cleared the field, fixed defaults are answered instead. The library has to stay loaded until the
 * effect is closed.
 */
#include "hosting/vst/VSTPluginAdapter.h"

#include "core/serialization/NamedValue.h"
#include "core/system/DynamicLibrary.h"
#include "core/system/FilePath.h"
#include "hosting/vst/VSTStateData.h"
#include "sdk/vst2/Guard.h"

#include <algorithm>
#include <cstring>

namespace Brisk::Audio::VSTHost {

namespace {

constexpr char Vendor[] = "Plover Audio";
constexpr char Product[] = "Plover's VST Host";
constexpr int32_t VendorVersion = 1000;

// Answer compares with the first entry to recognise a question about sizeWindow, so that one has
// to stay in front.
constexpr const char* Abilities[] = {"sizeWindow",          "sendVstEvents",    "sendVstMidiEvent",
                                     "receiveVstMidiEvent", "receiveVstEvents", "shellCategory",
                                     "sendVstTimeInfo"};

// What a plug-in is told that is not in use yet.
constexpr intptr_t DefaultSampleRate = 44100;
constexpr intptr_t DefaultBlockSize = 512;

// The product's categories by those of VST.
constexpr uint32_t UnknownCategory = 10;
constexpr uint32_t OtherCategory = 11;
constexpr uint32_t SynthCategory = 7;
constexpr uint32_t GeneratorCategory = 8;
// Indexed by the answer to effGetPlugCategory: 2 gives SynthCategory and 11 GeneratorCategory.
// ReadProductInfo catches what lies beyond the end.
constexpr uint32_t Categories[] = {UnknownCategory,
                                   2,
                                   SynthCategory,
                                   0,
                                   1,
                                   OtherCategory,
                                   OtherCategory,
                                   OtherCategory,
                                   OtherCategory,
                                   OtherCategory,
                                   OtherCategory,
                                   GeneratorCategory};

// A shell that never comes to an end is left alone at some point.
constexpr size_t MaxShellEntries = 4096;

// The plug-in that a shell is to make while its entry point runs.
std::atomic<int32_t> pendingID{0};

struct CNewPlugin {
    CVSTPluginAdapter::CModule module;
    // Null when there is none. The module goes first then.
    AEffect* effect = nullptr;
};

CNewPlugin CreatePlugin(const char* path, int32_t pluginID) {
    CNewPlugin plugin;
    plugin.module.reset(System::LoadDynamicLibrary(path));
    void* symbol = System::GetDynamicLibrarySymbol(plugin.module.get(), "VSTPluginMain");
    // Older plug-ins export their entry point under this name.
    if (!symbol) symbol = System::GetDynamicLibrarySymbol(plugin.module.get(), "main");
    if (!symbol) return {};

    const auto entry = reinterpret_cast<AEffect* (*)(audioMasterCallback)>(symbol);
    // A shell asks for this ID through audioMasterCurrentId while its entry point runs, when no
    // adapter is attached yet. Hence it is a global, set just before the call and cleared right
    // after it.
    pendingID = pluginID;
    AEffect* const effect =
        VstGuard([=] { return entry(&CVSTPluginAdapter::HostCallback); }, static_cast<AEffect*>(nullptr));
    pendingID = 0;
    // Returning an empty record destroys the local one, which unloads the library again.
    if (!VstHostedEffect::IsUsable(effect)) return {};
    plugin.effect = effect;
    return plugin;
}

std::string GetModuleName(const char* path) {
    System::CFilePath file(path);
    file.Normalize();
    return std::unique_ptr<char[]>(file.GetFileNameWithoutExtension()).get();
}

// Into the plug-in's buffer of 64 characters.
template <size_t Size>
intptr_t AnswerText(const char (&text)[Size], void* buffer) {
    // Size includes the terminating NUL, so Product, with 17 characters, copies 18 bytes.
    static_assert(Size <= 64);
    if (buffer) std::memcpy(buffer, text, Size);
    return buffer != nullptr;
}

bool CanDo(const void* what) {
    return what && std::any_of(std::begin(Abilities), std::end(Abilities), [=](const char* ability) {
               return std::strcmp(ability, static_cast<const char*>(what)) == 0;
           });
}

} // namespace

const char* CVSTPreset::GetName() const {
    // The text is kept in a member because the caller gets a bare pointer, which holds until the
    // next call or the end of the preset.
    name_ = effect_->GetText(effGetProgramNameIndexed, index_);
    return name_.c_str();
}

bool CVSTPreset::Load() {
    // The plug-in may have fewer programs now than when the presets were listed.
    if (index_ >= effect_->Count(&AEffect::numPrograms)) return false;
    effect_->Send(effSetProgram, 0, index_);
    return true;
}

void CVSTPluginAdapter::CFreeModule::operator()(void* module) const { System::FreeDynamicLibrary(module); }

std::unique_ptr<CVSTPluginAdapter> CVSTPluginAdapter::LoadPlugin(const char* path, int32_t pluginID) {
    CNewPlugin plugin = CreatePlugin(path, pluginID);
    if (!plugin.effect) return nullptr;
    // The library moves into the adapter together with the effect, whose code lives in it.
    return std::make_unique<CVSTPluginAdapter>(*plugin.effect, std::move(plugin.module),
                                               GetModuleName(path).c_str());
}

std::vector<CVSTPluginAdapter::CPluginEntry> CVSTPluginAdapter::ListModulePlugins(const char* path) {
    const CNewPlugin plugin = CreatePlugin(path, 0);
    if (!plugin.effect) return {};
    // With no adapter in resvd1, HostCallback gives this short-lived effect the default answers.
    plugin.effect->resvd1 = plugin.effect->resvd2 = 0;
    VstHostedEffect effect(plugin.effect);
    std::vector<CPluginEntry> entries;
    if (effect.Send(effGetPlugCategory) == kPlugCategShell) {
        while (entries.size() < MaxShellEntries) {
            char name[256] = {};
            // Each call yields the next plug-in of the shell and writes its name; an ID of 0 ends
            // the list.
            const auto id = static_cast<int32_t>(effect.Send(effShellGetNextPlugin, 0, 0, name));
            if (id == 0) break;
            name[sizeof name - 1] = 0;
            entries.push_back({id, name});
        }
    } else {
        effect.Send(effOpen);
        // A module that is no shell gives a single entry with ID 0, named after its file.
        entries.push_back({0, GetModuleName(path)});
    }
    // Closing runs code of the library, which the record declared first keeps loaded until the
    // function has ended.
    effect.Close();
    return entries;
}

std::shared_ptr<VstHostedEffect> CVSTPluginAdapter::Open(AEffect& effect, CVSTPluginAdapter* adapter) {
    // Set before effOpen, so that the field does not hold a stray value when the plug-in calls
    // back while it opens.
    effect.resvd1 = reinterpret_cast<intptr_t>(adapter);
    effect.resvd2 = 0;
    const auto hosted = std::make_shared<VstHostedEffect>(&effect);
    hosted->Send(effOpen);
    return hosted;
}

CVSTPluginAdapter::CVSTPluginAdapter(AEffect& effect, CModule module, const char* defaultName)
    : module_(std::move(module)),
      effect_(Open(effect, this)),
      productInfo_("", "", "", "", "", UnknownCategory, ""),
      processor_(effect_) {
    // From here on HostCallback passes questions to Answer, which needs processor_ to be built.
    // The calls below can already lead to such questions, and Answer copes with an editor_ that is
    // still null.
    open_ = true;
    ReadProductInfo(defaultName);
    if (effect_->HasFlag(effFlagsHasEditor)) editor_ = std::make_unique<CVSTEditorAdapter>(effect_);
    for (int32_t i = 0; i < effect_->Count(&AEffect::numPrograms); ++i)
        presets_.Emplace(effect_, i);
}

CVSTPluginAdapter::~CVSTPluginAdapter() {
    // The order matters. First the callback loses the adapter, so that no question reaches it
    // while it is taken apart. Then the editor goes, which sends effEditClose and needs an open
    // effect. The effect is closed next, and the library, whose code all this ran, is freed last.
    effect_->Get()->resvd1 = 0;
    editor_.reset();
    effect_->Close();
    module_.reset();
}

void CVSTPluginAdapter::ReadProductInfo(const char* defaultName) {
    const std::string name = effect_->GetText(effGetEffectName);
    const std::string vendor = effect_->GetText(effGetVendorString);
    productInfo_.SetName(name.empty() ? defaultName : name.c_str());
    productInfo_.SetManufacturer(vendor.c_str());
    productInfo_.SetCopyright(vendor.c_str());
    productInfo_.SetComment(effect_->GetText(effGetProductString).c_str());
    // As an unsigned number a negative answer becomes a huge one and falls to OtherCategory, like
    // 12 and above. The synth flag outranks whatever category is given.
    const auto category = static_cast<uint32_t>(effect_->Send(effGetPlugCategory));
    productInfo_.SetCategory(effect_->HasFlag(effFlagsIsSynth)  ? SynthCategory
                             : category < std::size(Categories) ? Categories[category]
                                                                : OtherCategory);
}

intptr_t CVSTPluginAdapter::HostCallback(AEffect* effect, int32_t opcode, int32_t index, intptr_t value,
                                         void* ptr, float) {
    // Questions that need no instance come first, as a plug-in may ask them from within its entry
    // point, where effect can still be null. Then an open adapter answers, and the defaults serve
    // the rest.
    const auto answer = [&]() -> intptr_t {
        switch (opcode) {
        case audioMasterVersion:
            return kVstVersion;
        case audioMasterCurrentId:
            return pendingID;
        case audioMasterGetVendorString:
            return AnswerText(Vendor, ptr);
        case audioMasterGetProductString:
            return AnswerText(Product, ptr);
        case audioMasterGetVendorVersion:
            return VendorVersion;
        case audioMasterGetLanguage:
            return kVstLangEnglish;
        }
        auto* const adapter = effect ? reinterpret_cast<CVSTPluginAdapter*>(effect->resvd1) : nullptr;
        if (adapter && adapter->open_) return adapter->Answer(opcode, index, value, ptr);
        switch (opcode) {
        case audioMasterSizeWindow:
            return 1;
        case audioMasterGetSampleRate:
            return DefaultSampleRate;
        case audioMasterGetBlockSize:
            return DefaultBlockSize;
        case audioMasterCanDo:
            return CanDo(ptr);
        }
        return 0;
    };
    return VstGuard(answer, intptr_t{0});
}

intptr_t CVSTPluginAdapter::Answer(int32_t opcode, int32_t index, intptr_t value, void* ptr) {
    CVSTHostParamsAdapter& parameters = processor_.GetParameters();
    // Looked up for every opcode, though index means something else for some, such as a width for
    // audioMasterSizeWindow. A parameter event with an index out of range is ignored.
    CVSTHostParamAdapter* const parameter =
        index >= 0 && index < parameters.GetCount() ? &parameters.GetAt(index) : nullptr;
    switch (opcode) {
    case audioMasterAutomate:
        if (parameter) parameter->NotifyAutomated();
        return 0;
    case audioMasterBeginEdit:
        if (parameter) parameter->NotifyBeginEdit();
        return 0;
    case audioMasterEndEdit:
        if (parameter) parameter->NotifyEndEdit();
        return 0;
    case audioMasterGetTime:
        return reinterpret_cast<intptr_t>(&processor_.GetTimeInfo());
    case audioMasterProcessEvents:
        return processor_.ReceiveEvents(static_cast<const VstEvents*>(ptr));
    case audioMasterGetSampleRate:
        return static_cast<intptr_t>(static_cast<float>(processor_.GetSampleRate()));
    case audioMasterGetBlockSize:
        return processor_.GetMaxBlockSize();
    case audioMasterSizeWindow:
        if (!editor_) return 1;
        // A plug-in that reports its size needs no polling with each idle call any more. The width
        // comes in index and the height in value.
        editor_->StopPollingSize();
        editor_->SetSize({index, static_cast<int32_t>(value)});
        return 1;
    case audioMasterCanDo:
        // Asking for sizeWindow is taken as a sign that the plug-in will report its size by
        // itself.
        if (editor_ && ptr && std::strcmp(static_cast<const char*>(ptr), Abilities[0]) == 0)
            editor_->StopPollingSize();
        return CanDo(ptr);
    }
    return 0;
}

bool CVSTPluginAdapter::Serialize(Serialization::IWriteDataStream& stream) const {
    bool written = stream.WriteInt("version", CVSTStateData::Version);
    written &= stream.WriteBool("bypassed", processor_.IsBypassed());
    written &= stream.WriteInt("uniqueID", GetUniqueID());
    // A plug-in with chunks stores its state as one opaque block; for others each parameter is
    // written as p0, p1 and so on. An empty chunk is left out without counting as a failure, and
    // ReadChunk accepts its absence.
    if (effect_->HasFlag(effFlagsProgramChunks)) {
        const std::string_view chunk = effect_->GetChunk();
        if (!chunk.empty()) written &= stream.WriteData("chunk", chunk.data(), chunk.size());
    } else {
        const CVSTHostParamsAdapter& parameters = processor_.GetConstParameters();
        for (int32_t i = 0; i < parameters.GetCount(); ++i)
            written &= stream.WriteDouble(("p" + std::to_string(i)).c_str(), parameters.GetAt(i).GetValue());
    }
    written &= stream.WriteInt("programNumber", static_cast<int32_t>(effect_->Send(effGetProgram)));
    written &= stream.WriteString("programName", effect_->GetText(effGetProgramName).c_str());
    return written;
}

bool CVSTPluginAdapter::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool incremental = stream.IsIncremental();
    // A difference is one between states that this class wrote, whatever the plug-in has read before.
    int32_t version = incremental ? CVSTStateData::Version : 1;
    stream.ReadInt("version", version);
    // A full state without a version counts as version 1. For an old state no program is selected,
    // and its chunk is handed over as that of a single preset.
    const bool isOld = version < CVSTStateData::Version;
    bool bypassed = false;
    bool complete = stream.ReadBool("bypassed", bypassed);
    if (complete) processor_.SetBypass(bypassed);
    int32_t uniqueID = 0;
    const bool hasID = stream.ReadInt("uniqueID", uniqueID);
    // The state of another plug-in ends here, before a program, chunk or parameter is read from
    // it. A missing ID does not stop the reading but makes a full state incomplete.
    if (hasID && uniqueID != GetUniqueID()) return false;
    complete &= hasID;

    // Selecting a program may load its values over those that the user made of them.
    if (!isOld) ReadProgram(stream);
    if (effect_->HasFlag(effFlagsProgramChunks))
        ReadChunk(stream, isOld);
    else
        complete &= ReadParameters(stream);
    // A difference holds just what changed, so values missing from it are no failure.
    return complete || incremental;
}

// A plug-in that had nothing to store is complete without.
void CVSTPluginAdapter::ReadChunk(const Serialization::IReadDataStream& stream, bool isPreset) const {
    uint64_t size = 0;
    // Without a buffer the call only tells the size, for which the string is then made.
    if (!stream.ReadData("chunk", nullptr, size) || size < 1) return;
    // Plug-ins that store a text may look for its end, so there is a NUL behind it.
    std::string chunk(static_cast<size_t>(size), 0);
    if (stream.ReadData("chunk", chunk.data(), size))
        effect_->Send(effSetChunk, isPreset, static_cast<intptr_t>(size), chunk.data());
}

void CVSTPluginAdapter::ReadProgram(const Serialization::IReadDataStream& stream) const {
    int32_t program = 0;
    // The program is selected before the name is set, since effSetProgramName names the current
    // one. A number out of range leaves the selection as it is.
    if (stream.ReadInt("programNumber", program) && program >= 0 &&
        program < effect_->Count(&AEffect::numPrograms))
        effect_->Send(effSetProgram, 0, program);
    char* name = nullptr;
    const bool named = stream.ReadString("programName", name);
    // Takes over the array from ReadString, so it is freed on every way out.
    const std::unique_ptr<char[]> owner(name);
    if (named && name) effect_->Send(effSetProgramName, 0, 0, name);
}

bool CVSTPluginAdapter::ReadParameters(const Serialization::IReadDataStream& stream) {
    CVSTHostParamsAdapter& parameters = processor_.GetParameters();
    bool complete = true;
    for (int32_t i = 0; i < parameters.GetCount(); ++i) {
        double value = 0;
        const bool read = Serialization::ReadValue(stream, ("p" + std::to_string(i)).c_str(), value);
        // SetValue tells listeners of a change, unlike SetPluginValue. A parameter missing from
        // the stream keeps its value and makes the result false, while the others are still read.
        if (read) parameters.GetAt(i).SetValue(value);
        complete &= read;
    }
    return complete;
}

} // namespace Brisk::Audio::VSTHost
