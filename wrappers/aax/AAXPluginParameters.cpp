/*
 * Runs one plug-in instance for an AAX host: its parameters, its state chunk, its curves and the
 * pointer to its GUI. The constructor registers the parameters, and EffectInit then reads the
 * host's formats, attaches the adapters, starts the algorithm and posts its address for the audio
 * side. Saving takes two calls, GetChunkSize and GetChunk, which share chunkText_ under
 * chunkLock_. Uninitialize begins an ending that may finish after it returns, so users_ delays the
 * real release until both the host and that ending are done.
 */
#include "wrappers/aax/AAXPluginParameters.h"

#include "audio/plugin/StateDocument.h"
#include "separation/plugin/ProductDefinition.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <utility>

namespace BriskExt::AAXPlugin {

using namespace Brisk;

namespace {

constexpr const char* ChunkName = "Plover Audio Plugin State";

// The whole record has room for a text without characters.
int32_t GetChunkSizeFor(const Core::CCharString& text) {
    // The NUL is counted as well: a text of 100 characters needs the size of the record plus 101.
    return static_cast<int32_t>(sizeof(AAX_CChunk)) + text.GetLength() + 1;
}
// Where the closing NUL belongs; 0 or less for a chunk without a text.
int32_t GetTextLength(const AAX_CChunk& chunk) {
    // Undoes GetChunkSizeFor: the size of the record plus 101 gives 100, which is the index of the
    // NUL in the data.
    return chunk.size - static_cast<int32_t>(sizeof(AAX_CChunk)) - 1;
}

} // namespace

// No exception may reach the host, so a failed construction gives null. On success the caller
// holds the one use that users_ starts with.
ACF_IObject* CAAXPluginParameters::Create() {
    if (!Audio::Plugin::CanCreatePlugin()) return nullptr;
    try {
        return new CAAXPluginParameters(Audio::Plugin::GetPluginCreationInfo());
    } catch (...) {
        return nullptr;
    }
}

// The order of the members matters: the adapters take their infos and MIDI settings from
// internals_, and the algorithm takes both adapters. Output indices continue after the inputs, so
// with 5 inputs, "Bypass" included, the first output is 5.
CAAXPluginParameters::CAAXPluginParameters(const Audio::Plugin::CAudioPluginCreationInfo& info)
    : internals_(info),
      inputParams_("", internals_.GetHostInputParamsInfo(),
                   internals_.GetMIDIController().GetInputCCSettings(), 0),
      outputParams_("OUT:", internals_.GetHostOutputParamsInfo(),
                    internals_.GetMIDIController().GetOutputCCSettings(), inputParams_.GetCount()),
      algorithm_(internals_, inputParams_, outputParams_),
      publishesOutputs_(info.options.formatOptions[0]),
      stateChunk_(Audio::Plugin::GetPluginManufacturerId()) {
    // Inputs go first and outputs after them, which keeps the host's order equal to the indices
    // that the adapters were built with.
    for (int32_t i = 0; i < inputParams_.GetCount(); ++i)
        AddParameter(inputParams_.GetAt(i).GetParameter(), true);
    for (int32_t i = 0; i < outputParams_.GetCount(); ++i)
        AddParameter(outputParams_.GetAt(i).GetParameter(), false);
    // "Bypass" is the only parameter that is sent to the algorithm's context as a field of its
    // own. The algorithm was given the others through the adapters.
    GetPacketDispatcher().RegisterParameter(inputParams_.GetAt(0).GetParameter(), BypassField);
}

CAAXPluginParameters::~CAAXPluginParameters() {
    // internals_ is declared before stateChanged_ and so outlives it during destruction. An event
    // that still fired then would reach a dead command.
    internals_.GetStateChangedEvent().DisconnectAll(&stateChanged_);
}

AAX_Result CAAXPluginParameters::EffectInit() {
    AAX_StemFormat input = 0;
    AAX_StemFormat output = 0;
    double sampleRate = 0;
    GetController().GetInputStemFormat(input);
    GetController().GetOutputStemFormat(output);
    GetController().GetSampleRate(sampleRate);
    algorithm_.SetHostChannelCounts(AAX_GetChannelCount(input), AAX_GetChannelCount(output));

    Core::ICommand* publish = nullptr;
    // Without this option the internals get a null command, and OnOutputsPublished is not called
    // through them.
    if (publishesOutputs_) publish = &outputsPublished_;
    internals_.AttachWrapper(inputParams_, outputParams_, nullptr, publish);
    algorithm_.Init(sampleRate, GetController(), GetTransport());
    // Connecting comes after the set-up, so that state changes during it do not count as changes
    // to the host's session.
    internals_.GetStateChangedEvent().Connect(stateChanged_);

    // The packet carries the address and not the object, hence the size of a pointer. The
    // algorithm is a member, so the address holds for as long as the instance does.
    const CAAXPluginAlgo* const address = &algorithm_;
    return GetController().PostPacket(AlgorithmField, &address, sizeof address);
}

AAX_Result CAAXPluginParameters::Uninitialize() {
    return AAX_Guard([this] {
        // Runs when the internals have ended, possibly on another thread, and gives back the use
        // that is taken below.
        const auto end = [](void* ended) {
            auto* const plugin = static_cast<CAAXPluginParameters*>(ended);
            plugin->internals_.Shutdown();
            plugin->Release();
        };
        // The use must be counted before End, which might call back at once. The count goes from 1
        // to 2, and whichever of the host and the callback releases last brings it to 0.
        ++users_;
        // Below it is cut off from the host, which is there until this returns.
        internals_.End({this, end}, [] {});
        return AAX_CEffectParameters::Uninitialize();
    });
}

void CAAXPluginParameters::Release() {
    // The decrement is atomic, so exactly one caller sees 0 and passes the release on, even when
    // two threads release together.
    if (--users_ == 0) AAX_CEffectParameters::Release();
}

bool CAAXPluginParameters::SerializeState(Core::CCharString& text) const {
    Audio::Plugin::CStateDocument state;
    return internals_.SaveState(state) && state.SaveToText(text);
}

AAX_Result CAAXPluginParameters::GetNumberOfChunks(int32_t& count) const {
    const AAX_Result result = AAX_CEffectParameters::GetNumberOfChunks(count);
    ++count;
    return result;
}

AAX_Result CAAXPluginParameters::GetChunkIDFromIndex(int32_t index, uint32_t& id) const {
    int32_t count = 0;
    AAX_CEffectParameters::GetNumberOfChunks(count);
    // The state comes right after the chunks of the base class: if that has 1, index 0 is passed
    // on and index 1 is the state.
    if (index != count) return AAX_CEffectParameters::GetChunkIDFromIndex(index, id);
    id = stateChunk_;
    return AAX_Ok;
}

AAX_Result CAAXPluginParameters::GetChunkSize(uint32_t id, int32_t& size) {
    if (id != stateChunk_) return AAX_CEffectParameters::GetChunkSize(id, size);
    size = 0;
    return AAX_Guard([&] {
        Core::CCharString text;
        // Serializing happens before the lock is taken, which then covers only the handing over of
        // the text.
        const bool isSaved = SerializeState(text);
        const Core::CAutoLock lock(chunkLock_);
        // Even after a failed save this replaces what an earlier size query left behind.
        chunkText_ = std::move(text);
        if (!isSaved) return AAX_Failed;
        size = GetChunkSizeFor(chunkText_);
        return AAX_Ok;
    });
}

AAX_Result CAAXPluginParameters::GetChunk(uint32_t id, AAX_CChunk& chunk) {
    if (id != stateChunk_) return AAX_CEffectParameters::GetChunk(id, chunk);
    return AAX_Guard([&] {
        const Core::CAutoLock lock(chunkLock_);
        // Taking the text out makes it serve one fetch only. It is the very text whose size was
        // reported, so it fits the host's buffer even if the state has changed since. Without a
        // size query before it, the state is serialized now.
        Core::CCharString text = std::exchange(chunkText_, {});
        if (text.IsEmpty() && !SerializeState(text)) return AAX_Failed;
        chunk.size = GetChunkSizeFor(text);
        std::memset(chunk.name, 0, sizeof chunk.name);
        // One byte less than the field is copied over zeros, so the name keeps its closing NUL
        // whatever its length.
        std::strncpy(chunk.name, ChunkName, sizeof chunk.name - 1);
        std::memcpy(chunk.data, text.GetString(), static_cast<size_t>(text.GetLength()) + 1);
        return AAX_Ok;
    });
}

AAX_Result CAAXPluginParameters::SetChunk(uint32_t id, const AAX_CChunk& chunk) {
    const int32_t length = GetTextLength(chunk);
    // Other chunks are accepted without being read, as the state chunk holds the parameters too.
    if (id != stateChunk_ || length < 0) return AAX_Ok;
    return AAX_Guard([&] {
        Audio::Plugin::CStateDocument state;
        // Nobody promises the closing NUL.
        if (state.LoadInPlace({chunk.data, strnlen(chunk.data, static_cast<size_t>(length) + 1)}))
            internals_.LoadState(state);
        return AAX_Ok;
    });
}

AAX_Result CAAXPluginParameters::CompareActiveChunk(const AAX_CChunk& chunk, bool& isEqual) {
    AAX_CEffectParameters::CompareActiveChunk(chunk, isEqual);
    // For other chunks the verdict of the base class stands.
    if (!isEqual || chunk.chunkID != stateChunk_) return AAX_Ok;
    // Set beforehand, so that an exception below leaves the chunks unequal, which is the answer
    // that loses nothing.
    isEqual = false;
    return AAX_Guard([&] {
        const int32_t length = GetTextLength(chunk);
        Core::CCharString text;
        // The order protects the reads: the length is checked before it serves as an index, and
        // the NUL is checked before the text is compared as a C string.
        isEqual = length >= 0 && chunk.data[length] == 0 && SerializeState(text) && text == chunk.data;
        return AAX_Ok;
    });
}

AAX_Result CAAXPluginParameters::GetCurveData(uint32_t type, const float* positions, int32_t count,
                                              float* values) {
    const char* const name = type == AAX_DynamicsCurve ? "Dynamics" : type == AAX_EQCurve ? "EQ" : "";
    return AAX_Guard([&] {
        const Audio::Plugin::IOutputCurves& curves = internals_.GetOutputCurves();
        int32_t index = 0;
        while (index < curves.GetCount() &&
               !Core::CCharString::SafeEquals(curves.GetAt(index).GetInfo().GetName(), name))
            ++index;
        // Reaching the count means that no curve has the name, and the host is told that the type
        // is unsupported.
        if (index == curves.GetCount()) return AAX_Unsupported;
        // CreateValue hands over a new function, which is freed here on every way out.
        const std::unique_ptr<Math::IFunction> curve(curves.GetAt(index).CreateValue());
        if (!curve) return AAX_Unsupported;
        std::transform(positions, positions + count, values,
                       [&](float x) { return static_cast<float>(curve->Evaluate(x)); });
        return AAX_Ok;
    });
}

AAX_Result CAAXPluginParameters::GetCustomData(uint32_t id, int32_t size, void* data, int32_t& writtenSize) {
    if (id != GUIData) return AAX_CEffectParameters::GetCustomData(id, size, data, writtenSize);
    Audio::Plugin::IPluginGUI* const gui = internals_.GetGUI();
    // Cleared before the size check, so a caller with a wrong size sees that nothing was written.
    writtenSize = 0;
    if (size != sizeof gui) return AAX_Failed;
    // It is the pointer that is copied and not the GUI, which stays with the internals.
    std::memcpy(data, &gui, sizeof gui);
    writtenSize = sizeof gui;
    return AAX_Ok;
}

} // namespace BriskExt::AAXPlugin
