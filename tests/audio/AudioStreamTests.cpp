/*
 * Tests audio streams, which are views of samples given by size, offset and stride, and the
 * functions that copy, clear, compare and crossfade them. Many cases use interleaved buffers, to
 * show that the samples between those of a stream stay untouched.
 */
#include "audio/AudioStream.h"

#include <cmath>
#include <gtest/gtest.h>
#include <vector>

namespace {

using namespace Brisk::Audio::DSP;

using Samples = std::vector<float>;

TEST(AudioStream, SilenceIsMarkedAndReal) {
    Samples buffer(8, 1.0f);
    // Offset 1 and stride 2 pick the samples 1, 3, 5 and 7, hence a length of 8 / 2 = 4.
    CAudioStream right(buffer.data(), 8, 1, 2);
    EXPECT_EQ(right.GetLength(), 4);
    right.SetSilent(true);
    EXPECT_EQ(buffer, (Samples{1, 0, 1, 0, 1, 0, 1, 0}));
    // Asking for writable data takes the mark away, since the samples may no longer be zero.
    right.GetDataForWrite()[0] = 2;
    EXPECT_FALSE(right.IsSilent());
    // A mark that is there already clears nothing; ClearAudioStreams relies on no mark.
    right.SetBuffer(buffer.data(), 8, 1, 2, true);
    right.SetSilent(true);
    EXPECT_EQ(buffer[1], 2);
    CAudioStreams streams(1, &right);
    ClearAudioStreams(streams);
    EXPECT_EQ(buffer[1], 0);

    CDynamicAudioStream own;
    own.SetLength(2);
    own.SetSilent(true);
    own.SetSilent(false);
    // The 1 is cut off by the length 1 and must not come back when the stream grows to 3.
    own.GetDataForWrite()[1] = 1;
    own.SetLength(1);
    own.SetLength(3);
    EXPECT_EQ(own.GetData()[1], 0);

    CAudioStream missing;
    missing.SetSilent(true);
    EXPECT_EQ(missing.GetData(), nullptr);
    // With stride 0 nothing is divided: the size itself is the length.
    EXPECT_EQ(CAudioStream(buffer.data(), 5, 0, 0).GetLength(), 5);
}

TEST(AudioStream, CopiesOwnTheirSamples) {
    struct Case {
        int32_t size, offset, stride;
    };
    for (const auto [size, offset, stride] : {Case{4, 1, 2}, Case{3, 0, 1}, Case{7, 2, 0}}) {
        // As small as it may be, for the sanitizer to see any step beyond.
        const int32_t floats = stride == 0 ? offset + 1 : offset + (size / stride - 1) * stride + 1;
        auto* buffer = new float[static_cast<size_t>(floats)];
        std::fill_n(buffer, floats, 0.5f);
        // The last argument hands the array over to the stream, so the test does not delete it.
        const CAudioStream source(buffer, size, offset, stride, true);
        const CAudioStream copy(source);
        EXPECT_NE(copy.GetData(), source.GetData());
        EXPECT_EQ(copy.GetData()[(copy.GetLength() - 1) * stride], 0.5f);
    }
    float shared = 0;
    // This stream does not own its sample, and so its copy points to the same one.
    const CAudioStream view(&shared, 1);
    EXPECT_EQ(CAudioStream(view).GetData(), &shared);
}

TEST(AudioStream, CopyMarksSilenceWhereItCan) {
    CEmptyStream silence(256);
    // Copying 256 frames fills the shorter target, which can be marked. In the longer one the
    // second half still holds ones, so a mark would be false.
    for (const int32_t length : {256, 512}) {
        Samples buffer(512, 1.0f);
        CAudioStream target(buffer.data(), length);
        CopyAudioStream(silence, target, 256);
        EXPECT_EQ(target.IsSilent(), length == 256);
        EXPECT_EQ(buffer[255], 0);
        EXPECT_EQ(buffer[256], 1);
    }
}

TEST(AudioStream, SpreadsOrClearsFurtherChannels) {
    Samples mono{1, 2};
    CAudioStream source(mono.data(), 2);
    CAudioStreams from(1, &source);
    Samples left(2, 9.0f);
    Samples right(4, 9.0f);
    CAudioStream targets[] = {CAudioStream(left.data(), 2), CAudioStream(right.data(), 4, 0, 2)};
    CAudioStreams to(2, targets);
    // The second target has no source of its own and gets the first one repeated; CopyAudioStreams
    // below clears it instead. The nines between its samples must survive both.
    CopyAudioStreamsSpread(from, to, 2);
    EXPECT_EQ(left, mono);
    EXPECT_EQ(right, (Samples{1, 9, 2, 9}));
    CopyAudioStreams(from, to, 2);
    EXPECT_EQ(left, mono);
    EXPECT_EQ(right, (Samples{0, 9, 0, 9}));
}

TEST(AudioStream, SilenceHasAThreshold) {
    constexpr float Threshold = 1e-10f;
    struct Case {
        Samples samples;
        int32_t stride;
        bool silent;
    };
    // With stride 1 a sample right at the threshold still counts as silent, with stride 0 it does
    // not. Stride 2 skips the ones in the third case, and NaN is expected to count as silence.
    const Case cases[] = {
        {{0, Threshold, -Threshold}, 1, true},
        {{0, -2 * Threshold}, 1, false},
        {{0, 1, 0, 1}, 2, true},
        {{Threshold}, 0, false},
        {{Threshold / 2}, 0, true},
        {{NAN}, 1, true},
    };
    for (const Case& one : cases) {
        Samples samples = one.samples;
        CAudioStream stream(samples.data(), static_cast<int32_t>(samples.size()), 0, one.stride);
        EXPECT_EQ(AreStreamsSilent(CAudioStreams(1, &stream), Threshold), one.silent);
    }
    EXPECT_TRUE(AreStreamsSilent(CAudioStreams(0, nullptr), Threshold));
}

TEST(AudioStream, CrossfadesWithinItsRange) {
    struct Case {
        float position, step;
        Samples result;
        float end;
        bool fading;
    };
    // The source is 2 and the target 4, so a position p gives 2 + 2 * p. From 0.5 with step -1 the
    // first sample is 3, then the position stays at 0 and the rest are 2. The third case ends at 4
    // * 0.125 = 0.5 and is still fading.
    const Case cases[] = {
        {0, 0.25f, {2, 2.5f, 3, 3.5f}, 1, false},
        {0.5f, -1, {3, 2, 2, 2}, 0, false},
        {0, 0.125f, {2, 2.25f, 2.5f, 2.75f}, 0.5f, true},
    };
    for (const Case& one : cases) {
        // The first output lies in the memory of the source, which the second output repeats.
        Samples from(4, 2.0f);
        Samples to(4, 4.0f);
        Samples second(4);
        CAudioStream source(from.data(), 4);
        CAudioStream target(to.data(), 4);
        CAudioStream outputs[] = {CAudioStream(from.data(), 4), CAudioStream(second.data(), 4)};
        CAudioStreams output(2, outputs);
        // Passed in and changed by the call, so that the next block could go on from there.
        float position = one.position;
        EXPECT_EQ(CrossfadeAudioStreams(CAudioStreams(1, &source), CAudioStreams(1, &target), output, 4,
                                        position, -1, one.step),
                  one.fading);
        EXPECT_EQ(from, one.result);
        EXPECT_EQ(second, one.result);
        EXPECT_EQ(position, one.end);
    }
}

} // namespace
