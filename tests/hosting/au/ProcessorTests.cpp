/*
 * Checks the processor of a hosted unit: the channel configurations it offers, rendering, bypass,
 * latency and tail, MIDI in both directions and the transport. A test sets fields of unit_, calls
 * Load to create the adapter and Init to start it, and then Run to process a block with the given
 * inputs, outputs and frames. The results are compared with the returned output and with what the
 * unit recorded in unit_. The input counts up from block to block, 1, 2, 3 in the first channel
 * and ten times that in the second.
 */
#include "tests/hosting/BlockHost.h"
#include "tests/hosting/au/TestUnit.h"

#include <gmock/gmock.h>

#include <limits>
#include <numeric>
#include <thread>

namespace Brisk::Audio::AUHost {
namespace {

using Plugin::AddNote;
using Plugin::CountEvents;
using Plugin::CTransport;
using Plugin::ToText;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

class AUAudioProcessor : public Plugin::CBlockHost {
protected:
    void Load() {
        // The old instance goes first. Assignment alone would destroy it after the new one is
        // built, and for a while both would write to the same unit_.
        plugin_.reset();
        plugin_ = CInstalledUnit(unit_).Load();
        ASSERT_TRUE(plugin_);
    }
    CAUAudioProcessor& GetProcessor() override { return plugin_->GetProcessor(); }

    // Declared before plugin_ and so destroyed after it, because the unit still counts itself out
    // of unit_ in its destructor.
    CTestUnit unit_;
    std::unique_ptr<CAUPluginAdapter> plugin_;
};

// Shows the channels of each bus: "2+1/2 ".
std::string Describe(const DSP::IIOConfiguration& configuration) {
    const auto describe = [](const auto& channels, const auto& buses) {
        std::string text;
        uint32_t first = 0;
        for (int32_t i = 0; i < buses.GetCount(); ++i) {
            // Buses must lie one after another without gaps: for "2+2" the first channels are 0
            // and 2, and the whole has 4 channels.
            EXPECT_EQ(buses.GetAt(i).GetFirstChannel(), first);
            first += buses.GetAt(i).GetChannelCount();
            text += (i > 0 ? "+" : "") + std::to_string(buses.GetAt(i).GetChannelCount());
        }
        EXPECT_EQ(channels.GetCount(), static_cast<int32_t>(first));
        return text;
    };
    return describe(configuration.GetInputs(), configuration.GetInputBuses()) + "/" +
           describe(configuration.GetOutputs(), configuration.GetOutputBuses()) + " ";
}

TEST_F(AUAudioProcessor, OffersWhatTheUnitCanDo) {
    // With no channel list a bus is stereo, and a second bus adds configurations that include it.
    // {-2, -2} allows 0 to 2 channels on either side, nine pairs. {-1, -2} is listed as equal
    // pairs up to eight channels; {2, 2} is then already there and does not appear twice, while
    // {9, 9} is named outright and is kept.
    const struct {
        UInt32 inputs;
        UInt32 outputs;
        std::vector<AUChannelInfo> channels;
        std::string configurations;
    } cases[] = {
        {1, 1, {}, "2/2 "},
        {2, 1, {}, "2/2 2+2/2 "},
        {0, 2, {}, "/2 /2+2 "},
        {1, 1, {{2, 2}}, "2/2 "},
        {1, 1, {{1, 2}, {0, 0}}, "1/2 / "},
        {1, 2, {{1, 2}}, "1/2 1/2+2 "},
        {1, 1, {{-1, 2}}, ""},
        {1, 1, {{-2, -2}}, "/ /1 /2 1/ 1/1 1/2 2/ 2/1 2/2 "},
        {1, 1, {{0, -1}}, "/ /1 "},
        {1, 1, {{-1, -2}, {2, 2}, {1, 2}, {9, 9}}, "1/1 2/2 3/3 4/4 5/5 6/6 7/7 8/8 1/2 9/9 "},
    };
    for (const auto& [inputs, outputs, channels, configurations] : cases) {
        unit_.inputBuses = inputs;
        unit_.outputBuses = outputs;
        unit_.channels = channels;
        Load();
        const auto& list = GetProcessor().GetProcessInfo().GetIOConfigurations();
        std::string text;
        for (int32_t i = 0; i < list.GetCount(); ++i)
            text += Describe(list.GetAt(i));
        EXPECT_EQ(text, configurations);
    }
    // Every bus combination, each with eight numbers of channels.
    unit_.channels = {{-1, -1}};
    // The single output bus is left from the last case. The second one below doubles the list from
    // 8 to 16.
    unit_.inputBuses = 1;
    Load();
    EXPECT_EQ(GetProcessor().GetProcessInfo().GetIOConfigurations().GetCount(), 8);
    unit_.outputBuses = 2;
    Load();
    EXPECT_EQ(GetProcessor().GetProcessInfo().GetIOConfigurations().GetCount(), 16);
    // The process info is itself a configuration and shows the largest one.
    EXPECT_EQ(Describe(GetProcessor().GetProcessInfo()), "8/8+8 ");
    // A claim that nobody could list.
    unit_.channels = {{-32768, -32768}};
    // 32768 channels on each of 300 buses would make 9,830,400, so the count has to be limited.
    unit_.inputBuses = unit_.outputBuses = 300;
    Load();
    EXPECT_LT(GetProcessor().GetProcessInfo().GetInputs().GetCount(), 100000);
}

TEST_F(AUAudioProcessor, GivesTheUnitWhatTheHostHas) {
    // The unit multiplies its input by parameter 0, so at 0.5 the output differs from an input
    // that was merely passed along.
    unit_.params[0].initial = 0.5f;
    Load();
    Init(512);
    for (const bool hasNoBuffers : {false, true}) {
        // When set, the unit asks for input with null data pointers, and the host has to supply
        // memory of its own.
        unit_.hasNoInputBuffers = hasNoBuffers;
        ExpectStreamsArrive();
        // Beyond the block there is nothing.
        unit_.excessFrames = 1000;
        Run(2, 2, 2);
        // For a block of 2 frames the unit asks for 1002 and notes the last sample it got. Putting
        // back -1 makes the second round prove its own zero.
        EXPECT_EQ(std::exchange(unit_.excess, -1.0f), 0);
        unit_.excessFrames = 0;
    }
}

TEST_F(AUAudioProcessor, RendersEachBus) {
    unit_.inputBuses = unit_.outputBuses = 2;
    unit_.channels = {{1, 1}};
    Load();
    // The last argument picks the configuration from the list: 3 has two buses on both sides, 1
    // has a single input bus.
    Init(512, -1, -1, 3);
    EXPECT_EQ(Describe(GetProcessor().GetCurrentIOConfiguration()), "1+1/1+1 ");
    EXPECT_THAT(Run(2, 2, 2), ElementsAre(ElementsAre(1, 2), ElementsAre(10, 20)));
    // The buses are rendered one after the other, but for the same moment, so the time must not
    // advance between them.
    EXPECT_THAT(unit_.times, ElementsAre(0, 0));
    // The second bus has no channels in this one.
    Init(512, -1, -1, 1);
    EXPECT_EQ(Describe(GetProcessor().GetCurrentIOConfiguration()), "1/1+1 ");
    // Starts the input at 1 again.
    next_ = 1;
    EXPECT_THAT(Run(2, 2, 2), ElementsAre(ElementsAre(1, 2), ElementsAre(0, 0)));
    // The flags are those of the last input call, which was for the second bus.
    EXPECT_NE(unit_.inputFlags & kAudioUnitRenderAction_OutputIsSilence, 0u);
}

TEST_F(AUAudioProcessor, KnowsItsBuffersBetterThanTheUnit) {
    Load();
    Init(512);
    // After rendering, the unit writes this number into the buffer list. The host has to go by its
    // own count: with 1 it would lose a channel, with 5000 it would read far beyond the list.
    for (const UInt32 buffers : {1u, 5000u, 2u}) {
        unit_.outputBuffers = buffers;
        next_ = 1;
        EXPECT_THAT(Run(2, 2, 2), ElementsAre(ElementsAre(1, 2), ElementsAre(10, 20)));
    }
}

TEST_F(AUAudioProcessor, CutsBlocksForAUnitThatWasToldNoSize) {
    Load();
    Init(0);
    EXPECT_EQ(unit_.maxFrames, 1024u);
    std::vector<float> whole(2500);
    std::iota(whole.begin(), whole.end(), 1.0f);
    // The host has one input only, and the second channel of the unit gets it as well. The joined
    // output must be the ramp from 1 to 2500, although it was rendered in parts of 1024, 1024 and
    // 452 frames.
    EXPECT_EQ(Run(1, 2, 2500)[1], whole);
    EXPECT_THAT(unit_.blocks, ElementsAre(1024, 1024, 452));
    EXPECT_THAT(unit_.times, ElementsAre(0, 1024, 2048));
    // One that knows a size gets every block whole. What it fails to render is silent.
    Init(512);
    // The unit was told 512 frames and refuses 2500, but records the request first. Its time goes
    // on from the 2500 frames before, even across Init.
    EXPECT_THAT(Run(1, 2, 2500), Each(Each(0)));
    EXPECT_EQ(unit_.blocks.back(), 2500u);
    EXPECT_EQ(unit_.times.back(), 2500);
}

TEST_F(AUAudioProcessor, BypassIsAsLateAsTheUnit) {
    unit_.latency = 3 / 48000.0;
    unit_.bypassesItself = false;
    Load();
    Init(512);
    EXPECT_EQ(GetProcessor().GetLatency(), 3);
    Run(2, 2, 4);
    unit_.blocks.clear();
    GetProcessor().SetBypass(true);
    EXPECT_TRUE(GetProcessor().IsBypassed());
    // The delay is already filled before the bypass starts. Four frames have passed, so the fifth
    // comes out as the second: 5 - 3 = 2. The next block takes in 8 and 9 and gives 5 and 6.
    EXPECT_THAT(Run(2, 2, 3), ElementsAre(ElementsAre(2, 3, 4), ElementsAre(20, 30, 40)));
    // The second output has no input.
    EXPECT_THAT(Run(1, 2, 2), ElementsAre(ElementsAre(5, 6), ElementsAre(0, 0)));
    EXPECT_THAT(unit_.blocks, IsEmpty());

    unit_.bypassesItself = true;
    Load();
    Init(512);
    GetProcessor().SetBypass(true);
    EXPECT_TRUE(GetProcessor().IsBypassed());
    Run(2, 2, 2);
    // A unit that has a bypass property goes on rendering.
    EXPECT_THAT(unit_.blocks, ElementsAre(2));
}

TEST_F(AUAudioProcessor, LeavesTheOutputsOfAUnitThatDoesNotStart) {
    Load();
    // An output of -1 was not written by anybody. That is the rule for a unit that is not running,
    // whereas a running one that fails to render gives zeros.
    EXPECT_THAT(Run(2, 2, 2), Each(Each(-1))) << "before Init";
    unit_.refusesFormat = true;
    Init(512);
    EXPECT_THAT(Run(2, 2, 2), Each(Each(-1)));
    unit_.refusesFormat = false;
    unit_.initResult = -1;
    Init(512);
    EXPECT_THAT(Run(2, 2, 2), Each(Each(-1)));
    unit_.initResult = noErr;
    Init(512);
    EXPECT_THAT(unit_.blocks, IsEmpty());
    Run(2, 2, 2);
    unit_.renderResult = -1;
    EXPECT_THAT(Run(2, 2, 2), Each(Each(0)));
}

TEST_F(AUAudioProcessor, CountsTimesInSamples) {
    const struct {
        double seconds;
        int32_t latency;
        int32_t tail;
    } cases[] = {{0.0015, 72, 72},
                 {0, 0, 0},
                 {-1, 0, -1},
                 {std::numeric_limits<double>::infinity(), INT32_MAX, INT32_MAX}};
    for (const auto& [seconds, latency, tail] : cases) {
        unit_.latency = 0;
        Load();
        Init(512);
        // Set after Init, so the host has to ask the unit at each call instead of keeping what it
        // heard at the start. At 48000 Hz 0.0015 s are 72 samples. A negative latency counts as
        // none, a negative tail as -1, and infinity becomes the largest integer.
        unit_.latency = unit_.tail = seconds;
        EXPECT_EQ(GetProcessor().GetLatency(), latency);
        EXPECT_EQ(GetProcessor().GetTailSize(), tail);
    }
}

TEST_F(AUAudioProcessor, CarriesMIDIBothWays) {
    unit_.type = FourCC("aumu");
    unit_.inputBuses = 0;
    Load();
    Init(0);
    MIDI::CBufferMIDITarget notes(4), output(16);
    AddNote(notes, 5, 60);
    AddNote(notes, 1500, 61);
    AddNote(notes, 2499, 62);
    MIDI::CMIDIEvent other;
    // Four bytes are more than a short message holds, so the unit gets it as a system exclusive
    // one.
    other.SetByteCount(4);
    notes.SendEvent(other);
    context_.midiEvents = &notes.GetEvents();
    context_.midiOutput = &output;
    // Each part of a block has times of its own.
    Run(0, 2, 2500);
    // Init(0) cuts the block at 1024 frames: 1500 - 1024 = 476, and 2499 - 2048 = 451. The unit
    // sends its notes back 12 higher, and in the output their times count from the start of the
    // whole block again.
    EXPECT_EQ(unit_.midi, "5 60;sysex 4;476 61;451 62;");
    EXPECT_EQ(ToText(output.GetEvents()), "5 72;1500 73;2499 74;");
    output.Clear();

    // What comes between the blocks waits for the next one that takes it.
    context_.midiEvents = nullptr;
    const auto send = [&](const MIDIPacketList* packets) {
        return unit_.midiOutput.midiOutputCallback(unit_.midiOutput.userData, nullptr, 0, packets);
    };
    MIDIPacketList packets;
    const UInt8 data[] = {0x80, 50, 1, 2, 3, 4};
    MIDIPacket* packet = MIDIPacketListInit(&packets);
    // A list with no packets is refused, as is no list at all.
    EXPECT_NE(send(&packets), noErr);
    EXPECT_NE(send(nullptr), noErr);
    packet = MIDIPacketListAdd(&packets, sizeof packets, packet, 7, sizeof data, data);
    packet = MIDIPacketListAdd(&packets, sizeof packets, packet, 8, 0, data);
    MIDIPacketListAdd(&packets, sizeof packets, packet, 9, 2, data);
    // The empty packet at 8 is dropped, and the six bytes at 7 arrive as an event of four.
    EXPECT_EQ(send(&packets), noErr);
    context_.midiOutput = nullptr;
    // Without an output the events have to wait. Of the two blocks after it, the first takes them
    // and the second must not repeat them.
    Run(0, 2, 16);
    context_.midiOutput = &output;
    Run(0, 2, 16);
    Run(0, 2, 16);
    EXPECT_EQ(ToText(output.GetEvents()), "7 50;9 50;");
    EXPECT_EQ(output.GetEvents().GetAt(0).GetByteCount(), 4u);
    EXPECT_EQ(output.GetEvents().GetAt(1).GetByteCount(), 2u);
}

TEST_F(AUAudioProcessor, TellsTheTime) {
    Load();
    Init(512);
    struct {
        Float64 beat, tempo, downBeat, sample, cycleStart, cycleEnd;
        Float32 numerator;
        UInt32 samplesToNextBeat, denominator;
        Boolean playing, changed, cycling;
    } time{};
    const HostCallbackInfo& host = unit_.host;
    // The unit asks while it renders, so the answers belong to the current block.
    unit_.onRender = [&] {
        host.beatAndTempoProc(host.hostUserData, &time.beat, &time.tempo);
        host.musicalTimeLocationProc(host.hostUserData, &time.samplesToNextBeat, &time.numerator,
                                     &time.denominator, &time.downBeat);
        host.transportStateProc(host.hostUserData, &time.playing, &time.changed, &time.sample, &time.cycling,
                                &time.cycleStart, &time.cycleEnd);
        // A unit asks for what it needs.
        host.beatAndTempoProc(host.hostUserData, nullptr, nullptr);
    };
    // With no transport the callbacks must still be callable.
    Run(2, 2, 1);
    EXPECT_EQ(time.samplesToNextBeat, 0u);
    EXPECT_FALSE(time.changed);

    CTransport transport;
    transport.beat = 3.25;
    context_.transport = &transport;
    Run(2, 2, 1);
    EXPECT_EQ(time.beat, 3.25);
    EXPECT_EQ(time.tempo, 120);
    // At 120 beats a minute and 48000 Hz a beat has 24000 samples, and from 3.25 to 4 there is
    // 0.75 of one: 18000. A 6/8 bar is 3 beats long, so the bar at 3.25 began at 3.
    EXPECT_EQ(time.samplesToNextBeat, 18000u);
    EXPECT_EQ(time.numerator, 6);
    EXPECT_EQ(time.denominator, 8u);
    EXPECT_EQ(time.downBeat, 3);
    EXPECT_TRUE(time.playing && time.changed && time.cycling);
    EXPECT_EQ(time.sample, 96000);
    EXPECT_EQ(time.cycleStart, 1);
    EXPECT_EQ(time.cycleEnd, 9);
    Run(2, 2, 1);
    // A change is reported for one block only, and again when playing stops.
    EXPECT_FALSE(time.changed);
    transport.playing = false;
    Run(2, 2, 1);
    EXPECT_TRUE(time.changed);
}

TEST_F(AUAudioProcessor, AllocatesNothingWhileItProcesses) {
    // The unit records into these during rendering. Their room is made beforehand, so that the
    // count shows the allocations of the host and not those of the test.
    unit_.blocks.reserve(10);
    unit_.times.reserve(10);
    unit_.midi.reserve(100);
    for (const bool bypassesItself : {false, true}) {
        unit_.bypassesItself = bypassesItself;
        unit_.hasNoInputBuffers = bypassesItself;
        Load();
        Init(512);
        const AudioThreadWatch::Counts counts = WatchBlocks();
        EXPECT_EQ(counts.allocations, 0);
        EXPECT_EQ(counts.releases, 0);
    }
}

// A unit with a thread of its own for MIDI, while the GUI works on it.
TEST(AUAudioProcessorThreads, TakesMIDIAtAnyTime) {
    CTestUnit unit;
    const std::unique_ptr<CAUPluginAdapter> plugin = CInstalledUnit(unit).Load();
    CAUAudioProcessor& processor = plugin->GetProcessor();
    processor.Init({}, 44100);
    constexpr int Sent = 2000;
    std::thread sender([&] {
        const UInt8 data[] = {0x90, 60, 100};
        AudioTimeStamp time{};
        time.mFlags = kAudioTimeStampSampleTimeValid;
        MIDIPacketList packets;
        MIDIPacketListAdd(&packets, sizeof packets, MIDIPacketListInit(&packets), 0, sizeof data, data);
        for (int i = 0; i < Sent; ++i)
            unit.midiOutput.midiOutputCallback(unit.midiOutput.userData, &time, 0, &packets);
    });
    // The blocks are processed while the thread is still sending. The number must match exactly,
    // so no event may be lost or doubled.
    EXPECT_EQ(CountEvents(processor, std::move(sender)), Sent);
}

} // namespace
} // namespace Brisk::Audio::AUHost
