/*
 * Runs the encoder on made-up sine music and on silence, then checks the payload file it leaves,
 * the progress it reports and the status it ends with. Reader takes the file apart into paths and
 * printed values, so that the tests compare plain strings, while the levels are checked against a
 * second calculation with whole matrices. The failure tests expect status -1 and, where the path
 * could have been written, no file. The last test runs the encoder in a thread of its own and
 * stops it at a known point.
 */
#include "codec/Encoder.h"

#include "codec/Spectrum.h"
#include "tests/codec/TemporaryFile.h"

#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <map>
#include <thread>
#include <vector>

namespace {

using namespace swk::research::crypto;

// Reads the forms of MessagePack that a payload may use, by the published format. Every value stands under
// its keys or places, and the kind before it: {"dataset/data/shape/0": "int 6"}.
class Reader {
public:
    // The whole payload is read here. Afterwards end tells how many bytes were used, which a test
    // compares with the file's size to find bytes left over.
    explicit Reader(const std::string& bytes) : bytes_(bytes) { read(""); }

    std::map<std::string, std::string> values;
    // Paths as they were met. A key that came twice would stand here twice but only once in
    // values, so the count of entries is taken from this list.
    std::vector<std::string> order;
    std::size_t end = 0;

private:
    // Big-endian, as MessagePack stores lengths and numbers: the bytes 01 02 give 258. A payload
    // that ends too soon makes at() throw.
    std::uint64_t take(int count) {
        std::uint64_t value = 0;
        while (count-- > 0)
            value = value << 8 | static_cast<unsigned char>(bytes_.at(end++));
        return value;
    }
    std::string text(std::size_t size) {
        // Moves by the full size even when substr has to clip a text cut short, so end then lies
        // beyond the payload and gives the cut away.
        end += size;
        return bytes_.substr(end - size, size);
    }
    void put(const std::string& path, const std::string& value) {
        values[path] = value;
        order.push_back(path);
    }
    void read(const std::string& path) {
        const auto kind = static_cast<int>(take(1));
        const auto below = [&](const std::string& key) { return path.empty() ? key : path + "/" + key; };
        // Short texts keep their length in the low five bits, so 0xa4 means 4 bytes. After 0xd9,
        // 0xda and 0xdb the length follows in 1, 2 or 4 bytes, which the shift works out.
        const auto readText = [&](int first) {
            return text(first < 0xc0 ? first & 31 : take(1 << (first - 0xd9)));
        };
        if (kind < 0x80) return put(path, "int " + std::to_string(kind));
        if (kind < 0x90) {
            // The innermost calls consume the key before the outer read consumes its value; the
            // position in the bytes depends on that order.
            for (int i = kind & 15; i > 0; --i)
                read(below(readText(static_cast<int>(take(1)))));
        } else if (kind < 0xa0) {
            for (int i = 0; i < (kind & 15); ++i)
                read(below(std::to_string(i)));
        } else if (kind < 0xc0 || (kind >= 0xd9 && kind <= 0xdb)) {
            put(path, "text " + readText(kind));
        } else if (kind == 0xc2 || kind == 0xc3) {
            put(path, kind == 0xc3 ? "true" : "false");
        } else if (kind == 0xca) {
            const auto bits = static_cast<std::uint32_t>(take(4));
            float value;
            std::memcpy(&value, &bits, 4);
            put(path, "float " + std::to_string(value));
        } else if (kind >= 0xcc && kind <= 0xcf) {
            // The kinds 0xcc to 0xcf are followed by 1, 2, 4 or 8 bytes: 150 stands as cc 96, and
            // 2048 as cd 08 00.
            put(path, "int " + std::to_string(take(1 << (kind - 0xcc))));
        } else {
            // Signed numbers, doubles, binary data and longer maps or arrays end here, so a
            // payload that used one would fail its test.
            throw std::runtime_error("unexpected kind " + std::to_string(kind));
        }
    }

    const std::string& bytes_;
};

std::vector<float> Music(int channels, int frames) {
    std::vector<float> samples(std::size_t(channels) * frames);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        // Whole division gives the frame: with two channels, samples 6 and 7 both belong to frame
        // 3. The channel only shifts the second sine, which makes the channels differ.
        const auto t = float(i / channels);
        samples[i] = 0.4f * std::sin(0.05f * t) + 0.3f * std::sin(0.31f * t + float(i % channels));
    }
    return samples;
}

const std::atomic<bool> kGoOn{false};

TEST(Encoder, ReadsWhatIsNoNumberAsSilence) {
    std::string payloads[2];
    for (const bool isBroken : {false, true}) {
        std::vector<float> samples = Music(2, 5000);
        // Sample 3000 is frame 1500 of the first channel, and 6001 is frame 3000 of the second.
        // The other run has zeros in the same places, so equal payloads mean that both odd values
        // counted as zero.
        samples[3000] = isBroken ? NAN : 0;
        samples[6001] = isBroken ? -INFINITY : 0;
        const TemporaryFile file;
        Encoder({samples.data(), 2, 5000}, file.path, 44100, kGoOn).process();
        payloads[isBroken] = file.content();
    }
    EXPECT_FALSE(payloads[0].empty());
    EXPECT_TRUE(payloads[0] == payloads[1]);
}

TEST(Encoder, WritesThePayload) {
    const TemporaryFile file;
    constexpr int kFrames = 5000;
    std::vector<float> samples = Music(2, kFrames);
    Encoder encoder({samples.data(), 2, kFrames}, file.path, 44100, kGoOn);
    std::vector<float> statuses;
    // The comma operator makes the callback return 0, which lets the encoder go on.
    encoder.setProgressCallbackFunction(
        [](float status, void* user) { return static_cast<std::vector<float>*>(user)->push_back(status), 0; },
        &statuses);
    encoder.process();
    EXPECT_EQ(statuses, (std::vector<float>{0, 5, 25, 50, 75, 75, 100}));

    const std::string bytes = file.content();
    Reader payload(bytes);
    EXPECT_EQ(payload.end, bytes.size());
    // This value and the levels go into the expected list as they were read, so the list checks
    // only their place. Their contents are compared with the matrices further down.
    const std::string maxDb = payload.values["dataset/attributes/maxDbValue"];
    const std::string levels = payload.values["dataset/data/data"].substr(5);
    // The hop is a quarter of the window, 512 samples. That gives 5000 / 512 + 1 = 10 frames for a
    // channel and 20 columns for both.
    const int columns = 2 * (kFrames / 512 + 1);
    const std::vector<std::pair<std::string, std::string>> expected{
        {"dataset/name", "text mixData"},
        {"dataset/attributes/samplingFrequency", "float 44100.000000"},
        {"dataset/attributes/channelNumber", "float 2.000000"},
        {"dataset/attributes/signalInputLength", "float 5000.000000"},
        {"dataset/attributes/windowLengthInSample", "int 2048"},
        {"dataset/attributes/overlapRate", "float 0.750000"},
        {"dataset/attributes/preemphasis", "true"},
        {"dataset/attributes/windowType", "text hamming"},
        {"dataset/attributes/FMaxTreatment", "float 8000.000000"},
        {"dataset/attributes/warpBands", "float 150.000000"},
        {"dataset/attributes/warpType", "text mel"},
        {"dataset/attributes/alpha", "int 1"},
        {"dataset/attributes/maxDbValue", maxDb},
        {"dataset/attributes/dynamic", "float 100.000000"},
        {"dataset/attributes/bitDepth", "float 16.000000"},
        {"dataset/data/type", "text <u2"},
        {"dataset/data/shape/0", "int " + std::to_string(columns)},
        {"dataset/data/shape/1", "int 150"},
        {"dataset/data/nd", "true"},
        {"dataset/data/data", "text " + levels}};
    ASSERT_EQ(payload.order.size(), expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i) {
        EXPECT_EQ(payload.order[i], expected[i].first);
        EXPECT_EQ(payload.values[expected[i].first], expected[i].second) << expected[i].first;
    }

    // The same levels by whole matrices.
    ASSERT_EQ(levels.size(), 2u * columns * 150);
    Eigen::MatrixXf warp, powers(150, columns);
    ASSERT_EQ(encoder.createWarpMatrix(&warp, 44100), 0);
    for (int channel = 0; channel < 2; ++channel) {
        // Eigen stores by columns, so a map of 2 rows over interleaved samples has one channel in
        // each row.
        Eigen::VectorXf signal = Eigen::Map<Eigen::MatrixXf>(samples.data(), 2, kFrames).row(channel);
        encoder.FIRfilt1(signal, -0.95f, 0);
        Eigen::MatrixXcf spectrum;
        Spec(signal, 2048, 1536, spectrum, "hamming");
        // A bin is 44100 / 2048 = 21.5 Hz wide, so bins 0 to 371 reach 7989 Hz and the next would
        // pass 8000. The second channel's 10 columns start at column 10, behind those of the
        // first.
        powers.middleCols(channel * columns / 2, columns / 2) = warp * spectrum.topRows(372).cwiseAbs2();
    }
    const double top = 10 * std::log10(powers.maxCoeff());
    EXPECT_NEAR(std::stod(maxDb.substr(6)), top, 1e-4);
    for (Eigen::Index i = 0; i < powers.size(); ++i) {
        // The low byte comes first, and the casts keep bytes above 127 from turning negative. Both
        // sides go through the 150 bands of a column before the next one, so i = 151 is band 1 of
        // column 1.
        const int level =
            static_cast<unsigned char>(levels[2 * i]) | static_cast<unsigned char>(levels[2 * i + 1]) << 8;
        const double db = 20 * std::log10(powers.data()[i]);
        ASSERT_NEAR(level, std::clamp((db - top + 100) / 100 * 65535, 0.0, 65535.0), 2) << i;
    }
}

// The highest power is zero here, so its decibels are minus infinity. Taking that from itself
// would give no number, yet the levels have to come out as 0.
TEST(Encoder, StoresSilenceAsZeros) {
    const TemporaryFile file;
    std::vector<short> samples(3000);
    Encoder encoder({samples.data(), 1, 3000}, file.path, 48000, kGoOn);
    encoder.setWarpType("none");
    encoder.process();
    EXPECT_EQ(encoder.getStatus(), 100);
    const std::string bytes = file.content();
    Reader payload(bytes);
    EXPECT_EQ(payload.values["dataset/attributes/maxDbValue"], "float -inf");
    // Without a warp the rows are plain bins: at 48000 / 2048 = 23.4 Hz each, bin 341 is the last
    // below 8000 Hz, which makes 342. The 3000 samples give 3000 / 512 + 1 = 6 columns.
    EXPECT_EQ(payload.values["dataset/data/shape/1"], "int 342");
    EXPECT_EQ(payload.values["dataset/data/data"], "text " + std::string(2 * 342 * 6, '\0'));
}

TEST(Encoder, FailsWithoutAFile) {
    struct Case {
        const char* name;
        std::function<void(Encoder&)> set;
    };
    // An overlap of 1 leaves a hop of (1 - 1) * 2048 = 0 samples. The last case leaves the
    // settings alone and refuses to go on by returning 1 at progress 5.
    const Case cases[] = {{"warp type", [](Encoder& e) { e.setWarpType("bark"); }},
                          {"no window", [](Encoder& e) { e.setWindowLengthInSample(0); }},
                          {"endless window", [](Encoder& e) { e.setWindowLengthInSample(2147483647); }},
                          {"no hop", [](Encoder& e) { e.setOverlapRate(1); }},
                          {"overlap no number", [](Encoder& e) { e.setOverlapRate(NAN); }},
                          {"refused", [](Encoder& e) {
                               e.setProgressCallbackFunction(
                                   [](float status, void*) { return int(status == 5); }, nullptr);
                           }}};
    for (const Case& test : cases) {
        const TemporaryFile file;
        std::vector<float> samples = Music(1, 3000);
        Encoder encoder({samples.data(), 1, 3000}, file.path, 44100, kGoOn);
        test.set(encoder);
        encoder.process();
        EXPECT_EQ(encoder.getStatus(), -1) << test.name;
        // TemporaryFile only makes up a name, so a file found here would be the encoder's own.
        EXPECT_FALSE(std::filesystem::exists(file.path)) << test.name;
    }
}

TEST(Encoder, ReportsAFileItCannotWrite) {
    std::vector<float> samples = Music(1, 30000);
    // The first path has no folder and cannot be opened. On Linux /dev/full does open but has no
    // room, so there the failure comes from writing.
    for (const char* const path : {"/nowhere/payload", "/dev/full"}) {
        Encoder encoder({samples.data(), 1, 30000}, path, 44100, kGoOn);
        encoder.process();
        EXPECT_EQ(encoder.getStatus(), -1) << path;
    }
}

// Holds the encoder at the start of its first channel until another thread has set the stop.
TEST(EncoderThreads, StopsWithinAChannel) {
    const TemporaryFile file;
    std::vector<float> samples = Music(1, 20000);
    // The callback uses these in the encoder's thread while the test reads and sets them, hence
    // the atomics.
    struct Shared {
        std::atomic<bool> stop{false};
        std::atomic<bool> isEncoding{false};
        std::atomic<float> highest{0};
    } shared;
    Encoder encoder({samples.data(), 1, 20000}, file.path, 44100, shared.stop);
    encoder.setProgressCallbackFunction(
        [](float status, void* user) {
            auto& shared = *static_cast<Shared*>(user);
            if (status > shared.highest) shared.highest = status;
            shared.isEncoding = status == 25;
            // The callback still returns 0 after the wait, so it is the stop flag that ends the
            // run and not a refusal.
            while (status == 25 && !shared.stop)
                std::this_thread::yield();
            return 0;
        },
        &shared);
    ASSERT_TRUE(encoder.processInThread());
    // The first run cannot get past 25 until the stop is set, so this second start meets a thread
    // that is still at work.
    EXPECT_FALSE(encoder.processInThread());
    while (!shared.isEncoding)
        std::this_thread::yield();
    shared.stop = true;
    encoder.waitForProcessToFinish();
    EXPECT_EQ(encoder.getStatus(), -1);
    // No report followed the one at which the encoder was held, so the stop took effect before the
    // next step of progress.
    EXPECT_EQ(shared.highest, 25);
    EXPECT_FALSE(std::filesystem::exists(file.path));

    shared.stop = false;
    // With the old callback the new run would wait at 25 for a stop that nobody sets, and the test
    // would hang. Reaching 100 shows that a stopped encoder can be used again.
    encoder.setProgressCallbackFunction(nullptr, nullptr);
    ASSERT_TRUE(encoder.processInThread());
    encoder.waitForProcessToFinish();
    EXPECT_EQ(encoder.getStatus(), 100);
}

} // namespace
