// Function objects at 1000 points, each beside the same expression written in C++.
#include "math/Combinators.h"
#include "math/Constant.h"
#include "math/FunctionsAggregate.h"

#include <benchmark/benchmark.h>

using namespace Brisk::Math;
using namespace Brisk::Math::FunctionsLibrary;

namespace {

// Takes the callable by its own type, so the compiler can inline the written expressions. The
// points run from 0 to 0.999, and the observed sum keeps the calls from being dropped.
template <class F>
void Evaluate(benchmark::State& state, const F& function) {
    for (auto _ : state) {
        double sum = 0;
        for (int i = 0; i < 1000; ++i)
            sum += function(i * 0.001);
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * 1000);
}

// |x * x - 0.5|
void Combination(benchmark::State& state) {
    const CConstantFunction half(0.5);
    // The parts are handed over by address, so they are declared before what uses them and outlive
    // it.
    const CFunctionsCombination difference(&GetSquare(), &half, &GetDifference(), 0);
    CFunctionsComposition absolute(2);
    // Index 0 is the inner function: for x = 0.5 the difference is -0.25, and index 1 turns it
    // into 0.25.
    absolute.SetFunction(0, &difference);
    absolute.SetFunction(1, &GetAbs());
    Evaluate(state, [&](double x) { return absolute.Evaluate(x); });
}
void CombinationWritten(benchmark::State& state) {
    Evaluate(state, [](double x) { return Abs(x * x - 0.5); });
}

void ResponseCurve(benchmark::State& state) {
    // Binds the curve once, so GetNormLog2 is not called again for each point.
    Evaluate(state, [&curve = GetNormLog2()](double x) { return curve.Evaluate(x); });
}
void ResponseCurveWritten(benchmark::State& state) { Evaluate(state, NormLog2); }

BENCHMARK(Combination);
BENCHMARK(CombinationWritten);
BENCHMARK(ResponseCurve);
BENCHMARK(ResponseCurveWritten);

} // namespace
