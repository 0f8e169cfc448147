// Encoder and decoder over ten minutes of stereo, each beside the bare Fourier transforms of the same frames.
// The counter "extraMB" is the memory that a run takes beyond the recording and the decoder's output.
#include "codec/Decoder.h"
#include "codec/Encoder.h"
#include "codec/Fourier.h"
#include "tests/codec/MaskFile.h"
#include "tests/codec/TemporaryFile.h"

#include <benchmark/benchmark.h>
#include <cstdio>
#include <fstream>
#include <random>

using namespace swk::research::crypto;

namespace {

constexpr int kRate = 44100;
// 600 s at 44100 Hz are 26,460,000 samples per channel, so the interleaved recording holds
// 52,920,000 floats.
constexpr int kFrames = 600 * kRate;
constexpr int kWindow = 2048;
constexpr int kHop = 512;
const std::atomic<bool> kGoOn{false};

// Built on the first call and then shared. The benchmarks call it before Measure, so the building
// and its memory stay out of the results. The samples are interleaved, and the fixed seed gives
// the same recording in each process.
std::vector<float>& Recording() {
    static std::vector<float> samples = [] {
        std::vector<float> made(std::size_t{2} * kFrames);
        std::minstd_rand noise(1);
        for (int i = 0; i < kFrames; ++i) {
            const double t = double(i) / kRate;
            const double voice = 0.3 * std::sin(2 * M_PI * (220 + 20 * std::sin(t)) * t);
            for (int channel = 0; channel < 2; ++channel) {
                made[std::size_t{2} * i + channel] = float(voice + 0.1 * noise() / noise.max());
            }
        }
        return made;
    }();
    return samples;
}

// Peak of the resident memory in MB, where the system tells it.
double PeakMemory() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        // The line gives kB, hence the division by 1024. std::stod skips the blanks after the
        // colon and stops at the unit.
        if (line.rfind("VmHWM:", 0) == 0) return std::stod(line.substr(6)) / 1024;
    }
    return 0;
}

template <class Job>
void Measure(benchmark::State& state, const Job& job) {
    // Writing 5 makes Linux reset the peak to the present resident size. The temporary stream
    // closes at the end of the statement, so the reset is done before the peak is read.
    std::ofstream("/proc/self/clear_refs") << 5;
    const double before = PeakMemory();
    for (auto _ : state) {
        job();
    }
    state.counters["extraMB"] = PeakMemory() - before;
}

void Transforms(benchmark::State& state, bool back) {
    const std::vector<float>& samples = Recording();
    swk::core::math::RealTransform transform(kWindow);
    std::vector<std::complex<float>> spectrum(transform.bins());
    std::vector<float> frame(kWindow);
    Measure(state, [&] {
        // 26,460,000 / 512 + 1 gives 51,680 frames per channel, twice that for stereo. The
        // remainder keeps the whole window inside the samples: from i = 103,356 on, the start
        // wraps round to 320 and upwards.
        for (int i = 0; i < 2 * (kFrames / kHop + 1); ++i) {
            transform.forward(&samples[std::size_t(i) * kHop % (samples.size() - kWindow)], spectrum.data());
            if (back) transform.inverse(spectrum.data(), frame.data());
            benchmark::DoNotOptimize(frame.data());
            benchmark::ClobberMemory();
        }
    });
}

void EncoderTransforms(benchmark::State& state) { Transforms(state, false); }
void DecoderTransforms(benchmark::State& state) { Transforms(state, true); }

void Encode(benchmark::State& state) {
    const TemporaryFile file;
    const MatrixAdapter input(Recording().data(), 2, kFrames);
    Measure(state, [&] {
        Encoder encoder(input, file.path, kRate, kGoOn);
        encoder.setAlpha(static_cast<int>(state.range(0)));
        encoder.process();
        if (encoder.getStatus() != 100) state.SkipWithError("not encoded");
    });
}

void Decode(benchmark::State& state) {
    const TemporaryFile file;
    {
        MaskFile mask;
        mask.channels = 2;
        // The cast keeps the low 16 bits, so large sums wrap: column 2000 in band 10 gives 66000,
        // stored as 464.
        mask.cover(kFrames, [](int column, int band) { return std::uint16_t(column * 31 + band * 400); });
        mask.save(file.path);
    }
    // Filling the output writes to its pages before Measure takes its starting value, so this
    // memory does not count as extra.
    std::vector<float> voice(Recording().size(), 1.0f);
    const MatrixAdapter input(Recording().data(), 2, kFrames);
    Measure(state, [&] {
        Decoder decoder(file.path, input, kRate, MatrixAdapter(voice.data(), 2, kFrames), kGoOn);
        decoder.process();
        if (decoder.getStatus() != 100) state.SkipWithError("not decoded");
    });
}

BENCHMARK(EncoderTransforms)->Unit(benchmark::kMillisecond);
BENCHMARK(Encode)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);
BENCHMARK(DecoderTransforms)->Unit(benchmark::kMillisecond);
BENCHMARK(Decode)->Unit(benchmark::kMillisecond);

} // namespace
