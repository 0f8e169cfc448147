// A formula beside the same expression in compiled C++, over a million points, and what building it takes.
#include "math/formula/FormulaFactory.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cmath>
#include <memory>

namespace {

using namespace Brisk::Math;

constexpr int Points = 1000000;

// The points run from 0 to 0.999999, so max(x, 0.5) takes its constant in the first half and x in
// the second.
template <class F>
void SumOverPoints(benchmark::State& state, F evaluate) {
    for (auto _ : state) {
        double sum = 0;
        for (int i = 0; i < Points; ++i)
            sum += evaluate(i * 1e-6);
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * Points);
}

void EvaluateFormula(benchmark::State& state) {
    // The caller owns the result. The factory is a temporary that is gone after this statement,
    // while the formula is used to the end of the function.
    const std::unique_ptr<TIParametrizedFunction<IFunction>> formula(
        CFormulaFactory().CreateParametrizedFunction("gain * sin(2*x) + max(x, 0.5)", "x"));
    // Set before evaluating, to the same gain as in EvaluateCompiled.
    formula->SetParameterValue("gain", 0.8);
    const IFunction& function = *formula->GetFunction();
    SumOverPoints(state, [&](double x) { return function.Evaluate(x); });
}
BENCHMARK(EvaluateFormula)->Unit(benchmark::kMillisecond);

void EvaluateCompiled(benchmark::State& state) {
    double gain = 0.8;
    // Hides the value from the compiler, which could otherwise work 0.8 into the expression as a
    // constant.
    benchmark::DoNotOptimize(gain);
    SumOverPoints(state, [&](double x) { return gain * std::sin(2 * x) + std::max(x, 0.5); });
}
BENCHMARK(EvaluateCompiled)->Unit(benchmark::kMillisecond);

void BuildFormula(benchmark::State& state) {
    // The time includes deleting the formula as well as building it.
    for (auto _ : state)
        delete CFormulaFactory().CreateParametrizedFunction("gain * sin(2*x) + max(x, 0.5)", "x");
}
BENCHMARK(BuildFormula)->Unit(benchmark::kMicrosecond);

} // namespace
