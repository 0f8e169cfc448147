// What the framework adds to one stereo block, beside copying its samples.
#include "audio/BaseCoreDSPFilter.h"
#include "audio/FilterBypassManager.h"

#include <benchmark/benchmark.h>
#include <cstring>

namespace {

using namespace Brisk::Audio::DSP;

// Brings no processing code of its own, so that the time measured is mostly that of the code
// around a filter. The latency is set before Init and the manager see the filter.
class CIdleFilter : public CBaseCoreDSPFilter {
public:
    explicit CIdleFilter(int32_t latency) {
        latency_ = latency;
        inputParams_.SetSize(3);
    }
    IFilter* Clone() const override { return new CIdleFilter(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override { return productInfo_; }
    const IProcessInfo& GetProcessInfo() const override { return processInfo_; }

private:
    CFilterProductInfo productInfo_{"", "", "", "", "", 0, ""};
    CProcessInfo processInfo_{2, 2};
};

// All that happens in a render call: wrap the buffers, look for silence, work out a changed parameter,
// process, commit. Arguments: frames, latency.
void ProcessBlock(benchmark::State& state) {
    const auto frames = static_cast<int32_t>(state.range(0));
    CIdleFilter filter(static_cast<int32_t>(state.range(1)));
    filter.Init({}, 44100);
    CFilterBypassManager manager;
    manager.Init(44100, filter, frames);
    manager.SetFadeTime(10);
    CFilterPropertiesVariations variations;
    variations.ResetToDefaults(filter, 1);
    // Buffers 0 and 1 are the inputs, 2 and 3 the outputs. The inputs hold 0.5, far above the
    // 1e-10 given to the silence test, so the blocks take the path through Process.
    std::vector<float> buffers[4];
    for (auto& buffer : buffers)
        buffer.assign(static_cast<size_t>(frames), 0.5f);
    CAudioStream in[2];
    CAudioStream out[2];
    for (auto _ : state) {
        for (int i = 0; i < 2; ++i) {
            in[i].SetBuffer(buffers[i].data(), frames);
            out[i].SetBuffer(buffers[i + 2].data(), frames);
        }
        CAudioStreams inputs(2, in);
        CAudioStreams outputs(2, out);
        variations.GetEndProperties().GetParamValues().SetValue(0, 1);
        // The value set is 1 in each pass, so the flag is raised by hand to make the parameter
        // count as changed in every block. This has to come before ComputeVariations.
        variations.GetEndProperties().GetChangeFlags(PropertyParam).GetAt(0).SetDirty();
        variations.ComputeVariations(frames);
        CProcessContext context;
        context.inputs = &inputs;
        context.outputs = &outputs;
        context.frames = frames;
        context.variations = &variations;
        manager.SetBypass(false);
        if (AreStreamsSilent(inputs, 1e-10f))
            manager.ProcessSilentInput(context);
        else
            manager.Process(context);
        variations.Commit();
        // A barrier for the compiler: writes to memory have to be done by here and cannot be
        // carried over or merged across passes.
        benchmark::ClobberMemory();
    }
}
// Runs all four pairs. A latency of 1000 frames is longer than either block: it spans more than 15
// blocks of 64 and almost two of 512.
BENCHMARK(ProcessBlock)->ArgsProduct({{64, 512}, {0, 1000}});

// The baseline for ProcessBlock: the same two channels and block sizes, but only the copying.
// Subtracting its time from that of ProcessBlock at an equal frame count leaves the framework's
// share.
void CopyBlock(benchmark::State& state) {
    const auto frames = static_cast<size_t>(state.range(0));
    std::vector<float> buffers[4];
    for (auto& buffer : buffers)
        buffer.assign(frames, 0.5f);
    for (auto _ : state) {
        for (int i = 0; i < 2; ++i)
            std::memcpy(buffers[i + 2].data(), buffers[i].data(), frames * sizeof(float));
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyBlock)->Arg(64)->Arg(512);

} // namespace
