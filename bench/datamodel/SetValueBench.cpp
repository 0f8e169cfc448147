#include "datamodel/CaptureParam.h"

#include <atomic>
#include <benchmark/benchmark.h>
#include <functional>

namespace {

using namespace Brisk;

// Setting a parameter that one listener follows, beside the least that such a change can cost: the store of
// the value and one indirect call.

int heard = 0;

struct SListener : Core::ICommand {
    void Execute() override { benchmark::DoNotOptimize(++heard); }
};

template <class Param>
void SetParameter(benchmark::State& state) {
    Param param;
    param.GetInfo().SetMax(1);
    SListener listener;
    param.GetValueChangedEvent().Connect(listener);
    double value = 0;
    for (auto _ : state)
        param.SetValue(value = 1 - value);
    param.GetValueChangedEvent().DisconnectAll(&listener);
}
BENCHMARK_TEMPLATE(SetParameter, DataModel::Objects::CCaptureParam);
BENCHMARK_TEMPLATE(SetParameter, DataModel::Objects::CMTCaptureParam);

void AtomicStore(benchmark::State& state) {
    std::atomic<double> stored{0};
    double value = 0;
    for (auto _ : state) {
        stored.store(value = 1 - value);
        benchmark::DoNotOptimize(stored);
    }
}
BENCHMARK(AtomicStore);

void FunctionCall(benchmark::State& state) {
    std::function<void()> function = [] { benchmark::DoNotOptimize(++heard); };
    benchmark::DoNotOptimize(function);
    for (auto _ : state)
        function();
}
BENCHMARK(FunctionCall);

} // namespace
