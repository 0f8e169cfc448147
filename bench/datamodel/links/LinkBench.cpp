#include "datamodel/CaptureValues.h"
#include "datamodel/links/CaptureObjectLink.h"
#include "math/SweptValues.h"

#include <benchmark/benchmark.h>

#include <memory>

// A curve shows what a parameter did in the last 60 s, and two links hand it on with each tick. They cost
// little beside the two copies.
namespace Brisk::DataModel::Objects {
namespace {

constexpr double TickTime = 0.05;

Math::CSweptValues MakeHistory() {
    Math::CSweptValues history;
    history.SetMaxPointsCount(static_cast<uint32_t>(60 / TickTime));
    return history;
}

void HandHistoryOn(benchmark::State& state) {
    Math::CSweptValues history = MakeHistory();
    const CConstCaptureCurve shown(&history, 0);
    CCaptureCurve first, second;
    CCaptureCurveLink toFirst(&shown, &first), toSecond(&first, &second);
    toFirst.Enable(true);
    toSecond.Enable(true);
    double time = 0;
    for (auto _ : state) {
        history.AddPoint(time += TickTime, time);
        dynamic_cast<Core::INotify&>(shown.GetValueChangedEvent()).Notify();
    }
}
BENCHMARK(HandHistoryOn)->Unit(benchmark::kMillisecond);

void CopyHistoryTwice(benchmark::State& state) {
    const Math::CSweptValues history = MakeHistory();
    for (auto _ : state)
        for (int i = 0; i < 2; ++i)
            benchmark::DoNotOptimize(std::unique_ptr<Math::IFunction>(history.Clone()));
}
BENCHMARK(CopyHistoryTwice)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Brisk::DataModel::Objects
