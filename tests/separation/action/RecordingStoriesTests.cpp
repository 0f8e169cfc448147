#include "tests/separation/action/Plugin.h"
#include "tests/separation/action/Skin.h"
#include "tests/separation/vocal/Host.h"
#include "tests/support/Song.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

// What musicians do between two songs, and whose vocal they get.
namespace Morra {
namespace {

using Samples = std::vector<float>;

// The samples of one block of the host.
constexpr size_t Block = 2 * 441;

// One plug-in and its window, which opens and closes.
class CSession {
public:
    void Open() { window_.emplace(CTestSkin::Content, &plugin_.connections); }
    void Close() { window_.reset(); }
    // Lets the window do what it likes.
    void Look() {
        for (int i = 0; window_ && i < 3; ++i)
            window_->Tick();
    }

    // A click, or the host's automation.
    void SetMode(CMorraFilter::EMode mode) { GetParam(CMorraFilter::InputMode).SetValue(mode); }
    // From the song's beginning, or on from where it stood.
    Samples Play(const Samples& song, size_t from = 0, size_t to = ~size_t{0}) {
        const auto first = song.begin() + static_cast<std::ptrdiff_t>(from);
        const auto last = song.begin() + static_cast<std::ptrdiff_t>(std::min(to, song.size()));
        return plugin_.Play({first, last}, Start + static_cast<int64_t>(from / 2));
    }
    void Stop(int blocks = 1) {
        for (int i = 0; i < blocks; ++i)
            plugin_.RenderSilence();
    }
    void Suspend() { plugin_.Initialize(); }
    void Wait(int ms) { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }

    // Whether the window at work has touched the mode.
    template <class Work>
    bool ChangesMode(const Work& work) {
        int gestures = 0;
        Brisk::System::CCall count([&] { ++gestures; });
        auto& begin = GetParam(CMorraFilter::InputMode).GetBeginCaptureEvent();
        begin.Connect(count);
        work();
        begin.DisconnectAll(&count);
        return gestures > 0;
    }

    // Until the plug-in has recorded this, whatever the window knows.
    void WaitForRecording(const Samples& song, bool hostRuns = true) {
        WaitForTake([&] {
            if (hostRuns) Stop();
            const auto recording = GetAudio(*plugin_.connections.outputCustomProperties, 0);
            return recording && recording->GetFrameCount() == static_cast<int64_t>(song.size() / 2);
        });
    }
    // Separates what was recorded last, and compares its vocal, which is all of it, with this.
    void Expect(const Samples& song, bool hostRuns) {
        WaitForRecording(song, hostRuns);
        if (!window_) Open();
        Look();
        EXPECT_EQ(window_->Get("plugin_state"), CSeparateAction::Recorded);
        EXPECT_EQ(std::string(window_->Find<CTestSkin::IString>("message")->GetValue()).find("Recorded 0:00"),
                  0u);
        ASSERT_EQ(window_->Separate(), CSeparateAction::Separated);
        Close();
        Open();
        EXPECT_EQ(window_->Get("plugin_state"), CSeparateAction::Separated);
        const auto vocal = GetAudio(*plugin_.connections.inputCustomProperties, 0);
        EXPECT_EQ(vocal->startSampleIndex, Start);
        EXPECT_THAT(*vocal->GetSamples(), testing::Pointwise(testing::FloatNear(1e-4f), song));
        ExpectQuiet(song);
    }
    // The change is heard.
    void ExpectQuiet(const Samples& song) {
        GetParam(CMorraFilter::InputGain).SetValue(-12);
        Stop();
        Samples quiet = song;
        for (float& sample : quiet)
            sample *= 0.2512f;
        EXPECT_THAT(Play(song), testing::Pointwise(testing::FloatNear(1e-3f), quiet));
        Stop();
    }

private:
    static constexpr int64_t Start = 12345;

    // "Bypass" comes first.
    Brisk::DataModel::Objects::ICaptureParam& GetParam(CMorraFilter::EInput input) {
        return plugin_.connections.inputParams->GetAt(1 + input);
    }
    template <class Properties>
    static std::unique_ptr<CAudioDataPropertyValue> GetAudio(const Properties& properties, int32_t index) {
        const std::unique_ptr<Brisk::DataModel::Objects::IDynamicPropertyValue> value(
            properties.GetAt(index).CreateValue());
        const auto* const audio = value ? CAudioDataPropertyValue::Find(*value) : nullptr;
        return audio ? std::make_unique<CAudioDataPropertyValue>(*audio) : nullptr;
    }

    CPlugin plugin_;
    std::optional<CTestSkin> window_;
};

struct CStory {
    const char* name;
    // Returns the recording that counts. The old song has a vocal already, and the mode is Record.
    Samples (*tell)(CSession& session, const Samples& old, const Samples& song);
    // Off for hosts that send no block while the transport stands.
    bool hostRuns = true;
};

template <int Ms>
Samples PlayAgainAfter(CSession& session, const Samples& old, const Samples& song) {
    session.Close();
    session.Play(old);
    session.Stop();
    session.Wait(Ms);
    session.Play(song);
    return song;
}

// The host cycles, and is stopped so many blocks into the second pass.
template <size_t Blocks>
Samples StopAfterTheWrap(CSession& session, const Samples&, const Samples& song) {
    session.Play(song);
    session.Play(song, 0, Blocks * Block);
    return song;
}

const CStory Stories[] = {
    {"WindowClosed",
     [](CSession& session, const Samples&, const Samples& song) {
         session.Close();
         session.Play(song);
         return song;
     }},
    {"WindowOpenedBeforeAndInTheMiddle",
     [](CSession& session, const Samples&, const Samples& song) {
         const auto reopen = [&] {
             session.Close();
             session.Open();
             session.Look();
         };
         EXPECT_FALSE(session.ChangesMode(reopen));
         session.Play(song, 0, song.size() / 2);
         EXPECT_FALSE(session.ChangesMode(reopen));
         session.Play(song, song.size() / 2);
         return song;
     }},
    {"WindowOpen",
     [](CSession& session, const Samples&, const Samples& song) {
         session.Play(song);
         return song;
     }},
    // The change of the old vocal is heard at once, and in the next pass.
    {"RecordLeft",
     [](CSession& session, const Samples& old, const Samples& song) {
         Samples start = song;
         while (start.size() < size_t{2} * 2 * 44100)
             start.insert(start.end(), song.begin(), song.end());
         session.Play(start);
         session.SetMode(CMorraFilter::ModePlay);
         session.ExpectQuiet(old);
         session.ExpectQuiet(old);
         return start;
     }},
    {"PlayedAgainAtOnce", &PlayAgainAfter<1>},
    {"PlayedAgainSoon", &PlayAgainAfter<50>},
    {"PlayedAgainLater", &PlayAgainAfter<500>},
    // It goes over to Play then, for the recording that it has heard of.
    {"PlayedAgainBeforeTheWindowKnows",
     [](CSession& session, const Samples& old, const Samples& song) {
         session.Play(song);
         session.WaitForRecording(song);
         session.Play(old, 0, song.size() / 2);
         EXPECT_TRUE(session.ChangesMode([&] { session.Look(); }));
         session.Play(old, song.size() / 2);
         return song;
     }},
    {"ToTheStartWhileRolling",
     [](CSession& session, const Samples&, const Samples& song) {
         session.Play(song, 0, song.size() / 2);
         session.Stop(3);
         session.Play(song);
         return song;
     }},
    {"NoBlockAfterTheStop",
     [](CSession& session, const Samples& old, const Samples& song) {
         const Samples phrase(old.begin(), old.begin() + 20 * Block);
         session.Play(phrase);
         session.WaitForRecording(phrase, false);
         session.Play(song);
         return song;
     }},
    {"StoppedRightAfterTheWrap", &StopAfterTheWrap<1>},
    {"StoppedInTheSecondPass", &StopAfterTheWrap<30>},
    {"RewoundWhilePlaying",
     [](CSession& session, const Samples&, const Samples& song) {
         session.Play(song, 0, 40 * Block);
         session.Play(song, 25 * Block);
         return song;
     }},
    // Shorter than what the window's answer cuts off.
    {"RecordLeftAfterAPhrase",
     [](CSession& session, const Samples& old, const Samples& song) {
         session.Play(song);
         session.SetMode(CMorraFilter::ModePlay);
         session.Play(old);
         return song;
     }},
    {"SuspendedInBetween",
     [](CSession& session, const Samples& old, const Samples& song) {
         session.Play(old);
         session.Suspend();
         session.Play(song);
         return song;
     }},
    {"NoBlockAtAll",
     [](CSession& session, const Samples&, const Samples& song) {
         session.Play(song);
         return song;
     },
     false},
};

TEST(RecordingStoriesThreads, TheLastRecordingCounts) {
    const CUserFolders user;
    const PracticeService service("--mask full --warp none --polls 1");
    user.SetSetting("stellwerk", "quell", "ServerURL", service.getAddress());
    CSession session;
    Samples old = Song(22050).mix();
    session.Play(old);
    session.Expect(old, true);
    float level = 1;
    for (const CStory& story : Stories) {
        SCOPED_TRACE(story.name);
        level -= 0.05f;
        // Whole blocks, also in its halves.
        Samples song = Song(22050 + 882 * static_cast<int>(&story - Stories + 1)).mix();
        for (float& sample : song)
            sample *= level;
        session.SetMode(CMorraFilter::ModeRecord);
        const Samples last = story.tell(session, old, song);
        session.Expect(last, story.hostRuns);
        if (HasFatalFailure()) return;
        old = last;
    }
}

} // namespace
} // namespace Morra
