/*
 * Checks mixing down, resampling and WAV writing with small matrices that hold a channel in each
 * row, including what is left behind when a step fails or is stopped.
 */
#include "codec/Wave.h"

#include "tests/codec/TemporaryFile.h"

#include <cmath>
#include <filesystem>
#include <gtest/gtest.h>

namespace {

using namespace swk::core::wave;

TEST(Wave, MixesChannelsDown) {
    float samples[] = {1, 0, 0.5f, 0.5f, -1, 0.5f};
    Eigen::MatrixXf mono;
    EXPECT_EQ(monoConvert({samples, 2, 3}, mono), 0);
    EXPECT_EQ(mono, Eigen::RowVector3f(0.5f, 0.5f, -0.25f));
}

TEST(Wave, ResamplesToFullScale) {
    Eigen::MatrixXf tone(2, 4410);
    for (int i = 0; i < tone.cols(); ++i) {
        tone(0, i) = 0.1f * std::sin(float(2 * M_PI * 441 * i / 44100));
        tone(1, i) = -0.5f * tone(0, i);
    }
    // The 4410 columns last 0.1 seconds, which is 1800 columns at the new rate. One gain lifts the
    // peak of 0.1 to 1 for both channels, so their ratio of -0.5 stays.
    ASSERT_EQ(resample(44100, 18000, tone), 0);
    ASSERT_EQ(tone.cols(), 1800);
    EXPECT_EQ(tone.cwiseAbs().maxCoeff(), 1);
    // Only the middle is compared, as a converter lacks neighbouring samples near the ends.
    for (int i = 500; i < 1000; ++i) {
        EXPECT_NEAR(tone(0, i), std::sin(2 * M_PI * 441 * i / 18000), 0.05);
        EXPECT_NEAR(tone(1, i), -0.5 * tone(0, i), 1e-3);
    }

    // Silence has no peak that could be scaled to 1 and must stay zero. The length is 1000 * 18000
    // / 44100 = 408.2, cut to 408.
    Eigen::MatrixXf silence = Eigen::MatrixXf::Zero(1, 1000);
    EXPECT_EQ(resample(44100, 18000, silence), 0);
    EXPECT_EQ(silence, Eigen::MatrixXf::Zero(1, 408));
    // Beyond the converter's range.
    Eigen::MatrixXf audio = Eigen::MatrixXf::Ones(1, 1000);
    EXPECT_EQ(resample(400000, 1000, audio), -1);
    // A failure still leaves the new length, here 2.5 cut to 2, filled with zeros.
    EXPECT_EQ(audio, Eigen::MatrixXf::Zero(1, 2));

    const std::atomic<bool> stop{true};
    audio.setOnes(1, 1000);
    EXPECT_EQ(resample(44100, 18000, audio, &stop), -1);
    EXPECT_EQ(audio, Eigen::MatrixXf::Zero(1, 408));
}

TEST(Wave, WritesPlainPcm) {
    const TemporaryFile file;
    Eigen::MatrixXf audio(2, 2);
    audio << 0.5f, 1, -0.5f, 0;
    ASSERT_EQ(writeWav(file.path, audio, 18000), 0);
    // The sizes are 44 = 36 + 8 and 8 bytes of samples; 0x4650 is the rate 18000 and 0x11940 its
    // 72000 bytes a second. The zero before "data" is octal because a hex escape would swallow the
    // letters d and a.
    const char expected[] =
        "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\2\0\x50\x46\0\0\x40\x19\1\0\4\0\x10\0data\x08\0\0\0"
        "\xff\x3f\x01\xc0\xff\x7f\0\0";
    EXPECT_EQ(file.content(), std::string(expected, sizeof expected - 1));
}

TEST(Wave, ReportsFilesItCannotWrite) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(writeWav("/nowhere/a.wav", Eigen::MatrixXf::Zero(1, 1), 18000), -1);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Could not open \"/nowhere/a.wav\"\n");
    if (std::filesystem::exists("/dev/full")) {
        EXPECT_EQ(writeWav("/dev/full", Eigen::MatrixXf::Zero(1, 100000), 18000), -1);
    }
}

} // namespace
