#include "separation/client/CloudExtractor.h"
#include "tests/separation/client/TestServer.h"
#include "tests/support/Program.h"
#include "tests/support/Song.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/practice-service/PracticeService.h"
#include "tests/support/practice-service/WavFile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <future>
#include <iterator>
#include <memory>
#include <numeric>
#include <sstream>

namespace swk::tarn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

// Gives the client a temporary folder of its own.
class CloudExtractorTest : public testing::Test {
protected:
    CloudExtractorTest() { setenv("TMPDIR", folder_.string().c_str(), 1); }
    ~CloudExtractorTest() override {
        EXPECT_THAT(listFiles(), IsEmpty());
        unsetenv("TMPDIR");
    }

    // What the client keeps there, and whether others may see it. Windows decides that by the folder.
    std::vector<std::string> listFiles() const {
        std::vector<std::string> files;
        for (const auto& entry : std::filesystem::directory_iterator(folder_)) {
            const std::string name = entry.path().filename().string();
            if (name.find("libTarn") == name.npos) continue;
            using std::filesystem::perms;
            const bool isOpen =
                (entry.status().permissions() & (perms::group_all | perms::others_all)) != perms::none;
            const bool hasRights = std::filesystem::path::preferred_separator == '/';
            files.push_back((isOpen && hasRights ? "open " : "") + name.substr(0, 11) +
                            entry.path().extension().string());
        }
        return files;
    }

    std::unique_ptr<CloudExtractor> makeClient(const std::string& address, std::vector<float>& samples) {
        auto client =
            std::make_unique<CloudExtractor>(address, "me", PracticeService::Key, "beta", "Tester/1.0");
        client->waveform.setInputBuffer(samples.data(), 2, static_cast<int>(samples.size() / 2));
        client->setPollInterval(std::chrono::milliseconds(1));
        return client;
    }

    const TemporaryFolder temporary_;
    const std::filesystem::path& folder_ = temporary_.path;
};

std::string describe(const char* operation, const CloudResult& result) {
    return std::string(operation) + " " + std::to_string(result.kind) + " " + std::to_string(result.status);
}

// A whole separation; how it ended.
std::string separate(CloudExtractor& client, std::vector<float>& output) {
    const int frames = client.waveform.getFrameCount();
    bool isValid = false;
    CloudResult result = client.hasValidCredentials(&isValid);
    if (!result.isSuccess()) return describe("credentials", result);
    if (!isValid) return "refused";
    result = client.setSeparationEnvironment(44100, frames, 2);
    if (!result.isSuccess()) return describe("environment", result);
    result = client.preanalysis(false, false, false);
    if (!result.isSuccess()) return describe("preanalysis", result);
    result = client.start();
    if (!result.isSuccess()) return describe("start", result);
    result = client.downloadMaskAndDecode({output.data(), 2, frames});
    return result.isSuccess() ? "done" : describe("decode", result);
}

double getPower(const std::vector<float>& samples) {
    return std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
}

// The log of one separation with the ids that the service gives out.
std::vector<std::string> expectRequests(int recording, int wave, int file, int configuration,
                                        const std::vector<std::string>& upload, int mask) {
    const auto id = [](int number) { return std::to_string(number); };
    std::vector<std::string> requests = {
        "GET user -> 200",
        "POST audiofile -> 200",
        "POST audiofile file -> 200",
        "GET preanalysis/start file_id=" + id(wave) + " baseline=v1 with_vad=0 -> 200",
        "GET preanalysis/# -> 200",
        "GET preanalysis/#/result -> 200",
        "POST configuration -> 200",
    };
    requests.insert(requests.end(), upload.begin(), upload.end());
    const std::vector<std::string> rest = {
        "GET inputencodedaudiofile audio_file_id=" + id(recording) + " config_id=" + id(configuration) +
            " sampleRate=44100 -> 200",
        "GET separation file_id=" + id(file) + " config_id=" + id(configuration) + " -> 200",
        "GET separation/# -> 200",
        "GET separation/# -> 200",
        "GET audiofile pk=" + id(mask) + " -> 200",
    };
    requests.insert(requests.end(), rest.begin(), rest.end());
    return requests;
}

TEST_F(CloudExtractorTest, ProgramSeparatesAFile) {
    const PracticeService service("--mask full --warp none --polls 1");
    WavFile mix;
    mix.samples = Song(11025).mix();
    ASSERT_TRUE(mix.save((folder_ / "mix.wav").string()));
    setenv("SERVICE_KEY", PracticeService::Key, 1);
    const std::string arguments = service.getAddress() + " me mix.wav voice.wav";
    ASSERT_TRUE(RunProgram(SEPARATE_WAV, arguments, folder_));
    WavFile voice;
    ASSERT_TRUE(voice.load((folder_ / "voice.wav").string()));
    EXPECT_THAT(voice.samples, testing::Pointwise(testing::FloatNear(1e-6f), mix.samples));

    // The second time the service has the recording.
    ASSERT_TRUE(RunProgram(SEPARATE_WAV, arguments, folder_));
    std::vector<std::string> requests =
        expectRequests(1, 2, 6, 5,
                       {"GET inputencodedaudiofile audio_file_id=1 config_id=4 sampleRate=44100 -> 404",
                        "POST configuration -> 200",
                        "GET inputencodedaudiofile/parameters sampleRate=44100 config_id=5 -> 200",
                        "GET audiofile/# -> 200", "POST inputencodedaudiofile file -> 200"},
                       7);
    const std::vector<std::string> again = expectRequests(9, 10, 6, 12, {}, 13);
    requests.insert(requests.end(), again.begin(), again.end());
    EXPECT_EQ(service.getLog(), requests);

    std::ifstream output(folder_ / "output");
    EXPECT_THAT(std::string(std::istreambuf_iterator<char>(output), {}),
                Not(HasSubstr(PracticeService::Key)));
}

TEST_F(CloudExtractorTest, VoiceStandsOutAfterwards) {
    const PracticeService service("--window 8192");
    Song song(44100);
    std::vector<float> mix = song.mix();
    const auto client = makeClient(service.getAddress(), mix);
    std::vector<float> output(mix.size());
    ASSERT_EQ(separate(*client, output), "done");

    // The mask works on each part of the mix as it does on the whole.
    const auto getGain = [&](std::vector<float>& part) {
        const int frames = static_cast<int>(part.size() / 2);
        client->waveform.setInputBuffer(part.data(), 2, frames);
        EXPECT_TRUE(client->downloadMaskAndDecode({output.data(), 2, frames}).isSuccess());
        return 10.0 * std::log10(getPower(output) / getPower(part));
    };
    const double voice = getGain(song.voice);
    EXPECT_GT(voice, -3.0);
    EXPECT_GT(voice - getGain(song.accompaniment), 10.0);
}

TEST_F(CloudExtractorTest, ReportsItsStagesAndKeepsFilesPrivate) {
    const PracticeService service("--polls 4");
    std::vector<float> mix = Song(4410).mix();
    const auto client = makeClient(service.getAddress(), mix);
    struct Report {
        std::function<std::vector<std::string>()> listFiles;
        // Each stage with the files that exist at its first report.
        std::vector<std::string> stages;
        std::vector<float> separating;
        std::string last;
    } report{[this] { return listFiles(); }, {}, {}, {}};
    const auto add = [](const std::string& stage, float percent, void* user) {
        auto& report = *static_cast<Report*>(user);
        if (stage[0] == 'S') report.separating.push_back(percent);
        if (stage == report.last) return;
        report.last = stage;
        report.stages.push_back(stage);
        for (const std::string& file : report.listFiles()) {
            report.stages.back() += ", " + file;
        }
    };
    client->setProgressCallbackFunction(add, &report);
    std::vector<float> output(mix.size());
    ASSERT_EQ(separate(*client, output), "done");
    EXPECT_THAT(report.stages,
                ElementsAre("Uploading, libTarn_wav.wav", "Preanalysis", "Encoding, libTarn_tmp.msgpack",
                            "Uploading, libTarn_tmp.msgpack", "Separating Acquired File",
                            "Downloading, libTarn_tmp.msgpack", "Decoding, libTarn_tmp.msgpack"));
    // The first answer of the service only tells whether there is anything to wait for.
    EXPECT_THAT(report.separating, ElementsAre(0, 50, 75, 100, 100));
}

TEST_F(CloudExtractorTest, TroublesOfTheServiceEndTheRun) {
    struct Case {
        const char* request;
        // JSON members of the trouble.
        const char* trouble;
        const char* end;
    };
    const Case cases[] = {
        {"GET user", R"("status": 500)", "credentials 1 500"},
        {"GET user", R"("status": 401)", "refused"},
        {"GET user", R"("status": 200, "body": "<html>")", "credentials 4 400"},
        {"GET user", R"("cut": true)", "credentials 3 0"},
        {"POST audiofile", R"("status": 503)", "environment 1 503"},
        {"POST audiofile", R"("status": 200, "body": "{}")", "environment 4 400"},
        // The pre-analysis then starts without a file.
        {"POST audiofile file", R"("status": 413)", "preanalysis 1 404"},
        {"POST audiofile file", R"("status": 500)", "preanalysis 1 500"},
        {"GET preanalysis/start", R"("status": 500)", "preanalysis 1 500"},
        {"GET preanalysis/start", R"("status": 200, "body": "{}")", "preanalysis 1 404"},
        {"GET preanalysis/#/result", R"("status": 200, "body": "{\"pitch_annotation\": 5}")",
         "preanalysis 4 400"},
        {"POST configuration", R"("status": 500)", "start 1 500"},
        {"POST configuration", R"("status": 200, "body": "[]")", "start 1 404"},
        {"GET inputencodedaudiofile", R"("status": 500)", "start 1 500"},
        {"GET inputencodedaudiofile/parameters", R"("cut": true)", "start 3 0"},
        {"GET inputencodedaudiofile/parameters",
         R"("status": 200, "body": "{\"windowLengthInSample\": 0.0}")", "start 6 500"},
        {"GET audiofile/#", R"("status": 500)", "start 3 500"},
        {"POST inputencodedaudiofile file", R"("status": 413)", "start 1 413"},
        {"POST inputencodedaudiofile file", R"("status": 200, "body": "{}")", "start 4 400"},
        {"GET separation", R"("status": 402)", "start 1 402"},
        {"GET separation", R"("status": 200, "body": "{}")", "start 4 400"},
        {"GET audiofile", R"("status": 500)", "decode 1 500"},
        {"GET audiofile", R"("cut": true)", "decode 3 0"},
        {"GET audiofile", R"("status": 200, "body": "")", "decode 7 500"},
        {"GET audiofile", R"("status": 200, "body": "<html>")", "decode 7 500"},
    };
    const PracticeService service("--polls 1");
    std::vector<float> output(2 * 2205);
    for (const Case& troubled : cases) {
        SCOPED_TRACE(std::string(troubled.request) + " " + troubled.trouble);
        // Another song each time, so that it is uploaded.
        std::vector<float> mix = Song(2205).mix();
        mix[static_cast<size_t>(&troubled - cases) * 20] += 0.5f;
        const auto client = makeClient(service.getAddress(), mix);
        service.setTroubles(std::string(R"([{"request": ")") + troubled.request + "\", " + troubled.trouble +
                            "}]");
        EXPECT_EQ(separate(*client, output), troubled.end);
        EXPECT_THAT(listFiles(), IsEmpty());
    }
}

struct Stage {
    const char* name;
    const char* troubles;
    // The stop comes with this request or, without troubles, at the first report of this stage.
    const char* moment;
    const char* end;
};

// Shown by GoogleTest.
void PrintTo(const Stage& stage, std::ostream* text) { *text << stage.name; }

class CloudStopThreads : public CloudExtractorTest, public testing::WithParamInterface<Stage> {};

TEST_P(CloudStopThreads, EndTheRun) {
    const Stage& stage = GetParam();
    const PracticeService service("--polls 1");
    if (*stage.troubles) service.setTroubles(stage.troubles);
    std::vector<float> mix = Song(4410).mix();
    const auto client = makeClient(service.getAddress(), mix);

    struct Moment {
        const std::string name;
        std::atomic<bool> hasCome{false};
        std::promise<void> stopped;
    } moment{stage.moment, {}, {}};
    const auto watch = [](const std::string& name, float, void* user) {
        auto& moment = *static_cast<Moment*>(user);
        if (name == moment.name && !moment.hasCome.exchange(true)) moment.stopped.get_future().wait();
    };
    client->setProgressCallbackFunction(watch, &moment);
    std::thread stopper([&] {
        while (!moment.hasCome && service.countRequests(moment.name + " ") == 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        if (client->isProcessing()) {
            EXPECT_EQ(describe("busy", client->start()), "busy 12 200");
        }
        client->stop();
        moment.stopped.set_value();
    });
    std::vector<float> output(mix.size());
    testing::internal::CaptureStdout();
    EXPECT_EQ(separate(*client, output), stage.end);
    // It is no failure to tell of.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    moment.hasCome = true;
    stopper.join();
}

#define SILENCE(request) R"([{"request": ")" request R"(", "delay": -1}])", request
#define ANSWER(request, body)                                                                                \
    R"([{"request": ")" request R"(", "status": 200, "body": ")" body R"("}])", request

INSTANTIATE_TEST_SUITE_P(
    Stages, CloudStopThreads,
    testing::Values(Stage{"Credentials", SILENCE("GET user"), "credentials 12 0"},
                    Stage{"UploadOfThePreanalysis", SILENCE("POST audiofile file"), "preanalysis 12 200"},
                    Stage{"Preanalysis", ANSWER("GET preanalysis/#", "{}"), "preanalysis 12 200"},
                    Stage{"Configuration", SILENCE("POST configuration"), "start 12 0"},
                    Stage{"Encoding", "", "Encoding", "start 12 500"},
                    Stage{"Upload", SILENCE("POST inputencodedaudiofile file"), "start 12 500"},
                    Stage{"Start", SILENCE("GET separation"), "start 12 0"},
                    Stage{"Separation", ANSWER("GET separation/#", "{}"), "start 12 200"},
                    Stage{"Download", SILENCE("GET audiofile"), "decode 12 0"},
                    Stage{"Decoding", "", "Decoding", "decode 12 500"}),
    [](const auto& stage) { return stage.param.name; });

// With canned answers: what the client sends.

TEST_F(CloudExtractorTest, DescribesTheRecording) {
    const TestServer server({{200, R"({"id": 8})"}, {200, R"({"id": 9})"}});
    std::vector<float> samples(2);
    const auto client = makeClient(server.url(), samples);
    EXPECT_EQ(describe("", client->setSeparationEnvironment(48000, 0, 1)), " 5 200");
    EXPECT_EQ(client->getSampleRate(), 44100);
    client->setOriginalFileType("\"wav\"");
    client->setDuration(1.5);
    EXPECT_EQ(describe("", client->setSeparationEnvironment(48000, 10, 1)), " 0 200");
    EXPECT_EQ(client->getSampleRate(), 48000);
    EXPECT_EQ(client->getChannelNumber(), 1);
    EXPECT_EQ(client->getUploadedFileId(), 9);
    ASSERT_EQ(server.requests().size(), 2u);
    EXPECT_EQ(server.requests()[0].body,
              R"({"original_file_type": "", "channel_number": 2, "duration": "-1", )"
              R"("sampling_frequency": 44100, "bit_rate": -1})");
    EXPECT_EQ(server.requests()[1].body,
              R"({"original_file_type": "\"wav\"", "channel_number": 2, "duration": "1.5", )"
              R"("sampling_frequency": 44100, "bit_rate": -1})");
}

TEST_F(CloudExtractorTest, SendsBackWhatThePreanalysisFound) {
    const Answer id{200, R"({"id": 3})"};
    const Answer finished{200, R"({"is_finished": true})"};
    const TestServer server({id,
                             id,
                             id,
                             finished,
                             finished,
                             {200, R"({"pitch_annotation": "[1]"})"},
                             {200, R"({"consonants_activity": "[2]"})"},
                             id});
    std::vector<float> samples = Song(441).mix();
    const auto client = makeClient(server.url(), samples);
    EXPECT_TRUE(client->preanalysis(true, true, true).isSuccess());
    EXPECT_THAT(server.requests()[1].target, HasSubstr("&file_id=3&baseline=v3&with_vad=1"));
    // Uploads no more, but describes the voice now.
    EXPECT_EQ(describe("", client->preanalysis(false, false, false)), " 1 404");
    EXPECT_EQ(describe("", client->start()), " 1 404");
    ASSERT_EQ(server.requests().size(), 10u);
    const std::string found = R"({"consonants_activity": [2], "pitch_annotation": [1], )"
                              R"("minimum_frequency": 100, "maximum_frequency": 1100)";
    EXPECT_EQ(server.requests()[7].body, found + "}");
    EXPECT_EQ(server.requests()[9].body, found + R"(, "big_dipper": 1})");
}

TEST_F(CloudExtractorTest, AsksOnAfterFailedStatusRequests) {
    const TestServer server({{200, R"({"id": 1})"},
                             {200, R"({"id": 2})"},
                             {200, R"({"id": 3})"},
                             {500},
                             {200, R"({"status": 20})"},
                             {500},
                             {200, "<html>"},
                             {200, R"({"status": 150})"}});
    std::vector<float> samples(2);
    const auto client = makeClient(server.url(), samples);
    std::vector<std::string> reports;
    client->setProgressCallbackFunction(
        [](const std::string& stage, float percent, void* user) {
            static_cast<std::vector<std::string>*>(user)->push_back(stage.substr(0, 10) + " " +
                                                                    std::to_string(std::lround(percent)));
        },
        &reports);
    EXPECT_TRUE(client->start().isSuccess());
    EXPECT_THAT(reports, ElementsAre("Separating 0", "Service Is 0", "Service Is 20", "No Connect 20",
                                     "Separating 150", "Separating 100"));
}

TEST_F(CloudExtractorTest, AnswersWithoutAskingWhenThereIsNothingToAsk) {
    const TestServer server;
    std::vector<float> none;
    const auto client = makeClient(server.url(), none);
    EXPECT_EQ(describe("", client->stop()), " 12 200");
    EXPECT_EQ(describe("", client->start()), " 5 404");
    EXPECT_EQ(describe("", client->readConfiguration()), " 8 200");
    short sample = 0;
    EXPECT_EQ(client->readRaw(1, &sample), 0);
    EXPECT_THAT(server.requests(), IsEmpty());
    EXPECT_THAT(client->getUserAgent(), StartsWith("Tester/1.0 libtarn/2.9.4 "));
}

TEST_F(CloudExtractorTest, AsksAboutTheAccount) {
    const Answer user{200, R"({"username": "me", "credit_available": false, "expiration_datetime": "soon",
                               "uploaded_file_time_remaining_in_seconds": 2.5})"};
    const TestServer server({user, user, {500}});
    std::vector<float> none;
    const auto client = makeClient(server.url(), none);
    EXPECT_EQ(describe("", client->hasRemainingCredits()), " 11 200");
    float seconds = 0;
    std::string expiration;
    EXPECT_TRUE(
        client->getRemaningUploadTimeInSecondAndExpirationDateTime(&seconds, &expiration).isSuccess());
    EXPECT_EQ(seconds, 2.5f);
    EXPECT_EQ(expiration, "soon");
    int id = 0;
    EXPECT_EQ(describe("", client->sendConfiguration(&id)), " 1 500");
    EXPECT_EQ(id, -1);
}

TEST_F(CloudExtractorTest, CollectsRawSamples) {
    const PracticeService service("--mask full --polls 1");
    std::vector<float> mix = Song(2205).mix();
    const auto client = makeClient(service.getAddress(), mix);
    std::vector<float> output(mix.size());
    ASSERT_EQ(separate(*client, output), "done");
    EXPECT_TRUE(client->hasOutputFile({service.getAddress(), "me", PracticeService::Key, "", ""}));
    EXPECT_EQ(client->writeRaw(), 0);
    EXPECT_EQ(client->writeRaw(), 0);
    EXPECT_THAT(listFiles(), ElementsAre("libTarn_raw.raw"));
    std::vector<short> samples(3 * mix.size());
    EXPECT_EQ(client->readRaw(3 * 2205, samples.data()), 2 * 2205);
    for (size_t i = 0; i < 2 * mix.size(); ++i) {
        ASSERT_NEAR(samples[i], 32767 * mix[i % mix.size()], 1.5) << i;
    }
    service.setTroubles(R"([{"status": 500}])");
    EXPECT_EQ(client->writeRaw(), -1);
}

} // namespace
} // namespace swk::tarn
