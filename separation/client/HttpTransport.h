#pragma once

#include "separation/client/CloudResult.h"
#include "separation/client/RequestStop.h"

#include <curl/curl.h>

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <initializer_list>
#include <list>
#include <memory>
#include <optional>
#include <string>

namespace swk::tarn {

// Called again and again on the requesting thread while a transfer runs, with bytes; any answer but 0 aborts
// the transfer. It must not start another request.
using TransferProgressFunction = int (*)(void* user, double toDownload, double downloaded, double toUpload,
                                         double uploaded);

// What the service may answer at most, in bytes: a text, and what a recording's mask may have beyond the size
// of the recording.
constexpr std::int64_t kMaxAnswer = 64'000'000;

// A libcurl handle for one request at a time.
//
// A request that is stopped or takes too long ends at once, also while the system looks up a name: what
// libcurl still needs for that is left to a thread of its own, and the next request gets a new handle.
class CurlObject {
public:
    CurlObject() : handles_(std::make_shared<Handles>()) {}
    CurlObject(const CurlObject&) = delete;
    CurlObject& operator=(const CurlObject&) = delete;

    CURL* get() const { return handles_->easy.get(); }

    // Forgets all options, and frees what was kept for them.
    void reset();
    CloudResult performQuery();

    // Throws when libcurl refuses the option.
    template <class T>
    void setOption(CURLoption option, T value) {
        check(curl_easy_setopt(get(), option, value));
    }
    // Replaces all header lines set so far; an empty line is left out.
    void setHeaders(std::initializer_list<std::string> lines);
    // May be null.
    void setProgressFunction(TransferProgressFunction function, void* user);
    // For the whole request, in seconds; none with 0.
    void setTimeout(int seconds) { timeout_ = std::chrono::seconds(seconds); }
    void setMaxAnswer(std::int64_t bytes) { maxAnswer_ = bytes; }

private:
    using Clock = RequestStop::Clock;

    static void check(CURLcode code);
    static int reportProgress(void* self, curl_off_t toDownload, curl_off_t downloaded, curl_off_t toUpload,
                              curl_off_t uploaded);
    static int beginLookup(void* resolver, void* reserved, void* self);
    static int endLookup(void* self, curl_socket_t socket, curlsocktype purpose);

    CURLcode transfer();
    void lookForEnd();
    void leaveLookup();

    template <auto Free>
    struct Freed {
        template <class T>
        void operator()(T* object) const {
            Free(object);
        }
    };

    // What libcurl uses until a transfer has ended.
    struct Handles {
        Handles();
        ~Handles() { curl_multi_remove_handle(multi.get(), easy.get()); }

        // Keeps the connections.
        std::unique_ptr<CURLM, Freed<curl_multi_cleanup>> multi;
        std::unique_ptr<curl_slist, Freed<curl_slist_free_all>> headers;
        std::unique_ptr<CURL, Freed<curl_easy_cleanup>> easy;
    };

    std::shared_ptr<Handles> handles_;
    TransferProgressFunction progress_ = nullptr;
    void* progressUser_ = nullptr;
    // Why the transfer ends before it is complete.
    CURLcode end_ = CURLE_OK;
    std::int64_t downloaded_ = 0;
    std::int64_t transferred_ = 0;
    std::int64_t maxAnswer_ = kMaxAnswer;
    Clock::time_point begin_;
    Clock::time_point lastByte_;
    Clock::duration timeout_{0};
    std::optional<Clock::time_point> lookupBegin_;
};

// A CurlObject for the length of one request. Requests at the same time have one each, so that none waits for
// another; it then goes to the next request, for which its connections are still warm. Any thread. Throws
// when libcurl cannot start, and at the end of the process.
class CurlUse {
public:
    CurlUse();
    ~CurlUse();
    CurlUse(const CurlUse&) = delete;
    CurlUse& operator=(const CurlUse&) = delete;

    CurlObject& get() { return curl_.front(); }

private:
    // The end of the process waits a moment while there is one.
    struct Counted {
        Counted();
        ~Counted();
    };

    const Counted counted_;
    // It moves between lists without a new allocation.
    std::list<CurlObject> curl_;
};

// The outcome of a transfer, without a message.
CloudResult getErrorCode(const CurlObject& curl, CURLcode code);

// What all requests have in common, with the answer going to a text or to an open file.
void setupQueryBasics(CurlObject& curl, const std::string& url, const std::string& userAgent,
                      std::string* response);
void setupQueryBasics(CurlObject& curl, const std::string& url, const std::string& userAgent,
                      std::FILE* file);
// The text must live until the transfer has ended.
void setPostField(CurlObject& curl, const std::string& body);
// libcurl's write callback for a std::string.
size_t writeOutputToString(const char* data, size_t size, size_t count, void* response);

// Traces what a handle sends and receives on the standard error stream, for debugging by hand. API keys are
// blotted out.
void setupDebug(CURL* handle);

// One request each, on the calling thread. The answer is appended to `response`, and the whole of that text
// is the result's message. Certificates are checked, and an encrypted request is sent on to encrypted
// addresses only. An answer beyond its limit is an unexpected one and leaves no text. A request in which no
// byte moves for too long is a failed transfer; RequestStop says how long that is, and can end the wait.

// No limit to the whole transfer with a time-out of 0 seconds or less.
CloudResult get(const std::string& url, const std::string& userAgent, std::string* response, int timeout);
// For what must not happen twice: it is sent once, and when nobody can tell whether it has arrived, the kind
// is AnswerLost.
CloudResult getOnce(const std::string& url, const std::string& userAgent, std::string* response);
// Writes the answer into a file, replacing its content. The file stays whatever happens; after an error it
// holds the service's explanation, which is then also the message. `progress` may be null.
CloudResult getFile(const std::string& url, const std::string& userAgent, const std::string& path,
                    TransferProgressFunction progress, void* user, std::int64_t maxAnswer = kMaxAnswer);
CloudResult post(const std::string& url, const std::string& userAgent, const std::string& json,
                 std::string* response);
// Uploads a file as the form part "file", the second form after one text part.
CloudResult postFile(const std::string& url, const std::string& userAgent, const std::string& path,
                     std::string* response, TransferProgressFunction progress, void* user);
CloudResult postFile(const std::string& url, const std::string& userAgent, const std::string& path,
                     const std::string& fieldName, const std::string& fieldValue, std::string* response,
                     TransferProgressFunction progress, void* user);
// Limited to 5 seconds, and sent without a User-Agent line.
CloudResult put(const std::string& url, const std::string& userAgent, const std::string& body,
                std::string* response);

} // namespace swk::tarn
