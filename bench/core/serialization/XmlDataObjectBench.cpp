// A state with 100 MB of samples, saved and loaded through an XML data object. The reference does the least
// that Base64 and the XML library need for the same text. "peak" is the process's memory at its highest, as a
// multiple of the samples' size: while saving the samples are part of it, while loading the given text.
// Then a curve with many points, each an attribute, to a text and back.
#include "core/serialization/XmlDataObject.h"

#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstring>
#include <fstream>
#include <memory>
#include <string>
#include <tinyxml2.h>

namespace Brisk::Serialization {
namespace {

constexpr size_t Size = 100'000'000;
// A relative path, so the file lands in the working directory. The benchmarks that use it remove
// it when they are done.
const char* const Path = "bench-state.preset";

std::string MakeSamples() {
    std::string made(Size, 0);
    uint32_t state = 1;
    // A linear congruential generator that wraps at 32 bits. The top byte is taken because the low
    // bits of such a generator repeat after short periods. From state 1 the first new state is
    // 1015568748, which gives the byte 60.
    for (char& c : made)
        c = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
    return made;
}

void ResetPeak() { std::ofstream("/proc/self/clear_refs") << "5"; }

double GetPeak() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.rfind("VmHWM:", 0) == 0) return std::stod(line.substr(6)) * 1024 / Size;
    return 0;
}

using Text = std::unique_ptr<char[]>;

// The reference's own codec, written the plain way.
const char Alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string Encode(const std::string& bytes) {
    std::string text;
    // Room for the last, partly filled group is included: 100,000,000 bytes need 133,333,336
    // characters and 133,333,337 are reserved. Without this the text would grow by reallocation,
    // and the old and new buffers together would raise the peak.
    text.reserve(bytes.size() / 3 * 4 + 5);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        // Positions past the end count as zero bits, so the last group needs no separate branch.
        const auto at = [&](size_t j) { return j < bytes.size() ? static_cast<uint8_t>(bytes[j]) : 0u; };
        const uint32_t bits = at(i) << 16 | at(i + 1) << 8 | at(i + 2);
        // Three bytes fill 24 bits, so the topmost six need no mask. The single byte 77 gives the
        // bits 0x4D0000, the indices 19 and 16, and with the padding "TQ==".
        text += Alphabet[bits >> 18];
        text += Alphabet[bits >> 12 & 63];
        text += i + 1 < bytes.size() ? Alphabet[bits >> 6 & 63] : '=';
        text += i + 2 < bytes.size() ? Alphabet[bits & 63] : '=';
    }
    return text;
}

std::string Decode(const char* text) {
    static const auto codes = [] {
        // Characters outside the alphabet keep the code 0, and so does '=', which therefore adds
        // no bits to its group.
        std::string made(256, 0);
        for (int i = 0; i < 64; ++i)
            made[static_cast<uint8_t>(Alphabet[i])] = static_cast<char>(i);
        return made;
    }();
    const size_t length = std::strlen(text);
    std::string bytes;
    bytes.reserve(length / 4 * 3);
    // Adding to i instead of subtracting from length avoids an unsigned underflow for texts
    // shorter than three characters. An incomplete group at the end is left out.
    for (size_t i = 0; i + 3 < length; i += 4) {
        uint32_t bits = 0;
        for (size_t j = 0; j < 4; ++j)
            bits = bits << 6 | static_cast<uint32_t>(codes[static_cast<uint8_t>(text[i + j])]);
        bytes += static_cast<char>(bits >> 16);
        // The casts keep the low eight bits. For "TQ==" both conditions fail, and the single byte
        // 77 comes back.
        if (text[i + 2] != '=') bytes += static_cast<char>(bits >> 8);
        if (text[i + 3] != '=') bytes += static_cast<char>(bits);
    }
    return bytes;
}

// What is measured: samples into a text or file, and back.
struct CReference {
    static void Fill(tinyxml2::XMLDocument& document, const std::string& samples) {
        document.InsertEndChild(document.NewElement("Preset"));
        // The document copies the value, so the encoded string may go at the end of the statement.
        // Until then both exist, which counts towards the peak.
        document.RootElement()->SetAttribute("samples", Encode(samples).c_str());
    }
    static std::string Read(const tinyxml2::XMLDocument& document) {
        return Decode(document.RootElement()->Attribute("samples"));
    }

    static Text Save(const std::string& samples) {
        tinyxml2::XMLDocument document;
        Fill(document, samples);
        // Without a file the printer collects the text in memory, and true selects the compact
        // form without line breaks and indentation.
        tinyxml2::XMLPrinter printer(nullptr, true);
        document.Print(&printer);
        // CStrSize includes the terminating null, so the copy is a complete C string. It is needed
        // because the printer's buffer goes with the printer.
        Text text(new char[static_cast<size_t>(printer.CStrSize())]);
        std::memcpy(text.get(), printer.CStr(), static_cast<size_t>(printer.CStrSize()));
        return text;
    }
    static bool Load(const char* text) {
        tinyxml2::XMLDocument document;
        document.Parse(text);
        const std::string samples = Read(document);
        // Compares the length and not the bytes, which keeps a second set of samples out of the
        // measured memory.
        return samples.size() == Size;
    }
    static void SaveFile(const std::string& samples) {
        tinyxml2::XMLDocument document;
        Fill(document, samples);
        document.SaveFile(Path);
    }
    static bool LoadFile() {
        tinyxml2::XMLDocument document;
        document.LoadFile(Path);
        return Read(document).size() == Size;
    }

    static bool CarryPoints(int count) {
        tinyxml2::XMLDocument written, read;
        written.InsertEndChild(written.NewElement("Preset"));
        for (int i = 0; i < count; ++i)
            written.RootElement()->SetAttribute(("p" + std::to_string(i)).c_str(), i / 7.0);
        tinyxml2::XMLPrinter printer(nullptr, true);
        written.Print(&printer);
        read.Parse(printer.CStr());
        double sum = 0;
        for (auto* point = read.RootElement()->FirstAttribute(); point; point = point->Next())
            sum += point->DoubleValue();
        // Point 0 has the value 0, so the sum is positive only from two points on; a count of 1
        // would be reported as failed.
        return sum > 0;
    }
};

// Offers the same static functions as CReference, because the benchmark templates take either
// struct as Way. A function added to one for a new comparison is needed in the other too.
struct CDataObject {
    static bool Read(const CXmlDataObject& xml) {
        char* data = nullptr;
        uint64_t size = 0;
        const bool read = xml.ReadData("samples", data, size);
        // Takes over the array before the result is looked at, so it is released with delete[] on
        // both outcomes. If data is still null, there is nothing to release.
        const Text owner(data);
        return read && size == Size;
    }

    static Text Save(const std::string& samples) {
        CXmlDataObject xml("Preset", 0);
        xml.WriteData("samples", samples.data(), samples.size());
        char* text = nullptr;
        xml.SaveToText(text);
        return Text(text);
    }
    static bool Load(const char* text) {
        CXmlDataObject xml("Preset", 0);
        // Reading is tried only if the text could be loaded.
        return xml.LoadFromText(text) && Read(xml);
    }
    static void SaveFile(const std::string& samples) {
        CXmlDataObject xml("Preset", 0);
        xml.WriteData("samples", samples.data(), samples.size());
        xml.SaveFile(Path);
    }
    static bool LoadFile() {
        CXmlDataObject xml("Preset", 0);
        return xml.LoadFile(Path) && Read(xml);
    }

    static bool CarryPoints(int count) {
        CXmlDataObject written("Preset", 0), read("Preset", 0);
        for (int i = 0; i < count; ++i)
            written.WriteDouble(("p" + std::to_string(i)).c_str(), i / 7.0);
        char* text = nullptr;
        written.SaveToText(text);
        // Owns the text to the end of the function, so it stays valid while LoadFromText works on
        // it.
        const Text owner(text);
        read.LoadFromText(text);
        double sum = 0, point = 0;
        // Looks each point up by its name, where the reference walks along its attributes. The
        // loop ends at the first name that cannot be read.
        for (int i = 0; i < count && read.ReadDouble(("p" + std::to_string(i)).c_str(), point); ++i)
            sum += point;
        return sum > 0;
    }
};

template <class Work>
void Measure(benchmark::State& state, Work work) {
    // Comes after the caller has prepared its input, so peaks from the preparation are forgotten,
    // while input still held counts. The result is the whole process's peak, not a difference.
    ResetPeak();
    for (auto _ : state)
        if (!work()) state.SkipWithError("failed");
    state.counters["peak"] = GetPeak();
}

template <class Way>
void SaveText(benchmark::State& state) {
    const std::string samples = MakeSamples();
    Measure(state, [&] { return Way::Save(samples) != nullptr; });
}

template <class Way>
void LoadText(benchmark::State& state) {
    // The samples are a temporary that is gone after this statement; only the text stays in memory
    // for the measurement.
    const Text text = Way::Save(MakeSamples());
    Measure(state, [&] { return Way::Load(text.get()); });
}

template <class Way>
void SaveFile(benchmark::State& state) {
    const std::string samples = MakeSamples();
    Measure(state, [&] {
        Way::SaveFile(samples);
        return true;
    });
    std::remove(Path);
}

template <class Way>
void LoadFile(benchmark::State& state) {
    // Writes the file once, outside the timed loop, with the same Way that reads it back.
    Way::SaveFile(MakeSamples());
    Measure(state, [&] { return Way::LoadFile(); });
    std::remove(Path);
}

// Has its own loop instead of using Measure, so it reports times without a peak.
template <class Way>
void CarryPoints(benchmark::State& state) {
    for (auto _ : state)
        if (!Way::CarryPoints(static_cast<int>(state.range(0)))) state.SkipWithError("failed");
}

// Registers a benchmark template for both ways. The last semicolon is left to the place of use.
#define COMPARE(work)                                                                                        \
    BENCHMARK_TEMPLATE(work, CReference)->Unit(benchmark::kMillisecond);                                     \
    BENCHMARK_TEMPLATE(work, CDataObject)->Unit(benchmark::kMillisecond)

COMPARE(SaveText);
COMPARE(LoadText);
COMPARE(SaveFile);
COMPARE(LoadFile);
// tinyxml2 looks through the existing attributes before it adds one, so the work grows with the
// square of the count: about 50 million steps for 10000 points.
BENCHMARK_TEMPLATE(CarryPoints, CReference)->Unit(benchmark::kMillisecond)->Arg(100)->Arg(10000);
BENCHMARK_TEMPLATE(CarryPoints, CDataObject)
    ->Unit(benchmark::kMillisecond)
    ->Arg(100)
    ->Arg(10000)
    ->Arg(1000000);

} // namespace
} // namespace Brisk::Serialization
