/*
 * Uses plug-in instances from several threads at once and checks that the audio thread stays
 * undisturbed and that states are saved and loaded whole. CBusyPlugin holds the shared instance:
 * PlayAudio runs for a set number of blocks and then sets done, which ends the loops of UseGUI,
 * SaveAndLoad and PlayMIDI. Its counters are plain integers, written by one thread each and read
 * after the threads are joined. The remaining tests build their own hosts and bring two loads, a
 * load and a save, or a GUI thread and the end of the plug-in together.
 */
#include "audio/plugin/PresetsManager.h"
#include "core/serialization/XmlDataObject.h"
#include "core/system/Thread.h"
#include "math/Constant.h"
#include "tests/audio/plugin/GUIThread.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/support/AudioThreadWatch.h"
#include "tests/support/UserFolders.h"

#include <chrono>
#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace Brisk::Audio::Plugin {
namespace {

using Serialization::CXmlDataObject;

constexpr int32_t BlockSize = 256;

// As every GUI, this one lets any thread store and load.
class CSharedGUI : public CTestGUI {
public:
    // Holds the lock for this call only, not until ResumeModel, so other threads can reach the GUI
    // while it is suspended.
    void SuspendModel() override {
        const std::lock_guard guard(lock);
        CTestGUI::SuspendModel();
        ++suspensions;
    }
    void ResumeModel() override {
        const std::lock_guard guard(lock);
        CTestGUI::ResumeModel();
    }
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        const std::lock_guard guard(lock);
        return CTestGUI::Serialize(stream);
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        const std::lock_guard guard(lock);
        return CTestGUI::DeSerialize(stream);
    }

    // Recursive because a thread that already holds it, like the user's in the test of two loads,
    // comes back through these methods during LoadState. Mutable for the const Serialize.
    mutable std::recursive_mutex lock;
    // Counts calls and never goes down, so a waiting thread cannot miss a short suspension. It is
    // read without the lock, hence atomic.
    std::atomic<int> suspensions{0};
};

// One instance that many threads use at once, until the audio thread has played long enough.
struct CBusyPlugin {
    CBusyPlugin(IStaticSettings& settings, bool hasInternalState)
        : host(MakeInfo(), new DSP::CMeterFilter(hasInternalState), settings) {
        auto& bindings = host.plugin.GetMIDIController().GetInputCCSettings();
        bindings.GetAt(1).SetMIDIEnabled(true);
        // With an input and an output bound, controllers go both ways while the other threads
        // work.
        host.plugin.GetMIDIController().GetOutputCCSettings().GetAt(0).SetMIDIEnabled(true);
        host.Initialize();
    }

    CAudioPluginCreationInfo MakeInfo() {
        CAudioPluginCreationInfo info;
        info.gui = gui;
        return info;
    }

    // Counts what the audio thread must not do. Only BeginBlock may wait, for an Initialize.
    void PlayAudio(int blocks) {
        float left[BlockSize] = {1}, right[BlockSize] = {1};
        for (int i = 0; i < blocks; ++i) {
            host.plugin.BeginBlock();
            // Starts after BeginBlock, which may wait, and is read before FinishBlock, so only the
            // processing itself is counted.
            const AudioThreadWatch watch;
            host.Process(left, right, BlockSize);
            const AudioThreadWatch::Counts counts = watch.GetCounts();
            host.plugin.FinishBlock();
            allocations += counts.allocations;
            releases += counts.releases;
            locks += counts.locks;
        }
        // Comes last, because it ends the other threads and they should be busy during every
        // block.
        done = true;
    }

    void UseGUI() {
        // A fixed seed gives the same values in each run; only the timing between the threads
        // differs.
        std::minstd_rand random(1);
        const CGUIConnections& c = gui->connections;
        int heard = 0;
        System::CCall listener([&] { ++heard; });
        while (!done) {
            // From 0 to 1.99, which stays within the gain's range of 0 to 2.
            c.GetInputParams()->GetAt(1).SetValue(random() % 200 / 100.0);
            c.GetInputStrings()->GetAt(0).SetValue(std::to_string(random() % 10).c_str());
            c.GetInputCurves()->GetAt(0).SetValue(Math::CConstantFunction(1));
            // Connected and taken off again in each round, so that the list of listeners changes
            // while outputs are published. The listener is a local and must not stay connected
            // when the loop ends.
            c.GetOutputStrings()->GetAt(0).GetValueChangedEvent().Connect(listener);
            const std::unique_ptr<char[]> copy(c.GetOutputStrings()->GetAt(0).CreateValue());
            const std::string text = copy.get();
            const size_t middle = text.find(' ');
            // The filter writes its count twice, so "12 12" is whole and "13 12" was read in
            // mid-change. A text without a space, as before the first publication, has nothing to
            // compare.
            if (middle != text.npos && text.substr(0, middle) != text.substr(middle + 1)) ++torn;
            c.GetOutputStrings()->GetAt(0).GetValueChangedEvent().DisconnectAll(&listener);
            if (random() % 8 == 0) c.GetPresetsManager()->NextPreset();
        }
    }

    void SaveAndLoad() {
        // Saved once and loaded in every round, while the copies in the loop save whatever the
        // other threads have made of the state.
        CXmlDataObject document("Preset", 0);
        EXPECT_TRUE(host.plugin.SaveState(document));
        for (int i = 0; !done; ++i) {
            CXmlDataObject copy("Preset", 0);
            EXPECT_TRUE(host.plugin.SaveState(copy));
            EXPECT_TRUE(host.plugin.LoadState(document));
            // Every sixteenth round, with 44100 for i = 0, 32 and so on and 48000 for 16, 48 and
            // so on, so that the rate really changes each time. This is what BeginBlock may have
            // to wait for.
            if (i % 16 == 0) host.Initialize(i % 32 == 0 ? 44100 : 48000, 1024, true);
        }
    }

    void PlayMIDI() {
        std::minstd_rand random(1);
        MIDI::CMIDIEvent event;
        while (!done) {
            // About one event in four is a program change, the others are controllers. The number
            // below is 0 or 1, which fits the two presets of the fixture.
            event.GetData()[0] = random() % 4 == 0 ? 0xC0 : 0xB0;
            event.GetData()[1] = random() % 2;
            event.GetData()[2] = static_cast<uint8_t>(random() % 128);
            CMIDICCMessage message;
            if (host.plugin.HandleMIDIEvent(event, message))
                host.plugin.GetMIDIController().GetLastCCMessage().CopyFrom(message, false);
        }
    }

    std::atomic<bool> done{false};
    int64_t allocations = 0;
    int64_t releases = 0;
    int64_t locks = 0;
    int torn = 0;
    // Has to stand before host: members are built in this order, and MakeInfo reads gui while host
    // is being built.
    CTestGUI* const gui = new CSharedGUI;
    CTestWrapper host;
};

struct InstanceThreads : testing::Test {
    InstanceThreads() {
        // The folder must exist first, as SavePreset fails where there is none.
        std::filesystem::create_directories(folders.path / "Presets");
        CTestWrapper host(new DSP::CMeterFilter, settings);
        for (const char* const name : {"One.preset", "Two.preset"})
            host.plugin.GetPresetsManager().SavePreset((folders.path / "Presets" / name).string().c_str());
        settings.GetDefaultSettings().SetProgramChangeChannel(0);
    }

    // Comes before settings, whose initialiser reads the path.
    CUserFolders folders;
    CTestSettings settings{(folders.path / "Presets").string() + "/"};
};

class AudioInstanceThreads : public InstanceThreads, public testing::WithParamInterface<bool> {};

TEST_P(AudioInstanceThreads, GoOnUndisturbed) {
    const bool hasInternalState = GetParam();
    CBusyPlugin busy(settings, hasInternalState);
    std::thread threads[] = {
        std::thread([&] { busy.UseGUI(); }),
        std::thread([&] { busy.SaveAndLoad(); }),
        std::thread([&] { busy.PlayMIDI(); }),
        std::thread([&] {
            // Instances come and go on the same settings object while the first one plays.
            while (!busy.done)
                CTestWrapper(new DSP::CMeterFilter, settings).Initialize();
        }),
    };
    // The test's own thread is the audio thread, so the call returns only when all blocks are
    // played and done is set.
    busy.PlayAudio(10000);
    for (std::thread& thread : threads)
        thread.join();

    EXPECT_EQ(busy.allocations, 0);
    EXPECT_EQ(busy.releases, 0);
    // A filter with a state of its own is never processed while that state is read or written.
    if (!hasInternalState) {
        EXPECT_EQ(busy.locks, 0);
    }
    EXPECT_EQ(busy.torn, 0);
    // Without a publication there would have been no text to tear, and the check before this one
    // would prove nothing.
    EXPECT_GT(busy.host.publications, 0);
}

// Runs the test once without an internal state and once with one.
INSTANTIATE_TEST_SUITE_P(, AudioInstanceThreads, testing::Bool());

TEST_F(InstanceThreads, OfTwoStatesLoadedAtOnceOneStaysWhole) {
    CAudioPluginCreationInfo info;
    auto* const gui = new CSharedGUI;
    info.gui = gui;
    CTestWrapper host(info, new DSP::CMeterFilter, settings);
    const auto load = [&](const char* text) {
        CXmlDataObject document("Preset", 0);
        EXPECT_TRUE(document.LoadFromText(text) && host.plugin.LoadState(document));
    };

    // While the host loads, the user does, from a dialog that keeps the GUI locked. The first load is in its
    // middle when the gain changes.
    std::thread user;
    // Lets the listener go early if the second load gets through. If that load waits for the
    // first, the listener must give up after its 50 rounds, since the first load cannot end before
    // the listener returns.
    std::atomic<bool> loaded{false};
    // Runs inside the first load, when the gain goes from 1 to 0.5. The other state has the same
    // gain: a second change would bring the listener back and assign to a thread that is still
    // joinable, which ends the program.
    System::CCall listener([&] {
        user = std::thread([&] {
            const std::lock_guard guard(gui->lock);
            load(R"(<Preset version="4" progName="User"><inputParams count="2" p1="0.5"/>)"
                 R"(<inputStrings count="1" s0="user"/><GUI value="2"/></Preset>)");
            loaded = true;
        });
        // Goes on once the user's load has suspended the GUI as well, so the two loads surely
        // overlap.
        while (gui->suspensions < 2)
            std::this_thread::yield();
        // Long enough for a load that does not wait for this one.
        for (int i = 0; i < 50 && !loaded; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    });
    host.params.GetAt(1).GetValueChangedEvent().Connect(listener);
    load(R"(<Preset version="4" progName="Host"><inputParams count="2" p1="0.5"/>)"
         R"(<inputStrings count="1" s0="host"/><GUI value="1"/></Preset>)");
    user.join();
    host.params.GetAt(1).GetValueChangedEvent().DisconnectAll(&listener);

    const std::unique_ptr<char[]> name(host.plugin.GetPresetsManager().GetCurrentPresetName());
    const std::unique_ptr<char[]> text(gui->connections.inputStrings->GetAt(0).CreateValue());
    // The user's load began later, so name, text and GUI value must all be its own. One value from
    // the host's state would mean a mixture.
    EXPECT_STREQ(name.get(), "User");
    EXPECT_STREQ(text.get(), "user");
    EXPECT_EQ(gui->value, 2);
    // Each suspension was matched by a resume, even though the loads overlapped.
    EXPECT_EQ(gui->suspended, 0);
}

TEST_F(InstanceThreads, TheGUIEndsWhereItIsOpen) {
    for (const bool isOpen : {true, false}) {
        SCOPED_TRACE(isOpen);
        CGUIThread guiThread;
        CAudioPluginCreationInfo info;
        info.gui = guiThread.MakeGUI();
        auto* const host = new CTestWrapper(info, new DSP::CMeterFilter, settings);
        guiThread.BeginWork();
        guiThread.isOpen = isOpen;
        bool isCutOff = false;
        // Host is not deleted here, because End is handed a holder for it. The check right after
        // the call shows that the callback has run before End returns.
        host->plugin.End(Core::HoldAny(host), [&] { isCutOff = true; });
        EXPECT_TRUE(isCutOff);
        EXPECT_EQ(guiThread.FinishWork(), CGUIThread::EndsThere);
    }
}

TEST_F(InstanceThreads, NoSavedStateMixesTwo) {
    constexpr int Count = 300;
    CAudioPluginCreationInfo info;
    info.gui = new CSharedGUI;
    // The internal state is switched on so that it is one of the parts that could get mixed.
    CTestWrapper host(info, new DSP::CMeterFilter(true), settings);
    const auto save = [&] {
        CXmlDataObject document("Preset", 0);
        EXPECT_TRUE(host.plugin.SaveState(document));
        return Serialization::ToText(document);
    };
    CXmlDataObject states[2] = {{"Preset", 0}, {"Preset", 0}};
    std::string texts[2];
    for (int i = 0; i < 2; ++i) {
        // The number 1 or 2 goes into every part: name, controller number, gain (0.1 or 0.2),
        // text, internal state and GUI value. Any mixture of the two therefore differs from both
        // texts.
        const std::string n = std::to_string(i + 1);
        ASSERT_TRUE(
            states[i].LoadFromText(("<Preset version='4' progName='" + n +
                                    "' MIDIInputDefault='0'><MIDIInputSettings><setting1 version='3' "
                                    "number='" +
                                    n + "'/></MIDIInputSettings><inputParams count='2' p0='0' p1='0." + n +
                                    "'/><inputStrings count='1' s0='" + n + "'/><internalDSPState value='" +
                                    n + "'/><GUI value='" + n + "'/></Preset>")
                                       .c_str()));
        host.plugin.LoadState(states[i]);
        // Compares with what the plug-in itself writes after the load, since that need not be the
        // same text as the document it was given.
        texts[i] = save();
    }
    std::atomic<bool> done{false};
    std::thread loader([&] {
        for (int i = 0; !done; ++i)
            host.plugin.LoadState(states[i % 2]);
    });
    int mixed = 0;
    for (int i = 0; i < Count; ++i) {
        const std::string saved = save();
        if (saved != texts[0] && saved != texts[1]) ++mixed;
    }
    // Must come before the join, as the loader runs until it sees this.
    done = true;
    loader.join();
    EXPECT_EQ(mixed, 0);
}

TEST_F(InstanceThreads, TwoHundredInstancesAtOnce) {
    // Holds all instances until the end of the test, so that 200 are alive together on one
    // settings object.
    std::vector<std::unique_ptr<CTestWrapper>> hosts;
    for (int i = 0; i < 200; ++i)
        hosts.push_back(std::make_unique<CTestWrapper>(new DSP::CMeterFilter, settings));
    for (const auto& host : hosts) {
        host->Initialize();
        float left[BlockSize] = {1}, right[BlockSize] = {1};
        host->Render(left, right, BlockSize);
        EXPECT_EQ(left[0], 1);
        // The first block after the start publishes at once, and the rest of its 256 frames brings
        // no second publication.
        EXPECT_EQ(host->publications, 1);
    }
}

} // namespace
} // namespace Brisk::Audio::Plugin
