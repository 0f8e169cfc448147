/*
 * A small filter with a predictable output for the tests. Initialisation gives each output channel
 * a ring buffer, and DoProcess runs the channels through them one after the other, from a common
 * position that moves on once per block. The gain comes from the block's variations if there are
 * some, and otherwise keeps its last value. Public counters let tests see whether the filter was
 * run or skipped.
 */
#pragma once

#include "audio/BaseCoreDSPFilter.h"

#include <algorithm>
#include <vector>

namespace Brisk::Audio::DSP {

// Delays its channels by the latency and multiplies them with the parameter "Gain", sample by sample. Sends
// each MIDI event on, and counts how it was called.
class CDelayFilter : public CBaseCoreDSPFilter {
public:
    // Input i feeds output i, and an output without a matching input gets silence, so zero inputs
    // make an instrument. A tail of -1 never runs out.
    explicit CDelayFilter(int32_t latency = 0, int32_t tail = 0, int32_t inputs = 2, int32_t outputs = 2)
        : processInfo_(inputs, outputs) {
        latency_ = latency;
        tailSize_ = tail;
        inputParams_.SetSize(1);
        inputParams_.GetAt(0).SetName("Gain");
        inputParams_.GetAt(0).SetMax(2);
        inputParams_.GetAt(0).SetDefault(1);
        inputStrings_.SetSize(1);
        inputStrings_.GetAt(0).SetDefaultValue("start");
    }

    // The copy takes the delay lines and counters along, and it belongs to the caller.
    IFilter* Clone() const override { return new CDelayFilter(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override { return productInfo_; }
    const IProcessInfo& GetProcessInfo() const override { return processInfo_; }

    int runs = 0;
    int skippedFrames = 0;
    int events = 0;
    double gain = 1;

protected:
    void OnInit(const CFilterInitInfo&) override {
        // One place more than the latency, because a sample is written before the oldest is read.
        // With latency 0 the single place returns what was just written.
        lines_.assign(static_cast<size_t>(outputChannels_),
                      std::vector<float>(static_cast<size_t>(latency_) + 1));
    }
    void OnReset() override {
        for (auto& line : lines_)
            std::fill(line.begin(), line.end(), 0.0f);
    }
    void OnInputParamsChanged(const IConstParamsValues& values) override { gain = values.GetValue(0); }
    void OnSkipSamples(int32_t frames) override { skippedFrames += frames; }

    void DoProcess(const CProcessContext& context) override {
        ++runs;
        double increment = 0;
        if (context.variations) {
            const auto& ramps = context.variations->GetVariations(PropertyParam);
            gain = context.variations->GetStartProperties().GetParamValues().GetValue(0);
            // An empty list means that nothing ramps, and the increment stays 0.
            if (ramps.GetCount() > 0) increment = ramps.GetAt(0).GetValue(0);
        }
        for (int32_t i = 0; i < outputChannels_; ++i)
            Delay(context.inputs && i < context.inputs->GetCount() ? &context.inputs->GetAt(i) : nullptr,
                  context.outputs->GetAt(i), context.frames, increment, lines_[static_cast<size_t>(i)]);
        // Takes the exact end value, so that rounding in the ramp does not build up and later
        // blocks without variations go on from here.
        if (context.variations) gain = context.variations->GetEndProperties().GetParamValues().GetValue(0);
        // Latencies that a test sets meanwhile count from the next initialisation on.
        if (!lines_.empty()) position_ = (position_ + static_cast<size_t>(context.frames)) % lines_[0].size();
        if (!context.midiEvents) return;
        // Whoever passes midiEvents must set midiOutput too.
        for (int32_t i = 0; i < context.midiEvents->GetCount(); ++i, ++events)
            context.midiOutput->SendEvent(context.midiEvents->GetAt(i));
    }

private:
    // Const, and working on a copy of the position, so that all channels of a block start at the
    // same place.
    void Delay(const IAudioStream* input, IAudioStream& output, int32_t frames, double increment,
               std::vector<float>& line) const {
        const float* in = input ? input->GetData() : nullptr;
        float* out = output.GetDataForWrite();
        size_t position = position_;
        for (int32_t n = 0; n < frames; ++n) {
            // The input is read before the output of the same frame is written, so both may share
            // a buffer. With latency 2 the line has 3 places: frame 5 goes to place 2, and place 0
            // still holds frame 3.
            line[position] = in ? in[n * input->GetStride()] : 0.0f;
            position = (position + 1) % line.size();
            if (out) out[n * output.GetStride()] = line[position] * static_cast<float>(gain + increment * n);
        }
    }

    CFilterProductInfo productInfo_{"", "Delay", "1", "", "", 2, ""};
    CProcessInfo processInfo_;
    std::vector<std::vector<float>> lines_;
    size_t position_ = 0;
};

} // namespace Brisk::Audio::DSP
