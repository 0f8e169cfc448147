#include "hosting/MultiChannelDelay.h"

#include "audio/StreamSamples.h"

namespace Brisk::Audio::DSP {

void CMultiChannelDelay::Prepare(int32_t delay, int32_t channels) {
    if (channels >= 0) lines_.resize(static_cast<size_t>(channels));
    preparedDelay_ = std::clamp(delay, 0, MaxDelay);
    for (CLine& line : lines_) {
        if (line.GetCount() < preparedDelay_) line.SetCount(preparedDelay_);
        line.Clear();
    }
}

void CMultiChannelDelay::SetDelay(int32_t delay) {
    delay_ = std::clamp(delay, 0, MaxDelay);
    for (CLine& line : lines_)
        if (line.GetCount() < delay_ || delay_ > preparedDelay_) line.SetCount(delay_);
}

int32_t CMultiChannelDelay::CountChannels(const IAudioStreams& streams) const {
    return std::min(streams.GetCount(), static_cast<int32_t>(lines_.size()));
}

void CMultiChannelDelay::Delay(CLine& line, const IAudioStream& input, IAudioStream& output,
                               int32_t frames) const {
    if (delay_ < 1) {
        Record(line, input, frames);
        CopyAudioStream(input, output, frames);
        return;
    }
    CInputSamples in(input);
    COutputSamples out(output);
    for (int32_t i = 0; i < frames; ++i) {
        const float sample = in.Next();
        out.Next() = line.Push(sample, delay_);
    }
}

void CMultiChannelDelay::Record(CLine& line, const IAudioStream& input, int32_t frames) {
    CInputSamples in(input);
    for (int32_t i = 0; i < frames; ++i)
        line.Push(in.Next());
}

bool CMultiChannelDelay::Process(const CProcessContext& context) {
    if (!context.inputs) return Flush(context);
    if (!context.outputs) return false;
    flushed_ = 0;
    for (int32_t i = 0; i < CountChannels(*context.outputs); ++i) {
        IAudioStream& output = context.outputs->GetAt(i);
        if (i < context.inputs->GetCount())
            Delay(lines_[static_cast<size_t>(i)], context.inputs->GetAt(i), output, context.frames);
        else
            output.SetSilent(true);
    }
    return true;
}

bool CMultiChannelDelay::Flush(const CProcessContext& context) {
    const int32_t count = context.outputs ? CountChannels(*context.outputs) : 0;
    const CEmptyStream silence(context.frames);
    for (int32_t i = 0; i < count; ++i)
        Delay(lines_[static_cast<size_t>(i)], silence, context.outputs->GetAt(i), context.frames);
    if (count < 1 || flushed_ >= delay_) return false;
    flushed_ += context.frames;
    return true;
}

void CMultiChannelDelay::Write(const CProcessContext& context) {
    if (!context.inputs) return;
    flushed_ = 0;
    const int32_t count =
        context.outputs ? std::min(CountChannels(*context.outputs), context.inputs->GetCount()) : 0;
    for (int32_t i = 0; i < count; ++i)
        Record(lines_[static_cast<size_t>(i)], context.inputs->GetAt(i), context.frames);
}

bool CMultiChannelDelay::ProcessBypass(const CProcessContext& context, int32_t latency, bool bypassed) {
    SetDelay(latency);
    if (bypassed)
        Process(context);
    else
        Write(context);
    return bypassed;
}

} // namespace Brisk::Audio::DSP
