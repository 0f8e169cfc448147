/*
 * Passes a host's requests to one plug-in through the function pointers of its AEffect record.
 * Every call into the plug-in goes through VstGuard, so an exception comes back as 0, an empty
 * text or a silent block. effect_ is the only state: Close clears it, and requests then return
 * without touching the record.
 */
#include "sdk/vst2/HostedEffect.h"

#include "sdk/vst2/Guard.h"

namespace {

// Plug-ins write beyond the lengths that they are told.
constexpr size_t TextSize = 256;

constexpr int32_t MaxChannels = 1024;
// Of parameters or programs.
constexpr int32_t MaxEntries = 1 << 16;

int32_t GetMax(int32_t AEffect::*number) {
    const bool isOfChannels = number == &AEffect::numInputs || number == &AEffect::numOutputs;
    return isOfChannels ? MaxChannels : MaxEntries;
}

} // namespace

// More than MaxEntries parameters or programs are accepted, since Count cuts them: 100000 become
// 65536.
bool VstHostedEffect::IsUsable(const AEffect* effect) {
    return effect && effect->magic == kEffectMagic && effect->dispatcher && effect->setParameter &&
           effect->getParameter && effect->processReplacing && effect->numParams >= 0 &&
           effect->numPrograms >= 0 && effect->numInputs >= 0 && effect->numInputs <= MaxChannels &&
           effect->numOutputs >= 0 && effect->numOutputs <= MaxChannels;
}

int32_t VstHostedEffect::Count(int32_t AEffect::*number) const {
    return effect_ ? std::clamp(effect_->*number, 0, GetMax(number)) : 0;
}

void VstHostedEffect::Close() {
    // Goes out while effect_ is still set, as Send answers 0 without it.
    Send(effClose);
    effect_ = nullptr;
}

intptr_t VstHostedEffect::Send(int32_t opcode, int32_t index, intptr_t value, void* ptr,
                               float opt) const noexcept {
    if (!effect_) return 0;
    // The failure value sets the result type: a plain 0 would cut a pointer-sized answer to int.
    return VstGuard([&] { return effect_->dispatcher(effect_, opcode, index, value, ptr, opt); },
                    intptr_t{0});
}

std::string VstHostedEffect::GetText(int32_t opcode, int32_t index) const {
    char text[TextSize] = {};
    Send(opcode, index, 0, text);
    text[TextSize - 1] = 0;
    return text;
}

std::string_view VstHostedEffect::GetChunk(bool isPreset) const {
    void* data = nullptr;
    const intptr_t size = Send(effGetChunk, isPreset, 0, &data);
    // A negative size would turn into a huge size_t.
    if (!data || size < 1) return {};
    return {static_cast<const char*>(data), static_cast<size_t>(size)};
}

float VstHostedEffect::GetParameter(int32_t index) const noexcept {
    if (!effect_) return 0;
    return VstGuard([&] { return effect_->getParameter(effect_, index); }, 0.0f);
}

void VstHostedEffect::SetParameter(int32_t index, float value) const noexcept {
    if (!effect_) return;
    // setParameter returns nothing, so the comma supplies the result that VstGuard needs.
    VstGuard([&] { return effect_->setParameter(effect_, index, value), true; }, false);
}

void VstHostedEffect::Process(std::vector<float*>& inputs, std::vector<float*>& outputs,
                              int32_t frames) const noexcept {
    if (!effect_) return;
    const auto fits = [](int32_t count, const std::vector<float*>& channels) {
        return count <= static_cast<int32_t>(channels.size());
    };
    // With 2 output buffers for a plug-in of 4 outputs this is false: the plug-in is not called,
    // and the block is silent.
    const bool canProcess = fits(effect_->numInputs, inputs) && fits(effect_->numOutputs, outputs);
    VstGuardBlock(static_cast<int32_t>(outputs.size()), outputs.data(), frames, [&] {
        if (canProcess) effect_->processReplacing(effect_, inputs.data(), outputs.data(), frames);
        return canProcess;
    });
}
