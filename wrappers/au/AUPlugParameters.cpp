/*
 * Serves the host's parameter calls by passing them on to the adapters, which turn values from 0
 * to 1 into plain ones and back. One row of ids covers the inputs first and then the outputs, with
 * the bypass at 0. A set goes to the base class first and reaches the adapter only if that
 * accepted it; a get takes the base class's number and corrects it from the adapter. The bypass is
 * also a switch in the base class, so a change on either side is carried over to the other.
 */
#include "platform/macos/CFText.h"
#include "wrappers/au/AUPlug.h"

#include <cmath>

namespace BriskExt::AUPlugin {

using namespace Brisk;

// With 3 inputs and 2 outputs, id 2 is the last input, id 3 the first output, and id 5 gives null.
// The check comes before the cast, so a huge id can't become a negative index.
CAUParamAdapter* CAUPlug::FindParam(AudioUnitParameterID id) {
    if (id >= CountParams()) return nullptr;
    const auto index = static_cast<int32_t>(id);
    const int32_t inputs = inputParams_.GetCount();
    return index < inputs ? &inputParams_.GetAt(index) : &outputParams_.GetAt(index - inputs);
}

// The range that the user gives a controller bends the host's, too, so the same value may have got another
// number since the host last had it.
OSStatus CAUPlug::GetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                               Float32& value) {
    const OSStatus result = AUMIDIEffectBase::GetParameter(id, scope, element, value);
    if (result != noErr || scope != kAudioUnitScope_Global) return result;
    const CAUParamAdapter& param = *FindParam(id);
    // Compared as plain values, so the host gets back the very number it set as long as that still
    // means the same.
    if (param.ToPlainValue(value) != param.GetValue()) value = param.GetNormalizedValue();
    return result;
}

OSStatus CAUPlug::SetParameter(AudioUnitParameterID id, AudioUnitScope scope, AudioUnitElement element,
                               Float32 value, UInt32 offset) {
    // NaN compares as false with any number, so a limit made of comparisons can let it through.
    if (std::isnan(value)) return kAudioUnitErr_InvalidParameterValue;
    const OSStatus result = AUMIDIEffectBase::SetParameter(id, scope, element, value, offset);
    if (result != noErr || scope != kAudioUnitScope_Global) return result;
    FindParam(id)->SetValueFromHost(value);
    // Otherwise a bypass by the host's switch could not be ended by the parameter.
    if (id == 0 && IsBypassParamOn() != ShouldBypassEffect()) {
        // The base class's method, as the override would write the parameter once more.
        AUMIDIEffectBase::SetBypassEffect(IsBypassParamOn());
        PropertyChanged(kAudioUnitProperty_BypassEffect, kAudioUnitScope_Global, 0);
    }
    return result;
}

void CAUPlug::SetBypassEffect(bool bypass) {
    // The switch comes first: should the parameter's change come back through SetParameter, both
    // agree already and nothing more happens.
    AUMIDIEffectBase::SetBypassEffect(bypass);
    inputParams_.GetAt(0).SetValue(bypass ? 1 : 0);
}

OSStatus CAUPlug::GetParameterInfo(AudioUnitScope scope, AudioUnitParameterID id,
                                   AudioUnitParameterInfo& info) {
    info = {};
    info.flags = kAudioUnitParameterFlag_IsReadable | kAudioUnitParameterFlag_CanRamp |
                 kAudioUnitParameterFlag_IsHighResolution | kAudioUnitParameterFlag_ValuesHaveStrings;
    if (outputParams_.GetCount() > 0) info.flags |= kAudioUnitParameterFlag_IsElementMeta;
    const CAUParamAdapter* const param = scope == kAudioUnitScope_Global ? FindParam(id) : nullptr;
    if (!param) return kAudioUnitErr_InvalidParameter;
    info.flags |= kAudioUnitParameterFlag_IsWritable;

    const auto& description = param->GetInfo();
    const bool isOutput = static_cast<int32_t>(id) >= inputParams_.GetCount();
    Core::CCharString name(description.GetName());
    if (isOutput) name.Insert("OUT:", 0);
    // The record was cleared, so the last byte stays zero and a name that is too long is cut.
    std::strncpy(info.name, name.GetString(), sizeof info.name - 1);
    info.cfNameString = MakeText(name);
    // The second flag leaves it to the host to release the name.
    if (info.cfNameString)
        info.flags |= kAudioUnitParameterFlag_HasCFNameString | kAudioUnitParameterFlag_CFNameRelease;
    if (description.GetType() == DataModel::Objects::EParamType::Boolean) {
        info.unit = kAudioUnitParameterUnit_Boolean;
    } else {
        // The text of a value has its unit.
        info.unit = kAudioUnitParameterUnit_CustomUnit;
        info.unitName = MakeText("");
    }
    // The minimum is still 0 from the clearing.
    info.maxValue = 1;
    info.defaultValue = param->ToNormalizedValue(initialValues_[id]);
    return noErr;
}

CFStringRef CAUPlug::CopyStringFromValue(AudioUnitParameterID id, const Float32* value) {
    const CAUParamAdapter* const param = FindParam(id);
    if (!param) return nullptr;
    const auto& info = param->GetInfo();
    // Without a value, the text is that of the current one. A text of "50" and a unit of "%" give
    // "50 %".
    Core::CCharString text =
        GetValueText(info.GetValueToText(), value ? param->ToPlainValue(*value) : param->GetValue());
    if (info.GetUnit() && *info.GetUnit()) {
        text.Append(" ");
        text.Append(info.GetUnit());
    }
    return MakeText(text);
}

bool CAUPlug::ValueFromString(AudioUnitParameterID id, CFStringRef text, Float32& value) {
    const CAUParamAdapter* const param = FindParam(id);
    std::string typed;
    double plain = 0;
    if (!param || !ReadText(text, typed) ||
        !param->GetInfo().GetValueToText().TextToValue(typed.c_str(), plain))
        return false;
    // Written only on success; a text that can't be read leaves it as it was.
    value = param->ToNormalizedValue(plain);
    return true;
}

} // namespace BriskExt::AUPlugin
