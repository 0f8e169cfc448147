/*
 * Runs the separation of a vocal from the click to the result, and checks what the user sees and
 * what the service is asked for. A test skin sets the switches and reports state, progress and
 * messages, while a local practice service or a server with prepared answers takes the requests.
 * Most runs follow one pattern: set the address, give the skin a recording, put troubles on the
 * service, start, lift the troubles, and look at the outcome. Counting the requests shows whether
 * a vocal was started once, again, or cancelled.
 */
#include "core/serialization/MemDataObject.h"
#include "separation/action/ServiceSetting.h"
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
#include <memory>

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
    // A run takes the address that is set when it starts, so a test can change it between two runs
    // of the same skin.
    void SetAddress(const std::string& url) { user.SetSetting("stellwerk", "quell", "ServerURL", url); }

    const CUserFolders user;
};
using SeparateActionThreads = SeparateAction;

TEST_F(SeparateActionThreads, TakesTheVocalFromTheFilterAndBack) {
    // With these options the service takes everything for the vocal and leaves its timing alone,
    // so the result can be compared with the song sample by sample.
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
    // The gain is for the vocal alone. As there is none yet, the song comes out unchanged in spite
    // of the -12.
    EXPECT_EQ(plugin.Play(song), song);
    // The silent blocks tell the filter that the transport has stopped, which Play itself does
    // not.
    skin.WaitUntil([&] {
        plugin.RenderSilence();
        return skin.Get("plugin_state") == CSeparateAction::Recorded;
    });
    EXPECT_EQ(skin.Get("acquired_data_available"), 1);
    // The mode has gone over to Play by itself once the recording was there.
    EXPECT_EQ(skin.Get("dsp.input1"), CMorraFilter::ModePlay);

    // The switch differs between the two runs, so the second needs a new separation of the same
    // recording.
    for (int run = 0; run < 2; ++run) {
        skin.Set("reverb", run);
        EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
        EXPECT_EQ(skin.Get("progress_value"), 100);
        // The first upload is for the pre-analysis, the second for the separation. In the second
        // run the encoding and the upload after it drop out, which are the entries 3 and 4.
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
        // A gain of -12 dB is a factor of 10^(-12/20), about 0.2512: a sample of 0.5 becomes
        // 0.1256.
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
    // The saved state carries the vocal but not the recording: the other instance is Separated and
    // yet has no acquired data.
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
    // Hides the fixture's member of the same name in this test. SetAddress still uses the member.
    const swk::tarn::Answer user{200, R"({"username": "me"})"};
    // Two answers about the account, two that hand out numbers, and a 400 for the request with the
    // options, which ends the run.
    const swk::tarn::TestServer server({user, user, {200, R"({"id": 1})"}, {200, R"({"id": 2})"}, {400}});
    SetAddress(server.url() + "/api/v1/");
    CTestSkin skin;
    for (const char* const option : {"high_quality", "reverb", "consonants"})
        skin.Set(option, 1);
    skin.SetRecording(std::vector<float>(1000));
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
    const std::vector<swk::tarn::Request> requests = server.requests();
    // Stops the test here if there are fewer, because the fifth request is read next.
    ASSERT_GE(requests.size(), 5u);
    // Each switch that was set appears under the service's own name: reverb as a time of 1.2,
    // consonants as a breathiness of 1. The upper frequency is twice the lower one.
    EXPECT_EQ(requests[4].body, R"({"high_quality": true, "reverb_time": 1.2, "breathiness": 1, )"
                                R"("minimum_frequency": 77.7817, "maximum_frequency": 155.563})");
    EXPECT_THAT(requests[4].headers.find("User-Agent")->second, HasSubstr("Orbit-Quell/3.0.1 "));
}

constexpr const char* InvalidCredentials = "SEPARATION ERROR: INVALID CREDENTIALS";
constexpr const char* TryingAgain = "NO CONNECTION - TRYING AGAIN";
constexpr const char* BusyTryingAgain = "SERVICE IS BUSY - TRYING AGAIN";
constexpr const char* NoCredits = "ERROR 402: NO CREDITS LEFT - PLEASE GET NEW ONES FOR YOUR ACCOUNT";
constexpr const char* Unknown =
    "ERROR 404: SERVICE DOES NOT KNOW THIS - PLEASE CHECK ITS ADDRESS, THEN TRY AGAIN";
constexpr const char* NotTheService =
    "ERROR 400: THIS IS NOT THE SERVICE - PLEASE CHECK ITS ADDRESS AND LOG IN TO YOUR NETWORK";
constexpr const char* Succeeded = "SEPARATION SUCCEEDED";
constexpr const char* NotSeparated = "ERROR 14: SERVICE COULD NOT SEPARATE THE VOCAL - PLEASE TRY AGAIN";
constexpr const char* Unusable =
    "ERROR 500: RESULT CANNOT BE USED - PLEASE TRY AGAIN, OR CHANGE A SETTING TO SEPARATE ANEW";

// These macros are pieces of JSON that complete a trouble after its request. CUT and SILENT leave
// the run without an answer, whereas SLOW lets one come late.
#define CUT R"("cut": true)"
#define SILENT R"("delay": -1)"
#define SLOW R"("delay": 2000)"
// The status is turned into text, so ANSWER(503) gives "status": 503. GATEWAY puts a mark in front
// of the same piece.
#define ANSWER(status) R"("status": )" #status
#define GATEWAY(status) R"("gateway": true, )" ANSWER(status)
#define LOST_AT_START(number)                                                                                \
    "ERROR " #number ": CONNECTION LOST DURING THE START - PLEASE CHECK YOUR CREDITS, THEN TRY AGAIN"
// The body lands inside a JSON string, so quotes in it have to be escaped by the caller, as in the
// story with the status -1.
#define BODY(body) R"("status": 200, "body": ")" body "\""

// The user always gets his vocal: the run goes on by itself when the trouble is over, or with the next click
// when it has ended.
TEST_F(SeparateAction, BringsTheVocalThroughTroubles) {
    // Each story puts one trouble on one kind of request. The text is the first message about
    // trying again, or the last message if there is none.
    const struct {
        const char* request;
        const char* trouble;
        const char* text;
        // That the service has begun in all.
        size_t separations = 1;
        // Off where the pre-analysis fails for good. The run then succeeds without the pitch, and
        // its separation differs from that of the first story.
        bool hasPitch = true;
    } stories[] = {
        {"GET user", CUT, NoConnection},
        {"GET user", SILENT, NoConnection},
        {"GET user", ANSWER(401), InvalidCredentials},
        {"GET user", ANSWER(402), NoCredits},
        {"GET user", ANSWER(404), Unknown},
        {"GET user", ANSWER(503), "ERROR 503: SERVICE IS BUSY - PLEASE TRY AGAIN LATER"},
        {"GET user", BODY("<html>"), NotTheService},
        {"POST audiofile", CUT, TryingAgain},
        {"POST audiofile", ANSWER(402), NoCredits},
        {"POST audiofile file", CUT, TryingAgain},
        {"POST audiofile file", ANSWER(503), BusyTryingAgain},
        {"POST audiofile file", ANSWER(413), Succeeded, 1, false},
        {"GET preanalysis/start", CUT, TryingAgain},
        {"GET preanalysis/start", ANSWER(404), Succeeded, 1, false},
        {"GET preanalysis/#", CUT, TryingAgain},
        {"GET preanalysis/#", ANSWER(429), BusyTryingAgain},
        {"GET preanalysis/#/result", CUT, TryingAgain},
        {"POST configuration", CUT, TryingAgain},
        {"POST configuration", ANSWER(429), BusyTryingAgain},
        {"POST inputencodedaudiofile file", CUT, TryingAgain},
        {"POST inputencodedaudiofile file", SILENT, TryingAgain},
        {"POST inputencodedaudiofile file", ANSWER(503), TryingAgain},
        {"POST inputencodedaudiofile file", ANSWER(402), NoCredits},
        // The service has begun, but nobody will ever know which one.
        {"GET separation", CUT, LOST_AT_START(15), 2},
        {"GET separation", SILENT, LOST_AT_START(15), 2},
        {"GET separation", GATEWAY(502), LOST_AT_START(502), 2},
        {"GET separation", GATEWAY(504), LOST_AT_START(504), 2},
        {"GET separation", SLOW, Succeeded},
        {"GET separation", ANSWER(408), BusyTryingAgain},
        {"GET separation", ANSWER(429), BusyTryingAgain},
        {"GET separation", ANSWER(402), NoCredits},
        {"GET separation", ANSWER(404), Unknown},
        {"GET separation", ANSWER(503), BusyTryingAgain},
        {"GET separation/#", CUT, TryingAgain},
        {"GET separation/#", SILENT, TryingAgain},
        {"GET separation/#", ANSWER(408), BusyTryingAgain},
        {"GET separation/#", ANSWER(503), BusyTryingAgain},
        {"GET separation/#", BODY("<html>"), TryingAgain},
        {"GET separation/#", ANSWER(401), InvalidCredentials},
        {"GET separation/#", ANSWER(402), NoCredits},
        {"GET separation/#", ANSWER(404), Unknown, 2},
        {"GET separation/#", BODY(R"({\"status\": -1})"), NotSeparated, 2},
        {"GET audiofile", CUT, TryingAgain},
        {"GET audiofile", SILENT, TryingAgain},
        {"GET audiofile", ANSWER(503), BusyTryingAgain},
        {"GET audiofile", ANSWER(402), NoCredits},
        {"GET audiofile", BODY("<html>"), Unusable},
    };
    const PracticeService service("--polls 1");
    SetAddress(service.getAddress());
    for (const auto& story : stories) {
        SCOPED_TRACE(std::string(story.request) + " " + story.trouble);
        // Compared as strings, because comparing the bare pointers would not compare the text.
        // Stories without a prompt answer run with 1 second instead of 30.
        const bool isSilent = std::string(story.trouble) == SILENT || std::string(story.trouble) == SLOW;
        CSeparateActionFactory instance(
            {std::chrono::milliseconds(5), std::chrono::seconds(isSilent ? 1 : 30)});
        // No plug-in is connected, so the text of the filter goes in front of the content.
        CTestSkin skin(std::string(CTestSkin::Filter) + CTestSkin::Content, nullptr, &instance);
        // Another song each time, so that it is uploaded.
        std::vector<float> song = Song(2205).mix();
        // Story 3, for example, changes sample 60. The song has to be longer than 20 samples for
        // each story.
        song[static_cast<size_t>(&story - stories) * 20] += 0.5f;
        skin.SetRecording(song);
        // The service is shared by all stories, so only the difference counts.
        const size_t separationsBefore = service.getSeparations().size();

        // Gives, for example, [{"request": "GET user", "status": 401}].
        service.setTroubles(std::string(R"([{"request": ")") + story.request + "\", " + story.trouble + "}]");
        skin.Set("separate", 1);
        // Matches both messages of a run that goes on. "PLEASE TRY AGAIN" does not match, since
        // there the run has ended.
        const auto goesOn = [](const std::string& text) { return text.find("TRYING AGAIN") != text.npos; };
        // Ends either with the first message about another attempt or when the switch falls back
        // to 0, which is the end of the run.
        skin.WaitUntil([&] {
            return std::any_of(skin.messages.begin(), skin.messages.end(), goesOn) ||
                   skin.Get("separate") == 0;
        });
        // The next attempt may have begun.
        const auto told = std::find_if(skin.messages.begin(), skin.messages.end() - 1, goesOn);
        EXPECT_EQ(*told, story.text);
        // The preferences open for wrong credentials and for no other trouble.
        EXPECT_EQ(skin.Get("preferences_pane.display"), story.text == std::string(InvalidCredentials));
        service.setTroubles("[]");
        // Such a run has ended in failure and needs a second click. In the other cases the first
        // run goes on by itself, now that the troubles are lifted.
        if (!goesOn(story.text) && story.text != std::string(Succeeded)) {
            EXPECT_EQ(skin.WaitForEnd(), CSeparateAction::Failed);
            EXPECT_EQ(skin.Get("progress_value"), 0);
            EXPECT_LE(service.getSeparations().size() - separationsBefore, 1u) << "for one click";
            skin.Set("separate", 1);
        }
        EXPECT_EQ(skin.WaitForEnd(), CSeparateAction::Separated);
        const std::vector<std::string> separations = service.getSeparations();
        // Two where the first separation was lost or of no use, and the second click had to start
        // another.
        ASSERT_EQ(separations.size() - separationsBefore, story.separations);
        // The first story had no trouble with the pre-analysis.
        EXPECT_THAT(separations.front(), HasSubstr("pitch_annotation"));
        // The first entry comes from the first story and has the pitch. An equal last entry means
        // that this story's separation was asked for with the same options.
        EXPECT_EQ(separations.back() == separations.front(), story.hasPitch) << separations.back();
    }
}

TEST_F(SeparateAction, PaysOnceForTheSameVocal) {
    const PracticeService service("--polls 1");
    SetAddress(service.getAddress());
    CTestSkin skin;
    skin.SetRecording(Song(2205).mix());
    // The separation itself succeeds here and only the download is refused, so there is a result
    // to come back to.
    service.setTroubles(R"([{"request": "GET audiofile", "status": 402}])");
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
    service.setTroubles("[]");
    // Points to a folder that does not exist, so the downloaded file cannot be written. The
    // variable has to go before the next run, which would fail as well.
    setenv("TMPDIR", (user.path / "none").string().c_str(), 1);
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
    unsetenv("TMPDIR");
    EXPECT_EQ(skin.messages.back(), "ERROR 404: FAILED TO WRITE FILE TO DISK - PLEASE MAKE ROOM THERE");
    EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
    // By mistake.
    EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
    // Four runs so far, of which two failed, and still a single start. Only the changed switch
    // below makes a second one.
    EXPECT_EQ(service.countRequests("GET separation file_id"), 1);
    skin.Set("reverb", 1);
    EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
    EXPECT_EQ(service.countRequests("GET separation file_id"), 2);
    EXPECT_EQ(service.countRequests("PUT separation"), 0);
}

TEST_F(SeparateAction, NeedsAnAddressAndANetwork) {
    CTestSkin skin;
    skin.SetRecording({0, 0});
    // Nobody listens there.
    SetAddress("http://127.0.0.1:9/api/v1/");
    // No attempt follows when the very first request finds no connection: the run says so and
    // ends.
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
    EXPECT_THAT(skin.messages, ElementsAre("STARTING SEPARATION", NoConnection));
    SetAddress("");
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
    EXPECT_EQ(skin.messages.back(),
              "NO ADDRESS OF A SERVICE - PLEASE SET " + DescribeServiceSetting("ServerURL"));
}

TEST_F(SeparateAction, IgnoresBlanksAroundTheAccount) {
    using CAccount = CSeparationRun::CAccount;
    SetAddress(" service.example/api/v1/ ");
    const CAccount account = CAccount::Read(" me\t", "\nopen sesame ");
    EXPECT_EQ(account.address, "https://service.example/api/v1/");
    EXPECT_EQ(account.userName, "me");
    EXPECT_EQ(account.apiKey, "open sesame");
}

// Each has its own service, of which one is silent.
TEST_F(SeparateActionThreads, IsNotHeldUpByAnotherInstance) {
    const PracticeService silent("--polls 1"), service("--polls 1");
    // Without a request the trouble holds for whatever is asked.
    silent.setTroubles(R"([{"delay": -1}])");
    SetAddress(silent.getAddress());
    CTestSkin waiting;
    waiting.SetRecording({0, 0});
    waiting.Set("separate", 1);
    // The first run must have reached its own service before the address changes, or it would go
    // to the other one.
    while (silent.countRequests("GET user") == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    SetAddress(service.getAddress());
    CTestSkin skin;
    skin.SetRecording(Song(4410).mix());
    EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
    // The first is still waiting after the second has finished, so the two did run side by side.
    EXPECT_EQ(waiting.Get("plugin_state"), CSeparateAction::Separating);
}

// A point at which a run can be held up, used as the parameter of the tests below.
struct Stage {
    const char* name;
    // That the service leaves unanswered.
    const char* request;
};

// Shown by GoogleTest.
void PrintTo(const Stage& stage, std::ostream* text) { *text << stage.name; }

// Holds a run up at the stage given by the parameter, so that each test can cancel or close in
// that moment. The service belongs to the fixture, so its counts start at zero for each test.
class SeparationStageThreads : public SeparateAction, public testing::WithParamInterface<Stage> {
protected:
    // Starts a run and goes on until the service holds it up.
    void Begin(CTestSkin& skin) {
        const std::string request = GetParam().request;
        // Nor does it answer to the stop.
        service.setTroubles("[{\"request\": \"" + request +
                            "\", \"delay\": -1}, {\"request\": \"PUT separation/#\", \"delay\": -1}]");
        skin.Set("separate", 1);
        // The blank ends the name: "GET separation " does not count the requests that go on with a
        // slash and a number.
        skin.WaitUntil([&] { return service.countRequests(request + " ") > 0; });
        EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::Separating);
    }

    const PracticeService service{"--polls 1"};
};

TEST_P(SeparationStageThreads, UserCancels) {
    SetAddress(service.getAddress());
    CTestSkin skin;
    skin.SetRecording(Song(4410).mix());
    Begin(skin);
    // The message is there at once, while the service still answers nothing. The run itself ends a
    // little later, when the switch goes back to 0.
    skin.Set("cancelled", 1);
    EXPECT_EQ(skin.messages.back(), "SEPARATION CANCELED");
    skin.WaitUntil([&] { return skin.Get("separate") == 0; });
    // The switch for cancelling goes back by itself, or the next run could not begin cleanly.
    EXPECT_EQ(skin.Get("cancelled"), 0);
    EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::Failed);
    EXPECT_EQ(skin.Get("progress_value"), 0);
    EXPECT_EQ(skin.Get("preferences_pane.display"), 0);
    EXPECT_EQ(skin.messages.back(), "SEPARATION CANCELED");

    // A cancelled run leaves nothing behind that would keep the same skin from separating again.
    service.setTroubles("[]");
    EXPECT_EQ(skin.Separate(), CSeparateAction::Separated);
}

TEST_P(SeparationStageThreads, SkinIsClosed) {
    SetAddress(service.getAddress());
    CTestSkin skin;
    skin.SetRecording(Song(4410).mix());
    // The skin is destroyed on return, before the service. The test is that this comes to an end
    // although neither the request nor the stop is answered.
    Begin(skin);
}

// Hosts do that with each change of the track.
TEST_P(SeparationStageThreads, SkinIsClosedAndOpenedAgain) {
    SetAddress(service.getAddress());
    // Outlives both skins and carries the run from the first to the second.
    CSeparateActionFactory instance;
    const auto open = [&](const std::vector<float>& recording) {
        auto skin = std::make_unique<CTestSkin>(std::string(CTestSkin::Filter) + CTestSkin::Content, nullptr,
                                                &instance);
        skin->SetRecording(recording);
        return skin;
    };
    // The temporary skin is gone at the end of this line, with the run still held up.
    Begin(*open(Song(4410).mix()));
    // Meanwhile the host has recorded on, and a switch was flipped.
    const auto skin = open(Song(2205).mix());
    skin->Set("reverb", 1);
    skin->Tick();
    // This skin has started nothing itself: it takes over the state of the run that it finds.
    ASSERT_EQ(skin->Get("plugin_state"), CSeparateAction::Separating);
    EXPECT_EQ(skin->Get("separate"), 1);
    service.setTroubles("[]");
    ASSERT_EQ(skin->WaitForEnd(), CSeparateAction::Separated);
    const auto& vocal = skin->Find<CTestSkin::IProperty>("dsp.input_property0")->GetValue();
    // The vocal belongs to the recording with which the run began, 4410 frames, and not to the
    // 2205 that the second skin has.
    EXPECT_EQ(CAudioDataPropertyValue::Find(vocal)->GetFrameCount(), 4410);
    // The run keeps the options of its start, so the switch flipped later does not appear. Nor did
    // closing the skin cancel it.
    EXPECT_THAT(service.getSeparations(), ElementsAre(testing::Not(HasSubstr("reverb"))));
    EXPECT_EQ(service.countRequests("PUT separation"), 0);
}

// Each of the three tests runs for each of the six stages, which makes 18. GoogleTest builds the
// test names from the stage names, so these have to be unique and free of blanks.
INSTANTIATE_TEST_SUITE_P(
    Stages, SeparationStageThreads,
    testing::Values(Stage{"Credentials", "GET user"}, Stage{"UploadOfThePreanalysis", "POST audiofile file"},
                    Stage{"Upload", "POST inputencodedaudiofile file"}, Stage{"Start", "GET separation"},
                    Stage{"Separation", "GET separation/#"}, Stage{"Download", "GET audiofile"}),
    [](const auto& stage) { return stage.param.name; });

// The service separates, and charges for it, unless it hears of the cancel. At first nobody knows the number
// that it gave the separation.
TEST_F(SeparateActionThreads, CancelsWhatHasJustBegun) {
    const PracticeService service("--polls 1");
    SetAddress(service.getAddress());
    const auto waitFor = [&](const char* request) {
        while (service.countRequests(request) == 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    // The service notes the request but withholds the answer, which would bring the number.
    service.setTroubles(R"([{"request": "GET separation", "delay": -1}])");
    {
        // Nothing outside keeps the run of this skin, so closing it at the end of the block
        // cancels the run instead of handing it on.
        CTestSkin skin;
        skin.SetRecording(Song(4410).mix());
        skin.Set("separate", 1);
        waitFor("GET separation file_id");
    }
    service.setTroubles("[]");
    // The slash is followed by the number, so the cancel names the separation. This wait is the
    // check: the test ends when the request arrives.
    waitFor("PUT separation/");
}

TEST_F(SeparateAction, SaysWhatTheSkinLacks) {
    std::string content = std::string(CTestSkin::Filter) + CTestSkin::Content;
    // The text has to occur in the content, otherwise std::string::replace throws.
    const auto replace = [&](const std::string& text, const std::string& other) {
        content.replace(content.find(text), text.size(), other);
    };
    // One object is missing and another has the wrong type. Both are reported, so the first error
    // does not hide the second.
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
    // A click on such a skin still comes to an end, as a failure.
    EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
}

TEST_F(SeparateAction, ShowsWhatIsThere) {
    using Seconds = std::chrono::seconds;
    // In seconds, on the same scale as the time of the vocal. Comparing the two decides whether
    // the vocal is from before the recording.
    constexpr int RecordedAt = 10;
    const struct {
        // Start and end are in seconds of the song. The text shows 192 as 3:12 and 3605 as 60:05,
        // without hours, and a start before zero as 0:00.
        int start;
        int end;
        bool hasGaps;
        bool isSilent;
        // 0 for none.
        int vocalFrom;
        // A vocal as old as the recording or newer counts as its result, an older one does not. A
        // silent recording leaves an older vocal in force.
        CSeparateAction::EState state;
        const char* message;
    } songs[] = {
        {45, 192, false, false, 0, CSeparateAction::Recorded, "Recorded 0:45 to 3:12"},
        {-2, 3605, true, false, 0, CSeparateAction::Recorded,
         "Recorded 0:00 to 60:05, but parts between were skipped"},
        {0, 60, false, false, RecordedAt - 1, CSeparateAction::Recorded,
         "Recorded 0:00 to 1:00. The vocal is from before"},
        {0, 60, false, false, RecordedAt, CSeparateAction::Separated, ""},
        {0, 60, false, false, RecordedAt + 1, CSeparateAction::Separated, ""},
        {0, 60, false, true, 0, CSeparateAction::NothingRecorded,
         "Nothing to hear from 0:00 to 1:00. Check the track"},
        {0, 60, false, true, RecordedAt - 1, CSeparateAction::Separated,
         "Nothing to hear from 0:00 to 1:00. Check the track"},
    };
    for (const auto& song : songs) {
        SCOPED_TRACE(&song - songs);
        CTestSkin skin;
        const auto getMessage = [&] {
            return std::string(skin.Find<CTestSkin::IString>("message")->GetValue());
        };
        CAudioDataPropertyValue vocal;
        vocal.channelCount = 2;
        // Without samples the property stands for no vocal.
        if (song.vocalFrom > 0) vocal.EditSamples() = {0, 0};
        vocal.take.time += Seconds(song.vocalFrom);
        skin.SetProperty("dsp.input_property0", vocal);

        CAudioDataPropertyValue recording(false);
        // With 1000 samples a second, second 45 is sample 45000.
        recording.sampleRate = 1000;
        recording.channelCount = 2;
        recording.startSampleIndex = song.start * 1000;
        // Replaces the whole take, so its time has to be added after this and not before.
        recording.take = {{}, song.end * 1000, song.hasGaps, song.isSilent, false};
        recording.take.time += Seconds(RecordedAt);
        skin.SetProperty("dsp.output_property1", recording);
        // A single frame is enough: the end in the message comes from the take, not from the
        // number of samples.
        recording.EditSamples() = {0, 0};
        skin.SetProperty("dsp.output_property0", recording);
        EXPECT_EQ(skin.Get("plugin_state"), song.state);
        EXPECT_EQ(getMessage(), song.message);
        EXPECT_EQ(skin.Get("acquired_data_available"), !song.isSilent);
        EXPECT_EQ(skin.Get("dsp.input1"), 0);

        // The service does not get silence, whatever a skin does.
        if (song.isSilent) {
            skin.Tick();
            // Refused although an older vocal may be there, and the message goes on telling why.
            EXPECT_EQ(skin.Separate(), CSeparateAction::Failed);
            EXPECT_EQ(getMessage(), song.message);
        }
        // Another song of the host.
        skin.SetProperty("dsp.input_property0", CAudioDataPropertyValue());
        skin.SetRecording({}, 0);
        EXPECT_EQ(skin.Get("plugin_state"), CSeparateAction::NothingRecorded);
        EXPECT_EQ(skin.Get("acquired_data_available"), 0);
        EXPECT_EQ(getMessage(), "");
    }
}

} // namespace
} // namespace Morra
