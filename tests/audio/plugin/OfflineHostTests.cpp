/*
 * Plays sound and controllers through a plug-in without a sound card and checks the result sample
 * by sample or by counting publications. COfflineHost cuts the sound into blocks, sends each event
 * before the block that starts at its sample, and leaves the rendering to CTestWrapper. The
 * fixture binds the gain to its controller and starts the plug-in with the same rate and block
 * size that the tests reckon with.
 */
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestWrapper.h"

#include <chrono>
#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace Brisk::Audio::Plugin {
namespace {

constexpr int32_t SampleRate = 48000;
constexpr int32_t BlockSize = 240;

struct ControlChange {
    int32_t sample;
    uint8_t controller;
    uint8_t value;
};

// Plays sound through a plug-in, as fast as it goes. Blocks end where the next event is, so that a controller
// moves its parameter from that sample on.
class COfflineHost : public CTestWrapper {
public:
    using CTestWrapper::CTestWrapper;

    // Works in place. Both channels must have the same length and the events must be sorted by
    // sample; events at or beyond the end of the sound are not sent.
    void Play(std::vector<float>& left, std::vector<float>& right, const std::vector<ControlChange>& events) {
        const auto length = static_cast<int32_t>(left.size());
        auto event = events.begin();
        for (int32_t position = 0, frames; position < length; position += frames) {
            for (; event != events.end() && event->sample <= position; ++event)
                Send(*event);
            frames = std::min(BlockSize, length - position);
            // The loop above has sent all that is due, so the next event lies ahead and frames is
            // at least 1. For an event at 5050, the block at 5040 gets 10 frames and the next one
            // starts at 5050.
            if (event != events.end()) frames = std::min(frames, event->sample - position);
            Render(&left[static_cast<size_t>(position)], &right[static_cast<size_t>(position)], frames);
        }
    }

private:
    void Send(const ControlChange& event) {
        MIDI::CMIDIEvent message;
        message.GetData()[0] = 0xB0;
        message.GetData()[1] = event.controller;
        message.GetData()[2] = event.value;
        CMIDICCMessage received;
        EXPECT_TRUE(plugin.HandleMIDIEvent(message, received));
    }
};

// Without a single zero, so that a gain shows at every sample.
std::vector<float> MakeSound(size_t length) {
    // The same sound in each run, with values from 0.1 to 0.899.
    std::minstd_rand random(1);
    std::vector<float> sound;
    for (size_t i = 0; i < length; ++i)
        sound.push_back(static_cast<float>(random() % 800 + 100) / 1000);
    return sound;
}

struct OfflineHost : testing::Test {
    OfflineHost() {
        host.plugin.GetMIDIController().GetInputCCSettings().GetAt(1).SetMIDIEnabled(true);
        host.Initialize(SampleRate, BlockSize);
    }

    CTestSettings settings;
    // Stands before host, which takes it in its initialiser. The pointer is kept so that a test
    // can look into the filter.
    DSP::CMeterFilter* filter = new DSP::CMeterFilter;
    COfflineHost host{filter, settings};
};

TEST_F(OfflineHost, MovesParametersAtTheSampleOfTheirController) {
    // The parameter "Gain" goes from 0 to 2 and listens to controller 1. Controller 2 moves nothing.
    const std::vector<ControlChange> events = {{5050, 1, 127}, {16651, 2, 5}, {25050, 1, 0}, {88849, 1, 64}};
    const std::vector<float> input = MakeSound(2 * SampleRate);
    std::vector<float> left(input.size()), output = input;
    host.Play(left, output, events);

    double gain = 1;
    size_t sample = 0;
    for (const ControlChange& event : events) {
        // The skipped event at 16651 lies in a stretch that is compared on the way to the next
        // one, so any effect of it would show.
        if (event.controller != 1) continue;
        // The first sample of the ramp still has the old gain.
        const auto start = static_cast<size_t>(event.sample);
        for (; sample <= start; ++sample)
            ASSERT_EQ(output[sample], input[sample] * static_cast<float>(gain)) << sample;
        // The very next sample must differ, which shows that the ramp starts here and not a block
        // later.
        ASSERT_NE(output[sample], input[sample] * static_cast<float>(gain)) << sample;
        // 127 gives 2, 0 gives 0 and 64 gives about 1.008.
        gain = event.value / 127.0 * 2;
        // Leaves out the ramp of one block. After the event at 5050 the comparison goes on at
        // 5291.
        sample += BlockSize;
    }
    for (; sample < output.size(); ++sample)
        ASSERT_EQ(output[sample], input[sample] * static_cast<float>(gain)) << sample;
}

TEST_F(OfflineHost, GetsOutputsFiftyTimesASecond) {
    int shown = 0;
    System::CCall listener([&] { ++shown; });
    host.plugin.GetPrivateOutputParams().GetAt(0).GetValueChangedEvent().Connect(listener);
    std::vector<float> left(10 * SampleRate), right(left);
    host.Play(left, right, {});
    // Ten seconds at 50 a second. The count changes each time, so the listener hears every
    // publication.
    EXPECT_EQ(host.publications, 500);
    EXPECT_EQ(shown, 500);

    // The user wants fewer.
    settings.GetDefaultSettings().SetOutputRefreshRate(10);
    host.Play(left, right, {});
    // Ten more seconds at 10 a second add 100 to the 500 from before. The new rate holds without a
    // new start.
    EXPECT_EQ(shown, 600);
    host.plugin.GetPrivateOutputParams().GetAt(0).GetValueChangedEvent().DisconnectAll(&listener);
}

TEST_F(OfflineHost, GoesOnPublishingWhenTheHostStops) {
    std::vector<float> left(SampleRate), right(left);
    host.Play(left, right, {});
    const auto& count = host.plugin.GetPrivateOutputParams().GetAt(0);
    const double atStop = count.GetValue();

    // The filter also learns of new values meanwhile.
    host.params.GetAt(1).SetValue(0.5);
    // Nothing is rendered here, so only publications made without the host can end this loop.
    while (host.idlePublications < 3)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_GE(count.GetValue(), atStop + 2);

    host.plugin.BeginBlock();
    // No sound has been rendered since SetValue, so the new gain reached the filter without a
    // played block.
    EXPECT_EQ(filter->gain, 0.5);
    host.plugin.FinishBlock();
    // Forgets what was counted so far, so that only the second of sound below counts.
    host.publications = 0;
    const double atStart = count.GetValue();
    host.Play(left, right, {});
    // One second is 50 publications, give or take one, depending on where between two of them the
    // host starts again.
    EXPECT_NEAR(host.publications, 50, 1);
    EXPECT_NEAR(count.GetValue(), atStart + 50, 1);
}

} // namespace
} // namespace Brisk::Audio::Plugin
