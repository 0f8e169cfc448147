/*
 * Checks windows, transforms, the warp matrix, pre-emphasis, frame counts and levels against
 * values worked out by hand or by a slower direct formula. Filters and transforms are also run
 * there and back, and must return the signal they started from, within the precision of a float.
 * The windows are also asked for by several threads at once.
 */
#include "codec/Encoder.h"
#include "codec/Fourier.h"
#include "codec/Levels.h"
#include "codec/Spectrum.h"
#include "codec/WindowCache.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace {

using namespace swk::core::math;
using namespace swk::research::crypto;

const std::atomic<bool> kGoOn{false};

struct Processor : Encoder {
    Processor() : Encoder({}, "", 44100, kGoOn) {}
};

TEST(Window, IsSymmetric) {
    // The window reaches both edges: 4 points take the cosine at 0, 120, 240 and 360 degrees, so
    // the second value is 0.54 + 0.46 / 2 = 0.77. That step divides by length - 1, which makes a
    // length of 1 a case of its own.
    EXPECT_TRUE(QuickHamming().GetSingle(4).isApprox(Eigen::Vector4f(0.08f, 0.77f, 0.77f, 0.08f)));
    EXPECT_TRUE(QuickHanning().Get(5).isApprox(Eigen::VectorXd{{0, 0.5, 1, 0.5, 0}}));
    EXPECT_EQ(QuickHamming().Get(1), Eigen::VectorXd::Ones(1));
    EXPECT_EQ(QuickHanning().GetSingle(0).size(), 0);
}

TEST(WindowThreads, EachGetsItsOwnLength) {
    std::vector<std::thread> threads;
    std::atomic<int> wrong{0};
    for (int i = 0; i < 14; ++i) {
        threads.emplace_back([&wrong, i] {
            for (int turn = 0; turn < 200; ++turn) {
                // Lengths 10 to 23 are asked for side by side. A mixed-up window shows by its size
                // or by a first value other than 0.08, which all these lengths share.
                const Eigen::VectorXf window = QuickHamming().GetSingle(10 + i);
                if (window.size() != 10 + i || std::abs(window[0] - 0.08f) > 1e-6f) ++wrong;
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(wrong, 0);
}

// Even, odd and single lengths take different ways through the library.
TEST(Fourier, MatchesTheDefinition) {
    for (const int length : {1, 2, 3, 4, 6, 7, 16, 30}) {
        const Eigen::VectorXf signal = Eigen::VectorXf::Random(length);
        Eigen::MatrixXf real(length, 1), imaginary(length, 1);
        fft1dEigen(1, length, &signal, &real, &imaginary);
        for (int k = 0; k < length; ++k) {
            std::complex<double> sum;
            for (int t = 0; t < length; ++t) {
                sum += double(signal[t]) * std::polar(1.0, -2 * M_PI * k * t / length);
            }
            EXPECT_NEAR(real(k, 0), sum.real(), 1e-5) << length << ' ' << k;
            EXPECT_NEAR(imaginary(k, 0), sum.imag(), 1e-5) << length << ' ' << k;
        }

        Eigen::MatrixXcf spectrum(length, 1), back(length, 1);
        spectrum.real() = real;
        spectrum.imag() = imaginary;
        // Both ways back must divide by the length, or 4 samples would come back 4 times too
        // large. They start from the same spectrum, so the first must leave it as it was.
        complexFft1dEigen(1, length, &spectrum, &back, true);
        EXPECT_TRUE(back.real().isApprox(signal, 1e-5f)) << length;

        RealTransform transform(length);
        Eigen::VectorXf again(length);
        transform.inverse(spectrum.data(), again.data());
        EXPECT_TRUE(again.isApprox(signal, 1e-5f)) << length;
    }
}

TEST(WarpMatrix, FoldsBinsIntoTriangles) {
    Processor processor;
    Eigen::MatrixXf warp;
    ASSERT_EQ(processor.createWarpMatrix(&warp, 44100), 0);
    ASSERT_EQ(warp.rows(), 150);
    ASSERT_EQ(warp.cols(), 372);
    // Low bands are narrower than one bin: the first holds bin 0 alone, and 8 bands, among them 1
    // and 3, catch no bin at all. The last is still 0 at bin 364 and climbs by 1/7 a bin to reach
    // 1 at bin 371.
    EXPECT_EQ(warp(0, 0), 1);
    EXPECT_EQ(warp.row(0).sum(), 1);
    EXPECT_EQ((warp.rowwise().maxCoeff().array() == 0).count(), 8);
    EXPECT_EQ(warp.row(1).maxCoeff(), 0);
    EXPECT_EQ(warp.row(3).maxCoeff(), 0);
    EXPECT_EQ(warp(149, 364), 0);
    EXPECT_FLOAT_EQ(warp(149, 365), 1.0f / 7);
    EXPECT_EQ(warp(149, 371), 1);

    processor.setWarpBands(2);
    ASSERT_EQ(processor.createWarpMatrix(&warp, 44100), 0);
    EXPECT_TRUE(warp.row(0).isApprox(Eigen::RowVectorXf::LinSpaced(372, 1, 0), 1e-6f));
    EXPECT_TRUE(warp.row(1).isApprox(Eigen::RowVectorXf::LinSpaced(372, 0, 1), 1e-6f));

    processor.setWarpType("none");
    ASSERT_EQ(processor.createWarpMatrix(&warp, 16000), 0);
    EXPECT_EQ(warp, Eigen::MatrixXf::Identity(1025, 1025));
}

TEST(WarpMatrix, RefusesWhatTheServiceMustNotAsk) {
    const struct {
        const char* type;
        float bands;
        int rate;
        int expected;
    } cases[] = {{"", 150, 44100, -1},      {"bark", 150, 44100, -1}, {"mel", 1, 44100, -1},
                 {"mel", 20.5f, 44100, -1}, {"mel", NAN, 44100, -1},  {"mel", 1e9f, 44100, -1},
                 {"mel", 20000, 18000, 0}};
    for (const auto& [type, bands, rate, expected] : cases) {
        Processor processor;
        processor.setWarpType(type);
        processor.setWarpBands(bands);
        Eigen::MatrixXf warp = Eigen::MatrixXf::Zero(1, 1);
        // A refusal returns -1 and leaves the caller's matrix at its one element, whereas the rate
        // of 0 below the table throws.
        EXPECT_EQ(processor.createWarpMatrix(&warp, rate), expected) << type << bands;
        if (expected != 0) {
            EXPECT_EQ(warp.size(), 1);
        }
    }
    Processor processor;
    Eigen::MatrixXf warp;
    EXPECT_THROW(processor.createWarpMatrix(&warp, 0), std::exception);
}

TEST(Preemphasis, IsUndone) {
    const Processor processor;
    const Eigen::VectorXf signal = Eigen::VectorXf::Random(50);
    Eigen::VectorXf filtered = signal;
    processor.FIRfilt1(filtered, -0.95f, 0.0f);
    EXPECT_FLOAT_EQ(filtered[1], signal[1] - 0.95f * signal[0]);
    processor.IIRfilt1(filtered, -0.95f);
    EXPECT_TRUE(filtered.isApprox(signal, 1e-5f));

    // The last argument stands for the sample before the first: 1 - 0.95 * 0.5 = 0.525. With 0, as
    // above, the first sample passes unchanged.
    Eigen::VectorXf one = Eigen::VectorXf::Ones(1);
    processor.FIRfilt1(one, -0.95f, 0.5f);
    EXPECT_FLOAT_EQ(one[0], 0.525f);
}

TEST(Spectrum, CoversTheSignalWithFrames) {
    const struct {
        std::int64_t length;
        int frames;
    } cases[] = {{0, 1}, {511, 1}, {1024, 3}, {26460000, 51680}};
    for (const auto& [length, frames] : cases) {
        EXPECT_EQ(countFrames(length, 512), frames);
    }

    Eigen::VectorXf signal = Eigen::VectorXf::Ones(1024);
    Eigen::MatrixXcf spectrum;
    for (const char* const type : {"hamming", "hanning", "blackman"}) {
        // Spec lengthens the signal it is given, so each type starts again from 1024 ones. Steps
        // of 256 - 192 = 64 give 1024 / 64 + 1 = 17 frames, and the signal grows to 17 * 64 + 256
        // samples. An unknown type is reported on stdout and gets the Hamming window.
        signal = Eigen::VectorXf::Ones(1024);
        testing::internal::CaptureStdout();
        EXPECT_EQ(Spec(signal, 256, 192, spectrum, type), 0);
        EXPECT_EQ(testing::internal::GetCapturedStdout().empty(), std::string(type) != "blackman");
        EXPECT_EQ(signal.size(), 17 * 64 + 256);
        const Eigen::VectorXf window =
            std::string(type) == "hanning" ? QuickHanning().GetSingle(256) : QuickHamming().GetSingle(256);
        EXPECT_NEAR(spectrum(0, 3).real(), window.sum(), 1e-3) << type;
        EXPECT_EQ(spectrum(255, 3), std::conj(spectrum(1, 3)));
    }
}

TEST(Levels, SpanHundredDecibels) {
    const struct {
        float power;
        int level;
    } cases[] = {{1, 65535}, {0.5f, 63562}, {1e-9f, 6553}, {1e-10f, 0}, {0, 0}, {NAN, 0}};
    for (const auto& [power, level] : cases) {
        // The level is the share of the top 100 dB that a power reaches, times 65535 and cut to a
        // whole number: 0.5 lies 3.01 dB down, and 0.9699 * 65535 gives 63562.
        EXPECT_EQ(LevelScale(1, 2).level(power), level) << power;
    }
    EXPECT_EQ(LevelScale(10000, 1).level(10000), 65535);
    EXPECT_EQ(LevelScale(0, 1).maxDb(), -INFINITY);
    // The range of a zero maximum begins at minus infinity, and a difference to that is no number;
    // the level must be 0 all the same.
    EXPECT_EQ(LevelScale(0, 1).level(0), 0);
}

// The shortcut must not change a single level.
TEST(Levels, AreExact) {
    std::minstd_rand random(1);
    std::uniform_real_distribution<float> decades(-12, 6);
    for (const int alpha : {1, 2, 3}) {
        const LevelScale scale(3e5f, alpha);
        const float floor = scale.maxDb() - 100.0f;
        for (int i = 0; i < 100000; ++i) {
            // The exponent is drawn, not the power, so small powers come as often as large ones;
            // those above 3e5 are held at 65535. The casts below are part of the definition:
            // rounding elsewhere could move a value across a level, and no difference is allowed.
            const float power = std::pow(10.0f, decades(random));
            const auto db = float(20 * std::log10(std::pow(double(power), double(1.0f / float(alpha)))));
            const double level = double((std::max(db, floor) - floor) / 100.0f) * 65535;
            ASSERT_EQ(scale.level(power), int(std::min(level, 65535.0))) << power << ' ' << alpha;
        }
    }
}

} // namespace
