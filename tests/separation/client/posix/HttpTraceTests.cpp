/*
 * Runs a real transfer with a redirect through libcurl and checks the trace that setupDebug makes
 * it write to stderr. The key must be hidden in the trace but still reach the server.
 */
#include "separation/client/HttpTransport.h"
#include "tests/separation/client/TestServer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace swk::tarn {
namespace {

using testing::HasSubstr;
using testing::Not;

TEST(HttpTrace, HidesTheApiKey) {
    std::string response;
    // The key appears in both requests and in the Location header, so all three places must be
    // masked.
    const TestServer server(
        {{302, "", "/next/?username=me&api_key=secret&format=json"}, {200, "line\nnext"}});
    const std::unique_ptr<CURL, void (*)(CURL*)> handle(curl_easy_init(), curl_easy_cleanup);
    const std::string url = server.url() + "/?username=me&api_key=secret&format=json";
    curl_easy_setopt(handle.get(), CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle.get(), CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle.get(), CURLOPT_WRITEFUNCTION, &writeOutputToString);
    curl_easy_setopt(handle.get(), CURLOPT_WRITEDATA, &response);
    setupDebug(handle.get());
    testing::internal::CaptureStderr();
    const CURLcode code = curl_easy_perform(handle.get());
    const std::string trace = testing::internal::GetCapturedStderr();
    EXPECT_EQ(code, CURLE_OK);
    // Shows that masking affects only the trace: the second request still carries the real key.
    EXPECT_EQ(server.requests().back().target, "/next/?username=me&api_key=secret&format=json");
    EXPECT_THAT(trace, Not(HasSubstr("secret")));
    EXPECT_THAT(trace, HasSubstr("GET /?username=me&api_key=***&format=json HTTP/1.1\\r\\n\nHost: "));
    // "line", a line break and "next" make 9 bytes. The break is shown as an escape and then made,
    // and the last line gets one of its own.
    EXPECT_THAT(trace, HasSubstr("====>> Cloud connection <data>: SERVER <<== Recv POST/Data, 9 bytes\n"
                                 "line\\n\nnext\n"));
}

} // namespace
} // namespace swk::tarn
