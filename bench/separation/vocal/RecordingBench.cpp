// The longest block of a ten-minute recording, beside the 1451 us that a host has for 64 frames at 44100 Hz.
// The host plays the first and the last three minutes, jumps over the four between them, stops, and takes the
// recording.
#include "tests/separation/vocal/Host.h"

#include <benchmark/benchmark.h>

#include <algorithm>

namespace Morra {
namespace {

using Clock = std::chrono::steady_clock;

constexpr int32_t Frames = 64;
constexpr int64_t SecondsPlayed = 180;
constexpr int64_t SecondsSkipped = 240;
// Times real time.
constexpr int64_t Speed = 40;

// The time of each call that the host makes on its audio thread.
class CBlockTimes {
public:
    template <class Block>
    void Measure(Block block) {
        const Clock::time_point start = Clock::now();
        block();
        times_.push_back(std::chrono::duration<double, std::micro>(Clock::now() - start).count());
    }
    void Report(benchmark::State& state) {
        std::sort(times_.begin(), times_.end());
        double sum = 0;
        for (const double time : times_)
            sum += time;
        state.SetIterationTime(sum / 1e6);
        state.counters["longest_us"] = times_.back();
        state.counters["median_us"] = times_[times_.size() / 2];
        state.counters["late_blocks"] = static_cast<double>(
            times_.end() - std::upper_bound(times_.begin(), times_.end(), Frames * 1e6 / 44100));
    }

private:
    std::vector<double> times_;
};

template <class Block>
void PlayPart(Block block) {
    const Clock::time_point start = Clock::now();
    for (int64_t second = 0; second < SecondsPlayed; ++second) {
        std::this_thread::sleep_until(start + std::chrono::milliseconds(1000 * second / Speed));
        for (int32_t frame = 0; frame < 44100; frame += Frames)
            block();
    }
}

void RecordTenMinutes(benchmark::State& state) {
    for (auto _ : state) {
        CHost host;
        CHost::Channels channels(2, std::vector<float>(Frames, 0.5f));
        CBlockTimes times;
        const auto play = [&] { times.Measure([&] { host.Process(channels); }); };
        PlayPart(play);
        host.position += 44100 * SecondsSkipped;
        PlayPart(play);
        host.playing = false;
        for (bool published = false; !published; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
            times.Measure([&] {
                host.Process(channels);
                published = host.Publish();
            });
        times.Report(state);
        state.counters["seconds"] = static_cast<double>(host.GetOutput(0).GetFrameCount()) / 44100;
    }
}
BENCHMARK(RecordTenMinutes)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// The plain way: the audio thread writes into a vector with enough room and copies it in the end.
void RecordIntoAVector(benchmark::State& state) {
    for (auto _ : state) {
        CHost::Samples recording;
        CHost::Samples published;
        recording.reserve(2 * 44100 * 601);
        published.reserve(recording.capacity());
        const float block[2 * Frames] = {0.5f};
        CBlockTimes times;
        const auto play = [&] {
            times.Measure([&] { recording.insert(recording.end(), std::begin(block), std::end(block)); });
        };
        PlayPart(play);
        times.Measure([&] { recording.resize(recording.size() + 2 * 44100 * SecondsSkipped); });
        PlayPart(play);
        times.Measure([&] { published = recording; });
        benchmark::DoNotOptimize(published.data());
        times.Report(state);
        state.counters["seconds"] = static_cast<double>(published.size()) / 2 / 44100;
    }
}
BENCHMARK(RecordIntoAVector)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Morra
