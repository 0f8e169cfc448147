/*
 * Renders each block through the filter or past it and moves between the two in stages. Init sizes
 * the buffers from the filter's channel layout and latency, and SetFadeTime then derives the step
 * of a fade. SetBypass only flips the target and the direction. Run does the work unless the
 * filter handles bypass itself: it feeds the delay lines and picks a stage by state_ and
 * processing_, and the stage moves state_ on once gain_ has reached its end.
 */
#include "audio/FilterBypassManager.h"

#include "audio/FlushDenormals.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Brisk::Audio::DSP {

void CFilterBypassManager::Init(double sampleRate, IFilter& filter, int32_t maxBlockSize) {
    // CountInputs and CountOutputs go through filter_, so it is set before anything is sized.
    filter_ = &filter;
    filter.SetBypass(!processing_);
    sampleRate_ = sampleRate;
    latency_ = filter.GetLatency();

    const int32_t frames = std::max(maxBlockSize, 0);
    SizeScratch(std::max(CountInputs(), CountOutputs()), frames);
    delayLines_.SetSize(CountInputs());
    for (CDynamicAudioStream& line : delayLines_.GetItems()) {
        // Room for the latency and the largest block, cleared so that the dry path starts with
        // silence.
        line.SetLength(std::max(latency_, 0) + frames);
        ClearAudioStream(line, line.GetLength());
    }

    state_ = EState::Steady;
    gain_ = processing_ ? 1.0f : 0.0f;
}

void CFilterBypassManager::SetFadeTime(double ms) {
    if (!(sampleRate_ > 0 && ms > 0)) {
        step_ = 0;
        state_ = EState::Steady;
        return;
    }
    const float byTime = static_cast<float>(1.0 / (0.001f * ms * sampleRate_));
    // The smaller step wins: 10 ms at 48000 Hz would be 480 samples, but a latency of 1000 makes
    // it 1/1000 per sample. Without latency this is 0, so step_ is 0 as well and SetBypass starts
    // no fade.
    const float byLatency = latency_ > 0 ? 1.0f / static_cast<float>(latency_) : 0.0f;
    step_ = std::min(byTime, byLatency);
    if (!processing_) step_ = -step_;
}

void CFilterBypassManager::SetBypass(bool bypass) {
    if (filter_) filter_->SetBypass(bypass);
    if (processing_ == !bypass) return;
    processing_ = !bypass;
    // A fade that is under way turns round.
    step_ = -step_;
    // During a fade state_ and gain_ stay as they are, so one that has come to 0.4 goes back from
    // 0.4. Only a switch from Steady picks a first stage.
    if (step_ == 0 || state_ != EState::Steady) return;
    state_ = bypass ? EState::OutputCrossfade : EState::InputFade;
    gain_ = bypass ? 1.0f : 0.0f;
    step_ = std::copysign(step_, bypass ? -1.0f : 1.0f);
}

void CFilterBypassManager::Process(const CProcessContext& context) {
    if (filter_) Run(context, false);
}

bool CFilterBypassManager::ProcessSilentInput(const CProcessContext& context) {
    return filter_ && Run(context, true);
}

bool CFilterBypassManager::Run(const CProcessContext& context, bool silent) {
    const CFlushDenormals flush;
    if (filter_->HandlesBypass()) return RunFilter(context, silent);
    latency_ = filter_->GetLatency();

    CEmptyStreams silence(1, context.frames);
    const bool hasInput = !silent && context.inputs && context.inputs->GetCount() > 0;
    IAudioStreams& inputs = hasInput ? *context.inputs : silence;
    // Needed during normal processing too: the delay lines must already hold the latest input when
    // a switch begins.
    IAudioStreams* dry = &DelayDryPath(inputs, context.frames);
    if (dry->GetCount() == 0) dry = &silence;

    CProcessContext block = PassMIDI(context);
    if (state_ == EState::OutputCrossfade) return CrossfadeOutput(block, *dry, silent);
    // In silence the input fade waits. Its dry output would mute a filter that plays without any input.
    if (processing_ && (silent || state_ == EState::Steady)) return RunFilter(block, silent);

    bool ran = true;
    if (state_ == EState::InputFade && !silent)
        FadeInput(block, inputs);
    else
        ran = RingOut(block, silent);
    // Both branches above let the filter write to scratch_, so the host hears only the dry signal
    // here.
    if (context.outputs) CopyAudioStreamsSpread(*dry, *context.outputs, context.frames);
    return ran;
}

bool CFilterBypassManager::RunFilter(const CProcessContext& context, bool silent) {
    if (silent) return filter_->ProcessIdle(context);
    filter_->Process(context);
    return true;
}

bool CFilterBypassManager::CrossfadeOutput(CProcessContext block, IAudioStreams& dry, bool silent) {
    CEmptyStreams nowhere(0, block.frames);
    IAudioStreams& outputs = block.outputs ? *block.outputs : nowhere;
    // The filter renders beside the host's buffers, because the crossfade needs its result and the
    // dry signal at the same time.
    block.outputs = &SizeScratch(CountOutputs(), block.frames);
    const bool ran = RunFilter(block, silent);
    CrossfadeAudioStreams(dry, scratch_, outputs, block.frames, gain_, -1, step_);
    if (!IsFadeOver()) return ran;
    // Towards bypass the output is now all dry, and the input starts to fade from full weight. On
    // the way back the switch is complete.
    state_ = step_ < 0 ? EState::InputFade : EState::Steady;
    if (state_ == EState::InputFade) gain_ = 1;
    return ran;
}

// The filter works in place on scratch_, hence the room for the larger of both channel counts. Its
// result is not heard in this stage. On the way back the fade lasts at least as long as the
// latency it was set for, which gives the filter time to put out the returning input before the
// crossfade brings it in.
void CFilterBypassManager::FadeInput(CProcessContext block, const IAudioStreams& inputs) {
    IAudioStreams& faded = SizeScratch(std::max(CountInputs(), CountOutputs()), block.frames);
    CrossfadeAudioStreams(CEmptyStreams(1, block.frames), inputs, faded, block.frames, gain_, -1, step_);
    block.inputs = &faded;
    block.outputs = &faded;
    filter_->Process(block);
    if (!IsFadeOver()) return;
    state_ = step_ < 0 ? EState::Steady : EState::OutputCrossfade;
    if (state_ == EState::OutputCrossfade) gain_ = 0;
}

bool CFilterBypassManager::RingOut(CProcessContext block, bool silent) {
    // Without inputs the filter gets nothing new and plays out what it still holds.
    if (!silent) block.inputs = nullptr;
    block.outputs = &SizeScratch(CountOutputs(), block.frames);
    return filter_->ProcessIdle(block);
}

IAudioStreams& CFilterBypassManager::DelayDryPath(IAudioStreams& inputs, int32_t frames) {
    if (latency_ < 1) return inputs;
    for (int32_t i = 0; i < delayLines_.GetCount(); ++i) {
        CDynamicAudioStream& line = delayLines_.GetAt(i);
        // The old length still tells how long the last block was, so this comes before SetLength.
        // With a latency of 3 and blocks of 4 the line holds 7 samples: 4 have passed, samples 4
        // to 6 move to the front, and the new block goes to 3 to 6. Read from 0, the input comes
        // out 3 samples late.
        const int32_t passed = line.GetLength() - latency_;
        if (float* samples = line.GetDataForWrite(); passed > 0)
            std::memmove(samples, samples + passed, sizeof(float) * static_cast<size_t>(latency_));
        line.SetLength(latency_ + frames);
        CAudioStream newest(line.GetDataForWrite() + latency_, frames);
        if (i < inputs.GetCount())
            CopyAudioStream(inputs.GetAt(i), newest, frames);
        else
            ClearAudioStream(newest, frames);
    }
    return delayLines_;
}

IAudioStreams& CFilterBypassManager::SizeScratch(int32_t count, int32_t frames) {
    // All stages share this one buffer, so its content counts only within the block.
    scratch_.GetItems().SetSize(count, false);
    for (CDynamicAudioStream& stream : scratch_.GetItems())
        stream.SetLength(frames);
    return scratch_;
}

CProcessContext CFilterBypassManager::PassMIDI(const CProcessContext& context) {
    CProcessContext block = context;
    // processing_ flips in SetBypass, so with a MIDI output present events change their route at
    // once, while the audio is still fading.
    if (processing_ || !context.midiOutput) return block;
    if (context.midiEvents) context.midiOutput->SendEvents(*context.midiEvents);
    block.midiEvents = &noEvents_;
    block.midiOutput = &noTarget_;
    return block;
}

int32_t CFilterBypassManager::CountInputs() const {
    return filter_->GetCurrentIOConfiguration().GetInputs().GetCount();
}

int32_t CFilterBypassManager::CountOutputs() const {
    return filter_->GetCurrentIOConfiguration().GetOutputs().GetCount();
}

} // namespace Brisk::Audio::DSP
