/*
 * Serves the host's calls on one flat row of parameters, inputs first and outputs after them,
 * which FindParam maps to the two lists. Unknown indices do nothing or give a neutral answer.
 * State travels as text: getChunk writes it into chunk_, which keeps the bytes alive for the host,
 * and setChunk reads it back with the host notifications off.
 */
#include "audio/plugin/HostBlock.h"
#include "audio/plugin/StateDocument.h"
#include "core/CharStringTokenizer.h"
#include "wrappers/vst/VSTPlug.h"
#include "wrappers/vst/VSTPlugEditor.h"

#include <algorithm>
#include <cstring>
#include <iterator>

// Parameters, the state, and what the plug-in says about itself.
namespace BriskExt::VSTPlugin {

using namespace Brisk;

namespace {

// The room in the host's buffers, the closing NUL included.
constexpr size_t ParamTextSize = 24;
constexpr size_t EffectNameSize = 32;
constexpr size_t ProductTextSize = 64;

// Cuts what does not fit. Always true, as the host takes it for "there is a text".
bool CopyText(char* target, size_t size, const char* text) {
    // Leaves one place for the NUL: 40 characters for a 32-byte buffer are cut to 31. A null text
    // counts as empty.
    const size_t length = text ? std::min(std::strlen(text), size - 1) : 0;
    if (length > 0) std::memcpy(target, text, length);
    target[length] = 0;
    return true;
}

} // namespace

// With 10 inputs and 3 outputs, index 10 is output 0, 12 is output 2, and 13 gives null. A loop
// can thus run from 0 until null, as DeserializeState does.
CVSTParamAdapter* CVSTPlug::FindParam(int32_t index) {
    if (index < 0) return nullptr;
    if (!IsOutput(index)) return &inputParams_.GetAt(index);
    const int32_t output = index - inputParams_.GetCount();
    return output < outputParams_.GetCount() ? &outputParams_.GetAt(output) : nullptr;
}

void CVSTPlug::setParameter(int32_t index, float value) {
    if (CVSTParamAdapter* const param = FindParam(index)) param->SetValueFromHost(value);
}

float CVSTPlug::getParameter(int32_t index) {
    const CVSTParamAdapter* const param = FindParam(index);
    return param ? param->GetNormalizedValue() : 0;
}

// The base class sets the value and also reports it to the host for recording. An output that is
// not captured is only set, without that report.
void CVSTPlug::setParameterAutomated(int32_t index, float value) {
    if (!FindParam(index)) return;
    // What the filter computes is nothing to record, unless the user makes it so.
    if (IsOutput(index) && !IsOutputCaptured(internals_, index - inputParams_.GetCount()))
        setParameter(index, value);
    else
        AudioEffectX::setParameterAutomated(index, value);
}

void CVSTPlug::getParameterName(int32_t index, char* text) {
    const CVSTParamAdapter* const param = FindParam(index);
    Core::CCharString name(param ? param->GetInfo().GetName() : "Unknown");
    if (param && IsOutput(index)) name.Insert("OUT:", 0);
    CopyText(text, ParamTextSize, name);
}

void CVSTPlug::getParameterLabel(int32_t index, char* text) {
    const CVSTParamAdapter* const param = FindParam(index);
    CopyText(text, ParamTextSize, param ? param->GetInfo().GetUnit() : "");
}

// Parameter 0 is the bypass switch, which setBypass writes too, so its text comes from IsBypassed
// and not from the value formatter.
void CVSTPlug::getParameterDisplay(int32_t index, char* text) {
    const CVSTParamAdapter* const param = FindParam(index);
    if (!param)
        CopyText(text, ParamTextSize, "");
    else if (index == 0)
        CopyText(text, ParamTextSize, IsBypassed() ? "On" : "Off");
    else
        CopyText(text, ParamTextSize, GetValueText(param->GetInfo().GetValueToText(), param->GetValue()));
}

bool CVSTPlug::setBypass(bool onOff) {
    inputParams_.GetAt(0).SetValue(onOff ? 1 : 0);
    return true;
}

void CVSTPlug::getProgramName(char* name) { CopyText(name, ParamTextSize, "User Program"); }

bool CVSTPlug::getProgramNameIndexed(int32_t, int32_t, char* text) {
    return CopyText(text, ParamTextSize, "User Program");
}

// The size counts the closing NUL, which setChunk takes off again: 100 characters make 101 bytes.
// When saving fails the text is empty and the size is 1. The pointer leads into chunk_, so it
// holds only until the next getChunk or until resume() clears the text.
int32_t CVSTPlug::getChunk(void** data, bool) {
    Audio::Plugin::CStateDocument state;
    if (!SerializeState(state) || !state.SaveToText(chunk_)) chunk_.Clear();
    *data = const_cast<char*>(chunk_.GetString());
    return chunk_.GetLength() + 1;
}

int32_t CVSTPlug::setChunk(const void* data, int32_t byteSize, bool) {
    if (!data || byteSize <= 0) return 0;
    Audio::Plugin::CStateDocument state;
    const size_t length = static_cast<size_t>(byteSize) - 1;
    return state.LoadInPlace({static_cast<const char*>(data), length}) && DeserializeState(state);
}

bool CVSTPlug::SerializeState(Serialization::IWriteDataStream& stream) const {
    return internals_.SaveState(stream);
}

bool CVSTPlug::DeserializeState(const Serialization::IReadDataStream& stream) {
    struct CSilence {
        explicit CSilence(CVSTPlug& plugin) : plugin(plugin) { Notify(false); }
        ~CSilence() { Notify(true); }
        void Notify(bool notify) {
            for (int32_t i = 0; CVSTParamAdapter* const param = plugin.FindParam(i); ++i)
                param->SetHostNotification(notify);
        }
        CVSTPlug& plugin;
    };
    // Turns the notifications off for all parameters, outputs included, and on again when the
    // method is left, after LoadState has given its result. Without it, loaded values could reach
    // the host as if the user had moved the controls.
    const CSilence silence(*this);
    return internals_.LoadState(stream);
}

bool CVSTPlug::getEffectName(char* name) {
    return CopyText(name, EffectNameSize, internals_.GetProductInfo().GetFullName());
}

bool CVSTPlug::getVendorString(char* text) {
    return CopyText(text, ProductTextSize, internals_.GetProductInfo().GetManufacturer());
}

bool CVSTPlug::getProductString(char* text) {
    return CopyText(text, ProductTextSize, internals_.GetProductInfo().GetName());
}

int32_t CVSTPlug::getVendorVersion() { return GetVSTVersion(internals_.GetProductInfo().GetVersion()); }

VstPlugCategory CVSTPlug::getPlugCategory() {
    // By the product info's code; further ones are unknown.
    static constexpr VstPlugCategory categories[] = {
        kPlugCategAnalysis, kPlugCategMastering, kPlugCategEffect, kPlugCategMastering, kPlugCategEffect,
        kPlugCategEffect,   kPlugCategUnknown,   kPlugCategSynth,  kPlugCategGenerator};
    const uint32_t code = internals_.GetProductInfo().GetCategory();
    return code < std::size(categories) ? categories[code] : kPlugCategUnknown;
}

// Gives 1 for a listed ability and 0, which means "don't know", for others. The question about
// views comes first, as its answer is a number of its own and depends on there being an editor.
int32_t CVSTPlug::canDo(const char* text) {
    static constexpr const char* abilities[] = {
        "sizeWindow",       "conformsToWindowRules", "sendVstEvents",      "sendVstMidiEvent",
        "receiveVstEvents", "receiveVstMidiEvent",   "receiveVstTimeInfo", "bypass"};
    if (!text) return 0;
    if (EditorIsView && std::strcmp(text, "hasCockosViewAsConfig") == 0)
        return editor ? static_cast<int32_t>(0xbeef0000) : 0;
    return std::any_of(std::begin(abilities), std::end(abilities),
                       [text](const char* ability) { return std::strcmp(text, ability) == 0; });
}

// Packs a dotted version into one number, the first field times 1000 and the others as decimals
// behind it: 1.2.3 gives 1000 + 200 + 30 = 1230. Fields for which no digit is left are dropped.
int32_t GetVSTVersion(const char* version) {
    const Core::CCharString text(version);
    Core::CCharStringTokenizer fields(&text, '.');
    fields.First();
    int number = 0;
    if (!fields.IsDone()) fields.GetToken().ToInt(&number);
    int64_t result = int64_t{number} * 1000;

    // Leading zeros move a field's digits to the right, and so do the digits before the last one.
    int64_t unit = 100;
    for (fields.Next(); !fields.IsDone() && unit >= 1; fields.Next()) {
        const std::string_view field = fields.GetToken().GetString();
        const size_t zeros = std::min(field.find_first_not_of('0'), field.size());
        int value = 0;
        fields.GetToken().ToInt(&value);
        // Field 05 has one zero and a value of one digit, so places is 1 and scale 10: it adds 5 *
        // 100 / 10 = 50, and 1.05 gives 1050. Field 12 has places 1 as well and adds 120.
        const int places = static_cast<int>(zeros) - 1 + static_cast<int>(std::to_string(value).size());
        int64_t scale = 1;
        for (int i = 0; i < places; ++i)
            scale *= 10;
        result += value * unit / scale;
        // Moves on by the digits used: after 2 the unit is 10, after 12 it is 1. At 0 the loop
        // ends.
        unit = unit / 10 / scale;
    }
    return static_cast<int32_t>(result);
}

} // namespace BriskExt::VSTPlugin
