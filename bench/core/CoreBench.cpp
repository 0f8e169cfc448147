// Each structure of the core beside what the standard library offers for the same job.
#include "core/EventProvider.h"
#include "core/containers/StringMap.h"

#include <benchmark/benchmark.h>
#include <deque>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

namespace {

using namespace Brisk;

struct Counter {
    void Count() { ++count; }
    int64_t count = 0;
};

void NotifyProvider(benchmark::State& state) {
    Counter counter;
    Core::CEventProvider provider;
    // A deque leaves its elements where they are when it grows at the end. The provider is given
    // references to them, which a growing vector would invalidate.
    std::deque<Core::TCommand<Counter>> listeners;
    for (int64_t i = 0; i < state.range(0); ++i)
        provider.Connect(listeners.emplace_back(&counter, &Counter::Count));
    for (auto _ : state)
        provider.Notify();
    // Makes the count an observed result, so that the compiler cannot drop the calls that lead to
    // it.
    benchmark::DoNotOptimize(counter.count);
}
BENCHMARK(NotifyProvider)->Arg(1)->Arg(10)->Arg(1000);

// Out of line, as whoever announces a change does not see the list.
[[gnu::noinline]] void CallAll(const std::vector<std::function<void()>>& listeners) {
    for (const auto& listener : listeners)
        listener();
}

void NotifyFunctions(benchmark::State& state) {
    Counter counter;
    std::vector<std::function<void()>> listeners;
    // As many listeners as in NotifyProvider, all adding to one counter, so both benchmarks do the
    // same work per notification.
    for (int64_t i = 0; i < state.range(0); ++i)
        listeners.emplace_back([&counter] { counter.Count(); });
    for (auto _ : state)
        CallAll(listeners);
    benchmark::DoNotOptimize(counter.count);
}
BENCHMARK(NotifyFunctions)->Arg(1)->Arg(10)->Arg(1000);

// Names as skins and stored data have them; with `long` the ids of classes. Look-ups come with a C string,
// from which the standard map has to make its key first.
std::vector<std::string> MakeNames(const benchmark::State& state) {
    // With the four digits added, the names have 37 or 9 characters. The short ones fit into the
    // buffer inside a usual std::string, the long ones need the heap. Names of one kind differ
    // only in their digits, so comparing two of them has to pass the whole stem first.
    const std::string stem = state.range(0) ? "{161949FE-1A10-44e5-80F6-0B946CA6" : "value";
    std::vector<std::string> names;
    // The numbers run from 1000 to 2393, so they keep four digits and no name occurs twice.
    for (int i = 0; i < 200; ++i)
        names.push_back(stem + std::to_string(1000 + i * 7));
    return names;
}

void FindInStringMap(benchmark::State& state) {
    const std::vector<std::string> names = MakeNames(state);
    Containers::TStringMap<int> map;
    for (const std::string& name : names)
        map.emplace(name.c_str(), 1);
    for (auto _ : state)
        for (const std::string& name : names)
            benchmark::DoNotOptimize(map.Find(name.c_str()));
}
BENCHMARK(FindInStringMap)->ArgName("long")->Arg(0)->Arg(1);

// Passing a C string to find makes a temporary std::string for each look-up. Passing the name
// itself would leave that cost out and spoil the comparison.
void FindInUnorderedMap(benchmark::State& state) {
    const std::vector<std::string> names = MakeNames(state);
    std::unordered_map<std::string, int> map;
    for (const std::string& name : names)
        map.emplace(name, 1);
    for (auto _ : state)
        for (const std::string& name : names)
            benchmark::DoNotOptimize(map.find(name.c_str()));
}
BENCHMARK(FindInUnorderedMap)->ArgName("long")->Arg(0)->Arg(1);

void FillStringMap(benchmark::State& state) {
    const std::vector<std::string> names = MakeNames(state);
    for (auto _ : state) {
        // The map lives for one iteration, so the time covers its construction, 200 insertions and
        // its destruction.
        Containers::TStringMap<int> map;
        for (const std::string& name : names)
            map.emplace(name.c_str(), 1);
        benchmark::DoNotOptimize(map);
    }
}
BENCHMARK(FillStringMap)->ArgName("long")->Arg(0)->Arg(1);

// Keys start from C strings here too, so that both maps have to make their own copy of the name
// from the same input.
void FillUnorderedMap(benchmark::State& state) {
    const std::vector<std::string> names = MakeNames(state);
    for (auto _ : state) {
        std::unordered_map<std::string, int> map;
        for (const std::string& name : names)
            map.emplace(name.c_str(), 1);
        benchmark::DoNotOptimize(map);
    }
}
BENCHMARK(FillUnorderedMap)->ArgName("long")->Arg(0)->Arg(1);

} // namespace
