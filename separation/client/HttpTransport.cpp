#include "separation/client/HttpTransport.h"

#include "core/system/Thread.h"

#include <atomic>
#include <exception>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <mutex>
#include <new>
#include <stdexcept>
#include <thread>

namespace swk::tarn {
namespace {

constexpr long kConnectTimeout = 5;
// A little less than libcurl's own limit: once that is reached, libcurl waits until the look-up returns.
constexpr std::chrono::milliseconds kLookupTimeout(4500);
constexpr int kPutTimeout = 5;
constexpr long kMaxRedirects = 30;
constexpr std::chrono::milliseconds kLeaveInterval(5);
// How often a transfer looks out for its end.
constexpr int kLookInterval = 20;
// What a request may still take when the process ends.
constexpr std::chrono::milliseconds kLastPatience(500);

// The handles that no request uses.
struct CurlPool {
    // libcurl starts with the first one, and so ends after the pool.
    CurlPool() { idle.emplace_back(); }
    ~CurlPool();

    std::mutex mutex;
    std::list<CurlObject> idle;
    // These two outlive the pool. A user counts itself before it looks whether the pool is closing, and the
    // pool says so before it counts: one of them sees the other.
    static inline std::atomic<int> users{0};
    static inline std::atomic<bool> isClosing{false};
};

// At the end of the process a request may still be under way on a thread of its own. It has to leave before
// the libraries that it uses are torn down. Where the system has ended that thread already, nobody will.
CurlPool::~CurlPool() {
    isClosing = true;
    const auto end = RequestStop::Clock::now() + 2 * kLastPatience;
    while (users > 0 && RequestStop::Clock::now() < end)
        std::this_thread::sleep_for(kLeaveInterval);
    if (users > 0) new std::list<CurlObject>(std::move(idle));
}

CurlPool& getPool() {
    static CurlPool pool;
    return pool;
}

// `transfer` sets the options, performs the transfer and fills the result.
void performRequest(CloudResult& result, long exceptionStatus,
                    const std::function<void(CurlObject& curl)>& transfer) {
    CurlUse use;
    try {
        transfer(use.get());
    } catch (const std::exception&) {
        result.kind = CloudResult::Exception;
        result.status = exceptionStatus;
    }
}

// A request whose answer goes to a text.
CloudResult performTextRequest(std::string* response,
                               const std::function<CloudResult(CurlObject& curl)>& transfer) {
    CloudResult result;
    performRequest(result, 499, [&](CurlObject& curl) {
        result = transfer(curl);
        if (response->size() > static_cast<size_t>(kMaxAnswer)) std::string().swap(*response);
        result.message = *response;
    });
    return result;
}

std::string userAgentLine(const std::string& userAgent) {
    return userAgent.empty() ? std::string() : "User-Agent: " + userAgent;
}

// The account's key is part of each address, so nothing that was encrypted is sent on in the clear.
void limitRedirects(CurlObject& curl, const std::string& url) {
    const std::string protocol = url.substr(0, url.find(':'));
    const bool isEncrypted = curl_strequal(protocol.c_str(), "https") != 0;
    const char* const protocols = isEncrypted ? "https" : "http,https";
    if (curl_easy_setopt(curl.get(), CURLOPT_REDIR_PROTOCOLS_STR, protocols) == CURLE_OK) return;
    // The system's libcurl may be older than the one that this was built with.
    constexpr auto kOlderOption = static_cast<CURLoption>(CURLOPTTYPE_LONG + 182);
    curl.setOption(kOlderOption,
                   static_cast<long>(isEncrypted ? CURLPROTO_HTTPS : CURLPROTO_HTTP | CURLPROTO_HTTPS));
}

void setupCommonOptions(CurlObject& curl, const std::string& url, const std::string& userAgent) {
    curl.setHeaders({userAgentLine(userAgent)});
    curl.setOption(CURLOPT_URL, url.c_str());
    curl.setOption(CURLOPT_FOLLOWLOCATION, 1L);
    curl.setOption(CURLOPT_MAXREDIRS, kMaxRedirects);
    limitRedirects(curl, url);
    curl.setOption(CURLOPT_CONNECTTIMEOUT, kConnectTimeout);
    // OpenSSL does not know by itself where Windows keeps the certificates that it trusts.
    curl.setOption(CURLOPT_SSL_OPTIONS, CURLSSLOPT_NATIVE_CA);
}

using FilePointer = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// The explanation that a failed download left in its file.
void readErrorBody(const std::string& path, CloudResult& result) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    if (!error && size > static_cast<std::uintmax_t>(kMaxAnswer)) return;
    std::ifstream file(path);
    if (file) {
        result.message.assign(std::istreambuf_iterator<char>(file), {});
        return;
    }
    result = {"Couldn't reach the server", CloudResult::HttpError, 404};
}

struct TextPart {
    const std::string& name;
    const std::string& value;
};

CloudResult postForm(const std::string& url, const std::string& userAgent, const TextPart* text,
                     const std::string& path, std::string* response, TransferProgressFunction progress,
                     void* user) {
    return performTextRequest(response, [&](CurlObject& curl) {
        setupQueryBasics(curl, url, userAgent, response);
        const std::unique_ptr<curl_mime, void (*)(curl_mime*)> form(curl_mime_init(curl.get()),
                                                                    curl_mime_free);
        const auto addPart = [&](const char* name) {
            curl_mimepart* const part = form ? curl_mime_addpart(form.get()) : nullptr;
            if (!part || curl_mime_name(part, name) != CURLE_OK) throw std::bad_alloc();
            return part;
        };
        if (text) {
            const CURLcode code =
                curl_mime_data(addPart(text->name.c_str()), text->value.data(), text->value.size());
            if (code != CURLE_OK) return getErrorCode(curl, code);
        }
        const CURLcode code = curl_mime_filedata(addPart("file"), path.c_str());
        if (code != CURLE_OK) return getErrorCode(curl, code);
        curl.setOption(CURLOPT_MIMEPOST, form.get());
        if (progress) curl.setProgressFunction(progress, user);
        return curl.performQuery();
    });
}

} // namespace

CurlObject::Handles::Handles() : easy(curl_easy_init()) {
    multi.reset(curl_multi_init());
    if (!easy || !multi) throw std::runtime_error("libcurl cannot start");
}

CurlUse::Counted::Counted() { ++CurlPool::users; }
CurlUse::Counted::~Counted() { --CurlPool::users; }

CurlUse::CurlUse() {
    if (CurlPool::isClosing) throw std::runtime_error("the process ends");
    CurlPool& pool = getPool();
    const std::lock_guard lock(pool.mutex);
    if (pool.idle.empty()) pool.idle.emplace_back();
    curl_.splice(curl_.begin(), pool.idle, pool.idle.begin());
    curl_.front().reset();
}

CurlUse::~CurlUse() {
    curl_.front().reset();
    if (CurlPool::isClosing) return;
    CurlPool& pool = getPool();
    const std::lock_guard lock(pool.mutex);
    pool.idle.splice(pool.idle.begin(), curl_);
}

void CurlObject::check(CURLcode code) {
    if (code != CURLE_OK) throw std::runtime_error(curl_easy_strerror(code));
}

void CurlObject::reset() {
    curl_easy_reset(get());
    handles_->headers.reset();
    progress_ = nullptr;
    progressUser_ = nullptr;
    end_ = CURLE_OK;
    downloaded_ = transferred_ = 0;
    maxAnswer_ = kMaxAnswer;
    begin_ = lastByte_ = Clock::now();
    timeout_ = {};
    lookupBegin_.reset();
}

CloudResult CurlObject::performQuery() {
    setOption(CURLOPT_NOPROGRESS, 0L);
    setOption(CURLOPT_XFERINFODATA, this);
    setOption(CURLOPT_XFERINFOFUNCTION, &reportProgress);
    setOption(CURLOPT_RESOLVER_START_DATA, this);
    setOption(CURLOPT_RESOLVER_START_FUNCTION, &beginLookup);
    setOption(CURLOPT_SOCKOPTDATA, this);
    setOption(CURLOPT_SOCKOPTFUNCTION, &endLookup);
    return getErrorCode(*this, transfer());
}

CURLcode CurlObject::transfer() {
    lookForEnd();
    CURLM* const multi = handles_->multi.get();
    if (end_ != CURLE_OK) return end_;
    if (curl_multi_add_handle(multi, get()) != CURLM_OK) return CURLE_FAILED_INIT;
    for (int running = 1; running > 0; lookForEnd()) {
        if (end_ != CURLE_OK && lookupBegin_) {
            leaveLookup();
            return end_;
        }
        if (curl_multi_perform(multi, &running) != CURLM_OK) break;
        if (running > 0) curl_multi_poll(multi, nullptr, 0, kLookInterval, nullptr);
    }
    int left = 0;
    const CURLMsg* const message = curl_multi_info_read(multi, &left);
    const CURLcode code = message ? message->data.result : CURLE_FAILED_INIT;
    curl_multi_remove_handle(multi, get());
    return end_ == CURLE_OK ? code : end_;
}

// Finds out whether the transfer should end before it is complete.
void CurlObject::lookForEnd() {
    if (end_ != CURLE_OK) return;
    const auto now = Clock::now();
    if (RequestStop::isDue(begin_) || (CurlPool::isClosing && now - begin_ >= kLastPatience)) {
        end_ = CURLE_ABORTED_BY_CALLBACK;
    } else if (downloaded_ > maxAnswer_) {
        end_ = CURLE_FILESIZE_EXCEEDED;
    } else if ((timeout_.count() > 0 && now - begin_ >= timeout_) ||
               now - lastByte_ >= RequestStop::getMaxSilence() ||
               (lookupBegin_ && now - *lookupBegin_ >= kLookupTimeout)) {
        end_ = CURLE_OPERATION_TIMEDOUT;
    }
}

// libcurl lets go of a transfer only when its look-up has returned.
void CurlObject::leaveLookup() {
    // The rest belongs to the request.
    curl_easy_setopt(get(), CURLOPT_NOPROGRESS, 1L);
    curl_easy_setopt(get(), CURLOPT_MIMEPOST, nullptr);
    auto fresh = std::make_shared<Handles>();
    // The thread has nothing to do but to destroy the old ones.
    Brisk::System::RunDetached([old = std::exchange(handles_, std::move(fresh))] {});
}

void CurlObject::setHeaders(std::initializer_list<std::string> lines) {
    decltype(handles_->headers) headers;
    for (const std::string& line : lines) {
        if (line.empty()) continue;
        curl_slist* const longer = curl_slist_append(headers.get(), line.c_str());
        if (!longer) throw std::bad_alloc();
        headers.release();
        headers.reset(longer);
    }
    setOption(CURLOPT_HTTPHEADER, headers.get());
    handles_->headers = std::move(headers);
}

void CurlObject::setProgressFunction(TransferProgressFunction function, void* user) {
    progress_ = function;
    progressUser_ = user;
}

int CurlObject::reportProgress(void* self, curl_off_t toDownload, curl_off_t downloaded, curl_off_t toUpload,
                               curl_off_t uploaded) {
    auto& curl = *static_cast<CurlObject*>(self);
    curl.downloaded_ = downloaded;
    if (std::exchange(curl.transferred_, downloaded + uploaded) != downloaded + uploaded)
        curl.lastByte_ = Clock::now();
    if (curl.progress_ && curl.end_ == CURLE_OK &&
        curl.progress_(curl.progressUser_, static_cast<double>(toDownload), static_cast<double>(downloaded),
                       static_cast<double>(toUpload), static_cast<double>(uploaded)) != 0) {
        curl.end_ = CURLE_ABORTED_BY_CALLBACK;
    }
    curl.lookForEnd();
    // Told to end during a look-up, libcurl would wait for it.
    return curl.end_ == CURLE_OK || curl.lookupBegin_ ? 0 : -1;
}

int CurlObject::beginLookup(void*, void*, void* self) {
    static_cast<CurlObject*>(self)->lookupBegin_ = Clock::now();
    return 0;
}

// A socket is for an address that was found.
int CurlObject::endLookup(void* self, curl_socket_t, curlsocktype) {
    static_cast<CurlObject*>(self)->lookupBegin_.reset();
    return CURL_SOCKOPT_OK;
}

CloudResult getErrorCode(const CurlObject& curl, CURLcode code) {
    if (code == CURLE_ABORTED_BY_CALLBACK) return {{}, CloudResult::Stopped, 0};
    if (code == CURLE_WRITE_ERROR) return {{}, CloudResult::NoTargetFile, 404};
    if (code == CURLE_FILESIZE_EXCEEDED) return {{}, CloudResult::UnexpectedAnswer, 0};
    long status = 0;
    if (code == CURLE_UNSUPPORTED_PROTOCOL &&
        curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status) == CURLE_OK && status / 100 == 3) {
        return {{}, CloudResult::UnsafeRedirect, 0};
    }
    if (code != CURLE_OK || curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status) != CURLE_OK) {
        return {{}, CloudResult::TransferFailed, 0};
    }
    return {{}, status / 100 == 2 ? CloudResult::Success : CloudResult::HttpError, status};
}

void setupQueryBasics(CurlObject& curl, const std::string& url, const std::string& userAgent,
                      std::string* response) {
    setupCommonOptions(curl, url, userAgent);
    curl.setOption(CURLOPT_WRITEDATA, response);
    curl.setOption(CURLOPT_WRITEFUNCTION, &writeOutputToString);
}

void setupQueryBasics(CurlObject& curl, const std::string& url, const std::string& userAgent,
                      std::FILE* file) {
    setupCommonOptions(curl, url, userAgent);
    curl.setOption(CURLOPT_WRITEDATA, file);
}

void setPostField(CurlObject& curl, const std::string& body) {
    curl.setOption(CURLOPT_POSTFIELDS, body.c_str());
}

size_t writeOutputToString(const char* data, size_t size, size_t count, void* response) {
    try {
        static_cast<std::string*>(response)->append(data, size * count);
        return size * count;
    } catch (const std::exception&) {
        // Nothing may be thrown through libcurl; an answer short of the count ends the transfer.
        return 0;
    }
}

CloudResult get(const std::string& url, const std::string& userAgent, std::string* response, int timeout) {
    return performTextRequest(response, [&](CurlObject& curl) {
        setupQueryBasics(curl, url, userAgent, response);
        if (timeout > 0) curl.setTimeout(timeout);
        return curl.performQuery();
    });
}

CloudResult getOnce(const std::string& url, const std::string& userAgent, std::string* response) {
    return performTextRequest(response, [&](CurlObject& curl) {
        setupQueryBasics(curl, url, userAgent, response);
        // On a connection that was used before and turns out to be closed, libcurl would send it again.
        curl.setOption(CURLOPT_FRESH_CONNECT, 1L);
        CloudResult result = curl.performQuery();
        long sentBytes = 0;
        if (result.kind == CloudResult::TransferFailed &&
            curl_easy_getinfo(curl.get(), CURLINFO_REQUEST_SIZE, &sentBytes) == CURLE_OK && sentBytes > 0) {
            result.kind = CloudResult::AnswerLost;
        }
        // A gateway may fail after the service has begun. Only 503 says that nothing has.
        if (result.kind == CloudResult::HttpError && result.status >= 500 && result.status != 503)
            result.kind = CloudResult::AnswerLost;
        return result;
    });
}

CloudResult getFile(const std::string& url, const std::string& userAgent, const std::string& path,
                    TransferProgressFunction progress, void* user, std::int64_t maxAnswer) {
    CloudResult result;
    performRequest(result, 404, [&](CurlObject& curl) {
        FilePointer file(std::fopen(path.c_str(), "wb"), std::fclose);
        if (!file) {
            result = {{}, CloudResult::NoTargetFile, 404};
            return;
        }
        setupQueryBasics(curl, url, userAgent, file.get());
        curl.setMaxAnswer(maxAnswer);
        if (progress) curl.setProgressFunction(progress, user);
        result = curl.performQuery();
        const bool isStored = std::fclose(file.release()) == 0;
        if (result.isSuccess() && !isStored) {
            result = getErrorCode(curl, CURLE_WRITE_ERROR);
        } else if (!result.isSuccess() && result.kind != CloudResult::Stopped &&
                   result.kind != CloudResult::NoTargetFile) {
            readErrorBody(path, result);
        }
    });
    return result;
}

CloudResult post(const std::string& url, const std::string& userAgent, const std::string& json,
                 std::string* response) {
    return performTextRequest(response, [&](CurlObject& curl) {
        setupQueryBasics(curl, url, userAgent, response);
        setPostField(curl, json);
        curl.setHeaders({"Content-Type: application/json", userAgentLine(userAgent)});
        return curl.performQuery();
    });
}

CloudResult postFile(const std::string& url, const std::string& userAgent, const std::string& path,
                     std::string* response, TransferProgressFunction progress, void* user) {
    return postForm(url, userAgent, nullptr, path, response, progress, user);
}

CloudResult postFile(const std::string& url, const std::string& userAgent, const std::string& path,
                     const std::string& fieldName, const std::string& fieldValue, std::string* response,
                     TransferProgressFunction progress, void* user) {
    const TextPart text{fieldName, fieldValue};
    return postForm(url, userAgent, &text, path, response, progress, user);
}

CloudResult put(const std::string& url, const std::string& userAgent, const std::string& body,
                std::string* response) {
    return performTextRequest(response, [&](CurlObject& curl) {
        curl.setTimeout(kPutTimeout);
        curl.setOption(CURLOPT_CUSTOMREQUEST, "PUT");
        setupQueryBasics(curl, url, userAgent, response);
        setPostField(curl, body);
        // A header without a value keeps libcurl from sending one of its own.
        curl.setHeaders({"Transfer-Encoding:"});
        return curl.performQuery();
    });
}

} // namespace swk::tarn
