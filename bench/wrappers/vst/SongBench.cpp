// A host saves and loads a song whose vocal is four minutes long, beside the least that takes: the samples as
// plain Base64, and only copied. "peak" is the memory that comes on top meanwhile, as a multiple of the
// state's size.
#include "audio/plugin/StateDocument.h"
#include "core/serialization/ContainerSerializer.h"
#include "sdk/vst2/AudioEffect.h"
#include "separation/vocal/AudioDataPropertyValue.h"
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <fstream>
#include <memory>
#include <optional>

using namespace Brisk::Serialization;

namespace {

using Clock = std::chrono::steady_clock;
using Bytes = std::unique_ptr<uint8_t[]>;

// Two channels of 240 seconds at 44100 Hz: 21168000 samples, or 84672000 bytes.
constexpr size_t SampleCount = 4 * 60 * 44100 * 2;
constexpr size_t Size = SampleCount * sizeof(float);
// Base64 makes four characters of three bytes and rounds up to whole groups: here 112896000, while
// 4 bytes would take 8.
constexpr size_t TextLength = (Size + 2) / 3 * 4;

const std::vector<float>& GetSamples() {
    // Made at the first call and then shared. Where that call falls into a timed part, the
    // smallest of the repetitions leaves it out.
    static const std::vector<float> samples = [] {
        std::vector<float> made(SampleCount);
        // The fixed start gives the same noise in each run. The unsigned product wraps around;
        // read as signed and divided by 2 to the 31st, it lies between -1 and 1. The first state
        // is 1015568748, which gives about 0.473.
        uint32_t state = 1;
        for (float& sample : made)
            sample =
                static_cast<float>(static_cast<int32_t>(state = state * 1664525 + 1013904223)) / 2147483648.f;
        return made;
    }();
    return samples;
}

// Writes the vocal as a list with one entry, which GetSong puts into the state document.
struct CVocal : ISerialize {
    bool Serialize(IWriteDataStream& stream) const override {
        Morra::CAudioDataPropertyValue vocal;
        vocal.sampleRate = 44100;
        vocal.channelCount = 2;
        vocal.startSampleIndex = 0;
        vocal.EditSamples() = GetSamples();
        return stream.WriteInt("count", 1) && stream.WriteObject("obj0", CTypeSerializer(&vocal));
    }
};

AEffect* MakePlugin(audioMasterCallback host) { return createEffectInstance(host)->getAeffect(); }

// As the host has it, with the closing zero.
std::string& GetSong() {
    // Starts from the chunk of a new plugin, so that the rest of the state is what the plugin
    // itself writes, and sets the vocal in it.
    static std::string song = [] {
        Brisk::Audio::Plugin::CStateDocument state;
        Brisk::Core::CCharString text;
        state.LoadFromText(VstHost(MakePlugin).GetChunk().c_str());
        state.WriteObject("inputCustomProperties", CVocal());
        state.SaveToText(text);
        return std::string(text.GetString(), static_cast<size_t>(text.GetLength()) + 1);
    }();
    return song;
}

// In bytes, from a line such as "VmRSS: 2048 kB", which gives 2097152. The number ends where the
// unit begins. Without such a line the result is 0.
double GetMemory(const char* name) {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.rfind(name, 0) == 0) return std::stod(line.substr(std::strlen(name))) * 1024;
    return 0;
}

template <class Work>
void Measure(benchmark::State& state, Work work) {
    // Writing 5 sets the peak that VmHWM shows back to the present use. The stream is a temporary,
    // so the text is written out before the next line reads the memory.
    std::ofstream("/proc/self/clear_refs") << "5";
    const double before = GetMemory("VmRSS:");
    const Clock::time_point start = Clock::now();
    if (!work()) state.SkipWithError("failed");
    // The clock is read before the memory, so that reading the status file doesn't count.
    state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    double& peak = state.counters["peak"].value;
    // A plain copy of the samples adds about 0.75: 84672000 of 112896000 bytes.
    peak = std::max(peak, (GetMemory("VmHWM:") - before) / static_cast<double>(TextLength));
}

void CopySamples(benchmark::State& state) {
    for (auto _ : state) {
        // Outside the timed part, so that freeing the memory doesn't count.
        Bytes copy;
        Measure(state, [&] {
            copy.reset(new uint8_t[Size]);
            std::memcpy(copy.get(), GetSamples().data(), Size);
            return copy[Size / 2] == reinterpret_cast<const uint8_t*>(GetSamples().data())[Size / 2];
        });
    }
}

const char Alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

Bytes Encode() {
    // Without a remainder there is no padding to write.
    static_assert(Size % 3 == 0);
    Bytes text(new uint8_t[TextLength]);
    const auto* const bytes = reinterpret_cast<const uint8_t*>(GetSamples().data());
    uint8_t* out = text.get();
    for (size_t i = 0; i < Size; i += 3) {
        // Three bytes make 24 bits, taken six at a time from the top: "Man" is 0x4D616E, which
        // splits into 19, 22, 5 and 46, written "TWFu".
        const uint32_t bits = uint32_t{bytes[i]} << 16 | uint32_t{bytes[i + 1]} << 8 | bytes[i + 2];
        for (int shift = 18; shift >= 0; shift -= 6)
            *out++ = static_cast<uint8_t>(Alphabet[bits >> shift & 63]);
    }
    return text;
}

void EncodeSamples(benchmark::State& state) {
    for (auto _ : state) {
        Bytes text;
        Measure(state, [&] { return (text = Encode()) != nullptr; });
    }
}

void DecodeSamples(benchmark::State& state) {
    // The alphabet turned round: 'A' gives 0 and '/' gives 63.
    uint8_t codes[256] = {};
    for (uint8_t i = 0; i < 64; ++i)
        codes[static_cast<uint8_t>(Alphabet[i])] = i;
    const Bytes text = Encode();
    for (auto _ : state) {
        Bytes bytes;
        Measure(state, [&] {
            bytes.reset(new uint8_t[Size]);
            uint8_t* out = bytes.get();
            for (const uint8_t* in = text.get(); in != text.get() + TextLength; in += 4) {
                const uint32_t bits = uint32_t{codes[in[0]]} << 18 | uint32_t{codes[in[1]]} << 12 |
                                      uint32_t{codes[in[2]]} << 6 | codes[in[3]];
                *out++ = static_cast<uint8_t>(bits >> 16);
                *out++ = static_cast<uint8_t>(bits >> 8);
                *out++ = static_cast<uint8_t>(bits);
            }
            // The comparison with the samples counts into the time.
            return std::memcmp(bytes.get(), GetSamples().data(), Size) == 0;
        });
    }
}

// With `isFirst` each time in another session.
void SaveSong(benchmark::State& state, bool isFirst) {
    const CUserFolders user;
    std::optional<VstHost> host;
    void* data = nullptr;
    for (auto _ : state) {
        // Making the plugin and loading the song stay outside the timed part. For a later save,
        // one save goes ahead, so that the measured one is at least the second of its session.
        if (isFirst || !host) {
            host.emplace(MakePlugin);
            host->SetChunk(GetSong());
            if (!isFirst) host->Send(effGetChunk, 0, 0, &data);
        }
        // The answer is the size of the chunk. One no longer than the Base64 of the samples can't
        // hold the vocal, and counts as failed.
        Measure(state,
                [&] { return host->Send(effGetChunk, 0, 0, &data) > static_cast<intptr_t>(TextLength); });
    }
}

void LoadSong(benchmark::State& state) {
    const CUserFolders user;
    std::string& song = GetSong();
    for (auto _ : state) {
        // A new plugin for each pass, made before the clock starts and destroyed after it stops.
        const VstHost host(MakePlugin);
        Measure(state, [&] {
            return host.Send(effSetChunk, 0, static_cast<intptr_t>(song.size()), song.data()) == 1;
        });
    }
}

double GetSmallest(const std::vector<double>& times) { return *std::min_element(times.begin(), times.end()); }

void Configure(benchmark::internal::Benchmark* work) {
    // Each repetition is a single pass. The smallest time of the twelve is the one least disturbed
    // by other work on the machine.
    work->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(12);
    work->ComputeStatistics("min", GetSmallest)->ReportAggregatesOnly();
}

BENCHMARK(CopySamples)->Apply(Configure);
BENCHMARK(EncodeSamples)->Apply(Configure);
BENCHMARK_CAPTURE(SaveSong, first, true)->Apply(Configure);
BENCHMARK_CAPTURE(SaveSong, later, false)->Apply(Configure);
BENCHMARK(DecodeSamples)->Apply(Configure);
BENCHMARK(LoadSong)->Apply(Configure);

} // namespace
