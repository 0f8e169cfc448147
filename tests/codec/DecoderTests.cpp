/*
 * Decodes short recordings through masks written to temporary files and checks what comes out: the
 * recording itself, silence, one band of one channel, or a refusal. Decode saves the mask, lets
 * the decoder fill a buffer prepared with 7s, and returns it with the final status, which is 100
 * after success and -1 after a refusal. The 7s tell samples that were never written from silence.
 * The thread tests build their own decoder, as they need it while it runs or after it has thrown.
 */
#include "codec/Decoder.h"

#include "tests/codec/MaskFile.h"
#include "tests/codec/MaskFuzz.h"
#include "tests/codec/TemporaryFile.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace swk::research::crypto;

const std::atomic<bool> kGoOn{false};

std::vector<float> Music(int channels, int frames) {
    std::vector<float> samples(std::size_t(channels) * frames);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        // Channels are interleaved: with two of them, sample 5 belongs to frame 2 of channel 1.
        // The peaks stay within 0.5 + 0.4 = 0.9, so this music is in range until a test makes it
        // louder.
        const auto t = float(i / channels);
        samples[i] = 0.5f * std::sin(0.05f * t) + 0.4f * std::sin(0.0011f * t * t / 40 + float(i % channels));
    }
    return samples;
}

struct Decoded {
    float status;
    std::vector<float> voice;
};

Decoded Decode(const MaskFile& mask, std::vector<float> input, int channels) {
    const TemporaryFile file;
    mask.save(file.path);
    Decoded decoded{0, std::vector<float>(input.size(), 7.0f)};
    const int frames = static_cast<int>(input.size()) / channels;
    Decoder decoder(file.path, {input.data(), channels, frames}, 8000,
                    {decoded.voice.data(), channels, frames}, kGoOn);
    decoder.process();
    decoded.status = decoder.getStatus();
    return decoded;
}

float Distance(const std::vector<float>& a, const std::vector<float>& b) {
    float largest = 0;
    for (std::size_t i = 0; i < a.size(); ++i) {
        largest = std::max(largest, std::abs(a[i] - b[i]));
    }
    return largest;
}

// Half of the bins carry gains, the others take their mean.
TEST(Decoder, FullMaskGivesTheRecordingBack) {
    constexpr int kFrames = 20000;
    for (const float rate : {44100.0f, 48000.0f, 96000.0f}) {
        for (const int channels : {1, 2}) {
            for (const int preemphasis : {0, 1}) {
                SCOPED_TRACE(testing::Message() << rate << ' ' << channels << ' ' << preemphasis);
                MaskFile mask;
                mask.rate = rate;
                mask.channels = float(channels);
                mask.preemphasis = preemphasis;
                mask.warp = "none";
                // Without a warp there is one band for each bin, so their number follows the rate:
                // 372 at 44100, 342 at 48000 and 171 at 96000.
                mask.bands = int(std::round(8000 * 2050 / rate));
                const std::vector<float> input = Music(channels, kFrames);

                mask.cover(kFrames, [](int, int) { return 65535; });
                const Decoded full = Decode(mask, input, channels);
                EXPECT_EQ(full.status, 100);
                // Undoing the pre-emphasis carries rounding errors on from sample to sample, so it
                // gets ten times the tolerance.
                EXPECT_LT(Distance(full.voice, input), preemphasis ? 2e-5 : 2e-6);

                mask.cover(kFrames, [](int, int) { return 0; });
                const Decoded zero = Decode(mask, input, channels);
                EXPECT_EQ(zero.status, 100);
                EXPECT_LT(Distance(zero.voice, std::vector<float>(input.size())), 1e-3);
            }
        }
    }
}

TEST(Decoder, ReadsWhatIsNoNumberAsSilence) {
    constexpr int kFrames = 20000;
    MaskFile mask;
    mask.cover(kFrames, [](int column, int band) { return std::uint16_t(column * 31 + band * 400); });
    std::vector<float> input = Music(1, kFrames);
    // Zeros in the places of the two bad values must give exactly the same voice. A NaN that got
    // into a transform would spread over its whole frame.
    input[5000] = input[9000] = 0;
    const Decoded expected = Decode(mask, input, 1);
    input[5000] = NAN;
    input[9000] = INFINITY;
    EXPECT_EQ(Decode(mask, input, 1).voice, expected.voice);
    EXPECT_EQ(expected.status, 100);
}

// A tone in a band that the mask keeps survives, one in a band that it drops does not; each channel has its
// own mask.
TEST(Decoder, SeparatesByBand) {
    constexpr int kFrames = 20000;
    std::vector<float> low(2 * kFrames), both(2 * kFrames);
    for (int i = 0; i < 2 * kFrames; ++i) {
        const auto t = float(i / 2);
        low[i] = 0.3f * std::sin(float(2 * M_PI * 440 / 44100) * t);
        both[i] = low[i] + 0.3f * std::sin(float(2 * M_PI * 5000 / 44100) * t);
    }
    MaskFile mask;
    mask.channels = 2;
    const int columns = kFrames / 512 + 1;
    // The columns of the first channel come first, 20000 / 512 + 1 = 40 of them, then those of the
    // second. So this keeps the lower 75 bands of channel 0 and nothing of channel 1.
    mask.cover(kFrames, [&](int column, int band) { return column < columns && band < 75 ? 65535 : 0; });
    const Decoded decoded = Decode(mask, both, 2);
    ASSERT_EQ(decoded.status, 100);
    // The tones begin and end abruptly, which spreads them over many bands, so 4096 frames at each
    // end are not compared.
    for (int i = 4096; i < kFrames - 4096; ++i) {
        ASSERT_NEAR(decoded.voice[2 * i], low[2 * i], 0.02) << i;
        ASSERT_NEAR(decoded.voice[2 * i + 1], 0, 1e-3) << i;
    }
}

// A recording 6 dB over full scale comes out as two parts that fit and still add up to it; cut off at full
// scale it has lost its peaks.
TEST(Decoder, KeepsThePeaksOfALoudRecording) {
    constexpr int kFrames = 20000;
    std::vector<float> loud = Music(1, kFrames);
    for (float& sample : loud) {
        sample *= 2;
    }
    loud[kFrames - 2] = 0; // a peak at the very end is never repaired
    MaskFile mask;
    mask.warp = "none";
    mask.cover(kFrames, [](int, int) { return 65535; });
    const Decoded decoded = Decode(mask, loud, 1);
    ASSERT_EQ(decoded.status, 100);
    const auto cut = [](float sample) { return std::clamp(sample, -1.0f, 1.0f); };
    float lost = 0;
    for (int i = 0; i < kFrames; ++i) {
        const float voice = decoded.voice[i];
        // If one part still went past full scale, the cut would take something away and the sum
        // would miss the recording. Peaks of up to 1.8 leave room for this, as two parts can reach
        // 2.
        ASSERT_NEAR(cut(voice) + cut(loud[i] - voice), loud[i], 1e-5) << i;
        lost = std::max(lost, std::abs(cut(loud[i]) - loud[i]));
    }
    EXPECT_GT(lost, 0.7f);
}

TEST(Decoder, IsSilentWhereNoFrameReaches) {
    MaskFile mask;
    mask.warp = "none";
    mask.preemphasis = 0;
    // A mask shorter than the recording is allowed, unlike one with too many frames. Where it ends
    // the voice must be written as silence; the 7s from Decode may not remain.
    mask.cover(512, [](int, int) { return 65535; });
    const std::vector<float> input = Music(1, 60000);
    const Decoded decoded = Decode(mask, input, 1);
    EXPECT_EQ(decoded.status, 100);
    for (int i = 0; i < 60000; ++i) {
        ASSERT_NEAR(decoded.voice[i], i < 2560 ? input[i] : 0, 1e-5) << i;
    }
}

TEST(Decoder, RefusesMasksThatDoNotFit) {
    struct Case {
        const char* name;
        std::function<void(MaskFile&)> change;
    };
    const Case cases[] = {
        {"rate 0", [](MaskFile& m) { m.rate = 0; }},
        {"rate 1", [](MaskFile& m) { m.rate = 1; }},
        {"rate infinite", [](MaskFile& m) { m.rate = INFINITY; }},
        {"too many channels", [](MaskFile& m) { m.channels = 3; }},
        {"negative channels", [](MaskFile& m) { m.channels = -1; }},
        {"channels beyond int", [](MaskFile& m) { m.channels = 3e9f; }},
        {"window 0", [](MaskFile& m) { m.window = 0; }},
        {"endless window", [](MaskFile& m) { m.window = 2147483647; }},
        {"overlap 1", [](MaskFile& m) { m.overlap = 1; }},
        {"negative overlap", [](MaskFile& m) { m.overlap = -1; }},
        {"overlap no number", [](MaskFile& m) { m.overlap = NAN; }},
        {"top 0", [](MaskFile& m) { m.top = 0; }},
        {"other bands", [](MaskFile& m) { m.bands = 149; }},
        {"unknown warp", [](MaskFile& m) { m.warp = "bark"; }},
        {"bit depth 0", [](MaskFile& m) { m.bitDepth = 0; }},
        {"bit depth infinite", [](MaskFile& m) { m.bitDepth = 2000; }},
        {"type", [](MaskFile& m) { m.type = "<f4"; }},
        {"not nd", [](MaskFile& m) { m.nd = false; }},
        {"shape of one", [](MaskFile& m) { m.shape.pop_back(); }},
        {"shape of three", [](MaskFile& m) { m.shape.push_back(1); }},
        {"levels missing", [](MaskFile& m) { m.levels.resize(m.levels.size() - 2); }},
        {"shape wraps",
         [](MaskFile& m) {
             // 65536 * 65536 is 4294967296, which is 0 in 32 bits and would then agree with the
             // empty levels.
             m.shape = {65536, 65536}, m.levels.clear();
         }},
        {"negative shape",
         [](MaskFile& m) {
             // Two negative sizes still multiply to the right count, so comparing the count alone
             // would not notice them.
             m.shape = {-m.shape[0], -m.shape[1]};
         }},
        {"no bands",
         [](MaskFile& m) {
             // The count of 8 * 0 agrees with the empty levels, so here too it is not the count
             // that gives the mask away.
             m.warp = "none", m.shape = {8, 0}, m.levels.clear();
         }},
        {"frames past the end", [](MaskFile& m) { m.cover(5000, [](int, int) { return 1; }); }},
    };
    const std::vector<float> input = Music(2, 4000);
    testing::internal::CaptureStderr();
    for (const Case& test : cases) {
        // Each case starts from a mask that has just been decoded, so a refusal can only come from
        // the one change. The voice must still be all 7s, as a refused mask may not write
        // anything.
        MaskFile mask;
        mask.channels = 2;
        mask.cover(4000, [](int, int) { return 1; });
        ASSERT_EQ(Decode(mask, input, 2).status, 100);
        test.change(mask);
        const Decoded decoded = Decode(mask, input, 2);
        EXPECT_EQ(decoded.status, -1) << test.name;
        EXPECT_EQ(decoded.voice, std::vector<float>(input.size(), 7.0f)) << test.name;
    }
    const std::string log = testing::internal::GetCapturedStderr();
    // The messages show that these masks were refused for the reason meant, not by another check
    // on the way.
    for (const char* const message :
         {"error: type is <f4; expected <u2\n", "error: nd is false; expected true\n",
          "error: shape size is 1; expected 2\n",
          "error: number of elements in data is 0; expected 4294967296\n"}) {
        EXPECT_NE(log.find(message), std::string::npos) << message;
    }
}

// Damaged files: cut off anywhere, with any byte changed, and those that once went wrong.
TEST(Decoder, SurvivesDamagedMasks) {
    MaskFile mask;
    // A small mask keeps the file short, since each of its bytes is changed once and each shorter
    // length is tried once.
    mask.window = 8;
    mask.bands = 3;
    mask.channels = 2;
    mask.cover(64, [](int column, int band) { return std::uint16_t(column * 700 + band); });
    const std::string whole = mask.pack();
    testing::internal::CaptureStderr();
    ASSERT_EQ(CheckMask(whole.data(), whole.size()), nullptr);
    for (std::size_t i = 0; i < whole.size(); ++i) {
        std::string damaged = whole;
        damaged[i] = static_cast<char>(damaged[i] ^ 0x91);
        EXPECT_EQ(CheckMask(damaged.data(), damaged.size()), nullptr) << i;
        EXPECT_EQ(CheckMask(whole.data(), i), nullptr) << i;
    }
    int replayed = 0;
    // The directory is found through the path this source had when it was compiled, so the sources
    // must still be there when the tests run.
    for (const auto& entry :
         std::filesystem::directory_iterator(std::filesystem::path(__FILE__).parent_path() / "corpus")) {
        std::ifstream file(entry.path(), std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        EXPECT_EQ(CheckMask(bytes.data(), bytes.size()), nullptr) << entry.path();
        ++replayed;
    }
    testing::internal::GetCapturedStderr();
    EXPECT_GT(replayed, 0);
}

// What a damaged mask makes process throw must not end the program from the other thread.
TEST(DecoderThreads, ReportsADamagedMask) {
    const TemporaryFile file;
    std::ofstream(file.path) << "no mask";
    float sample = 7;
    const MatrixAdapter view(&sample, 1, 1);
    Decoder decoder(file.path, view, 44100, view, kGoOn);
    // On the calling thread the exception comes through and the status stays 0. On a thread of its
    // own an exception that got out would call std::terminate, so there the failure shows only as
    // status -1.
    EXPECT_THROW(decoder.process(), std::exception);
    EXPECT_EQ(decoder.getStatus(), 0);
    testing::internal::CaptureStderr();
    ASSERT_TRUE(decoder.processInThread());
    decoder.waitForProcessToFinish();
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(decoder.getStatus(), -1);
    EXPECT_EQ(sample, 7);
}

// Holds the decoder in a frame of the second channel until another thread has set the stop.
TEST(DecoderThreads, StopsAtTheNextFrame) {
    constexpr int kFrames = 10000;
    const TemporaryFile file;
    MaskFile mask;
    mask.warp = "none";
    mask.channels = 2;
    mask.cover(kFrames, [](int, int) { return 65535; });
    mask.save(file.path);
    std::vector<float> input = Music(2, kFrames), voice(input.size(), 7.0f);
    struct Shared {
        std::atomic<bool> stop{false};
        std::atomic<bool> isHeld{false};
        int later = 0;
    } shared;
    Decoder decoder(file.path, {input.data(), 2, kFrames}, 44100, {voice.data(), 2, kFrames}, shared.stop);
    decoder.setProgressCallbackFunction(
        [](float status, void* user) {
            auto& shared = *static_cast<Shared*>(user);
            // Counted on entry, before the wait, so the call that is held adds 0 and only calls
            // after the stop add 1. The report of the failure has status -1 and so passes the
            // wait. A plain int will do: only the decoder's thread changes it, and the test reads
            // it once that thread has finished.
            shared.later += shared.stop;
            shared.isHeld = status > 60;
            while (status > 60 && !shared.stop)
                std::this_thread::yield();
            return 0;
        },
        &shared);
    ASSERT_TRUE(decoder.processInThread());
    while (!shared.isHeld)
        std::this_thread::yield();
    shared.stop = true;
    decoder.waitForProcessToFinish();
    EXPECT_EQ(decoder.getStatus(), -1);
    EXPECT_EQ(shared.later, 1); // the failure itself
    // The first channel was complete when the stop came. The second must hold silence, neither the
    // 7s nor half a result.
    for (int i = 0; i < kFrames; ++i) {
        ASSERT_NEAR(voice[2 * i], input[2 * i], 1e-4);
        ASSERT_EQ(voice[2 * i + 1], 0);
    }
}

} // namespace
