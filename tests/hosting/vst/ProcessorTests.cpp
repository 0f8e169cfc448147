/*
 * Runs audio, MIDI and transport through CVSTAudioProcessor and compares what comes out with what
 * the test plug-in noted on its side. The fixture loads a plug-in by name, and the inherited Init
 * and Run then set up the processor and push blocks through it. Both start from context_, whose
 * MIDI and transport pointers a test sets between its runs. A size of 0 given to Init stands for a
 * host that names no block size. The last test leaves the fixture aside and calls the host from a
 * second thread.
 */
#include "tests/hosting/BlockHost.h"
#include "tests/hosting/vst/TestModule.h"

#include <gmock/gmock.h>

#include <numeric>
#include <thread>

namespace Brisk::Audio::VSTHost {
namespace {

using Plugin::AddNote;
using Plugin::CountEvents;
using Plugin::CTransport;
using Plugin::ToText;
using testing::Each;
using testing::ElementsAre;
using Samples = std::vector<float>;

class VSTAudioProcessor : public Plugin::CBlockHost {
protected:
    void Load(const char* name) {
        module_ = std::make_unique<CTestModule>(name);
        plugin_ = module_->Load();
        // ASSERT_TRUE can stand just in a function that returns void, which is why Load reports
        // nothing to its caller.
        ASSERT_TRUE(plugin_);
    }
    CVSTAudioProcessor& GetProcessor() override { return plugin_->GetProcessor(); }
    CTestPluginState& GetState() const { return module_->GetState(); }

    // Declared before plugin_ so that it is destroyed after it: the adapter needs the module for
    // its last calls.
    std::unique_ptr<CTestModule> module_;
    std::unique_ptr<CVSTPluginAdapter> plugin_;
};

TEST_F(VSTAudioProcessor, DescribesAndStartsThePlugin) {
    Load("Effect");
    const DSP::IProcessInfo& info = GetProcessor().GetProcessInfo();
    ASSERT_EQ(info.GetIOConfigurations().GetCount(), 1);
    EXPECT_STREQ(info.GetInputs().GetAt(1).GetName(), "Right");
    EXPECT_STREQ(info.GetOutputs().GetAt(1).GetName(), "Out");
    EXPECT_EQ(GetProcessor().GetLatency(), 3);
    EXPECT_EQ(GetProcessor().GetTailSize(), 300);

    // Drops what loading has logged, so the sequence below begins with the first Init.
    module_->TakeRequests({});
    Init(64, 1, 2);
    GetProcessor().Start();
    GetProcessor().Stop();
    GetProcessor().Stop();
    Init(0);
    // 10 sets the sample rate, 11 the block size, and 12 switches the plug-in on with 1 or off
    // without a value. The first Init already ends with "12 1", so Start adds nothing, and the
    // second Stop is silent, too. Without a size from the host the plug-in is told 1024.
    EXPECT_EQ(module_->TakeRequests({effSetSampleRate, effSetBlockSize, effMainsChanged}),
              "10 48000;11 64;12 1;12;10 48000;11 1024;12 1;");
    EXPECT_EQ(GetState().input.type, kSpeakerArrStereo);
    Init(0, 1, 2);
    EXPECT_EQ(GetState().input.type, kSpeakerArrMono);
    EXPECT_EQ(GetState().input.numChannels, 1);
    EXPECT_EQ(GetState().output.speakers[1].type, kSpeakerUndefined);
    EXPECT_EQ(GetProcessor().GetCurrentIOConfiguration().GetInputs().GetCount(), 1);
    // More than the plug-in has.
    Init(0, 6, 6);
    // Six channels are wanted, but the plug-in has two, and the configuration is held to that.
    EXPECT_EQ(GetProcessor().GetCurrentIOConfiguration().GetInputs().GetCount(), 2);
}

TEST_F(VSTAudioProcessor, GivesThePluginWhatTheHostHas) {
    Load("Effect");
    Init(512);
    GetProcessor().SetParameter(0, 0.5);
    ExpectStreamsArrive();
}

TEST_F(VSTAudioProcessor, CutsBlocksForAPluginThatWasToldNoSize) {
    Load("Effect");
    Init(0);
    Samples whole(2500);
    // Rising numbers make a sample that is lost, doubled or misplaced at a seam visible. Floats
    // hold whole numbers of this size exactly.
    std::iota(whole.begin(), whole.end(), 1.0f);
    EXPECT_EQ(Run(1, 2, 2500)[1], whole);
    Run(1, 2, 1024);
    Init(512);
    Run(1, 2, 2500);
    // Without a size, 2500 frames are cut into 1024, 1024 and 452, and 1024 fit in one piece.
    // After Init(512) the 2500 frames arrive whole, although they exceed the size that was named.
    EXPECT_THAT(GetState().blocks, ElementsAre(1024, 1024, 452, 1024, 2500));
}

TEST_F(VSTAudioProcessor, BypassIsAsLateAsThePlugin) {
    Load("Effect");
    Init(512);
    // These four frames run before the bypass is switched on, yet three of them are heard after
    // it. The delay must therefore be fed while the plug-in still works.
    Run(2, 2, 4);
    GetState().blocks.clear();
    GetProcessor().SetBypass(true);
    EXPECT_TRUE(GetProcessor().IsBypassed());
    // The plug-in is 3 samples late. The inputs count on from run to run, so after 1 to 4 the next
    // three frames give 2, 3 and 4, and the two after them 5 and 6.
    EXPECT_THAT(Run(2, 2, 3), ElementsAre(ElementsAre(2, 3, 4), ElementsAre(20, 30, 40)));
    // The second output has no input.
    EXPECT_THAT(Run(1, 2, 2), ElementsAre(ElementsAre(5, 6), ElementsAre(0, 0)));
    EXPECT_THAT(GetState().blocks, ElementsAre());
    // This plug-in is not asked to bypass itself: the processor does it and sends it no blocks.
    EXPECT_EQ(module_->TakeRequests({effSetBypass}), "");

    Load("Instrument");
    Init(512);
    GetProcessor().SetBypass(true);
    // A bypassed instrument has nothing to pass on and must be silent.
    EXPECT_THAT(Run(-1, 2, 2), Each(Each(0)));
    EXPECT_THAT(Run(0, 2, 2), Each(Each(0)));

    Load("Chunk");
    Init(512);
    GetProcessor().SetBypass(true);
    Run(1, 1, 2);
    // This plug-in bypasses itself: it is told so with 44 and goes on getting its blocks.
    EXPECT_EQ(module_->TakeRequests({effSetBypass}), "44 1;");
    EXPECT_THAT(GetState().blocks, ElementsAre(2));
}

TEST_F(VSTAudioProcessor, CarriesMIDIBothWays) {
    Load("Instrument");
    Init(0);
    MIDI::CBufferMIDITarget notes(4), output(16);
    AddNote(notes, 5, 60);
    AddNote(notes, 1500, 61);
    AddNote(notes, 2499, 62);
    context_.midiEvents = &notes.GetEvents();
    context_.midiOutput = &output;
    // Each part of a block has times of its own.
    Run(0, 2, 2500);
    EXPECT_EQ(ToText(output.GetEvents()), "5 72;1500 73;2499 74;");
    // The third part starts at 2 * 1024 = 2048, so the plug-in sees the last note at 451. On the
    // way out the start of the part is added again, which gives 2499 above.
    EXPECT_EQ(GetState().events.at(0).deltaFrames, 2499 - 2048);
    output.Clear();

    // What comes between the blocks waits for the next one that takes it.
    context_.midiEvents = nullptr;
    VstMidiEvent late{};
    late.type = kVstMidiType;
    late.midiData[1] = 50;
    VstEvent other{};
    other.type = 6;
    // The first event is not of the MIDI type and must be passed over, which is why a single note
    // comes out below.
    VstEvents events{2, 0, {&other, reinterpret_cast<VstEvent*>(&late)}};
    EXPECT_EQ(module_->AskHost(audioMasterProcessEvents, 0, 0, &events), 1);
    context_.midiOutput = nullptr;
    // This block has no MIDI output, so the note has to wait. The next block delivers it at
    // position 0, and the third must not repeat it.
    Run(0, 2, 16);
    context_.midiOutput = &output;
    Run(0, 2, 16);
    Run(0, 2, 16);
    EXPECT_EQ(ToText(output.GetEvents()), "0 50;");
    // The call without events is answered with 0 and must not follow the null pointer.
    EXPECT_EQ(module_->AskHost(audioMasterProcessEvents), 0);
}

TEST_F(VSTAudioProcessor, TellsTheTime) {
    Load("Instrument");
    Init(512);
    constexpr int32_t Always = kVstNanosValid | kVstPpqPosValid | kVstBarsValid;
    const VstTimeInfo& time = GetState().time;
    // The first block makes known that the plug-in wants it.
    Run(0, 2, 1);
    // Without a transport the tempo of 100 and the 4/4 bar are mere defaults, and the flags do not
    // call them valid.
    EXPECT_EQ(time.flags, Always);
    EXPECT_EQ(time.tempo, 100);
    EXPECT_EQ(time.timeSigNumerator, 4);

    CTransport transport;
    context_.transport = &transport;
    Run(0, 2, 1);
    // The change flag is set because playing has just begun.
    EXPECT_EQ(time.flags, Always | kVstTransportChanged | kVstTransportPlaying | kVstTransportCycleActive |
                              kVstCyclePosValid | kVstTempoValid | kVstTimeSigValid | kVstSmpteValid);
    EXPECT_EQ(time.samplePos, 96000);
    EXPECT_EQ(time.sampleRate, 48000);
    EXPECT_EQ(time.tempo, 120);
    // 96000 samples at 48000 are 2 seconds, and at a tempo of 120 that makes 4 quarter notes.
    EXPECT_EQ(time.ppqPos, 4);
    EXPECT_EQ(time.barStartPos, 3);
    EXPECT_EQ(time.cycleEndPos, 9);
    EXPECT_EQ(time.timeSigNumerator, 6);
    EXPECT_EQ(time.smpteOffset, 120);
    EXPECT_EQ(time.smpteFrameRate, kVstSmpte2997dfps);
    EXPECT_GT(time.nanoSeconds, 0);

    transport.looping = false;
    // Zero stands for "not known": the flags for tempo, bar and frame rate must go, and the
    // defaults come back instead of a division by zero.
    transport.frameRate = transport.numerator = 0;
    transport.tempo = 0;
    Run(0, 2, 1);
    EXPECT_EQ(time.flags, Always | kVstTransportPlaying);
    EXPECT_EQ(time.tempo, 100);
    EXPECT_EQ(time.timeSigDenominator, 4);
    transport.playing = false;
    Run(0, 2, 1);
    // Stopping sets the change flag for one block; the next one no longer has it.
    EXPECT_EQ(time.flags, Always | kVstTransportChanged);
    Run(0, 2, 1);
    EXPECT_EQ(time.flags, Always);

    // The time moves on within a block that is cut.
    Init(0);
    transport.playing = true;
    transport.tempo = 120;
    Run(0, 2, 2048);
    // The 2048 frames go out as two parts, and what remains visible is the time of the second,
    // which starts 1024 samples later. At 2 quarter notes per second it is also 1024 * 2 / 48000
    // further on.
    EXPECT_EQ(time.samplePos, 96000 + 1024);
    EXPECT_NEAR(time.ppqPos, 4 + 1024 * 2 / 48000.0, 1e-9);
}

TEST_F(VSTAudioProcessor, AllocatesNothingWhileItProcesses) {
    Load("Effect");
    Init(512);
    // The plug-in's own logs grow while it processes. Reserved room keeps their allocations out of
    // the count.
    GetState().blocks.reserve(10);
    GetState().requests.reserve(100);
    const AudioThreadWatch::Counts counts = WatchBlocks();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
}

// A plug-in with a thread of its own for MIDI, while the GUI works on it.
TEST(VSTAudioProcessorThreads, TakesMIDIAtAnyTime) {
    const CTestModule module("Effect");
    const std::unique_ptr<CVSTPluginAdapter> plugin = module.Load();
    ASSERT_TRUE(plugin);
    CVSTAudioProcessor& processor = plugin->GetProcessor();
    processor.Init({}, 44100);
    constexpr int Sent = 2000;
    std::thread sender([&] {
        VstMidiEvent event{};
        event.type = kVstMidiType;
        VstEvents events{1, 0, {reinterpret_cast<VstEvent*>(&event)}};
        for (int i = 0; i < Sent; ++i) {
            // Each round calls the host in three ways from this thread, while the other side works
            // on the same processor.
            module.AskHost(audioMasterProcessEvents, 0, 0, &events);
            module.AskHost(audioMasterAutomate, 0);
            module.AskHost(audioMasterGetSampleRate);
        }
    });
    // The count must match exactly, so no event may be lost or delivered twice between the
    // threads.
    EXPECT_EQ(CountEvents(processor, std::move(sender)), Sent);
}

} // namespace
} // namespace Brisk::Audio::VSTHost
