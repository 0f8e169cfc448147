/*
 * Provides an HTTP server for tests that runs on its own thread and plays back prepared answers.
 * The constructor registers the handlers, binds a free port and returns only once the server is
 * running, so url can be used at once. Each request passes through respond, which picks the answer
 * and records the request under one lock. The destructor stops the server and waits for its
 * thread.
 */
#pragma once

#include <httplib.h>

#include <atomic>
#include <cstdlib>
#include <mutex>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>
#include <vector>

namespace swk::tarn {

struct Answer {
    int status = 200;
    std::string body = {};
    // A "Location" to go on to.
    std::string location = {};
    // The connection ends in the middle of the body.
    bool isCutOff = false;
};

// The target is kept as it was sent, with its query and escapes, so tests can check the encoding.
struct Request {
    std::string method;
    std::string target;
    httplib::Headers headers;
    // Of a form: each part after its "[name|file name|type]".
    std::string body;
};

// A server on this machine that gives its answers in order, then 404, and keeps what it was asked.
class TestServer {
public:
    explicit TestServer(std::vector<Answer> answers = {})
        : TestServer(std::make_unique<httplib::Server>(), "http", std::move(answers)) {}
    // Takes a ready server so that a caller can pass a derived one along with the protocol for its
    // address.
    TestServer(std::unique_ptr<httplib::Server> server, const std::string& protocol,
               std::vector<Answer> answers)
        : server_(std::move(server)), answers_(std::move(answers)) {
        // Keeps clients that honour this variable, such as libcurl, from sending local requests to
        // a proxy.
        setenv("no_proxy", "127.0.0.1", 1);
        // An idle connection would hold up the end of the server.
        server_->set_keep_alive_max_count(1);
        // The handlers and the thread hold this pointer, so the object must stay where it was
        // built.
        const auto plain = [this](const httplib::Request& request, httplib::Response& response) {
            respond(request, {}, response);
        };
        const auto withBody = [this](const httplib::Request& request, httplib::Response& response,
                                     const httplib::ContentReader& read) {
            std::string body;
            const auto append = [&](const char* data, size_t size) {
                body.append(data, size);
                return true;
            };
            // Called at the start of each part; append then adds its content. A field without file
            // name or type shows up as "[audio_file||]" followed by its value.
            const auto startPart = [&](const httplib::MultipartFormData& part) {
                body += "[" + part.name + "|" + part.filename + "|" + part.content_type + "]";
                return true;
            };
            request.is_multipart_form_data() ? read(startPart, append) : read(append);
            respond(request, body, response);
        };
        server_->Get(".*", plain);
        server_->Post(".*", withBody);
        server_->Put(".*", withBody);
        // Binding before the thread starts makes the port known here, and the port is needed for
        // the address.
        const int port = server_->bind_to_any_port("127.0.0.1");
        if (port < 0) throw std::runtime_error("no free port");
        url_ = protocol + "://127.0.0.1:" + std::to_string(port);
        thread_ = std::thread([this] { server_->listen_after_bind(); });
        while (!server_->is_running()) {
            std::this_thread::yield();
        }
    }
    ~TestServer() {
        // The thread returns from listening only after the stop, so joining first would wait
        // forever.
        server_->stop();
        thread_.join();
    }

    const std::string& url() const { return url_; }
    // Returns a copy made under the lock, so the caller can look at it while the server goes on
    // answering.
    std::vector<Request> requests() const {
        const std::lock_guard lock(mutex_);
        return requests_;
    }
    // How many requests were answered at the same time.
    int maxConcurrent() const { return maxActive_; }

private:
    void respond(const httplib::Request& request, const std::string& body, httplib::Response& response) {
        // Counted before the lock, so requests that wait for it count as concurrent too.
        const int active = ++active_;
        Answer answer{404, {}, {}, false};
        {
            const std::lock_guard lock(mutex_);
            // The number of requests so far is the index of the next answer. Reading it and adding
            // the request under one lock keeps two requests from getting the same answer.
            if (requests_.size() < answers_.size()) answer = answers_[requests_.size()];
            requests_.push_back({request.method, request.target, request.headers, body});
            if (active > maxActive_) maxActive_ = active;
        }
        response.status = answer.status;
        if (!answer.location.empty()) response.set_header("Location", answer.location);
        if (answer.isCutOff) {
            // Announces 100 bytes more than it sends and then gives up, so the client sees the
            // connection end too early.
            response.set_content_provider(answer.body.size() + 100, "application/json",
                                          [answer](size_t, size_t, httplib::DataSink& sink) {
                                              sink.write(answer.body.data(), answer.body.size());
                                              return false;
                                          });
        } else {
            response.set_content(answer.body, "application/json");
        }
        --active_;
    }

    const std::unique_ptr<httplib::Server> server_;
    const std::vector<Answer> answers_;
    std::string url_;
    mutable std::mutex mutex_;
    std::vector<Request> requests_;
    std::atomic<int> active_{0};
    std::atomic<int> maxActive_{0};
    std::thread thread_;
};

} // namespace swk::tarn
