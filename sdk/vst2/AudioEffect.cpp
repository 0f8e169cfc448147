#include "sdk/vst2/AudioEffect.h"

#include "sdk/vst2/Guard.h"

AudioEffect::AudioEffect(audioMasterCallback host, int32_t numPrograms, int32_t numParams) : host_(host) {
    cEffect.magic = kEffectMagic;
    cEffect.dispatcher = &Dispatch;
    // Old hosts look whether it is there.
    cEffect.process = &Process;
    cEffect.processReplacing = &Process;
    cEffect.setParameter = &SetParameter;
    cEffect.getParameter = &GetParameter;
    cEffect.numPrograms = numPrograms;
    cEffect.numParams = numParams;
    cEffect.ioRatio = 1;
    cEffect.version = 1;
    cEffect.object = this;
}

void AudioEffect::setParameterAutomated(int32_t index, float value) {
    setParameter(index, value);
    callHost(audioMasterAutomate, index, 0, nullptr, value);
}

void AudioEffect::setEditor(std::unique_ptr<AEffEditor> newEditor) {
    editor = std::move(newEditor);
    if (editor)
        cEffect.flags |= effFlagsHasEditor;
    else
        cEffect.flags &= ~effFlagsHasEditor;
}

intptr_t AudioEffect::callHost(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) {
    const audioMasterCallback host = host_;
    return host ? host(&cEffect, opcode, index, value, ptr, opt) : 0;
}

intptr_t AudioEffect::Dispatch(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr,
                               float opt) noexcept {
    return VstGuard([&] { return Get(effect).dispatcher(opcode, index, value, ptr, opt); }, intptr_t{0});
}

void AudioEffect::Process(AEffect* effect, float** inputs, float** outputs, int32_t frames) noexcept {
    VstGuardBlock(effect->numOutputs, outputs, frames,
                  [&] { return Get(effect).processReplacing(inputs, outputs, frames), true; });
}

void AudioEffect::SetParameter(AEffect* effect, int32_t index, float value) noexcept {
    VstGuard([&] { return Get(effect).setParameter(index, value), true; }, false);
}

float AudioEffect::GetParameter(AEffect* effect, int32_t index) noexcept {
    return VstGuard([&] { return Get(effect).getParameter(index); }, 0.0f);
}

intptr_t AudioEffect::dispatcher(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) {
    const auto text = static_cast<char*>(ptr);
    switch (opcode) {
    case effOpen:
        open();
        return 0;
    case effClose:
        close();
        end();
        return 1;
    case effSetProgram:
        setProgram(static_cast<int32_t>(value));
        return 0;
    case effGetProgram:
        return getProgram();
    case effSetProgramName:
        setProgramName(text);
        return 0;
    case effGetProgramName:
        getProgramName(text);
        return 0;
    case effGetParamLabel:
        getParameterLabel(index, text);
        return 0;
    case effGetParamDisplay:
        getParameterDisplay(index, text);
        return 0;
    case effGetParamName:
        getParameterName(index, text);
        return 0;
    case effSetSampleRate:
        setSampleRate(opt);
        return 0;
    case effSetBlockSize:
        setBlockSize(static_cast<int32_t>(value));
        return 0;
    case effMainsChanged:
        value ? resume() : suspend();
        return 0;
    case effGetChunk:
        return getChunk(static_cast<void**>(ptr), index != 0);
    case effSetChunk:
        return setChunk(ptr, static_cast<int32_t>(value), index != 0);
    case effEditGetRect:
        return editor && editor->getRect(static_cast<ERect**>(ptr));
    case effEditOpen:
        return editor && editor->open(ptr);
    case effEditClose:
        if (editor) editor->close();
        return 0;
    case effEditIdle:
        if (editor) editor->idle();
        return 0;
    case effEditKeyDown:
        return editor && editor->onKeyDown(index, static_cast<int32_t>(value), static_cast<int32_t>(opt));
    case effEditKeyUp:
        return editor && editor->onKeyUp(index, static_cast<int32_t>(value), static_cast<int32_t>(opt));
    case effSetEditKnobMode:
        return editor && editor->setKnobMode(static_cast<int32_t>(value));
    default:
        return 0;
    }
}

void AudioEffectX::resume() {
    if (canDo("receiveVstMidiEvent") == 1) callHost(audioMasterWantMidi, 0, 1);
}

VstPlugCategory AudioEffectX::getPlugCategory() {
    return cEffect.flags & effFlagsIsSynth ? kPlugCategSynth : kPlugCategUnknown;
}

const VstTimeInfo* AudioEffectX::getTimeInfo(int32_t wantedFields) {
    return reinterpret_cast<const VstTimeInfo*>(callHost(audioMasterGetTime, 0, wantedFields));
}

int32_t AudioEffectX::canHostDo(const char* text) {
    return static_cast<int32_t>(callHost(audioMasterCanDo, 0, 0, const_cast<char*>(text)));
}

intptr_t AudioEffectX::dispatcher(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) {
    const auto text = static_cast<char*>(ptr);
    switch (opcode) {
    case effProcessEvents:
        return processEvents(static_cast<const VstEvents*>(ptr));
    case effCanBeAutomated:
        return canParameterBeAutomated(index);
    case effGetProgramNameIndexed:
        return getProgramNameIndexed(static_cast<int32_t>(value), index, text);
    case effGetInputProperties:
        return getInputProperties(index, static_cast<VstPinProperties*>(ptr));
    case effGetOutputProperties:
        return getOutputProperties(index, static_cast<VstPinProperties*>(ptr));
    case effGetPlugCategory:
        return getPlugCategory();
    case effSetSpeakerArrangement:
        return setSpeakerArrangement(reinterpret_cast<const VstSpeakerArrangement*>(value),
                                     static_cast<const VstSpeakerArrangement*>(ptr));
    case effSetBypass:
        return setBypass(value != 0);
    case effGetEffectName:
        return getEffectName(text);
    case effGetVendorString:
        return getVendorString(text);
    case effGetProductString:
        return getProductString(text);
    case effGetVendorVersion:
        return getVendorVersion();
    case effCanDo:
        return canDo(text);
    case effGetTailSize:
        return getGetTailSize();
    case effGetVstVersion:
        return kVstVersion;
    case effGetNumMidiInputChannels:
        return getNumMidiInputChannels();
    case effGetNumMidiOutputChannels:
        return getNumMidiOutputChannels();
    default:
        return AudioEffect::dispatcher(opcode, index, value, ptr, opt);
    }
}
