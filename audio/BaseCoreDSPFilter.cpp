/*
 * Drives a filter through setup, parameter changes, blocks with input and blocks of silence,
 * calling the hooks that a product overrides. Init has to come first, as it sets the configuration
 * and channel counts. Process and ProcessIdle share a count of silent samples: the former sets it
 * to 0, the latter adds to it and compares it with the tail to decide whether DoProcess still
 * runs.
 */
#include "audio/BaseCoreDSPFilter.h"

#include <algorithm>
#include <limits>

namespace Brisk::Audio::DSP {

void CBaseCoreDSPFilter::Init(const CFilterInitInfo& info, double sampleRate) {
    ioConfigIndex_ = info.ioConfigIndex;
    const auto inUse = [](int32_t asked, int32_t offered) {
        return asked < 0 ? offered : std::min(asked, offered);
    };
    // Reads ioConfigIndex_, which must be stored by now. A negative request takes all channels
    // offered; 6 asked of 2 offered gives 2.
    const IIOConfiguration& configuration = GetCurrentIOConfiguration();
    inputChannels_ = inUse(info.inputChannels, configuration.GetInputs().GetCount());
    outputChannels_ = inUse(info.outputChannels, configuration.GetOutputs().GetCount());
    sampleRate_ = sampleRate;
    OnInit(info);
    // Follows OnInit, so that OnInputParamsChanged finds what the filter allocated there.
    if (info.resetToDefaults) {
        CFilterProperties defaults;
        defaults.ResetToDefaults(*this);
        SetInputProperties(defaults);
    }
    idleSamples_ = 0;
    OnReset();
}

void CBaseCoreDSPFilter::SetInputProperties(const IConstFilterProperties& properties) {
    if (HasChanges(properties, PropertyParam)) OnInputParamsChanged(properties.GetParamValues());
}

const IIOConfiguration& CBaseCoreDSPFilter::GetCurrentIOConfiguration() const {
    const IProcessInfo& info = GetProcessInfo();
    const auto& configurations = info.GetIOConfigurations();
    const bool listed = ioConfigIndex_ >= 0 && ioConfigIndex_ < configurations.GetCount();
    // An index outside the list, such as the initial -1, falls back to the process info, itself a
    // configuration.
    return listed ? configurations.GetAt(ioConfigIndex_) : info;
}

void CBaseCoreDSPFilter::Process(const CProcessContext& context) {
    idleSamples_ = 0;
    if (context.inputs && context.outputs)
        PreProcess(*context.inputs, *context.outputs, context.frames, context.variations);
    DoProcess(context);
}

bool CBaseCoreDSPFilter::ProcessIdle(const CProcessContext& context) {
    if (!context.outputs) return false;
    if (IsRungOut()) {
        SkipBlock(context);
        return false;
    }
    // With a tail of 1000 and blocks of 512, the count goes to 512, then 1024, and the third idle
    // block is skipped.
    CountIdle(context.frames);
    CEmptyStreams silence(GetCurrentIOConfiguration().GetInputs().GetCount(), context.frames);
    PreProcess(silence, *context.outputs, context.frames, context.variations);
    CProcessContext silent = context;
    silent.inputs = &silence;
    DoProcess(silent);
    return true;
}

bool CBaseCoreDSPFilter::IsRungOut() {
    const int32_t tail = GetTailSize();
    // A negative tail never rings out; a tail of 0 has done so at the first idle block.
    return tail >= 0 && idleSamples_ >= tail && !ProcessWhenIdle();
}

// The values reach the filter here, since DoProcess does not run to read them.
void CBaseCoreDSPFilter::SkipBlock(const CProcessContext& context) {
    if (context.variations) SetInputProperties(context.variations->GetStartProperties());
    OnSkipSamples(context.frames);
    ClearAudioStreams(*context.outputs);
    CountIdle(context.frames);
    // The end values come last, so that the next block starts from them.
    if (context.variations) SetInputProperties(context.variations->GetEndProperties());
}

void CBaseCoreDSPFilter::CountIdle(int32_t frames) {
    // Stops adding before the sum could overflow, as idling may go on without end.
    if (idleSamples_ < std::numeric_limits<int64_t>::max() - frames) idleSamples_ += frames;
}

void CBaseCoreDSPFilter::UpdateOutputs() {
    OnUpdateOutputs();
    OnOutputsUpdated();
}

} // namespace Brisk::Audio::DSP
