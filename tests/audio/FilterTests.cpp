/*
 * Tests the base class of the filters through the delay filter: ramps within a block, the ringing
 * out of a tail, values that arrive while the filter rests, and the choice of channels. Blocks go
 * through Process when there is input and through ProcessIdle when there is none. ProcessIdle runs
 * the filter only while its tail lasts and reports by its result whether it did.
 */
#include "tests/audio/DelayFilter.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::Audio::DSP;

struct MonoBlock {
    explicit MonoBlock(int32_t frames) : samples(static_cast<size_t>(frames), 1.0f) {
        stream.SetBuffer(samples.data(), frames);
        // Input and output are the same stream, so the filter works in place on a block of ones.
        context.inputs = context.outputs = &streams;
        context.frames = frames;
    }
    std::vector<float> samples;
    CAudioStream stream;
    CAudioStreams streams{1, &stream};
    CProcessContext context;
};

TEST(Filter, RampsAChangeOverTheBlock) {
    CDelayFilter filter(0, 0, 1, 1);
    filter.Init({}, 44100);
    CFilterPropertiesVariations variations;
    variations.ResetToDefaults(filter, 1);
    variations.Commit();
    variations.GetEndProperties().GetParamValues().SetValue(0, 0.5);
    variations.GetEndProperties().GetChangeFlags(PropertyParam).GetAt(0).SetDirty();
    variations.ComputeVariations(64);

    MonoBlock block(64);
    block.context.variations = &variations;
    filter.Process(block.context);
    // The gain falls by 0.5 / 64 per sample: at n = 32 it is 0.75, and at n = 63 still a little
    // above 0.5, which the next block reaches.
    for (size_t n = 0; n < 64; ++n)
        EXPECT_EQ(block.samples[n], 1 - 0.5f * static_cast<float>(n) / 64);
    variations.Commit();

    MonoBlock next(64);
    // No variations this time, so the filter has to have kept the end value itself.
    filter.Process(next.context);
    EXPECT_EQ(next.samples, std::vector<float>(64, 0.5f));
}

TEST(Filter, RingsOutItsTail) {
    struct Case {
        int32_t tail;
        int runs;
    };
    // A tail of 1000 frames needs four blocks of 256, which make 1024, and a tail of exactly 1024
    // needs no fifth. With -1 the filter runs on through all ten.
    for (const auto [tail, runs] : {Case{0, 0}, Case{1000, 4}, Case{1024, 4}, Case{-1, 10}}) {
        SCOPED_TRACE(tail);
        CDelayFilter filter(0, tail, 1, 1);
        filter.Init({}, 44100);
        // The second round shows that a block with input starts the tail afresh.
        for (int round = 0; round < 2; ++round) {
            MonoBlock block(256);
            filter.Process(block.context);
            filter.runs = 0;
            filter.skippedFrames = 0;
            for (int i = 0; i < 10; ++i) {
                // ProcessIdle must not take these ones for input, and must overwrite them with
                // silence even when the filter no longer runs.
                std::fill(block.samples.begin(), block.samples.end(), 1.0f);
                EXPECT_EQ(filter.ProcessIdle(block.context), i < runs);
                EXPECT_EQ(block.samples, std::vector<float>(256, 0.0f));
            }
            EXPECT_EQ(filter.runs, runs);
            EXPECT_EQ(filter.skippedFrames, (10 - runs) * 256);
        }
        CProcessContext nowhere;
        // Without streams there is nothing to run, even for an endless tail.
        EXPECT_FALSE(filter.ProcessIdle(nowhere));
    }
}

TEST(Filter, TakesValuesWhileItRests) {
    CDelayFilter filter(0, 0, 1, 1);
    filter.Init({}, 44100);
    CFilterPropertiesVariations variations;
    variations.ResetToDefaults(filter, 1);
    variations.Commit();
    variations.GetEndProperties().GetParamValues().SetValue(0, 0.25);
    MonoBlock block(64);
    block.context.variations = &variations;
    // Without its flag a value is no news.
    EXPECT_FALSE(filter.ProcessIdle(block.context));
    EXPECT_EQ(filter.gain, 1);
    variations.GetEndProperties().GetChangeFlags(PropertyParam).GetAt(0).SetDirty();
    // With a tail of 0 the filter does not run, yet a flagged value still reaches it, so it
    // resumes with the right gain.
    EXPECT_FALSE(filter.ProcessIdle(block.context));
    EXPECT_EQ(filter.gain, 0.25);

    CFilterInitInfo info;
    info.resetToDefaults = true;
    filter.Init(info, 44100);
    EXPECT_EQ(filter.gain, 1);
}

struct TwoLayouts : CDelayFilter {
    TwoLayouts() {
        const CIOConfiguration layouts[] = {CIOConfiguration(1, 2, "mono"), CIOConfiguration(2, 2, "stereo")};
        info = CProcessInfo(2, layouts, 1);
    }
    const IProcessInfo& GetProcessInfo() const override { return info; }
    int32_t GetInputChannels() const { return inputChannels_; }
    CProcessInfo info;
};

// Asking for -1 takes the layout's own count, and asking for more than it has is cut down: 5
// becomes 2. An index outside the list, such as 7 or -1, falls back to the main layout.
TEST(Filter, UsesTheChannelsOfItsLayout) {
    struct Case {
        int32_t index, asked, used;
        const char* layout;
    };
    const Case cases[] = {{0, -1, 1, "mono"},  {1, -1, 2, "stereo"}, {1, 5, 2, "stereo"},
                          {1, 0, 0, "stereo"}, {7, -1, 2, "Main"},   {-1, 1, 1, "Main"}};
    // One filter goes through all cases, so an Init must leave nothing of the previous layout
    // behind.
    TwoLayouts filter;
    for (const Case& one : cases) {
        CFilterInitInfo info;
        info.ioConfigIndex = one.index;
        info.inputChannels = one.asked;
        filter.Init(info, 44100);
        EXPECT_EQ(filter.GetInputChannels(), one.used);
        EXPECT_STREQ(filter.GetCurrentIOConfiguration().GetName(), one.layout);
    }
}

} // namespace
