/*
 * Builds a plug-in around a test filter and a listening GUI, drives it through VstHost, and
 * compares what the host gets with what the filter and the GUI see. Host() comes before all else
 * in the fixture, as filter_ and gui_ are null until then. Calls go in as the host's, as the
 * user's through the GUI's connections, or as hooks and numbers set in the filter. What the
 * plug-in asks of the host gathers there until TakeRequests or TakeMIDI fetches it, so a second
 * look shows only what came since. The last tests watch allocations and let threads meet.
 */
#include "wrappers/vst/VSTPlug.h"
#include "wrappers/vst/VSTPlugEditor.h"

#include "datamodel/wrappers/PostedCalls.h"
#include "tests/audio/plugin/WrappedFilter.h"
#include "tests/support/AudioThreadWatch.h"
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gmock/gmock.h>

#include <chrono>
#include <cmath>
#include <numeric>
#include <optional>
#include <thread>

namespace BriskExt::VSTPlugin {
namespace {

using namespace Brisk::Audio;
using CFilter = DSP::CWrappedFilter;
using CGUI = Plugin::CListeningGUI;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// A host with a plug-in around the filter, and with the GUI through which the user moves parameters.
class CVSTPlugTest : public testing::Test {
protected:
    // The pointers are set before emplace, because constructing the host calls Make, which reads
    // them through current_. A second call in one test ends the former plug-in first, so
    // references fetched through the old gui_ must not be used any more, while the returned
    // reference names the same place in host_ as before.
    VstHost& Host(const VstHost::Settings& settings = VstHost::Settings(), CFilter* filter = new CFilter) {
        filter_ = filter;
        gui_ = new CGUI;
        current_ = this;
        host_.emplace(&Make, settings);
        return *host_;
    }
    // Changes made here count as the user's, not the host's. To be fetched anew after another
    // Host().
    Plugin::IInputParams& UserParams() { return *gui_->connections.inputParams; }

    CUserFolders user_;
    // Owned by the plug-in.
    CFilter* filter_ = nullptr;
    CGUI* gui_ = nullptr;
    std::optional<VstHost> host_;

private:
    // A refused host gets null from CreateVSTPlugin, and it has to go on as null, for
    // RefusesHostsOfBeforeVst2 looks for it.
    static AEffect* Make(audioMasterCallback host) {
        Plugin::CAudioPluginCreationInfo info;
        info.filter = current_->filter_;
        info.gui = current_->gui_;
        AudioEffect* const effect = CreateVSTPlugin(host, VstFourCC("Test"), info);
        return effect ? effect->getAeffect() : nullptr;
    }
    // The entry point is a plain function without an argument for the fixture, so this tells Make
    // whose filter and GUI to take.
    static inline CVSTPlugTest* current_ = nullptr;
};
using VSTPlug = CVSTPlugTest;
using VSTPlugThreads = CVSTPlugTest;

// Channel i counts up from 1 + 1000 * i, so sample 3 of channel 1 is 1004. No sample is zero, and
// up to 1000 frames no value occurs in two channels, so silence and swapped channels show.
VstHost::Audio Ramp(int32_t channels, int32_t frames) {
    VstHost::Audio audio(static_cast<size_t>(channels), std::vector<float>(static_cast<size_t>(frames)));
    for (size_t i = 0; i < audio.size(); ++i)
        std::iota(audio[i].begin(), audio[i].end(), 1.0f + 1000.0f * static_cast<float>(i));
    return audio;
}

TEST_F(VSTPlug, DescribesItself) {
    VstHost& host = Host();
    const AEffect& effect = *host.GetEffect();
    EXPECT_EQ(effect.magic, VstFourCC("VstP"));
    EXPECT_EQ(effect.uniqueID, VstFourCC("Test"));
    // An editor only where the host has the views for it.
    const bool hasEditor = effect.flags & effFlagsHasEditor;
    EXPECT_EQ(effect.flags & ~effFlagsHasEditor, effFlagsCanReplacing | effFlagsProgramChunks);
    EXPECT_THAT((std::vector{effect.numPrograms, effect.numParams, effect.numInputs, effect.numOutputs}),
                ElementsAre(1, 3, 2, 2));
    EXPECT_EQ(host.GetText(effGetEffectName), "Long name");
    EXPECT_EQ(host.GetText(effGetVendorString), "Maker");
    EXPECT_EQ(host.GetText(effGetProductString), "Short");
    EXPECT_EQ(host.GetText(effGetProgramName), "User Program");
    EXPECT_EQ(host.Send(effGetPlugCategory), kPlugCategEffect);
    EXPECT_EQ(host.Send(effGetVstVersion), 2400);

    // Upper and lower case matter: "bypass" is answered with 1, "Bypass" with 0. The last answer
    // passes through int32_t and is therefore negative once widened to a 64-bit intptr_t.
    const std::pair<const char*, intptr_t> abilities[] = {
        {"bypass", 1},
        {"receiveVstMidiEvent", 1},
        {"Bypass", 0},
        {"offline", 0},
        {"hasCockosViewAsConfig", EditorIsView && hasEditor ? static_cast<int32_t>(0xbeef0000) : 0}};
    for (const auto& [text, answer] : abilities)
        EXPECT_EQ(host.Send(effCanDo, 0, 0, const_cast<char*>(text)), answer) << text;
}

TEST_F(VSTPlug, RefusesHostsOfBeforeVst2) {
    VstHost::Settings settings;
    settings.version = 0;
    EXPECT_EQ(Host(settings).GetEffect(), nullptr);
}

TEST(VSTVersion, HasThreePlacesBehindThePoint) {
    const std::pair<const char*, int32_t> cases[] = {{"3.0.1", 3001}, {"3.1.2", 3120},   {"3.01", 3010},
                                                     {"12", 12000},   {"1.2.3.4", 1234}, {"", 0}};
    for (const auto& [text, version] : cases)
        EXPECT_EQ(GetVSTVersion(text), version) << text;
}

TEST_F(VSTPlug, ShowsItsParameters) {
    VstHost& host = Host();
    host.SetParameter(0, 0.51f);
    host.SetParameter(1, 0.75f);
    // Gain runs from 0 to 2, so 0.75 shows as 1.50. The switch takes 0.51 as On and gives back a
    // full 1. The output's name ends after 23 characters, prefix included, and the indexes on both
    // sides of the three parameters get an answer too.
    const struct {
        int32_t index;
        const char *name, *unit, *text;
        float value;
    } cases[] = {{-1, "Unknown", "", "", 0},
                 {0, "Bypass", "", "On", 1},
                 {1, "Gain", "", "1.50", 0.75f},
                 {2, "OUT:A name that is far ", "dB", "0.00", 0},
                 {3, "Unknown", "", "", 0}};
    for (const auto& [index, name, unit, text, value] : cases) {
        EXPECT_EQ(host.GetText(effGetParamName, index), name);
        EXPECT_EQ(host.GetText(effGetParamLabel, index), unit);
        EXPECT_EQ(host.GetText(effGetParamDisplay, index), text);
        EXPECT_EQ(host.GetParameter(index), value);
    }
    // Writing beyond the ends must do no harm, and the NaN after it must leave the 0.75 as it is.
    for (const int32_t beyond : {-1, 3})
        host.SetParameter(beyond, 1);
    host.SetParameter(1, std::nanf(""));
    EXPECT_EQ(host.GetParameter(1), 0.75f);
    // Exactly one half is still Off.
    host.SetParameter(0, 0.5f);
    EXPECT_EQ(host.GetText(effGetParamDisplay, 0), "Off");
}

TEST_F(VSTPlug, TheHostRecordsWhatTheUserDoes) {
    VstHost& host = Host();
    auto& gain = UserParams().GetAt(1);
    // Without a capture the host can read the new value, 0.5 / 2 = 0.25, but no automation is
    // reported.
    gain.SetValue(0.5);
    EXPECT_THAT(host.TakeRequests(audioMasterAutomate), IsEmpty());
    EXPECT_EQ(host.GetParameter(1), 0.25f);

    // The second begin opens no second gesture: there is one BeginEdit and, after a single
    // EndCapture, one EndEdit. Between them 1.3 goes out as 1.3 / 2 = 0.65.
    gain.BeginCapture();
    gain.BeginCapture();
    gain.SetValue(1.3);
    gain.EndCapture();
    EXPECT_THAT(host.TakeRequests(audioMasterBeginEdit), SizeIs(1));
    EXPECT_THAT(host.TakeRequests(audioMasterEndEdit), SizeIs(1));
    const auto automated = host.TakeRequests(audioMasterAutomate);
    ASSERT_THAT(automated, SizeIs(1));
    EXPECT_EQ(automated[0].index, 1);
    EXPECT_EQ(automated[0].opt, 0.65f);

    // The host's number has fewer digits than the user's.
    host.SetParameter(1, automated[0].opt);
    // 0.65f doubled is about 1.29999995; taken over as it stands, it would spoil the 1.3 that the
    // user chose.
    EXPECT_EQ(gain.GetValue(), 1.3);
}

TEST_F(VSTPlug, TheHostLearnsWhatElseThereIsToSave) {
    VstHost& host = Host();
    const std::string chunk = host.GetChunk();
    // A string is no parameter, so the host hears of it through audioMasterUpdateDisplay. The
    // first TakeRequests empties the list, and the second then sees only what SetChunk causes by
    // putting the old string back.
    gui_->connections.inputStrings->GetAt(0).SetValue("new");
    EXPECT_THAT(host.TakeRequests(audioMasterUpdateDisplay), SizeIs(1));
    // What it brings it knows.
    EXPECT_TRUE(host.SetChunk(chunk));
    EXPECT_THAT(host.TakeRequests(audioMasterUpdateDisplay), IsEmpty());
}

TEST_F(VSTPlug, TheStateMovesBetweenInstances) {
    VstHost& host = Host();
    host.SetParameter(0, 1);
    host.SetParameter(1, 0.3f);
    gui_->value = 7;
    const std::string chunk = host.GetChunk();
    EXPECT_EQ(chunk.back(), 0);

    // This replaces the first plug-in in host_, so that only the chunk crosses over.
    VstHost& other = Host();
    auto& gain = UserParams().GetAt(1);
    // As a skin does that moves along.
    Brisk::DataModel::TCall gesture([&] {
        gain.BeginCapture();
        gain.EndCapture();
    });
    // Loading moves the gain to 0.3 * 2 = 0.6, so the gesture runs in the middle of SetChunk.
    gain.GetValueChangedEvent().Connect(gesture);
    EXPECT_TRUE(other.SetChunk(chunk));
    // The call is a local of this test and has to be off the event before its life ends.
    gain.GetValueChangedEvent().DisconnectAll(&gesture);
    EXPECT_EQ(other.GetChunk(), chunk);
    EXPECT_EQ(other.GetText(effGetParamDisplay, 0), "On");
    // No gesture of the skin's counts as the user's meanwhile.
    EXPECT_THAT(other.TakeRequests(audioMasterAutomate), IsEmpty());
    EXPECT_THAT(other.TakeRequests(audioMasterBeginEdit), IsEmpty());

    // Nothing at all, a closing zero alone, half a document and plain text are refused. GetChunk
    // must still give the last good state, so a bad chunk may not leave a part of itself behind.
    const std::string damaged[] = {"", std::string(1, 0), chunk.substr(0, chunk.size() / 2), "no document"};
    for (const std::string& text : damaged) {
        EXPECT_FALSE(other.SetChunk(text));
        EXPECT_EQ(other.GetChunk(), chunk);
    }
}

TEST_F(VSTPlug, ProcessesWhatTheHostGives) {
    VstHost& host = Host();
    host.SetParameter(1, 1);
    host.Start();
    const VstHost::Audio input = Ramp(2, 64);
    // A parameter of 1 is a factor of 2: 1004 becomes 2008.
    EXPECT_EQ(host.Process(input)[1][3], 2 * input[1][3]);

    host.Send(effSetBypass, 0, 1);
    EXPECT_EQ(host.Process(input), input);
    host.Send(effSetBypass, 0, 0);
    // Read after the bypassed block, so that only the next one matters. Its samples of 1e-11 must
    // come out as exact zeros without a run of the filter.
    const int runs = filter_->runs;
    EXPECT_THAT(host.Process({std::vector<float>(64, 1e-11f)}), Each(Each(0)));
    EXPECT_EQ(filter_->runs, runs);
    host.Stop();
}

// A pedal that switches the other way round does not turn the bypass around.
TEST_F(VSTPlug, HasOneBypassForAnyController) {
    VstHost& host = Host();
    auto& range = gui_->connections.midiController->GetInputCCSettings().GetAt(0);
    range.SetMin(1);
    range.SetMax(0);
    // The factor 2 makes processed sound differ from the ramp, so equal output means bypass.
    host.SetParameter(1, 1);
    host.Start();
    const VstHost::Audio input = Ramp(2, 64);
    // The value in the GUI, the text for the host and the sound have to agree.
    const auto expect = [&](bool bypassed) {
        EXPECT_EQ(UserParams().GetAt(0).GetValue(), bypassed);
        EXPECT_EQ(host.GetText(effGetParamDisplay, 0), bypassed ? "On" : "Off");
        EXPECT_EQ(host.Process(input) == input, bypassed);
    };
    for (const bool bypassed : {true, false}) {
        host.Send(effSetBypass, 0, bypassed);
        expect(bypassed);
        host.SetParameter(0, bypassed);
        expect(!bypassed);
        UserParams().GetAt(0).SetValue(bypassed);
        expect(bypassed);
    }
    host.Stop();
}

TEST_F(VSTPlug, GivesItsInputWithoutOutputs) {
    // With two inputs and no outputs the filter has nothing to give back, so the host must hear
    // its input unchanged.
    VstHost& host = Host(VstHost::Settings(), new CFilter({{2, 0, "Meter"}}));
    host.Start();
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
}

TEST_F(VSTPlug, NothingIsThrownIntoTheHost) {
    VstHost& host = Host();
    const auto fail = [](auto...) { throw std::bad_alloc(); };
    host.Start();
    filter_->onTransport = fail;
    // The note is waiting when the block fails. That block must come out silent, not as the input,
    // and the last check of the test shows that the note is not sent later either.
    host.SendMIDI({{kVstMidiType, sizeof(VstMidiEvent), 0, 0, 0, 0, {0x90, 60, 100, 0}, 0, 0, {}}});
    EXPECT_THAT(host.Process(Ramp(2, 8)), Each(Each(0)));
    // Start has to swallow this one too. With both hooks gone another Start is enough, and the
    // gain's default factor of 1 gives the ramp back as it was.
    filter_->onInit = fail;
    host.Start();

    // What failed holds nothing up and leaves nothing over.
    filter_->onTransport = nullptr;
    filter_->onInit = nullptr;
    host.Start();
    EXPECT_EQ(host.Process(Ramp(2, 8)), Ramp(2, 8));
    EXPECT_THAT(host.TakeMIDI(), IsEmpty());
}

TEST_F(VSTPlug, AFailedConstructionCleansUp) {
    auto* const filter = new CFilter;
    // The first one only tries the filter.
    filter->onInit = [inits = 0]() mutable {
        // The first init has to pass, so that the throw comes later in the construction.
        if (++inits > 1) throw std::bad_alloc();
    };
    // Make lets the exception through, and the failed emplace leaves host_ empty, so filter_ and
    // gui_ are not to be used after this.
    EXPECT_THROW(Host(VstHost::Settings(), filter), std::bad_alloc);
}

TEST_F(VSTPlug, AgreesOnChannels) {
    VstHost& host = Host();
    // The order counts: the refused pairs follow 2 in and 2 out, so the 2 they expect is the
    // earlier agreement, which a refusal must leave in force.
    const struct {
        int32_t inputs, outputs;
        bool accepted;
        int32_t used;
    } cases[] = {{1, 2, true, 1}, {2, 2, true, 2}, {6, 2, false, 2}, {-4, 2, false, 2}};
    for (const auto& [inputs, outputs, accepted, used] : cases) {
        EXPECT_EQ(host.SetChannels(inputs, outputs), accepted) << inputs;
        host.Start();
        EXPECT_EQ(filter_->GetCurrentIOConfiguration().GetInputs().GetCount(), used) << inputs;
        EXPECT_NE(host.Process(Ramp(2, 8))[1][0], 99);
        host.Stop();
    }
}

TEST_F(VSTPlug, DescribesItsPins) {
    VstHost& host = Host();
    // Packs both answers into one number, flags in the tens and the arrangement in the last digit,
    // with -1 where the plug-in knows no such pin.
    const auto flagsOf = [&](int32_t index) {
        VstPinProperties pin;
        return host.Send(effGetInputProperties, index, 0, &pin) ? pin.flags * 10 + pin.arrangementType : -1;
    };
    // Active is 1 and stereo 2, so the first pin gives 3 * 10 + 1 = 31. Its partner is active
    // without the stereo flag and gives 11.
    const int32_t stereo = kVstPinIsActive | kVstPinIsStereo;
    host.Start();
    EXPECT_THAT((std::vector{flagsOf(-1), flagsOf(0), flagsOf(1), flagsOf(2)}),
                ElementsAre(-1, stereo * 10 + 1, 10 + 1, -1));
    // With one input, pin 0 becomes mono: (1 + 4) * 10 + 0 = 50. Pin 1 is still described but
    // inactive, hence 0 and not -1.
    host.SetChannels(1, 2);
    EXPECT_THAT((std::vector{flagsOf(0), flagsOf(1)}),
                ElementsAre((kVstPinIsActive | kVstPinUseSpeaker) * 10, 0));
}

TEST_F(VSTPlug, TellsTheFilterTheTime) {
    VstTimeInfo time = {};
    // Has to be rounded to 44100; cutting off the fraction would give 44099.
    time.samplePos = 44099.6;
    time.sampleRate = 44100;
    time.tempo = 90;
    // The flags below lack kVstCyclePosValid, so the filter must see 0 as the end of the loop and
    // not this 16.
    time.cycleEndPos = 16;
    // Counted in eightieths of a frame: 40 / 80 = 0.5.
    time.smpteOffset = 40;
    time.flags = kVstTransportPlaying | kVstTempoValid | kVstSmpteValid;
    VstHost::Settings settings;
    settings.time = &time;
    settings.processLevel = kVstProcessLevelOffline;
    VstHost& host = Host(settings);
    host.Start();
    filter_->onTransport = [&](const DSP::ITransportInfo* transport) {
        ASSERT_TRUE(transport);
        EXPECT_EQ(transport->GetSamplePosition(), 44100);
        EXPECT_EQ(transport->GetTempo(), 90);
        EXPECT_EQ(transport->GetLoopEndPPQ(), 0);
        EXPECT_EQ(transport->GetSMPTEOffset(), 0.5);
        EXPECT_TRUE(transport->IsPlaying());
        EXPECT_FALSE(transport->IsRecording());
        EXPECT_TRUE(transport->IsOffline());
    };
    host.Process(Ramp(2, 8));
    // However many questions the filter puts to the transport, the host is asked once for the
    // block.
    const auto questions = host.TakeRequests(audioMasterGetTime);
    EXPECT_THAT(questions, SizeIs(1));

    // Seconds are samples divided by the rate, so a rate of 0 needs an answer of its own, which is
    // 0.
    time.sampleRate = 0;
    filter_->onTransport = [](const DSP::ITransportInfo* transport) {
        EXPECT_EQ(transport->GetTimeInSeconds(), 0);
    };
    host.Process(Ramp(2, 8));

    // 24, 25, 29.97, 30, 29.97 drop, 30 drop, two films, two lengths of film, 23.976, 24.975, 59.94, 60.
    const int32_t rates[] = {0, 1, 2, 3, 5, 4, 6, 1, 1, 0, 0, 7, 8, 9, 10, 0};
    // The table begins with the answer for -1, hence code + 1: code 3 reads entry 4 and expects 5.
    // Codes -1 and 14 lie just outside the known ones and give 0.
    for (int32_t code = -1; code < 15; ++code) {
        time.smpteFrameRate = code;
        filter_->onTransport = [&](const DSP::ITransportInfo* transport) {
            EXPECT_EQ(transport->GetSMPTEFrameRate(), rates[code + 1]) << code;
        };
        host.Process(Ramp(2, 8));
    }
}

TEST_F(VSTPlug, AHostWithoutTimeIsNotAsked) {
    VstHost& host = Host();
    host.Start();
    // The filter gets a null pointer here, not a transport full of zeros, so filters have to check
    // it.
    filter_->onTransport = [](const DSP::ITransportInfo* transport) { EXPECT_FALSE(transport); };
    host.Process(Ramp(2, 8));
    EXPECT_THAT(host.TakeRequests(audioMasterGetTime), IsEmpty());
}

TEST_F(VSTPlug, PassesMIDIThroughTheFilter) {
    VstHost& host = Host();
    host.Start();
    VstMidiEvent note = {kVstMidiType, sizeof(VstMidiEvent), 5, 0, 0, 0, {0x90, 60, 100, 0}, 0, 0, {}};
    VstMidiEvent other = note;
    // Only events of kVstMidiType go through, so of the two sent just the note comes back, still
    // at frame 5 of its block.
    other.type = 6;
    host.SendMIDI({other, note});
    host.Process(Ramp(2, 8));
    const auto sent = host.TakeMIDI();
    ASSERT_THAT(sent, SizeIs(1));
    EXPECT_EQ(sent[0].deltaFrames, 5);
    EXPECT_THAT(sent[0].midiData, ElementsAre(0x90, 60, 100, 0));

    // A block without new events sends nothing, so the note does not sound twice.
    host.Process(Ramp(2, 8));
    EXPECT_THAT(host.TakeMIDI(), IsEmpty());
    // A block passes on 2048 events at most: of these 3000 notes, 952 are missing from it.
    host.SendMIDI(std::vector(3000, note));
    host.Process(Ramp(2, 8));
    EXPECT_THAT(host.TakeMIDI(), SizeIs(2048));
}

TEST_F(VSTPlug, ControllersMoveParametersAndOutputsMoveControllers) {
    VstHost& host = Host();
    Plugin::IMIDIController& midi = *gui_->connections.midiController;
    midi.GetInputCCSettings().GetAt(1).SetMIDIEnabled(true);
    midi.GetOutputCCSettings().GetAt(0).SetMIDIEnabled(true);
    const auto number = static_cast<uint8_t>(midi.GetInputCCSettings().GetAt(1).GetNumber());
    // Set before Start, which sends the controller of the output without waiting for a block from
    // this test. The full level of 1 becomes 127.
    filter_->level.SetValue(0, 1);
    host.Start();
    const auto sent = host.TakeMIDI();
    ASSERT_THAT(sent, SizeIs(1));
    EXPECT_EQ(sent[0].midiData[2], 127);
    EXPECT_EQ(host.GetParameter(2), 1);
    EXPECT_THAT(host.TakeRequests(audioMasterAutomate), IsEmpty());

    // No block follows: the controller moves the gain as soon as the event arrives, and 127 is the
    // full 1.
    host.SendMIDI({{kVstMidiType, sizeof(VstMidiEvent), 0, 0, 0, 0, {0xB0, number, 127, 0}, 0, 0, {}}});
    EXPECT_EQ(host.GetParameter(1), 1);
    EXPECT_EQ(midi.GetLastCCMessage().GetNumber(), number);
}

TEST_F(VSTPlug, ReportsTheTail) {
    VstHost& host = Host();
    host.Start();
    // For the host 1 means no tail and 0 that nothing is known of it. So 0 frames are reported as
    // 1, -1 as 0, and real lengths as they are.
    for (const auto& [frames, reported] : {std::pair(0, 1), std::pair(-1, 0), std::pair(300, 300)}) {
        filter_->SetTail(frames);
        host.Process(Ramp(2, 8));
        EXPECT_EQ(host.Send(effGetTailSize), reported);
    }
}

TEST_F(VSTPlug, TheAudioThreadAllocatesNothing) {
    VstHost::Settings settings;
    settings.remembers = false;
    VstHost& host = Host(settings);
    host.Start();
    VstHost::Audio audio = Ramp(2, 64);
    float* const channels[] = {audio[0].data(), audio[1].data()};
    // The plug-in's functions are called directly, on buffers made beforehand and used for input
    // and output alike, because host.Process returns vectors and these would be counted.
    AEffect* const effect = host.GetEffect();
    VstMidiEvent control = {kVstMidiType, sizeof(VstMidiEvent), 0, 0, 0, 0, {0xB0, 1, 100, 0}, 0, 0, {}};
    VstEvents events = {1, 0, {reinterpret_cast<VstEvent*>(&control)}};
    const auto render = [&](float gain) {
        effect->setParameter(effect, 1, gain);
        effect->dispatcher(effect, effProcessEvents, 0, 0, &events, 0);
        effect->processReplacing(effect, const_cast<float**>(channels), const_cast<float**>(channels), 64);
    };
    // Once outside of the watch, so that what is set up on first use does not count.
    render(0.1f);
    const AudioThreadWatch watch;
    for (const float gain : {0.2f, 0.3f, 0.4f})
        render(gain);
    // Taken before the checks, so that memory they may need is not counted.
    const AudioThreadWatch::Counts counts = watch.GetCounts();
    EXPECT_EQ(counts.allocations, 0);
    EXPECT_EQ(counts.releases, 0);
}

TEST_F(VSTPlugThreads, ANewLatencyIsAnnouncedOutsideOfTheAudioThread) {
    VstHost& host = Host();
    host.Start();
    filter_->SetLatency(100);
    host.Process(Ramp(2, 64));
    // The new delay stands in the effect as soon as the block is done, while the request to the
    // host comes in its own time and has to be waited for.
    EXPECT_EQ(host.GetEffect()->initialDelay, 100);
    while (host.TakeRequests(audioMasterIOChanged).empty())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

TEST_F(VSTPlugThreads, TheUserWorksWhileTheHostPlays) {
    VstHost& host = Host();
    host.Start();
    std::atomic<bool> playing{true};
    // This thread stands for the audio thread of the host, while the test's own thread acts as the
    // user and as the host's main thread. Both move the gain, so its value at the end is open and
    // is not checked.
    std::thread audio([&] {
        const VstHost::Audio input = Ramp(2, 64);
        while (playing) {
            host.SetParameter(1, 0.25f);
            host.Process(input);
        }
    });
    auto& gain = UserParams().GetAt(1);
    for (int i = 0; i < 50; ++i) {
        gain.BeginCapture();
        gain.SetValue(i * 0.01);
        gain.EndCapture();
        host.Send(effSetBypass, 0, i % 2);
        // EXPECT and not ASSERT, which would leave the test with the thread still running, and
        // destroying a thread that was not joined ends the process.
        EXPECT_TRUE(host.SetChunk(host.GetChunk()));
        EXPECT_TRUE(host.SetChannels(1 + i % 2, 2));
        host.GetText(effGetParamDisplay, 1);
    }
    // The thread uses host and playing by reference, so it has to be joined before they go.
    playing = false;
    audio.join();
}

} // namespace
} // namespace BriskExt::VSTPlugin
