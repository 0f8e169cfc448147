#include "separation/client/HttpTransport.h"

#include <boost/thread/lock_types.hpp>

#include <chrono>
#include <exception>
#include <fstream>
#include <functional>
#include <iterator>
#include <new>
#include <stdexcept>
#include <thread>

namespace swk::tarn {
namespace {

constexpr long kConnectTimeout = 5;
constexpr long kPutTimeout = 5;
constexpr long kMaxRedirects = 30;
constexpr std::chrono::milliseconds kTurnInterval(5);

// The shared handle for the length of one request.
class CurlUse {
public:
    // Waits for its turn, unless a stop makes the request pointless.
    CurlUse() : curl_(CurlObject::Instance()), lock_(curl_.mutex(), boost::defer_lock) {
        const auto begin = RequestStop::Clock::now();
        while (!lock_.try_lock()) {
            if (RequestStop::isDue(begin)) return;
            std::this_thread::sleep_for(kTurnInterval);
        }
        curl_.reset();
    }
    ~CurlUse() {
        if (hasTurn()) curl_.reset();
    }
    CurlUse(const CurlUse&) = delete;
    CurlUse& operator=(const CurlUse&) = delete;

    bool hasTurn() const { return lock_.owns_lock(); }
    CurlObject& get() const { return curl_; }

private:
    CurlObject& curl_;
    boost::unique_lock<boost::mutex> lock_;
};

// `transfer` sets the options, performs the transfer and fills the result.
void performRequest(CloudResult& result, long exceptionStatus,
                    const std::function<void(CurlObject& curl)>& transfer) {
    const CurlUse use;
    if (!use.hasTurn()) {
        result.kind = CloudResult::Stopped;
        return;
    }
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
        result.message = *response;
    });
    return result;
}

std::string userAgentLine(const std::string& userAgent) {
    return userAgent.empty() ? std::string() : "User-Agent: " + userAgent;
}

void setupCommonOptions(const std::string& url, const std::string& userAgent) {
    CurlObject& curl = CurlObject::Instance();
    curl.setHeaders({userAgentLine(userAgent)});
    curl.setOption(CURLOPT_URL, url.c_str());
    curl.setOption(CURLOPT_FOLLOWLOCATION, 1L);
    // An endless chain of redirects would keep every other request waiting, the one that stops it included.
    curl.setOption(CURLOPT_MAXREDIRS, kMaxRedirects);
    curl.setOption(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl.setOption(CURLOPT_CONNECTTIMEOUT, kConnectTimeout);
    // OpenSSL does not know by itself where Windows keeps the certificates that it trusts.
    curl.setOption(CURLOPT_SSL_OPTIONS, CURLSSLOPT_NATIVE_CA);
}

using FilePointer = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// The explanation that a failed download left in its file.
void readErrorBody(const std::string& path, CloudResult& result) {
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
        setupQueryBasics(url, userAgent, response);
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
            if (code != CURLE_OK) return getErrorCode(code);
        }
        const CURLcode code = curl_mime_filedata(addPart("file"), path.c_str());
        if (code != CURLE_OK) return getErrorCode(code);
        curl.setOption(CURLOPT_MIMEPOST, form.get());
        if (progress) setProgressFunction(progress, user);
        return curl.performQuery();
    });
}

} // namespace

CurlObject& CurlObject::Instance() {
    static CurlObject instance;
    return instance;
}

CurlObject::CurlObject() : handle_(curl_easy_init()) {
    if (!handle_) throw std::runtime_error("libcurl cannot start");
}

void CurlObject::check(CURLcode code) {
    if (code != CURLE_OK) throw std::runtime_error(curl_easy_strerror(code));
}

void CurlObject::reset() {
    curl_easy_reset(get());
    headers_.reset();
    progress_ = nullptr;
    progressUser_ = nullptr;
    begin_ = RequestStop::Clock::now();
}

CloudResult CurlObject::performQuery() {
    setOption(CURLOPT_NOPROGRESS, 0L);
    setOption(CURLOPT_XFERINFODATA, this);
    setOption(CURLOPT_XFERINFOFUNCTION, &reportProgress);
    return getErrorCode(curl_easy_perform(get()));
}

void CurlObject::setHeaders(std::initializer_list<std::string> lines) {
    decltype(headers_) headers;
    for (const std::string& line : lines) {
        if (line.empty()) continue;
        curl_slist* const longer = curl_slist_append(headers.get(), line.c_str());
        if (!longer) throw std::bad_alloc();
        headers.release();
        headers.reset(longer);
    }
    setOption(CURLOPT_HTTPHEADER, headers.get());
    headers_ = std::move(headers);
}

void CurlObject::setProgressFunction(TransferProgressFunction function, void* user) {
    progress_ = function;
    progressUser_ = user;
}

int CurlObject::reportProgress(void* self, curl_off_t toDownload, curl_off_t downloaded, curl_off_t toUpload,
                               curl_off_t uploaded) {
    const auto& curl = *static_cast<const CurlObject*>(self);
    if (RequestStop::isDue(curl.begin_)) return -1;
    if (!curl.progress_) return 0;
    return curl.progress_(curl.progressUser_, static_cast<double>(toDownload),
                          static_cast<double>(downloaded), static_cast<double>(toUpload),
                          static_cast<double>(uploaded));
}

CloudResult getErrorCode(CURLcode code) {
    if (code == CURLE_ABORTED_BY_CALLBACK) return {{}, CloudResult::Stopped, 0};
    long status = 0;
    if (code != CURLE_OK ||
        curl_easy_getinfo(CurlObject::Instance().get(), CURLINFO_RESPONSE_CODE, &status) != CURLE_OK) {
        return {{}, CloudResult::TransferFailed, 0};
    }
    return {{}, status / 100 == 2 ? CloudResult::Success : CloudResult::HttpError, status};
}

void setupQueryBasics(const std::string& url, const std::string& userAgent, std::string* response) {
    setupCommonOptions(url, userAgent);
    CurlObject::Instance().setOption(CURLOPT_WRITEDATA, response);
    CurlObject::Instance().setOption(CURLOPT_WRITEFUNCTION, &writeOutputToString);
}

void setupQueryBasics(const std::string& url, const std::string& userAgent, std::FILE* file) {
    setupCommonOptions(url, userAgent);
    CurlObject::Instance().setOption(CURLOPT_WRITEDATA, file);
}

void setPostField(const std::string& body) {
    CurlObject::Instance().setOption(CURLOPT_POSTFIELDS, body.c_str());
}

void setProgressFunction(TransferProgressFunction function, void* user) {
    CurlObject::Instance().setProgressFunction(function, user);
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
        setupQueryBasics(url, userAgent, response);
        if (timeout > 0) curl.setOption(CURLOPT_TIMEOUT, static_cast<long>(timeout));
        return curl.performQuery();
    });
}

CloudResult getFile(const std::string& url, const std::string& userAgent, const std::string& path,
                    TransferProgressFunction progress, void* user) {
    CloudResult result;
    performRequest(result, 404, [&](CurlObject& curl) {
        FilePointer file(std::fopen(path.c_str(), "wb"), std::fclose);
        if (!file) {
            result = {{}, CloudResult::NoTargetFile, 404};
            return;
        }
        setupQueryBasics(url, userAgent, file.get());
        if (progress) setProgressFunction(progress, user);
        result = curl.performQuery();
        const bool isStored = std::fclose(file.release()) == 0;
        if (result.isSuccess() && !isStored) {
            result = getErrorCode(CURLE_WRITE_ERROR);
        } else if (!result.isSuccess() && result.kind != CloudResult::Stopped) {
            readErrorBody(path, result);
        }
    });
    return result;
}

CloudResult post(const std::string& url, const std::string& userAgent, const std::string& json,
                 std::string* response) {
    return performTextRequest(response, [&](CurlObject& curl) {
        setupQueryBasics(url, userAgent, response);
        setPostField(json);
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
        curl.setOption(CURLOPT_TIMEOUT, kPutTimeout);
        curl.setOption(CURLOPT_CUSTOMREQUEST, "PUT");
        setupQueryBasics(url, userAgent, response);
        setPostField(body);
        // A header without a value keeps libcurl from sending one of its own.
        curl.setHeaders({"Transfer-Encoding:"});
        return curl.performQuery();
    });
}

} // namespace swk::tarn
