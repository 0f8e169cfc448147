#pragma once

#include "audio/Filter.h"

namespace Brisk::Audio::DSP {

// Takes every event and does nothing with it.
class CDummyMidiTarget : public virtual MIDI::IMIDITarget {
public:
    bool SendEvent(const MIDI::IConstMIDIEvent&) override { return true; }
    bool SendEvents(const Containers::IConstVector<MIDI::IConstMIDIEvent>&) override { return true; }
};

// Stands between the host's render call and the filter and switches between the two signals without clicks:
// the processed one and the dry one, which is the input delayed by the filter's latency.
//
// On the way to bypass the output fades from processed to dry, then the filter's input fades out, and from
// then on the filter only rings out. On the way back the same happens in reverse. A filter without latency
// switches at once. Filters that handle bypass themselves are called directly.
//
// Audio thread: SetBypass, Process, ProcessSilentInput and GetLatency. They allocate only for a block longer
// than any before, or when the latency rises. Init and SetFadeTime run while nothing is processed.
class CFilterBypassManager {
public:
    CFilterBypassManager() = default;
    CFilterBypassManager(const CFilterBypassManager&) = delete;
    CFilterBypassManager& operator=(const CFilterBypassManager&) = delete;
    virtual ~CFilterBypassManager() = default;

    // The filter is initialised and outlives its use here. A maximum below 1 means unknown.
    void Init(double sampleRate, IFilter& filter, int32_t maxBlockSize);
    // The length of each fade, which is never shorter than the latency. Call it after each Init.
    void SetFadeTime(double ms);

    void SetBypass(bool bypass);
    void Process(const CProcessContext& context);
    // For a block without signal at the inputs. True when the filter had to run.
    bool ProcessSilentInput(const CProcessContext& context);

    // Moves the inputs into the delay lines and returns the dry signal of the block.
    IAudioStreams& DelayDryPath(IAudioStreams& inputs, int32_t frames);
    // In samples, as of the last block.
    int32_t GetLatency() const { return latency_; }

private:
    enum class EState { InputFade, OutputCrossfade, Steady };

    bool Run(const CProcessContext& context, bool silent);
    bool RunFilter(const CProcessContext& context, bool silent);
    bool CrossfadeOutput(CProcessContext block, IAudioStreams& dry, bool silent);
    void FadeInput(CProcessContext block, const IAudioStreams& inputs);
    bool RingOut(CProcessContext block, bool silent);
    // A block without frames leaves a fade where it starts, so the end depends on the direction.
    bool IsFadeOver() const { return gain_ == (step_ < 0 ? 0.0f : 1.0f); }

    // While bypassed, events go straight to the output and the filter gets none.
    CProcessContext PassMIDI(const CProcessContext& context);
    IAudioStreams& SizeScratch(int32_t count, int32_t frames);
    int32_t CountInputs() const;
    int32_t CountOutputs() const;

    // What the filter writes or reads in the place of the host's buffers.
    CDynamicAudioStreams scratch_;
    // Per input: the last samples, as many as the latency, and the block behind them.
    CDynamicAudioStreams delayLines_;
    CoreUtilities::TCollection<MIDI::CMIDIEvent, MIDI::IConstMIDIEvent> noEvents_;
    CDummyMidiTarget noTarget_;
    IFilter* filter_ = nullptr;
    double sampleRate_ = 0;
    EState state_ = EState::Steady;
    // The weight of the processed signal in the output, or that of the input in what the filter gets.
    float gain_ = 0;
    // Per sample; negative towards bypass.
    float step_ = 0;
    bool processing_ = true;
    int32_t latency_ = 0;
};

} // namespace Brisk::Audio::DSP
