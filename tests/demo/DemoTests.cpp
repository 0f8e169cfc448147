/*
 * Runs the demo program in a temporary folder and checks whether it succeeds, what it prints and
 * the WAV file it writes. Without arguments its report has to show the vocal about 12 dB down and
 * the rest unchanged. Another test writes songs in several sample formats byte by byte, lets the
 * program raise the vocal and compares the result sample by sample. The last one checks the
 * messages for bad arguments.
 */
#include "tests/support/Program.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/practice-service/WavFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace {

// Runs the program in a folder of its own.
class Demo : public testing::Test {
protected:
    // What it wrote, when it ended as expected.
    std::string Run(const std::string& arguments, bool succeeds = true) const {
        // Not an ASSERT, so the output is still returned and can be shown by the caller.
        EXPECT_EQ(RunProgram(DEMO, arguments, folder_), succeeds) << arguments;
        std::string output = TemporaryFolder::Read(folder_ / "output");
        // Windows ends its lines with two characters.
        output.erase(std::remove(output.begin(), output.end(), '\r'), output.end());
        return output;
    }

    // The space in the name means that the program also has to work with such a path.
    const TemporaryFolder temporary_{"demo song"};
    // Refers to the member above, which therefore has to be declared first.
    const std::filesystem::path& folder_ = temporary_.path;
};

double FindNumber(const std::string& text, const std::string& name) {
    // The line break pins the name to the start of a line. A name on the very first line is not
    // found.
    const size_t at = text.find("\n" + name);
    // Skips the line break and the name; atof passes over blanks before the number. NaN for a
    // missing name makes any EXPECT_NEAR fail.
    return at == text.npos ? std::nan("") : std::atof(text.c_str() + at + 1 + name.size());
}

TEST_F(Demo, TurnsOnlyTheVocalDown) {
    const std::string output = Run("");
    EXPECT_NEAR(FindNumber(output, "Vocal"), -12, 1) << output;
    EXPECT_NEAR(FindNumber(output, "Rest"), 0, 0.5) << output;
}

struct SampleKind {
    const char* name;
    // The format number of the WAV header: 1 for integers, 3 for floating point.
    uint16_t kind;
    uint16_t bytes;
    // Writes the longer header, which gives 0xfffe as its format and the real one further on.
    bool isExtended;
    uint32_t rate;
};

class DemoSamples : public Demo, public testing::WithParamInterface<SampleKind> {};

// Of a mono song all is vocal, so the result is known.
TEST_P(DemoSamples, Play) {
    const SampleKind& c = GetParam();
    constexpr uint32_t Frames = 9000;
    // Raised by 6 dB the peak is 0.5 * 1.995 = 0.998, just below full scale, so nothing is
    // clipped.
    const auto getSample = [](uint32_t n) { return 0.5 * std::sin(n * 0.05); };
    std::ofstream file(folder_ / "a song.wav", std::ios::binary);
    // Writes the bytes of a value from skip on. The type of the argument sets the width of the
    // field. Leaving out the first bytes drops the lowest ones of an integer, which holds on
    // little-endian machines.
    const auto put = [&](const auto& value, size_t skip = 0) {
        file.write(reinterpret_cast<const char*>(&value) + skip,
                   static_cast<std::streamsize>(sizeof value - skip));
    };
    file << "RIFF----WAVELIST";
    // A chunk the program has to pass over. Its length is 3, and the zero after it is the padding
    // to an even size, which the length does not count.
    put(uint32_t{3}), file << "odd" << '\0' << "fmt ";
    put(uint32_t{c.isExtended ? 40u : 16u}), put(c.isExtended ? uint16_t{0xfffe} : c.kind);
    // One channel, then the rate, the bytes per second and the bytes per frame. With one channel a
    // frame is a single sample.
    put(uint16_t{1}), put(c.rate), put(c.rate * c.bytes), put(c.bytes);
    put(static_cast<uint16_t>(c.bytes * 8));
    // 22 is the size of the extension. It takes two bytes, and the six zeros after it fill the
    // fields up to the format number. With that and 14 bytes of filler the header has 16 + 8 + 2 +
    // 14 = 40 bytes.
    if (c.isExtended) put(uint64_t{22}), put(c.kind), file << std::string(14, 'x');
    file << "data";
    put(Frames * c.bytes);
    for (uint32_t n = 0; n < Frames; ++n) {
        if (c.kind == 3)
            put(static_cast<float>(getSample(n)));
        else
            put(static_cast<int32_t>(getSample(n) * 2147483647), size_t{4} - c.bytes);
    }
    // Writes out what is still buffered before the program reads the file.
    file.close();

    Run("\"a song.wav\" +6");
    WavFile result;
    ASSERT_TRUE(result.load((folder_ / "a song-vocal+6dB.wav").string()));
    EXPECT_EQ(result.rate, static_cast<int>(c.rate));
    // Stops here if the size is wrong, as the loop below indexes up to Frames.
    ASSERT_EQ(result.samples.size(), Frames);
    for (uint32_t n = 0; n < Frames; ++n)
        ASSERT_NEAR(result.samples[n], getSample(n) * std::pow(10, 0.3), 2e-4) << n;
}

INSTANTIATE_TEST_SUITE_P(, DemoSamples,
                         testing::Values(SampleKind{"Int16", 1, 2, false, 44100},
                                         SampleKind{"Int24", 1, 3, true, 96000},
                                         SampleKind{"Int32", 1, 4, false, 48000},
                                         SampleKind{"Float", 3, 4, true, 44100}),
                         [](const auto& kind) { return kind.param.name; });

TEST_F(Demo, SaysWhatIsWrongInOneLine) {
    // The last two cases also name this file but expect a complaint about the gain, so the
    // arguments are checked before the content of the file.
    std::ofstream(folder_ / "text.wav") << "no sound";
    const std::pair<const char*, const char*> cases[] = {
        {"none.wav", "There is no file none.wav.\n"},
        {"text.wav", "text.wav is no WAV file with 16, 24 or 32 bits a sample.\n"},
        {"text.wav loud", "\"loud\" is no gain in dB.\n"},
        {"text.wav 13", "The gain goes from -12 to 12 dB.\n"},
    };
    for (const auto& [arguments, message] : cases)
        EXPECT_EQ(Run(arguments, false), message);
}

} // namespace
