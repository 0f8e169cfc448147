/*
 * Takes an instance through one block of the host: the bypass manager processes under the lock of
 * CProcessing, then the block is ended and its variations are committed. Outputs are brought up to
 * date in a step of their own, once their sync is due.
 */
#include "audio/plugin/HostBlock.h"

namespace Brisk::Audio::Plugin {

namespace {

// Nothing above this is silence.
constexpr float SilenceThreshold = 1e-10f;

} // namespace

bool AreInputsSilent(const DSP::IConstAudioStreams& inputs) {
    return inputs.GetCount() > 0 && DSP::AreStreamsSilent(inputs, SilenceThreshold);
}

void ProcessHostBlock(CAudioPluginInternalsBase& internals, DSP::CProcessContext context, bool isSilent) {
    DSP::CFilterPropertiesVariations* const variations = internals.GetBlockVariations(context.frames);
    if (!context.variations) context.variations = variations;
    {
        // The inner braces give the lock back before EndBlock and Commit run.
        const CProcessing processing(internals);
        if (isSilent)
            internals.GetBypassManager().ProcessSilentInput(context);
        else
            internals.GetBypassManager().Process(context);
    }
    internals.EndBlock(context.frames);
    // Committed even when the context brought variations of its own, which only replaced these for
    // the processing.
    if (variations) variations->Commit();
}

bool UpdateDueOutputs(CAudioPluginInternalsBase& internals) {
    DSP::IOutputDataSync& sync = internals.GetOutputDataSync();
    if (!sync.IsDue()) {
        internals.RetryOutputObjects();
        return false;
    }
    sync.Reset();
    const CProcessing processing(internals);
    internals.GetFilter()->UpdateOutputs();
    return true;
}

bool IsOutputCaptured(const CAudioPluginInternalsBase& internals, int32_t output) {
    const IOutputParams& params = internals.GetPrivateOutputParams();
    // An index past the end counts as not captured; a negative one must not be passed.
    return output < params.GetCount() && params.GetAt(output).IsCaptured();
}

} // namespace Brisk::Audio::Plugin
