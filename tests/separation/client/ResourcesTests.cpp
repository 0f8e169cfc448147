/*
 * Runs the client's calls against a local TestServer and compares what was sent, how the call
 * ended and what it wrote to its outputs. Most tests wrap a call in a lambda that returns a Call,
 * list Cases with the prepared answers, and hand them to check, which starts a new server for
 * each. Requests are compared after summarize has cut out the account, which is the same for each
 * call made through makeServerInfo. The remaining tests look at what does not fit a table, such as
 * request bodies, printed messages and files. Answers are handed out in order, so their position
 * in a row must match the order of the requests.
 */
#include "separation/client/Account.h"
#include "separation/client/AudioFiles.h"
#include "separation/client/Configuration.h"
#include "separation/client/Preanalysis.h"
#include "separation/client/Separation.h"
#include "tests/separation/client/TestServer.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <functional>
#include <sstream>

namespace swk::tarn {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

// The fourth value becomes device_id when it is set. It is empty here, so the address ends its
// account part at format=json, which is the text summarize looks for.
ServerInfo makeServerInfo(const std::string& url) { return {url, "me", "key", "", "Tester"}; }

// Method, path and the arguments behind the account.
std::vector<std::string> summarize(const std::vector<Request>& requests) {
    // Must match the user and key in makeServerInfo. "/user/?username=me&api_key=key&format=json"
    // becomes "/user", and arguments stay behind it, as in "/r/3&yes=1".
    const std::string account = "/?username=me&api_key=key&format=json";
    std::vector<std::string> summaries;
    for (const Request& request : requests) {
        std::string target = request.target;
        const size_t at = target.find(account);
        EXPECT_NE(at, target.npos) << target;
        // Without this guard a missing account would make erase throw and end the test; now the
        // full target stays in the summary and the check above reports it.
        if (at != target.npos) target.erase(at, account.size());
        summaries.push_back(request.method + " " + target);
    }
    return summaries;
}

TEST(ServiceAddress, BuildsUrls) {
    // The address is joined with a slash even if it ends in one, hence the double slash. An id of
    // 0 is left out of the path, while -1 is kept. Everything in the user and key that has a
    // meaning in a query is escaped, but "~" is not.
    ServerInfo server{"https://host/api/", "a b&c", "k/=~", "", "Tester"};
    EXPECT_EQ(buildUrl(server, "user", 0),
              "https://host/api//user/?username=a%20b%26c&api_key=k%2F%3D~&format=json");
    // The two bytes are the UTF-8 form of one letter and are escaped one by one.
    server = {"u", "\xC3\xA9", "k", "d 1", "Tester"};
    EXPECT_EQ(buildUrl(server, "file", 17),
              "u/file/17/?username=%C3%A9&api_key=k&format=json&device_id=d%201");
    EXPECT_EQ(buildUrl(server, "file", -1),
              "u/file/-1/?username=%C3%A9&api_key=k&format=json&device_id=d%201");
}

TEST(ServiceAddress, SendsArgumentsInOrder) {
    // A key may occur twice: both values of "k" must arrive, in the order they were added and
    // behind the arguments that were already in the list.
    ArgumentList more;
    addArgumentToList("k", "a&b", more);
    addArgumentToList("k", std::string("c"), more);
    ArgumentList arguments;
    addArgumentToList("yes", true, arguments);
    addArgumentToList("no", false, arguments);
    // 4294967296 is 2 to the power of 32, so it would come out as another number if it passed
    // through a 32-bit int.
    addArgumentToList("large", int64_t{4294967296}, arguments);
    addArgumentToList("negative", -5, arguments);
    addArgumentListToList(&more, arguments);
    // Without prepared answers both requests get a 404, which does not matter here because only
    // the targets are compared.
    const TestServer server;
    std::string response;
    get(makeServerInfo(server.url()), "r", arguments, &response, 3, 0);
    get(makeServerInfo(server.url()), "r", "key", "1 2", &response, 0, 0);
    EXPECT_THAT(
        summarize(server.requests()),
        ElementsAre("GET /r/3&yes=1&no=0&large=4294967296&negative=-5&k=a%26b&k=c", "GET /r&key=1%202"));
}

// Outputs of a call, written one after the other.
template <class... T>
std::string join(const T&... values) {
    // The bar after each value keeps an empty text visible: "3.1" and "" give "3.1||". Floats
    // appear with the stream's default of six significant digits.
    std::ostringstream text;
    text << std::boolalpha;
    ((text << values << '|'), ...);
    return text.str();
}

// The outputs are turned into text inside the lambda, so calls with outputs of different types fit
// into one table.
struct Call {
    CloudResult result;
    std::string outputs;
};

struct Case {
    const char* name;
    // Takes the server because its port is known only once check has started it.
    std::function<Call(const ServerInfo&)> call;
    std::vector<Answer> answers;
    std::vector<std::string> requests;
    // In the tables 0 goes with calls that succeed, 1 with an error status such as 404, 409 or
    // 500, and 4 with JSON that does not hold what the call needs.
    int kind;
    std::string outputs;
};

void check(const std::vector<Case>& cases) {
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A new server for each case starts with an empty list of requests and with the first
        // answer, so cases cannot affect each other.
        const TestServer server(c.answers);
        const Call call = c.call(makeServerInfo(server.url()));
        // Compares the whole list in order, so a surplus request fails the case just as a missing
        // one does.
        EXPECT_THAT(summarize(server.requests()), ElementsAreArray(c.requests));
        EXPECT_EQ(call.result.kind, c.kind);
        EXPECT_EQ(call.outputs, c.outputs);
    }
}

Answer ok(const char* body) { return {200, body}; }

TEST(Resources, Account) {
    // The flag starts as the opposite of the expected result, which proves that the call wrote it.
    // The 500 row is the exception: it expects the starting value to survive. A 401, in contrast,
    // is a clear answer, so the call succeeds and writes false.
    const auto valid = [](bool before) {
        return [before](const ServerInfo& server) {
            bool isValid = before;
            CloudResult result = isValidServer(server, &isValid);
            return Call{result, join(isValid)};
        };
    };
    const auto credits = [](const ServerInfo& server) {
        bool hasCredits = false;
        CloudResult result = hasCreditsRemaining(server, &hasCredits);
        return Call{result, join(hasCredits)};
    };
    const auto version = [](const ServerInfo& server) {
        // The starting texts tell two cases apart: missing notes are read as an empty text, while
        // a null release_version fails and leaves "n" and "r" alone.
        std::string name = "n", notes = "r";
        CloudResult result = getLastMorraVersionReleased(server, "beta", "Orbit/3", &name, &notes);
        return Call{result, join(name, notes)};
    };
    const auto link = [](const ServerInfo& server) {
        // The file is read before the price. For "{}" the file becomes empty and the missing price
        // then fails the call; a null file fails at once, so the price stays false although the
        // answer says true.
        std::string file = "f";
        bool isPaid = false;
        CloudResult result = getLatestPackageDownloadLink(server, "beta", "Orbit/3", &file, &isPaid);
        return Call{result, join(file, isPaid)};
    };
    const std::vector<std::string> user{"GET /user"};
    // Both the version and the link come from this one request. The slash in the product code has
    // to be escaped, or it would read as part of a path.
    const std::vector<std::string> latest{"GET /package/latest&product_code=Orbit%2F3&channel_name=beta"};
    check({
        {"valid", valid(false), {ok(R"({"username": "me"})")}, user, 0, "true|"},
        {"other letter case", valid(true), {ok(R"({"username": "Me"})")}, user, 0, "false|"},
        {"no name", valid(true), {ok("{}")}, user, 0, "false|"},
        {"name of another type", valid(true), {ok(R"({"username": 5})")}, user, 4, "false|"},
        {"refused", valid(true), {{401, "no"}}, user, 0, "false|"},
        {"no answer about the account", valid(true), {{500, "no"}}, user, 1, "true|"},
        {"credits", credits, {ok(R"({"credit_available": true})")}, user, 0, "true|"},
        {"credits as a text", credits, {ok(R"({"credit_available": "true"})")}, user, 4, "false|"},
        {"version",
         version,
         {ok(R"({"release_version": {"name": "3.1", "release_notes": "new"}})")},
         latest,
         0,
         "3.1|new|"},
        {"version without notes",
         version,
         {ok(R"({"release_version": {"name": "3.1"}})")},
         latest,
         0,
         "3.1||"},
        {"no version", version, {ok(R"({"release_version": null})")}, latest, 4, "n|r|"},
        {"link", link, {ok(R"({"file": "u", "paying_upgrade": true})")}, latest, 0, "u|true|"},
        {"link without a price", link, {ok("{}")}, latest, 4, "|false|"},
        {"no link", link, {ok(R"({"file": null, "paying_upgrade": true})")}, latest, 4, "f|false|"},
    });
}

TEST(Resources, AudioFiles) {
    // One answer for two readers that treat it differently. It has no windowType, and 2047.9 is
    // not a whole number although the window length is one.
    const char* const parameters = R"({"overlapRate": 0.5, "preemphasis": false, "FMaxTreatment": 4000.0,
        "warpType": "none", "alpha": 0.5, "windowLengthInSample": 2047.9, "warpBands": 80})";
    const auto join8 = [](const EncodingParameters& p) {
        return join(p.overlapRate, p.preemphasis, p.fMaxTreatment, p.warpType, p.windowType, p.alpha,
                    p.windowLengthInSample, p.warpBands);
    };
    // Cuts 2047.9 down to 2047 and goes on to read the 80 bands.
    const auto tolerant = [=](const ServerInfo& server) {
        EncodingParameters read;
        CloudResult result = getEncodingParametersForParameters(server, 3, 44100, &read);
        return Call{result, join8(read)};
    };
    // Fails on the same answer. The fields read up to then keep their new values, and the last two
    // show 2048 and 150, which are not in the answer.
    const auto strict = [=](const ServerInfo& server) {
        EncodingParameters read;
        CloudResult result = getInputFileEncodingParameters(server, 48000, &read);
        return Call{result, join8(read)};
    };
    // The id starts at -1, so the rows without an id in the answer show that a failed read leaves
    // it alone.
    const auto create = [](const ServerInfo& server) {
        int id = -1;
        CloudResult result = createEmptyAudioFile(server, "{}", &id);
        return Call{result, join(id)};
    };
    const auto select = [](const ServerInfo& server) {
        int id = -1;
        CloudResult result = getFileToSelectIdForParameters(server, 7, 3, 44100, &id);
        return Call{result, join(id)};
    };
    // Tries the three resources in the order of "all" and stops at the first that answers. If none
    // does, the call fails, but the output still holds the last name tried.
    const auto type = [](const ServerInfo& server) {
        std::string resource;
        CloudResult result = getAudioFileTypeFromIndex(server, 9, &resource);
        return Call{result, resource};
    };
    // Needs two steps: one request to find the resource, then a second to the same address for its
    // is_valid. With no resource found, the three searches are all that is sent, and the flag,
    // true before, becomes false.
    const auto valid = [](const ServerInfo& server) {
        bool isValid = true;
        CloudResult result = isValidFile(server, 9, &isValid);
        return Call{result, join(isValid)};
    };
    const std::vector<std::string> reuse{
        "GET /inputencodedaudiofile&audio_file_id=7&config_id=3&sampleRate=44100"};
    const std::vector<std::string> all{"GET /outputencodedaudiofile/9", "GET /inputencodedaudiofile/9",
                                       "GET /wavaudiofile/9"};
    check({
        {"create", create, {ok(R"({"id": 7})")}, {"POST /audiofile"}, 0, "7|"},
        {"create without an id", create, {ok("{}")}, {"POST /audiofile"}, 4, "-1|"},
        {"select", select, {ok(R"({"id": 8})")}, reuse, 0, "8|"},
        {"nothing to select", select, {ok("{}")}, reuse, 4, "-1|"},
        {"parameters",
         tolerant,
         {ok(parameters)},
         {"GET /inputencodedaudiofile/parameters&sampleRate=44100&config_id=3"},
         0,
         "0.5|false|4000|none||1|2047|80|"},
        {"all parameters or a failure",
         strict,
         {ok(parameters)},
         {"GET /inputencodedaudiofile&sampleRate=48000"},
         4,
         "0.5|false|4000|none||1|2048|150|"},
        {"type", type, {{404, ""}, {404, ""}, ok("{}")}, all, 0, "wavaudiofile"},
        {"no type", type, {}, all, 1, "wavaudiofile"},
        {"valid",
         valid,
         {ok("{}"), ok(R"({"is_valid": true})")},
         {"GET /outputencodedaudiofile/9", "GET /outputencodedaudiofile/9"},
         0,
         "true|"},
        {"not valid", valid, {}, all, 1, "false|"},
    });
}

TEST(Resources, Uploads) {
    // The upload needs a file that exists, and this source file serves as one. The tests therefore
    // need the sources at the path they were built from when they run.
    const auto upload = [](bool isEncoded) {
        return [=](const ServerInfo& server) {
            int id = -1;
            CloudResult result = uploadFile(server, __FILE__, &id, isEncoded, nullptr, nullptr);
            return Call{result, join(id)};
        };
    };
    // The group is looked up first, because its resource_uri goes into the form of the upload. If
    // the lookup fails or the address is null, nothing is posted, so those rows expect a single
    // request.
    const auto group = [](const ServerInfo& server) {
        return Call{uploadFileToGroup(server, 7, __FILE__, nullptr, nullptr), ""};
    };
    const auto report = [](const ServerInfo& server) {
        return Call{uploadCrashReport(server, __FILE__, nullptr, nullptr), ""};
    };
    const Answer audioFile = ok(R"({"resource_uri": "/api/audiofile/7/"})");
    const std::vector<std::string> both{"GET /audiofile/7", "POST /inputencodedaudiofile"};
    check({
        {"encoded", upload(true), {ok(R"({"id": 5})")}, {"POST /inputencodedaudiofile"}, 0, "5|"},
        {"plain", upload(false), {ok(R"({"id": 5})")}, {"POST /wavaudiofile"}, 0, "5|"},
        {"group", group, {audioFile, ok(R"({"id": 5})")}, both, 0, ""},
        {"group without an id", group, {audioFile, ok("{}")}, both, 4, ""},
        {"unknown group", group, {}, {"GET /audiofile/7"}, 1, ""},
        {"group without an address", group, {ok(R"({"resource_uri": null})")}, {"GET /audiofile/7"}, 4, ""},
        {"report", report, {ok("")}, {"POST /report_txt"}, 0, ""},
    });

    // The table does not compare bodies, so this call is repeated to look at the form. The address
    // must be a plain field, with no file name and no type, and come before the file.
    const TestServer server({audioFile, ok(R"({"id": 5})")});
    uploadFileToGroup(makeServerInfo(server.url()), 7, __FILE__, nullptr, nullptr);
    EXPECT_THAT(server.requests().back().body, testing::HasSubstr("[audio_file||]/api/audiofile/7/[file|"));
}

TEST(Resources, Download) {
    const TestServer server({ok("mask")});
    const TemporaryFolder folder;
    // The folder is declared before the download and removes nothing until the content has been
    // read back below.
    const std::string path = (folder.path / "file").string();
    EXPECT_TRUE(downloadFile(makeServerInfo(server.url()), 0, path, nullptr, nullptr).isSuccess());
    // The id travels as an argument here and not as part of the path, so 0 is sent; in the path it
    // would be left out.
    EXPECT_THAT(summarize(server.requests()), ElementsAre("GET /audiofile&pk=0"));
    EXPECT_EQ(TemporaryFolder::Read(path), "mask");
}

TEST(Resources, Preanalysis) {
    // A configuration of -1 is left out of the request, and extra arguments follow behind the
    // others. An answer without an id still counts as a success and leaves -1. The lambda keeps
    // only the pointer to the extra arguments, so the list must live until check has returned.
    const auto pitch = [](bool withVad, int configuration, const ArgumentList* extra) {
        return [=](const ServerInfo& server) {
            int id = -1;
            CloudResult result =
                startBigDipperPreanalysis(server, 4, withVad, configuration, "v3", &id, extra);
            return Call{result, join(id)};
        };
    };
    // Unlike the pitch call, this one does send a configuration of -1.
    const auto consonants = [](const ServerInfo& server) {
        int id = -1;
        CloudResult result = startConsonantPreanalysis(server, 4, -1, &id);
        return Call{result, join(id)};
    };
    // A consonant id of -1 means that only the first address is asked. With 6 both are asked, even
    // if the first query fails, and the result is finished only if the consonants are too.
    const auto status = [](int consonantId, bool before) {
        return [=](const ServerInfo& server) {
            bool isFinished = before;
            CloudResult result = getPreanalysisStatus(server, 5, consonantId, &isFinished);
            return Call{result, join(isFinished)};
        };
    };
    // Takes either result function, as both have the same parameters. The text is returned without
    // join, so the expected outputs have no bar at the end.
    const auto annotation = [](auto* function) {
        return [=](const ServerInfo& server) {
            std::string text = "before";
            CloudResult result = function(server, 5, &text);
            return Call{result, text};
        };
    };
    const ArgumentList extra{{"x", "1"}, {"y", "2"}};
    const Answer finished = ok(R"({"is_finished": true})");
    const std::vector<std::string> one{"GET /preanalysis/5"};
    const std::vector<std::string> two{"GET /preanalysis/5", "GET /preanalysis/6"};
    const std::vector<std::string> result{"GET /preanalysis/5/result"};
    check({
        {"pitch",
         pitch(true, 12, &extra),
         {ok(R"({"id": 5})")},
         {"GET /preanalysis/start&file_id=4&baseline=v3&with_vad=1&configuration_id=12&x=1&y=2"},
         0,
         "5|"},
        {"pitch alone",
         pitch(false, -1, nullptr),
         {ok("{}")},
         {"GET /preanalysis/start&file_id=4&baseline=v3&with_vad=0"},
         0,
         "-1|"},
        {"consonants",
         consonants,
         {ok(R"({"id": 6})")},
         {"GET /preanalysis/start&file_id=4&configuration_id=-1&algo=csnt"},
         0,
         "6|"},
        {"pitch is finished", status(-1, false), {finished}, one, 0, "true|"},
        {"both are finished", status(6, false), {finished, finished}, two, 0, "true|"},
        {"consonants are not", status(6, false), {finished, ok("{}")}, two, 0, "false|"},
        {"first query fails", status(6, true), {{500, ""}, finished}, two, 0, "true|"},
        {"second query fails", status(6, false), {finished, {500, ""}}, two, 1, "true|"},
        {"pitch result",
         annotation(getBigDipperPreanalysisResult),
         {ok(R"({"pitch_annotation": "[1]"})")},
         result,
         0,
         "[1]"},
        {"pitch result of another type",
         annotation(getBigDipperPreanalysisResult),
         {ok(R"({"pitch_annotation": [1]})")},
         result,
         4,
         "before"},
        {"consonant result",
         annotation(getConsonantPreanalysisResult),
         {ok(R"({"consonants_activity": "[2]"})")},
         result,
         0,
         "[2]"},
    });
}

TEST(Resources, Separation) {
    const auto start = [](const ServerInfo& server) {
        int id = -1;
        CloudResult result = startExtraction(server, 7, 3, &id);
        return Call{result, join(id)};
    };
    // Status and voice file are read from the same address, so one lambda serves both; they differ
    // in the key they take from the answer.
    const auto read = [](auto* function) {
        return [=](const ServerInfo& server) {
            int value = -1;
            CloudResult result = function(server, 2, &value);
            return Call{result, join(value)};
        };
    };
    const auto cancel = [](const ServerInfo& server) { return Call{cancelExtraction(server, -1), ""}; };
    const std::vector<std::string> separation{"GET /separation/2"};
    // A status sent as a text is no failure: the call succeeds and the value stays -1. After a 500
    // the body is not used for the value either, although it holds a 40.
    check({
        {"start", start, {ok(R"({"id": 2})")}, {"GET /separation&file_id=7&config_id=3"}, 0, "2|"},
        {"status", read(getExtractionStatus), {ok(R"({"status": 40})")}, separation, 0, "40|"},
        {"status as a text", read(getExtractionStatus), {ok(R"({"status": "50"})")}, separation, 0, "-1|"},
        {"status fails", read(getExtractionStatus), {{500, R"({"status": 40})"}}, separation, 1, "-1|"},
        {"result", read(getVoiceFileIndex), {ok(R"({"extracted_file_id": 9})")}, separation, 0, "9|"},
        {"cancel", cancel, {{409, ""}}, {"PUT /separation/-1"}, 1, ""},
    });
}

TEST(Resources, ConfigurationIsSentAsJson) {
    // Three stages: a default configuration sends only the two frequencies, "some" adds a few
    // fields, and "all" sets the rest. A minimum of 0 is still sent, so zero does not count as
    // unset.
    Configuration some;
    some.highQuality = true;
    some.reverbTime = 1.2f;
    some.breathiness = true;
    some.minimumFrequency = 0;
    Configuration all = some;
    // The annotations, segments, vector and patch already hold JSON and go in without quotes. The
    // name is plain text, so it gets quotes and its own quotes are escaped.
    all.voiceActivity = "[1, 2]";
    all.consonantsActivity = "[3]";
    all.pitchAnnotation = "[4]";
    all.rectangleAnnotation = "[5]";
    // Floats are sent with six significant digits: 77.78174 becomes 77.7817 and 1e6 becomes 1e+06,
    // which is still valid JSON.
    all.minimumFrequency = 77.78174f;
    all.maximumFrequency = 1e6f;
    all.processedSegments = "[6]";
    all.panningVector = "[7]";
    all.preferenceName = "my \"best\"";
    all.extraParametersPatch = "{}";
    all.bigDipper = true;
    const std::pair<Configuration, const char*> cases[] = {
        {{}, R"({"minimum_frequency": 100, "maximum_frequency": 1100})"},
        {some, R"({"high_quality": true, "reverb_time": 1.2, "breathiness": 1, "minimum_frequency": 0, )"
               R"("maximum_frequency": 1100})"},
        {all,
         R"({"high_quality": true, "voice_activity": [1, 2], "consonants_activity": [3], )"
         R"("pitch_annotation": [4], "rectangle_annotation": [5], "reverb_time": 1.2, "breathiness": 1, )"
         R"("processed_segments": [6], "minimum_frequency": 77.7817, "maximum_frequency": 1e+06, )"
         R"("panning_vector": [7], "preference_name": "my \"best\"", "extra_parameters_patch": {}, )"
         R"("big_dipper": 1})"},
    };
    for (const auto& [configuration, body] : cases) {
        SCOPED_TRACE(body);
        // One answer for each of the three calls below: the first sets the id, the second has none
        // and must leave 3 in place, and the third fails.
        const TestServer server({ok(R"({"id": 3})"), ok("{}"), {500, "no"}});
        const ServerInfo info = makeServerInfo(server.url());
        int id = -1;
        EXPECT_TRUE(setConfiguration(info, &id, configuration).isSuccess());
        EXPECT_TRUE(setConfiguration(info, &id, configuration).isSuccess());
        EXPECT_EQ(id, 3);
        // Capturing starts only now, so the comparison below covers exactly what the failed call
        // prints.
        testing::internal::CaptureStdout();
        EXPECT_EQ(setConfiguration(info, &id, configuration).kind, CloudResult::HttpError);
        EXPECT_EQ(testing::internal::GetCapturedStdout(),
                  std::string("COULD NOT POST CONFIGURATION: ") + body + "\n");
        EXPECT_EQ(server.requests().front().body, body);
        EXPECT_EQ(summarize(server.requests()).front(), "POST /configuration");
    }
}

TEST(Resources, ConfigurationIsReadBack) {
    const char* const answer =
        R"({"high_quality": true, "voice_activity": "v", "consonants_activity": "c", "pitch_annotation": "p",
            "minimum_frequency": 80.5, "maximum_frequency": 1000, "breathiness": true,
            "processed_segments": "s", "panning_vector": [1], "preference_name": "n"})";
    const TestServer server({ok(answer)});
    Configuration read;
    // These starting values show which fields the answer changes. The maximum stays 5 because 1000
    // has no fraction and is not taken as a float, and the panning vector stays because an array
    // is not a text. An absent reverb time keeps 6, but an absent patch becomes empty. None of
    // this makes the call fail.
    read.maximumFrequency = 5;
    read.reverbTime = 6;
    read.panningVector = "before";
    read.extraParametersPatch = "before";
    const CloudResult result = getConfiguration(makeServerInfo(server.url()), 3, &read);
    EXPECT_TRUE(result.isSuccess());
    EXPECT_EQ(result.message, answer);
    EXPECT_THAT(summarize(server.requests()), ElementsAre("GET /configuration/3"));
    EXPECT_EQ(join(read.highQuality, read.voiceActivity, read.consonantsActivity, read.pitchAnnotation,
                   read.minimumFrequency, read.maximumFrequency, read.reverbTime, read.breathiness,
                   read.processedSegments, read.panningVector, read.preferenceName,
                   read.extraParametersPatch),
              "true|v|c|p|80.5|5|6|true|s|before|n||");
}

} // namespace
} // namespace swk::tarn
