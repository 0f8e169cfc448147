/*
 * Measures handing small commands to a message loop and taking a critical section, each beside a
 * counterpart from Boost.Asio or the standard library. The Post benchmarks hand over a batch per
 * iteration and finish it with a call of the waiting kind, while the Invoke benchmarks make one
 * such call per iteration. The lock benchmarks let several threads compete for one shared lock.
 */
#include "core/system/CriticalSection.h"
#include "core/system/MessageLoop.h"

#include <benchmark/benchmark.h>
#include <boost/asio.hpp>

#include <future>
#include <mutex>

// Each measurement stands beside the same work done by a library that is known to be good at it.
namespace Brisk::System {
namespace {

constexpr int batch = 10000;

struct Counter {
    void Add() { ++count; }
    int count = 0;
};

void PostToMessageLoop(benchmark::State& state) {
    CMessageLoop loop;
    loop.Start();
    Counter counter;
    Core::TCommand<Counter> add(&counter, &Counter::Add);
    for (auto _ : state) {
        // Starts at 1 because the last command goes through Invoke: 9999 posts and one Invoke make
        // the 10000 items reported below.
        for (int i = 1; i < batch; ++i)
            loop.Post(&add, false);
        loop.Invoke(&add, false);
    }
    state.SetItemsProcessed(state.iterations() * batch);
}

void PostToAsio(benchmark::State& state) {
    boost::asio::thread_pool pool(1);
    Counter counter;
    for (auto _ : state) {
        for (int i = 1; i < batch; ++i)
            boost::asio::post(pool, [&] { counter.Add(); });
        // Posting a packaged_task returns its future, and wait blocks until the pool has run it.
        boost::asio::post(pool, std::packaged_task<void()>([&] { counter.Add(); })).wait();
    }
    state.SetItemsProcessed(state.iterations() * batch);
}

void InvokeOnMessageLoop(benchmark::State& state) {
    CMessageLoop loop;
    loop.Start();
    Counter counter;
    Core::TCommand<Counter> add(&counter, &Counter::Add);
    for (auto _ : state)
        loop.Invoke(&add, false);
}

void InvokeOnAsio(benchmark::State& state) {
    boost::asio::thread_pool pool(1);
    Counter counter;
    for (auto _ : state)
        boost::asio::post(pool, std::packaged_task<void()>([&] { counter.Add(); })).wait();
}

BENCHMARK(PostToMessageLoop)->UseRealTime();
BENCHMARK(PostToAsio)->UseRealTime();
BENCHMARK(InvokeOnMessageLoop)->UseRealTime();
BENCHMARK(InvokeOnAsio)->UseRealTime();

void LockCriticalSection(benchmark::State& state) {
    // Static, so that the benchmark's 1, 2 or 4 threads share one lock instead of having one each.
    static CCriticalSection lock;
    for (auto _ : state)
        Core::CAutoLock guard(lock);
}

void LockStandardMutex(benchmark::State& state) {
    static std::recursive_mutex lock;
    for (auto _ : state)
        std::lock_guard guard(lock);
}

BENCHMARK(LockCriticalSection)->ThreadRange(1, 4)->UseRealTime();
BENCHMARK(LockStandardMutex)->ThreadRange(1, 4)->UseRealTime();

} // namespace
} // namespace Brisk::System
