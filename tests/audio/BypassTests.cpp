/*
 * Tests how a bypass manager moves between a filter's output and the delayed dry input. The filter
 * under test delays and scales its input by known amounts, so the output tells how much of either
 * signal is in it. A fixture initialises the filter and hands it to the manager, which from then
 * on runs or skips it. The tests switch the bypass between blocks, send them through Process or
 * ProcessSilentInput, and check samples as well as the filter's counters.
 */
#include "audio/FilterBypassManager.h"
#include "tests/audio/DelayFilter.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::Audio::DSP;

// A filter behind its manager, ready for blocks of a length.
struct Plugin {
    // The manager goes on working with the caller's filter, so the filter must outlive the Plugin.
    // Tests set filter.gain after this constructor, since an Init can put the default back.
    explicit Plugin(CDelayFilter& filter, int32_t maxBlockSize = 512, double sampleRate = 44100) {
        CFilterInitInfo info;
        info.maxBlockSize = maxBlockSize;
        filter.Init(info, sampleRate);
        manager.Init(sampleRate, filter, maxBlockSize);
        // 10 ms at 44100 samples a second give the fade of 441 samples that later tests count
        // with.
        manager.SetFadeTime(10);
    }
    CFilterBypassManager manager;
};

// One block of one value on both channels; the last sample of the first output.
struct ConstantBlock {
    // The output starts at -1, a value no test expects, so that samples left unwritten show up.
    // The second output has no buffer.
    explicit ConstantBlock(float value, int32_t frames = 100)
        : in(static_cast<size_t>(frames), value), out(static_cast<size_t>(frames), -1.0f) {
        for (CAudioStream& stream : inputs)
            stream.SetBuffer(in.data(), frames);
        outputs[0].SetBuffer(out.data(), frames);
        // The context points into this object, so a copy would still lead to the streams of the
        // first one.
        context.inputs = &inputStreams;
        context.outputs = &outputStreams;
        context.frames = frames;
    }
    float Process(CFilterBypassManager& manager) { return manager.Process(context), out.back(); }

    std::vector<float> in;
    std::vector<float> out;
    CAudioStream inputs[2];
    CAudioStream outputs[2];
    CAudioStreams inputStreams{2, inputs};
    CAudioStreams outputStreams{2, outputs};
    CProcessContext context;
};

// The latency of 1000 is longer than the 441 samples of the fade time, and the fade into bypass is
// expected to last as long as the latency.
TEST(Bypass, FadesWithoutAStep) {
    constexpr int32_t Latency = 1000;
    constexpr int32_t Block = 250;
    constexpr size_t Length = 30000;
    constexpr size_t BypassAt = 10000;
    constexpr size_t ReturnAt = 20000;

    // The right channel never comes near 0, so that its gain can be read off.
    std::vector<float> played;
    for (size_t n = 0; n < Length; ++n) {
        played.push_back(0.9f * std::sin(0.05f * static_cast<float>(n)));
        played.push_back(0.6f + 0.3f * std::sin(0.01f * static_cast<float>(n)));
    }

    CDelayFilter filter(Latency);
    Plugin plugin(filter, Block);
    filter.gain = 0.5;
    std::vector<float> output(2 * Length);
    for (size_t start = 0; start < Length; start += Block) {
        CAudioStream in[2];
        CAudioStream out[2];
        for (int32_t i = 0; i < 2; ++i) {
            in[i].SetBuffer(&played[2 * start], 2 * Block, i, 2);
            out[i].SetBuffer(&output[2 * start], 2 * Block, i, 2);
        }
        CAudioStreams inputs(2, in);
        CAudioStreams outputs(2, out);
        plugin.manager.SetBypass(start >= BypassAt && start < ReturnAt);
        CProcessContext context;
        context.inputs = &inputs;
        context.outputs = &outputs;
        context.frames = Block;
        plugin.manager.Process(context);
    }

    // Up to frame 1000 the delay has nothing to give, so the dry signal is 0 there and the gain
    // below must not be asked for.
    const auto dry = [&](size_t n, size_t channel) {
        return n < Latency ? 0.0f : played[2 * (n - Latency) + channel];
    };
    const auto gain = [&](size_t n) { return output[2 * n + 1] / dry(n, 1); };
    for (size_t n = Latency; n < BypassAt; ++n)
        ASSERT_EQ(gain(n), 0.5f) << n;
    // The weight of the dry signal rises from 0 to 1 over 1000 frames: at n = 500 the gain is 0.5
    // + 0.25 = 0.75.
    for (size_t n = 0; n < Latency; ++n)
        ASSERT_NEAR(gain(BypassAt + n), 0.5 + 0.5 * static_cast<double>(n) / Latency, 1e-4) << n;
    // The gain comes in single-precision steps and may need one more sample to arrive.
    for (size_t n = BypassAt + Latency + 1; n < ReturnAt + Latency; ++n)
        for (size_t channel : {0u, 1u})
            ASSERT_EQ(output[2 * n + channel], dry(n, channel)) << n;
    // On the way back the filter's input fades in first. What it then puts out is still that ramp.
    const auto isDry = [&](size_t n) { return output[2 * n + 1] == dry(n, 1); };
    // The start of the fade back is searched for, as it may come up to one block and one sample
    // after frame 21000.
    size_t fade = ReturnAt + Latency;
    while (isDry(fade))
        ++fade;
    EXPECT_LE(fade, ReturnAt + Latency + Block + 1);
    for (size_t n = fade + Latency; n < Length; ++n)
        ASSERT_EQ(gain(n), 0.5f) << n;
    for (size_t n = 1; n < Length; ++n)
        for (size_t channel : {0u, 1u}) {
            // A sudden change of gain from 1 to 0.5 on a sample of 0.9 would add a step of 0.45.
            // Allowed are 2 / 1000 beyond the step of the dry signal itself.
            const float step = std::fabs(output[2 * n + channel] - output[2 * n - 2 + channel]);
            const float own = std::fabs(dry(n, channel) - dry(n - 1, channel));
            ASSERT_LE(step, own + 2.0f / Latency) << n;
        }
}

// Without latency there is no crossfade, so the first sample after a switch already has the new
// value. The bypassed block leaves runs at 1 and reaches the filter as 100 skipped frames.
TEST(Bypass, SwitchesAtOnceWithoutLatency) {
    CDelayFilter filter;
    Plugin plugin(filter);
    filter.gain = 0.5;
    ConstantBlock block(0.8f);
    EXPECT_EQ(block.Process(plugin.manager), 0.4f);
    plugin.manager.SetBypass(true);
    EXPECT_EQ(block.Process(plugin.manager), 0.8f);
    EXPECT_EQ(block.out.front(), 0.8f);
    EXPECT_EQ(filter.runs, 1);
    EXPECT_EQ(filter.skippedFrames, 100);
    plugin.manager.SetBypass(false);
    EXPECT_EQ(block.Process(plugin.manager), 0.4f);
    EXPECT_EQ(block.out.front(), 0.4f);
}

// A gain of 0 leaves only the dry part to hear. The second block ends at weight 99/441, the third
// goes on from 100/441 down to 1/441, and the fourth starts at 0. A fade that began anew at the
// turn would jump.
TEST(Bypass, TurnsRoundInTheMiddleOfAFade) {
    CDelayFilter filter(1);
    Plugin plugin(filter);
    filter.gain = 0;
    ConstantBlock block(1);
    block.Process(plugin.manager);
    plugin.manager.SetBypass(true);
    // The output shows the weight of the dry signal: 100 of 441 samples, then back.
    EXPECT_NEAR(block.Process(plugin.manager), 99 / 441.0, 1e-4);
    plugin.manager.SetBypass(false);
    EXPECT_NEAR(block.Process(plugin.manager), 1 / 441.0, 1e-4);
    EXPECT_EQ(block.Process(plugin.manager), 0);
}

// Hosts send such blocks to hand over values.
TEST(Bypass, BlocksWithoutFramesEndNoFade) {
    CDelayFilter filter(1);
    Plugin plugin(filter);
    filter.gain = 0;
    ConstantBlock block(1);
    ConstantBlock empty(1, 1);
    empty.context.frames = 0;
    block.Process(plugin.manager);
    for (const bool bypass : {true, false}) {
        plugin.manager.SetBypass(bypass);
        plugin.manager.Process(empty.context);
        plugin.manager.ProcessSilentInput(empty.context);
        // Away from the processed signal at once; back to it only when the filter's input has faded in.
        EXPECT_NEAR(block.Process(plugin.manager), bypass ? 99 / 441.0 : 1, 1e-4);
        // With these, 1100 frames have passed since the switch, and the last block begins at frame
        // 1000. That is beyond the 441 samples of the input's fade and the 441 of the crossfade,
        // 882 together.
        for (int i = 0; i < 10; ++i)
            block.Process(plugin.manager);
        EXPECT_EQ(block.out.front(), bypass ? 1 : 0);
    }
}

// Tells two ways of delivery apart: the filter sends its events one by one, the bypass hands over
// the list.
struct MIDICounter : Audio::MIDI::IMIDITarget {
    bool SendEvent(const Audio::MIDI::IConstMIDIEvent&) override { return ++single, true; }
    bool SendEvents(const Containers::IConstVector<Audio::MIDI::IConstMIDIEvent>& events) override {
        return passed += events.GetCount(), true;
    }
    int single = 0;
    int passed = 0;
};

// The processed block sends two single events. The two bypassed calls, one with silent input, add
// 2 + 2 to passed and leave the filter's own count alone.
TEST(Bypass, PassesMIDIByTheFilter) {
    CDelayFilter filter(0, -1);
    Plugin plugin(filter);
    CoreUtilities::TCollection<Audio::MIDI::CMIDIEvent, Audio::MIDI::IConstMIDIEvent> events;
    events.Emplace();
    events.Emplace();
    MIDICounter target;
    ConstantBlock block(1);
    block.context.midiEvents = &events;
    block.context.midiOutput = &target;
    block.Process(plugin.manager);
    EXPECT_EQ(filter.events, 2);
    EXPECT_EQ(target.single, 2);
    plugin.manager.SetBypass(true);
    block.Process(plugin.manager);
    EXPECT_TRUE(plugin.manager.ProcessSilentInput(block.context));
    EXPECT_EQ(filter.events, 2);
    EXPECT_EQ(target.single, 2);
    EXPECT_EQ(target.passed, 4);
}

// The first block leaves 100 ones in the delay line, and the first silent call brings them out. A
// tail of 150 frames takes two blocks of 100, so the third silent call returns false and runs
// stays at 1 + 2.
TEST(Bypass, SilentInputRingsOutAndEndsFades) {
    CDelayFilter filter(100, 150);
    Plugin plugin(filter);
    ConstantBlock block(1);
    EXPECT_EQ(block.Process(plugin.manager), 0);
    EXPECT_TRUE(plugin.manager.ProcessSilentInput(block.context));
    EXPECT_EQ(block.out, std::vector<float>(100, 1.0f));
    EXPECT_TRUE(plugin.manager.ProcessSilentInput(block.context));
    EXPECT_FALSE(plugin.manager.ProcessSilentInput(block.context));
    EXPECT_EQ(block.out, std::vector<float>(100, 0.0f));
    EXPECT_EQ(filter.runs, 3);

    // Back from bypass: the crossfade of 441 samples goes on in silence and ends there.
    plugin.manager.SetBypass(true);
    for (int i = 0; i < 10; ++i)
        block.Process(plugin.manager);
    plugin.manager.SetBypass(false);
    for (int i = 0; i < 5; ++i)
        block.Process(plugin.manager);
    // With the five blocks before, 1000 frames have passed since the return, more than 441 for the
    // input's fade and 441 for the crossfade.
    for (int i = 0; i < 5; ++i)
        plugin.manager.ProcessSilentInput(block.context);
    filter.gain = 0.5;
    block.Process(plugin.manager);
    EXPECT_EQ(block.Process(plugin.manager), 0.5f);
}

// An instrument has no dry signal.
TEST(Bypass, LeavesSilenceWithoutInputs) {
    // Latency 0 switches at once, latency 10 fades. Either way the manager has to write the zeros
    // itself.
    for (const int32_t latency : {0, 10}) {
        CDelayFilter instrument(latency, 0, 0, 1);
        Plugin plugin(instrument);
        ConstantBlock block(1);
        block.context.inputs = nullptr;
        plugin.manager.SetBypass(true);
        for (int i = 0; i < 10; ++i)
            block.Process(plugin.manager);
        EXPECT_EQ(block.out, std::vector<float>(100, 0.0f));
    }
}

// The dry signal has to move from 10 to 400 samples back without blending, so no value between 0
// and 1 may appear. Five blocks make 500 frames, so the last one lies wholly behind the new
// latency.
TEST(Bypass, FollowsALatencyThatRises) {
    struct Slower : CDelayFilter {
        Slower() : CDelayFilter(10) {}
        int32_t GetLatency() const override { return latency; }
        int32_t latency = 10;
    } filter;
    Plugin plugin(filter, 100);
    plugin.manager.SetBypass(true);
    ConstantBlock block(1);
    for (int i = 0; i < 20; ++i)
        block.Process(plugin.manager);
    filter.latency = 400;
    // What nobody has played yet is silence.
    for (int i = 0; i < 5; ++i) {
        block.Process(plugin.manager);
        for (const float sample : block.out)
            ASSERT_TRUE(sample == 0 || sample == 1) << sample;
    }
    EXPECT_EQ(plugin.manager.GetLatency(), 400);
    EXPECT_EQ(block.out, std::vector<float>(100, 1.0f));
}

// How a host may hand over two channels.
struct Layout {
    const char* name;
    int32_t stride;
    bool shared;
    // The channel whose stream gets a null buffer, or -1 for none; the same holds for
    // missingOutput.
    int missingInput;
    int missingOutput;
};

// Returns what arrived at each output over 60 blocks. The bypass covers blocks 10 to 34, and both
// it and the rest after it last 1600 frames, long enough for the fades in either direction.
std::array<std::vector<float>, 2> Play(const Layout& layout, bool silenceSecond) {
    constexpr int32_t Block = 64;
    CDelayFilter filter(50);
    Plugin plugin(filter, Block);
    filter.gain = 0.5;
    std::array<std::vector<float>, 2> result;
    for (int32_t block = 0; block < 60; ++block) {
        std::vector<float> buffers[2];
        CAudioStream in[2];
        CAudioStream out[2];
        const int32_t floats = Block * layout.stride;
        // Channels lie in one interleaved buffer, or one behind the other.
        for (auto& buffer : buffers)
            buffer.resize(static_cast<size_t>(2 * floats));
        const auto offset = [&](int32_t channel) { return layout.stride > 1 ? channel : channel * Block; };
        for (int32_t i = 0; i < 2; ++i) {
            in[i].SetBuffer(i == layout.missingInput ? nullptr : buffers[0].data(), floats, offset(i),
                            layout.stride);
            out[i].SetBuffer(i == layout.missingOutput ? nullptr : buffers[layout.shared ? 0 : 1].data(),
                             floats, offset(i), layout.stride);
            // Channel 1 at n = 2 lies at 1 + 2 * 3 = 7 with stride 3, but at 64 + 2 = 66 with
            // stride 1. Its sine has twice the frequency of channel 0, so swapped channels would
            // be noticed.
            for (int32_t n = 0; n < Block; ++n)
                buffers[0][static_cast<size_t>(offset(i) + n * layout.stride)] =
                    i == 1 && silenceSecond
                        ? 0.0f
                        : std::sin(0.1f * static_cast<float>((i + 1) * (block * Block + n)));
        }
        CAudioStreams inputs(2, in);
        CAudioStreams outputs(2, out);
        CProcessContext context;
        context.inputs = &inputs;
        context.outputs = &outputs;
        context.frames = Block;
        plugin.manager.SetBypass(block >= 10 && block < 35);
        plugin.manager.Process(context);
        // GetData points at the channel's own first sample, so only the stride is applied here. A
        // missing output has no data, and its result stays empty.
        for (size_t i = 0; i < 2; ++i)
            for (int32_t n = 0; out[i].GetData() && n < Block; ++n)
                result[i].push_back(out[i].GetData()[n * layout.stride]);
    }
    return result;
}

TEST(Bypass, DoesNotMindHowBuffersLie) {
    const auto plain = Play({"plain", 1, false, -1, -1}, false);
    const auto halfSilent = Play({"half silent", 1, false, -1, -1}, true);
    const Layout layouts[] = {
        {"interleaved", 2, false, -1, -1},
        {"strided", 3, false, -1, -1},
        {"shared", 1, true, -1, -1},
        {"shared and interleaved", 2, true, -1, -1},
        {"missing input", 1, false, 1, -1},
        {"missing output", 1, false, -1, 0},
        {"missing output, shared", 2, true, -1, 1},
    };
    for (const Layout& layout : layouts) {
        SCOPED_TRACE(layout.name);
        const auto played = Play(layout, false);
        // A missing input must give exactly what a silent one gives.
        const auto& expected = layout.missingInput == 1 ? halfSilent : plain;
        for (int i = 0; i < 2; ++i) {
            if (i == layout.missingOutput)
                EXPECT_TRUE(played[static_cast<size_t>(i)].empty());
            else
                EXPECT_EQ(played[static_cast<size_t>(i)], expected[static_cast<size_t>(i)]);
        }
    }
}

} // namespace
