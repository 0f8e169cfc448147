#pragma once

#include "separation/client/CloudResult.h"
#include "separation/client/RequestStop.h"

#include <boost/thread/mutex.hpp>
#include <curl/curl.h>

#include <atomic>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <initializer_list>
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

// The one libcurl handle of the process. All requests share it, so that its connections stay warm between the
// many small queries of a separation; its lock makes them run one after the other.
//
// A request that is stopped or takes too long ends at once, also while the system looks up a name: what
// libcurl still needs for that is left to a thread of its own, and the next request gets a new handle.
class CurlObject {
public:
    // Created on first use, from any thread; throws when that fails.
    static CurlObject& Instance();

    CurlObject(const CurlObject&) = delete;
    CurlObject& operator=(const CurlObject&) = delete;

    CURL* get() const { return handles_->easy.get(); }
    boost::mutex& mutex() { return mutex_; }

    // Whoever waits for the lock or has it is counted: at the end of the process they get a moment to leave.
    void enter() { ++users_; }
    void leave() { --users_; }
    bool isClosing() const { return isClosing_; }

    // The rest is for the thread that holds the lock.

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

    CurlObject();
    ~CurlObject();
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
    std::int64_t maxAnswer_ = kMaxAnswer;
    Clock::time_point begin_;
    Clock::duration timeout_{0};
    std::optional<Clock::time_point> lookupBegin_;
    boost::mutex mutex_;
    std::atomic<int> users_{0};
    std::atomic<bool> isClosing_{false};
};

// The outcome of a transfer on the shared handle, without a message.
CloudResult getErrorCode(CURLcode code);

// What all requests have in common, with the answer going to a text or to an open file. Like the other setup
// functions for the thread that holds the lock.
void setupQueryBasics(const std::string& url, const std::string& userAgent, std::string* response);
void setupQueryBasics(const std::string& url, const std::string& userAgent, std::FILE* file);
// The text must live until the transfer has ended.
void setPostField(const std::string& body);
void setProgressFunction(TransferProgressFunction function, void* user);
// libcurl's write callback for a std::string.
size_t writeOutputToString(const char* data, size_t size, size_t count, void* response);

// Traces what a handle sends and receives on the standard error stream, for debugging by hand. API keys are
// blotted out.
void setupDebug(CURL* handle);

// One request each, on the calling thread, which waits for its turn. The answer is appended to `response`,
// and the whole of that text is the result's message. Certificates are checked, and an encrypted request is
// sent on to encrypted addresses only. An answer beyond its limit is a failed transfer and leaves no text. A
// RequestStop can end the wait.

// No limit to the whole transfer with a time-out of 0 seconds or less.
CloudResult get(const std::string& url, const std::string& userAgent, std::string* response, int timeout);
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
