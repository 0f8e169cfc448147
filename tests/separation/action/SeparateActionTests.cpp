#include "core/serialization/MemDataObject.h"
#include "separation/vocal/MorraFilter.h"
#include "tests/separation/action/Plugin.h"
#include "tests/separation/action/Skin.h"
#include "tests/separation/client/TestServer.h"
#include "tests/support/Song.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

namespace Morra {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pointwise;

constexpr const char* NoConnection = "COULD NOT CONNECT TO SERVER - PLEASE CHECK INTERNET CONNECTION";

// The account and the service are those of the practice service.
class SeparateAction : public testing::Test {
protected:
    void SetAddress(const std::string& url) { user.SetSetting("stellwerk", "quell", "ServerURL", url); }

    const CUserFolders user;
};
using SeparateActionThreads = SeparateAction;

TEST_F(SeparateActionThreads, TakesTheVocalFromTheFilterAndBack) {
    const PracticeService service("--mask full --warp none --polls 1");
    SetAddress(service.getAddress());
    CPlugin plugin;
    CTestSkin skin(CTestSkin::Content, &plugin.connections);
    ASSERT_EQ(skin.log.GetCount(0), 0) << skin.log.GetEntries().front().message.GetString();
    EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::NothingRecorded);
    skin.Set("avad_preanalysis", 1);
    // "Bypass" comes first.
    plugin.connections.inputParams->GetAt(1 + CMorraFilter::InputGain).SetValue(-12);

    const std::vector<float> song = Song(11025).mix();
    EXPECT_EQ(plugin.Play(song), song);
    skin.WaitUntil([&] {
        plugin.RenderSilence();
        return skin.Get("plugin_state") == CSeparateAction::Recorded;
    });
    EXPECT_EQ(skin.Get("acquired_data_available"), 1);
    EXPECT_EQ(skin.Get("dsp.input1"), CMorraFilter::ModePlay);

    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
        EXPECT_EQ(skin.Get("progress_value"), 100);
        std::vector<std::string> messages = {"STARTING SEPARATION", "UPLOADING",
                                             "PREANALYSIS",         "ENCODING",
                                             "UPLOADING",           "SEPARATING ACQUIRED FILE",
                                             "DOWNLOADING",         "DECODING",
                                             "SEPARATION SUCCEEDED"};
        // The second time the service knows the recording.
        if (run == 1) messages.erase(messages.begin() + 3, messages.begin() + 5);
        EXPECT_EQ(skin.messages, messages);
        // What the service takes for the vocal is the whole song.
        plugin.RenderSilence();
        std::vector<float> quiet = song;
        for (float& sample : quiet)
            sample *= 0.2512f;
        EXPECT_THAT(plugin.Play(song), Pointwise(testing::FloatNear(1e-4f), quiet));
    }
    EXPECT_THAT(service.getLog(), Contains(HasSubstr("with_vad=1")));

    // The vocal is still there when the skin is opened again, and when the song is.
    plugin.connections.inputParams->GetAt(1 + CMorraFilter::InputMode).SetValue(CMorraFilter::ModeRecord);
    EXPECT_EQ(CTestSkin(CTestSkin::Content, &plugin.connections).Get("plugin_state"),
              CSeparateAction::Separated);
    Brisk::Serialization::CMemDataObject saved;
    EXPECT_TRUE(plugin.connections.state->Serialize(saved));
    CPlugin other;
    EXPECT_TRUE(other.connections.state->DeSerialize(saved));
    CTestSkin otherSkin(CTestSkin::Content, &other.connections);
    EXPECT_EQ(otherSkin.Get("plugin_state"), CSeparateAction::Separated);
    EXPECT_EQ(otherSkin.Get("acquired_data_available"), 0);
    other.RenderSilence();
    EXPECT_THAT(other.Play(song), Pointwise(testing::FloatNear(1e-4f), plugin.Play(song)));
}

TEST_F(SeparateAction, SendsTheOptions) {
    const swk::tarn::Answer user{200, R"({"username": "me"})"};
    const swk::tarn::TestServer server({user, user, {200, R"({"id": 1})"}, {200, R"({"id": 2})"}, {500}});
    SetAddress(server.url() + "/api/v1/");
    CTestSkin skin;
    for (const char* const option : {"high_quality", "reverb", "consonants"})
        skin.Set(option, 1);
    skin.SetRecording(std::vector<float>(1000));
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
    const std::vector<swk::tarn::Request> requests = server.requests();
    ASSERT_GE(requests.size(), 5u);
    EXPECT_EQ(requests[4].body, R"({"high_quality": true, "reverb_time": 1.2, "breathiness": 1, )"
                                R"("minimum_frequency": 77.7817, "maximum_frequency": 155.563})");
    EXPECT_THAT(requests[4].headers.find("User-Agent")->second, HasSubstr("Orbit-Quell/3.0.1 "));
}

TEST_F(SeparateAction, TellsWhatWentWrong) {
    const struct {
        // A JSON list.
        const char* troubles;
        std::string message;
        bool showsPreferences = false;
    } cases[] = {
        {R"([{"request": "GET user", "status": 401}])", "SEPARATION ERROR: INVALID CREDENTIALS", true},
        {R"([{"request": "GET user", "status": 500}])", "SEPARATION ERROR: INVALID CREDENTIALS", true},
        {R"([{"request": "GET user", "cut": true}])", NoConnection},
        {R"([{"request": "GET separation", "status": 402}])", std::string("ERROR 402: ") + NoConnection},
        {R"([{"request": "GET audiofile", "cut": true}])", std::string("ERROR 3: ") + NoConnection},
    };
    const PracticeService service("--polls 1");
    SetAddress(service.getAddress());
    CTestSkin skin;
    skin.SetRecording(Song(2205).mix());
    for (const auto& trouble : cases) {
        SCOPED_TRACE(trouble.troubles);
        service.setTroubles(trouble.troubles);
        EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
        EXPECT_EQ(skin.messages.back(), trouble.message);
        EXPECT_EQ(skin.Get("progress_value"), 0);
        EXPECT_EQ(skin.Get("preferences_pane.display"), trouble.showsPreferences);
        skin.Set("preferences_pane.display", 0);
    }
    service.setTroubles("[]");
    EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
}

TEST_F(SeparateAction, NeedsANetwork) {
    CTestSkin skin;
    skin.SetRecording({0, 0});
    // Nobody listens there; and the address that stands for none.
    for (const char* const address : {"http://127.0.0.1:9/api/v1/", ""}) {
        SetAddress(address);
        EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
        EXPECT_THAT(skin.messages, ElementsAre("STARTING SEPARATION", NoConnection)) << address;
    }
}

struct Stage {
    const char* name;
    // That the service leaves unanswered.
    const char* request;
};

// Shown by GoogleTest.
void PrintTo(const Stage& stage, std::ostream* text) { *text << stage.name; }

class SeparationStageThreads : public SeparateAction, public testing::WithParamInterface<Stage> {
protected:
    // Starts a run and goes on until the service holds it up.
    void Begin(CTestSkin& skin) {
        const std::string request = GetParam().request;
        // Nor does it answer to the stop.
        service.setTroubles("[{\"request\": \"" + request +
                            "\", \"delay\": -1}, {\"request\": \"PUT separation/#\", \"delay\": -1}]");
        skin.Set("separate", 1);
        skin.WaitUntil([&] {
            const std::vector<std::string> log = service.getLog();
            return std::any_of(log.begin(), log.end(),
                               [&](const std::string& line) { return line.rfind(request + " ", 0) == 0; });
        });
        EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::Separating);
    }

    const PracticeService service{"--polls 1"};
};

TEST_P(SeparationStageThreads, UserCancels) {
    SetAddress(service.getAddress());
    CTestSkin skin;
    skin.SetRecording(Song(4410).mix());
    Begin(skin);
    skin.Set("cancelled", 1);
    EXPECT_EQ(skin.messages.back(), "SEPARATION CANCELED");
    skin.WaitUntil([&] { return skin.Get("separate") == 0; });
    EXPECT_EQ(skin.Get("cancelled"), 0);
    EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::Failed);
    EXPECT_EQ(skin.Get("progress_value"), 0);
    EXPECT_EQ(skin.Get("preferences_pane.display"), 0);
    EXPECT_EQ(skin.messages.back(), "SEPARATION CANCELED");

    service.setTroubles("[]");
    EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
}

TEST_P(SeparationStageThreads, SkinIsClosed) {
    SetAddress(service.getAddress());
    CTestSkin skin;
    skin.SetRecording(Song(4410).mix());
    Begin(skin);
    // Another one has to wait for the connection, but not to be closed.
    CTestSkin other;
    other.SetRecording({0, 0});
    other.Set("separate", 1);
}

INSTANTIATE_TEST_SUITE_P(Stages, SeparationStageThreads,
                         testing::Values(Stage{"Credentials", "GET user"},
                                         Stage{"UploadOfThePreanalysis", "POST audiofile file"},
                                         Stage{"Upload", "POST inputencodedaudiofile file"},
                                         Stage{"Separation", "GET separation/#"},
                                         Stage{"Download", "GET audiofile"}),
                         [](const auto& stage) { return stage.param.name; });

// The service separates, and charges for it, unless it hears of the cancel. At first nobody knows the number
// that it gave the separation.
TEST_F(SeparateActionThreads, CancelsWhatHasJustBegun) {
    const PracticeService service("--polls 1");
    SetAddress(service.getAddress());
    const auto waitFor = [&](const char* request) {
        const auto isIt = [&](const std::string& line) { return line.rfind(request, 0) == 0; };
        for (;;) {
            const std::vector<std::string> log = service.getLog();
            if (std::any_of(log.begin(), log.end(), isIt)) return;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    };
    service.setTroubles(R"([{"request": "GET separation", "delay": -1}])");
    {
        CTestSkin skin;
        skin.SetRecording(Song(4410).mix());
        skin.Set("separate", 1);
        waitFor("GET separation file_id");
    }
    service.setTroubles("[]");
    waitFor("PUT separation/");
}

TEST_F(SeparateAction, SaysWhatTheSkinLacks) {
    std::string content = std::string(CTestSkin::Filter) + CTestSkin::Content;
    const auto replace = [&](const std::string& text, const std::string& other) {
        content.replace(content.find(text), text.size(), other);
    };
    replace("<PARAM id=\"dsp.input1\"", "<PARAM id=\"other\"");
    replace("<STRING id=\"message\"", "<PARAM id=\"message\"");
    CTestSkin skin(content);
    std::vector<std::string> errors;
    for (const auto& entry : skin.log.GetEntries())
        if (entry.type == 0) errors.emplace_back(entry.message.GetString());
    EXPECT_THAT(errors, ElementsAre("Could not find object [dsp.input1]", "wrong type for object [message]",
                                    "Fatal error: model parsing failed"));
    SetAddress("http://127.0.0.1:9/api/v1/");
    skin.SetRecording({0, 0});
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
}

TEST_F(SeparateAction, ShowsWhatIsThere) {
    CTestSkin skin;
    CAudioDataPropertyValue audio;
    skin.SetRecording({0, 0});
    EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::Recorded);
    EXPECT_EQ(skin.Get("dsp.input1"), 0);
    skin.SetRecording({}, 0);
    EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::NothingRecorded);
    EXPECT_EQ(skin.Get("acquired_data_available"), 0);

    audio.channelCount = 2;
    skin.SetProperty("dsp.input_property0", audio);
    EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::NothingRecorded);
    audio.EditSamples() = {0, 0};
    skin.SetProperty("dsp.input_property0", audio);
    EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::Separated);
}

} // namespace
} // namespace Morra
