/*
 * Plays the part of a host for an AAX plug-in: loads its module, collects what it describes and
 * runs an effect. AaxModule has the collection filled through the Add methods of the descriptors.
 * AaxHost then takes an effect with one of the described components; packets from the effect
 * arrive through PostPacket, and Process hands them to the component's process function together
 * with audio and MIDI. Calls from the effect are recorded, so that a test can look at latencies,
 * automation and MIDI output afterwards.
 */
#include "tests/support/aaxhost/AaxHost.h"

#include "core/system/DynamicLibrary.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <utility>

using namespace Brisk::System;

// A field can be described once; a second try fails and keeps the first kind. Process uses the
// kind to choose what it puts into the field.
AAX_Result AaxComponent::AddField(int32_t field, Kind kind) {
    return fields.emplace(field, kind).second ? AAX_Ok : AAX_Failed;
}

AAX_Result AaxComponent::AddDataInPort(int32_t field, int32_t packetSize, AAX_EBuffering) {
    packetSizes[field] = packetSize;
    return AddField(field, DataIn);
}

AAX_Result AaxComponent::AddAuxOutputStem(int32_t, AAX_StemFormat format, const char* name) {
    auxOutputs.push_back({format, name});
    return AAX_Ok;
}

AAX_Result AaxComponent::AddMIDINode(int32_t field, AAX_ENodeType type, const char* name, uint32_t) {
    nodes.emplace_back(name);
    return AddField(field, type == ::AAX_MIDIInput ? MIDIInput : MIDIOutput);
}

AAX_Result AaxComponent::AddProcessProc(AAX_ProcessProc proc, AAX_IPropertyMap*) {
    process = proc;
    return AAX_Ok;
}

AAX_Result AaxComponent::AddProperty(int32_t id, int32_t value) {
    properties[id] = value;
    return AAX_Ok;
}

AAX_Result AaxEffect::AddName(const char* name) {
    names.emplace_back(name);
    return AAX_Ok;
}

AAX_Result AaxEffect::AddCategory(uint32_t mask) {
    category |= mask;
    return AAX_Ok;
}

AAX_Result AaxEffect::AddCreateProc(AAX_CreateProc create, AAX_EProcID id) {
    procs[id] = create;
    return AAX_Ok;
}

// The effect owns the descriptor, but FindComponent sees it only after AddComponent.
AAX_IComponentDescriptor* AaxEffect::NewComponentDescriptor() { return &descriptors_.emplace_back(); }

AAX_Result AaxEffect::AddComponent(AAX_IComponentDescriptor* component) {
    components.push_back(static_cast<const AaxComponent*>(component));
    return AAX_Ok;
}

AAX_Result AaxEffect::AddProperty(int32_t id, int32_t value) {
    properties[id] = value;
    return AAX_Ok;
}

const AaxComponent* AaxEffect::FindComponent(int32_t inputs, int32_t outputs) const {
    const auto fits = [=](const AaxComponent* component) {
        const AaxProperties& properties = component->properties;
        return AAX_GetChannelCount(properties.at(AAX_InputStemFormat)) == inputs &&
               AAX_GetChannelCount(properties.at(AAX_OutputStemFormat)) == outputs;
    };
    const auto found = std::find_if(components.begin(), components.end(), fits);
    return found == components.end() ? nullptr : *found;
}

AAX_Result AaxCollection::AddEffect(const char* identifier, AAX_IEffectDescriptor* effect) {
    auto* const added = static_cast<AaxEffect*>(effect);
    added->identifier = identifier;
    effects.push_back(added);
    return AAX_Ok;
}

AAX_Result AaxCollection::SetManufacturerName(const char* name) {
    manufacturer = name;
    return AAX_Ok;
}

AAX_Result AaxCollection::AddPackageName(const char* name) {
    packageNames.emplace_back(name);
    return AAX_Ok;
}

AAX_Result AaxCollection::SetPackageVersion(uint32_t version) {
    packageVersion = version;
    return AAX_Ok;
}

// The first argument is not used and only gives the type of the function. A missing symbol throws,
// so callers can call the result at once.
template <class Function>
Function* AaxModule::Find(Function*, const char* name) const {
    void* const symbol = GetDynamicLibrarySymbol(handle_, name);
    if (!symbol) throw std::runtime_error(GetLastErrorText());
    return reinterpret_cast<Function*>(symbol);
}
// Takes the type from the declaration, which nothing here defines.
#define FIND(name) Find(static_cast<decltype(&name)>(nullptr), #name)

AaxModule::AaxModule(const std::string& path) : handle_(LoadDynamicLibrary(path.c_str())) {
    if (!handle_) throw std::runtime_error(GetLastErrorText());
    uint32_t version = 0;
    // Comes before ACFStartup, so that a module with another interface is left after this one
    // question.
    if (FIND(ACFGetSDKVersion)(&version) != AAX_Ok || version != AAX_InterfaceVersion)
        throw std::runtime_error("another version of the interface");
    FIND(ACFStartup)();

    int32_t count = 0;
    FIND(ACFRegisterPlugin)(&count);
    for (int32_t i = 0; i < count; ++i) {
        const char* id = "";
        AAX_CreateProc create = nullptr;
        if (FIND(ACFRegisterComponent)(i, &id) != AAX_Ok || std::strcmp(id, AAX_DescriptionClass) != 0 ||
            FIND(ACFGetClassFactory)(id, &create) != AAX_Ok)
            continue;
        // The description object lives only for this statement; what it told stays in
        // `collection`.
        AaxObject<AAX_IDescription>(static_cast<AAX_IDescription*>(create()))->Describe(collection);
    }
}

AaxModule::~AaxModule() {
    FIND(ACFShutdown)();
    // When the module does not agree to be unloaded, the library stays loaded, as its code may yet
    // be called.
    if (FIND(ACFCanUnloadNow)() == AAX_Ok) FreeDynamicLibrary(handle_);
}

AaxHost::AaxHost(AaxObject<AAX_IEffectParameters> effect, const AaxComponent& component, Time* time,
                 double sampleRate)
    : component_(component), time_(time), sampleRate_(sampleRate), effect_(std::move(effect)) {
    // Comes last, when the members are set, because the effect may call back into the host from
    // here. Without a `time` the effect gets null as the second argument, for the answers about
    // time read time_ without a check.
    initResult_ = effect_->Initialize(*this, time ? this : nullptr, this);
}

AaxHost::~AaxHost() {
    // The GUI was given the effect and so must go before that is uninitialized.
    CloseGUI();
    effect_->Uninitialize();
}

AAX_IParameter* AaxHost::FindParameter(const std::string& identifier) const {
    for (int32_t i = 0; i < effect_->GetParameterCount(); ++i)
        if (identifier == effect_->GetParameter(i)->GetIdentifier()) return effect_->GetParameter(i);
    return nullptr;
}

void AaxHost::SetParameter(const std::string& identifier, double value) const {
    // The identifier must exist, as FindParameter gives null otherwise. DispatchPackets then lets
    // the effect post what changed, ready for the next Process.
    FindParameter(identifier)->Update(value);
    effect_->DispatchPackets();
}

std::vector<char> AaxHost::GetChunk(uint32_t id) const {
    int32_t size = 0;
    if (effect_->GetChunkSize(id, size) != AAX_Ok) return {};
    std::vector<char> chunk(static_cast<size_t>(size));
    // The record lies at the start of the bytes, so the size that the effect tells must include
    // its header.
    auto& record = *reinterpret_cast<AAX_CChunk*>(chunk.data());
    record.chunkID = id;
    return effect_->GetChunk(id, record) == AAX_Ok ? chunk : std::vector<char>();
}

void AaxHost::SetChunk(const std::vector<char>& chunk) const {
    const auto& record = *reinterpret_cast<const AAX_CChunk*>(chunk.data());
    effect_->SetChunk(record.chunkID, record);
}

bool AaxHost::IsActive(const std::vector<char>& chunk) const {
    bool isEqual = false;
    effect_->CompareActiveChunk(*reinterpret_cast<const AAX_CChunk*>(chunk.data()), isEqual);
    return isEqual;
}

std::string AaxHost::GetText(const std::vector<char>& chunk) {
    return chunk.data() + offsetof(AAX_CChunk, data);
}

void AaxHost::Process(float** inputs, float** outputs, int32_t frames) {
    void* fields[16] = {};
    for (const auto& [field, kind] : component_.fields) {
        const auto packet = packets.find(field);
        // The order must match the numbers of Kind, which is the index below. A data field without
        // a packet so far gets null, and fields that the component does not describe stay null.
        // Field numbers must be below 16.
        void* const values[] = {packet == packets.end() ? nullptr : packet->second.data(),
                                inputs,
                                outputs,
                                &frames,
                                &sideChain,
                                static_cast<AAX_IMIDINode*>(&input_),
                                static_cast<AAX_IMIDINode*>(&output_)};
        fields[field] = values[kind];
    }
    const AAX_Context contexts[] = {nullptr, fields};
    component_.process(std::begin(contexts), std::end(contexts));
}

AaxHost::Audio AaxHost::Process(const Audio& inputs) {
    const size_t frames = inputs.front().size();
    const auto getPointers = [](Audio& channels) {
        std::vector<float*> pointers;
        for (std::vector<float>& channel : channels)
            pointers.push_back(channel.data());
        return pointers;
    };
    auto count = static_cast<size_t>(AAX_GetChannelCount(component_.properties.at(AAX_OutputStemFormat)));
    // Auxiliary outputs follow the main ones, so a stereo effect with one stereo auxiliary gives 4
    // channels.
    for (const AaxComponent::Aux& aux : component_.auxOutputs)
        count += static_cast<size_t>(AAX_GetChannelCount(aux.format));
    // A plug-in that leaves an output alone shows by this value.
    Audio out(count, std::vector<float>(frames, 99));
    Audio in = inputs;
    Process(getPointers(in).data(), getPointers(out).data(), static_cast<int32_t>(frames));
    midiInput.clear();
    return out;
}

AaxHost::Audio AaxHost::Render(const Audio& inputs, size_t blockSize) {
    Audio result;
    for (size_t start = 0; start < inputs.front().size(); start += blockSize) {
        // The last block may be shorter: 1000 samples in blocks of 512 give 512 and 488.
        const size_t end = std::min(start + blockSize, inputs.front().size());
        Audio block;
        for (const std::vector<float>& channel : inputs)
            block.emplace_back(channel.begin() + static_cast<std::ptrdiff_t>(start),
                               channel.begin() + static_cast<std::ptrdiff_t>(end));
        block = Process(block);
        // Moves on after the block, so that the effect sees the position of the block's first
        // sample while it works.
        if (time_ && time_->playing) time_->sample += static_cast<int64_t>(end - start);
        result.resize(block.size());
        for (size_t i = 0; i < result.size(); ++i)
            result[i].insert(result[i].end(), block[i].begin(), block[i].end());
    }
    return result;
}

const AAX_CMIDIStream* AaxHost::Node::GetBuffer() {
    // Points into midiInput and so holds until that changes; Process for whole channels clears it
    // after the block, so events count for one block.
    stream = {static_cast<uint32_t>(host.midiInput.size()), host.midiInput.data()};
    return &stream;
}

AAX_Result AaxHost::Node::PostPacket(const AAX_CMIDIPacket& packet) {
    if (host.remembers) host.midiOutput.push_back(packet);
    return AAX_Ok;
}

void AaxHost::OpenGUI(AaxObject<AAX_IEffectGUI> gui, void* view, AAX_EViewType type) {
    gui_ = std::move(gui);
    view_ = view;
    viewType_ = type;
    gui_->Initialize(*effect_);
    gui_->GetViewSize(&viewSize);
    // Comes after the view is stored and the size asked, as from here the GUI has this host as its
    // container and may call SetViewSize.
    gui_->SetViewContainer(this);
}

void AaxHost::CloseGUI() {
    // Taken from its container before it is released. After the reset a second call does nothing,
    // which the destructor relies on.
    if (gui_) gui_->SetViewContainer(nullptr);
    gui_.reset();
}

AAX_Result AaxHost::SetViewSize(const AAX_Point& size) {
    viewSize = size;
    return AAX_Ok;
}

std::vector<AaxHost::Automation> AaxHost::TakeAutomation() {
    const std::lock_guard lock(lock_);
    return std::exchange(automation_, {});
}

AAX_Result AaxHost::GetInputStemFormat(AAX_StemFormat& format) {
    format = component_.properties.at(AAX_InputStemFormat);
    return AAX_Ok;
}

AAX_Result AaxHost::GetOutputStemFormat(AAX_StemFormat& format) {
    format = component_.properties.at(AAX_OutputStemFormat);
    return AAX_Ok;
}

AAX_Result AaxHost::GetSampleRate(double& sampleRate) {
    sampleRate = sampleRate_;
    return AAX_Ok;
}

AAX_Result AaxHost::SetSignalLatency(int32_t samples) {
    latencies.push_back(samples);
    return AAX_Ok;
}

AAX_Result AaxHost::PostPacket(int32_t field, const void* packet, int32_t size) {
    // A field that was not described as data makes at() throw; a wrong size is refused and the
    // older packet stays.
    if (component_.packetSizes.at(field) != size) return AAX_Failed;
    const auto* const bytes = static_cast<const char*>(packet);
    // A copy that replaces the last packet and is given to each Process until the next one.
    packets[field].assign(bytes, bytes + size);
    return AAX_Ok;
}

template <class T>
AAX_Result AaxHost::Answer(T& result, T value) const {
    // Counted even when it then fails; on failure `result` stays as it was.
    ++time_->questions;
    if (time_->fails) return AAX_Failed;
    result = value;
    return AAX_Ok;
}

AAX_Result AaxHost::GetTempo(double& tempo) {
    tempo = time_->tempo;
    return AAX_Ok;
}

AAX_Result AaxHost::GetMeter(int32_t& numerator, int32_t& denominator) {
    denominator = 4;
    return Answer(numerator, 3);
}

AAX_Result AaxHost::Remember(Automation::Kind kind, const char* identifier, double value) {
    // With `remembers` off nothing is stored, and neither a lock nor memory is taken.
    if (!remembers) return AAX_Ok;
    const std::lock_guard lock(lock_);
    automation_.push_back({kind, identifier, value});
    return AAX_Ok;
}

AAX_Result AaxHost::TouchParameter(const char* identifier) { return Remember(Automation::Touch, identifier); }

AAX_Result AaxHost::ReleaseParameter(const char* identifier) {
    return Remember(Automation::Release, identifier);
}

AAX_Result AaxHost::RequestValue(const char* identifier, double normalized) {
    // Noted before Update, so that whatever Update sets off comes later in the list.
    Remember(Automation::Request, identifier, normalized);
    return FindParameter(identifier)->Update(normalized);
}

AAX_Result AaxHost::ReportValue(const char* identifier, double normalized) {
    return Remember(Automation::Report, identifier, normalized);
}
