/*
 * Drives the transport's requests against small local servers and checks what arrives there as
 * well as the result that comes back. A typical test scripts a TestServer with a list of answers,
 * sends requests to its url, then compares kind, status and message and sometimes the requests the
 * server recorded. Answers are used up in order, so the calls in a test must match its list. Cases
 * that a scripted list does not cover, such as an endless body or a handler that blocks, bring
 * their own httplib server. The last tests deal with process exit and with requests running in
 * parallel.
 */
#include "separation/client/HttpTransport.h"
#include "tests/separation/client/TestServer.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/x509.h>

#include <filesystem>
#include <fstream>
#include <future>

namespace swk::tarn {
namespace {

using testing::HasSubstr;
using testing::Not;

constexpr const char* kAgent = "Tester/1.0";

class HttpTransport : public testing::Test {
protected:
    std::string content() const { return TemporaryFolder::Read(path_); }

    // The order of these members matters: folder_ refers into temporary_ and path_ is built from
    // folder_, so each needs the one before it.
    const TemporaryFolder temporary_;
    const std::filesystem::path& folder_ = temporary_.path;
    const std::filesystem::path path_ = folder_ / "file.bin";
    std::string response_;
};

void expectResult(const CloudResult& result, int kind, long status, const std::string& message) {
    EXPECT_EQ(result.kind, kind);
    EXPECT_EQ(result.status, status);
    EXPECT_EQ(result.message, message);
}

// An absent header yields "none", so a test can expect absence with the same string comparison it
// uses for a value.
std::string headerOf(const Request& request, const std::string& name) {
    const auto header = request.headers.find(name);
    return header == request.headers.end() ? "none" : header->second;
}

TEST_F(HttpTransport, SendsEachRequestInItsForm) {
    std::ofstream(path_) << "sound";
    const std::string file = "[file|file.bin|application/octet-stream]sound";
    struct Case {
        const char* name;
        // Hides the differing parameter lists, so the loop below can run every form of request
        // with just a url and an agent.
        std::function<CloudResult(const std::string& url, const std::string& agent)> send;
        const char *method, *contentType;
        std::string body;
        // False only for put, which is expected to send no User-Agent even when it is given one.
        bool hasAgent = true;
    };
    const Case cases[] = {
        {"get", [&](auto& url, auto& agent) { return get(url, agent, &response_, 30); }, "GET", "none", ""},
        {"getFile",
         [&](auto& url, auto& agent) {
             return getFile(url, agent, (folder_ / "download").string(), nullptr, nullptr);
         },
         "GET", "none", ""},
        {"post", [&](auto& url, auto& agent) { return post(url, agent, "{1}", &response_); }, "POST",
         "application/json", "{1}"},
        {"postFile",
         [&](auto& url, auto& agent) {
             return postFile(url, agent, path_.string(), &response_, nullptr, nullptr);
         },
         "POST", "multipart/form-data", file},
        {"postFile with a field",
         [&](auto& url, auto& agent) {
             return postFile(url, agent, path_.string(), "field", "value", &response_, nullptr, nullptr);
         },
         "POST", "multipart/form-data", "[field||]value" + file},
        {"put", [&](auto& url, auto& agent) { return put(url, agent, "", &response_); }, "PUT",
         "application/x-www-form-urlencoded", "", false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Two answers, one for each send below: the first has a path, a query and an agent, the
        // second an empty agent, which must leave the header out altogether.
        const TestServer server({{200, "{}"}, {200, "{}"}});
        EXPECT_TRUE(c.send(server.url() + "/a?b=%20", kAgent).isSuccess());
        EXPECT_TRUE(c.send(server.url(), "").isSuccess());
        const std::vector<Request> requests = server.requests();
        // Has to stop the test on failure, because both elements are accessed below.
        ASSERT_EQ(requests.size(), 2u);
        const Request& request = requests[0];
        const std::string contentType = headerOf(request, "Content-Type");
        EXPECT_EQ(request.method, c.method);
        EXPECT_EQ(request.target, "/a?b=%20");
        EXPECT_EQ(request.body, c.body);
        // Drops parameters such as the multipart boundary, which differs between requests. Without
        // a semicolon find returns npos, and substr then keeps the whole value.
        EXPECT_EQ(contentType.substr(0, contentType.find(';')), c.contentType);
        EXPECT_EQ(headerOf(request, "User-Agent"), c.hasAgent ? kAgent : "none");
        // No chunked encoding may appear, for uploads either.
        EXPECT_EQ(headerOf(request, "Transfer-Encoding"), "none");
        EXPECT_EQ(headerOf(requests[1], "User-Agent"), "none");
    }
}

TEST_F(HttpTransport, ReportsTheStatusAndTheWholeResponse) {
    // Status and expected kind. 299 and 300 sit on either side of the border between success and
    // error.
    const std::pair<int, int> kinds[] = {{200, 0}, {299, 0}, {300, 1}, {404, 1}, {500, 1}};
    for (const auto& [status, kind] : kinds) {
        SCOPED_TRACE(status);
        const TestServer server({{status, "body"}, {status, "body"}});
        // The body is appended to what the string already holds, and the message is that whole
        // string: "earlier " and "body" give "earlier body".
        std::string response = "earlier ";
        expectResult(get(server.url(), kAgent, &response, 0), kind, status, "earlier body");
        EXPECT_EQ(response, "earlier body");
        // A download carries the body in its message only on an error status, but the file
        // receives it in either case. The same path serves all rounds, so content that stays
        // "body" also shows that an old file is replaced and not extended.
        expectResult(getFile(server.url(), kAgent, path_.string(), nullptr, nullptr), kind, status,
                     kind == 0 ? "" : "body");
        EXPECT_EQ(content(), "body");
    }
}

TEST_F(HttpTransport, ReportsTransfersThatFail) {
    const TestServer server({{200, "half", "", true}, {200, "half", "", true}});
    expectResult(get(server.url(), kAgent, &response_, 0), CloudResult::TransferFailed, 0, "half");
    expectResult(getFile(server.url(), kAgent, path_.string(), nullptr, nullptr), CloudResult::TransferFailed,
                 0, "half");

    // get appends, so the "half" from above would otherwise turn up in the messages expected to be
    // empty.
    response_.clear();
    // The port is bound but nothing ever serves it, so no answer comes and the request has to end
    // by itself.
    httplib::Server silent;
    const int port = silent.bind_to_any_port("127.0.0.1");
    const std::string silentUrl = "http://127.0.0.1:" + std::to_string(port);
    expectResult(get(silentUrl, kAgent, &response_, 1), CloudResult::TransferFailed, 0, "");
    expectResult(get("http://127.0.0.1:1", kAgent, &response_, 0), CloudResult::TransferFailed, 0, "");
    expectResult(postFile(server.url(), kAgent, path_.string() + "x", &response_, nullptr, nullptr),
                 CloudResult::TransferFailed, 0, "");
}

TEST_F(HttpTransport, ReportsFilesThatCannotBeWritten) {
    const TestServer server({{200, "mask"}});
    // The folder "none" does not exist, so the target cannot be opened. The 404 comes from the
    // transport, as the server would have said 200, and the empty request list shows that the file
    // is opened before anything is sent.
    expectResult(getFile(server.url(), kAgent, (folder_ / "none" / "file").string(), nullptr, nullptr),
                 CloudResult::NoTargetFile, 404, "");
    EXPECT_TRUE(server.requests().empty());
    // This device opens normally but fails each write as if the disk were full, which tests the
    // later failure. It is not present on every platform.
    if (std::filesystem::exists("/dev/full")) {
        expectResult(getFile(server.url(), kAgent, "/dev/full", nullptr, nullptr), CloudResult::NoTargetFile,
                     404, "");
    }
}

TEST_F(HttpTransport, FollowsRedirectsButNotInCircles) {
    const TestServer target({{200, "there"}});
    const TestServer server({{302, "", target.url()}});
    expectResult(get(server.url(), kAgent, &response_, 0), CloudResult::Success, 200, "there");
    // Every answer leads back to the same server, so following them gets nowhere and the transport
    // must give up by itself.
    const TestServer circle(std::vector<Answer>(100, {302, "", "/"}));
    EXPECT_EQ(get(circle.url(), kAgent, &response_, 0).kind, CloudResult::TransferFailed);
}

TEST_F(HttpTransport, ProgressReportsAndAborts) {
    struct Progress {
        // Static, so it can serve as a plain callback; the object comes back through the user
        // pointer. Returning 0 lets the transfer go on, and 1 makes it end as Stopped.
        static int report(void* user, double toDownload, double downloaded, double toUpload,
                          double uploaded) {
            auto& progress = *static_cast<Progress*>(user);
            progress.downloaded = downloaded;
            progress.uploaded = uploaded;
            return progress.answer;
        }
        int answer = 0;
        double downloaded = 0;
        double uploaded = 0;
    };
    const std::string large(200000, 'x');
    std::ofstream(path_) << large;
    const std::string download = (folder_ / "download").string();
    const TestServer server({{200, ""}, {200, large}, {200, large}, {200, large}});
    Progress progress;
    EXPECT_TRUE(
        postFile(server.url(), kAgent, path_.string(), &response_, Progress::report, &progress).isSuccess());
    // The multipart framing counts as uploaded too, so the total exceeds the 200000 bytes of the
    // file. A download has no such extra and must match exactly.
    EXPECT_GT(progress.uploaded, large.size());
    EXPECT_TRUE(getFile(server.url(), kAgent, download, Progress::report, &progress).isSuccess());
    EXPECT_EQ(progress.downloaded, large.size());

    progress.answer = 1;
    expectResult(getFile(server.url(), kAgent, download, Progress::report, &progress), CloudResult::Stopped,
                 0, "");
    EXPECT_EQ(postFile(server.url(), kAgent, path_.string(), &response_, Progress::report, &progress).kind,
              CloudResult::Stopped);
}

// With a certificate that nobody knows.
std::unique_ptr<TestServer> makeEncryptedServer(std::vector<Answer> answers) {
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
    // Valid from an hour ago until an hour ahead, so the dates give no reason to refuse it.
    // Signing comes last because the signature covers the fields set before.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
    X509_set_pubkey(certificate.get(), key.get());
    EXPECT_GT(X509_sign(certificate.get(), key.get(), EVP_sha256()), 0);
    return std::make_unique<TestServer>(std::make_unique<httplib::SSLServer>(certificate.get(), key.get()),
                                        "https", std::move(answers));
}

TEST_F(HttpTransport, RefusesUnknownCertificates) {
    const auto server = makeEncryptedServer({{200, "{}"}});
    expectResult(get(server->url(), kAgent, &response_, 0), CloudResult::TransferFailed, 0, "");
    EXPECT_TRUE(server->requests().empty());
}

TEST_F(HttpTransport, StaysEncrypted) {
    const TestServer plain({{200, "listening in"}});
    // The first request uses up only the redirect to the plain server. The second gets the
    // redirect within the encrypted server and then the final answer.
    const auto server = makeEncryptedServer({{302, "", plain.url()}, {302, "", "/there"}, {200, "there"}});
    CurlUse use;
    CurlObject& curl = use.get();
    const auto request = [&] {
        curl.reset();
        setupQueryBasics(curl, server->url(), kAgent, &response_);
        // Certificate checks are off for this test server alone, so the connection succeeds and
        // the redirect decides the result. Both options follow reset and setup, so that neither
        // can undo them.
        curl.setOption(CURLOPT_SSL_VERIFYPEER, 0L);
        curl.setOption(CURLOPT_SSL_VERIFYHOST, 0L);
        return curl.performQuery();
    };
    expectResult(request(), CloudResult::UnsafeRedirect, 0, "");
    EXPECT_TRUE(plain.requests().empty());
    EXPECT_TRUE(request().isSuccess());
    EXPECT_EQ(response_, "there");
}

TEST_F(HttpTransport, EndsAnswersWithoutEnd) {
    auto endless = std::make_unique<httplib::Server>();
    endless->Get("/endless", [](const httplib::Request&, httplib::Response& response) {
        // The provider never marks the body as done, so 64 KiB pieces keep coming until the client
        // hangs up.
        response.set_chunked_content_provider("text/plain", [](size_t, httplib::DataSink& sink) {
            const std::string piece(1 << 16, 'x');
            return sink.write(piece.data(), piece.size());
        });
    });
    const TestServer server(std::move(endless), "http", {});
    const std::string url = server.url() + "/endless";
    expectResult(get(url, kAgent, &response_, 0), CloudResult::UnexpectedAnswer, 0, "");
    EXPECT_EQ(response_, "");
    EXPECT_EQ(getFile(url, kAgent, path_.string(), nullptr, nullptr, 1000000).kind,
              CloudResult::UnexpectedAnswer);
    // The limit passed above is 1000000 bytes. Allowing ten times that proves the transfer was cut
    // off without fixing the exact point.
    EXPECT_LT(std::filesystem::file_size(path_), 10000000u);
}

// Answers only when it ends.
struct SilentServer {
    SilentServer()
        : server(
              [this] {
                  auto silent = std::make_unique<httplib::Server>();
                  silent->Get("/silent", [this](const httplib::Request&, httplib::Response&) {
                      ++requests;
                      isOver.get_future().wait();
                  });
                  return silent;
              }(),
              "http", {}) {}
    ~SilentServer() { isOver.set_value(); }

    std::atomic<int> requests{0};
    std::promise<void> isOver;
    TestServer server;
};

TEST_F(HttpTransport, GivesUpWhenNoByteMoves) {
    const SilentServer silent;
    StopCounter limits;
    limits.maxSilence = std::chrono::milliseconds(1000);
    // getOnce takes no limits as an argument; they reach it through this scope, which therefore
    // has to outlive both calls.
    const RequestStop scope(limits);
    // What may have arrived is not sent again.
    expectResult(getOnce(silent.server.url() + "/silent", kAgent, &response_), CloudResult::AnswerLost, 0,
                 "");
    // A refused connection cannot have delivered anything, so this is a plain failure and not a
    // lost answer.
    expectResult(getOnce("http://127.0.0.1:1", kAgent, &response_), CloudResult::TransferFailed, 0, "");
}

// As a thread does that nobody waits for, while the host takes its time to exit.
void RequestAfterTheEnd() {
    static const auto request = [] {
        std::string response;
        get("http://127.0.0.1:1", kAgent, &response, 0);
    };
    // This runs after the end of all that the first request makes.
    std::atexit([] {
        try {
            request();
        } catch (const std::runtime_error&) {
            std::_Exit(0);
        }
    });
    request();
    std::exit(1);
}

TEST(HttpTransportDeathTest, RefusesRequestsAtTheEndOfTheProcess) {
    // This style runs the test program anew for the child, so no earlier test has made a request
    // there. Otherwise statics created before the handler was registered would still be alive when
    // it runs.
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(RequestAfterTheEnd(), testing::ExitedWithCode(0), "");
}

TEST(HttpTransportThreads, RequestsDoNotWaitForEachOther) {
    const SilentServer silent;
    StopCounter stops;
    std::thread waiting([&] {
        const RequestStop scope(stops);
        std::string response;
        EXPECT_EQ(get(silent.server.url() + "/silent", kAgent, &response, 0).kind, CloudResult::Stopped);
    });
    // Waits until the handler has counted the request, so that one request is certainly pending
    // while the others run.
    while (silent.requests == 0)
        std::this_thread::yield();
    const TestServer server(std::vector<Answer>(40, {200, "body"}));
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int j = 0; j < 10; ++j) {
                std::string response;
                EXPECT_EQ(get(server.url(), kAgent, &response, 0).message, "body");
            }
        });
    }
    // These joins return only if the 40 requests, 4 threads with 10 each, finish while the first
    // one is still blocked.
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(server.requests().size(), 40u);
    // Must come before the join, as the waiting request has no other way to end: the silent server
    // answers only when it is destroyed, after this test body.
    stops.isCancelled = true;
    waiting.join();
}

} // namespace
} // namespace swk::tarn
