#include "tests/support/practice-service/Resources.h"
#include "tests/support/practice-service/Troubles.h"

#include <httplib.h>

#include <cstdlib>
#include <iostream>
#include <mutex>
#include <sstream>
#include <string>
#include <thread>

// A separation service on this machine:
//
//   practice_service --account NAME:KEY [--port PORT] [--polls COUNT] [--mask full] [--warp none]
//                    [--window SAMPLES]
//
// It writes its address, then a line for each request, and runs until its standard input ends, so that it
// goes with whoever started it. To see a client in trouble, PUT a list of troubles (see Troubles.h) to
// /troubles. GET /separations tells what the client has paid for.

namespace practice {
namespace {

constexpr const char* kBase = "/api/v1/";

bool isNumber(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789", text[0] == '-') == text.npos;
}

Question readQuestion(const httplib::Request& request) {
    Question question;
    question.name = request.method;
    std::istringstream path(request.path.substr(std::string(kBase).size()));
    const char* separator = " ";
    for (std::string part; std::getline(path, part, '/');) {
        if (part.empty()) continue;
        const bool isId = isNumber(part);
        if (isId) question.id = std::atoi(part.c_str());
        question.name += separator + (isId ? "#" : part);
        separator = "/";
    }
    question.arguments.insert(request.params.begin(), request.params.end());
    question.body = request.body;
    if (request.is_multipart_form_data()) {
        question.name += " file";
        question.body = request.get_file_value("file").content;
        question.group = request.get_file_value("audio_file").content;
    }
    return question;
}

// The arguments in the order in which they were sent, without the account.
std::string describeArguments(const httplib::Request& request) {
    const size_t query = request.target.find('?');
    std::istringstream arguments(query == std::string::npos ? "" : request.target.substr(query + 1));
    std::string text;
    for (std::string argument; std::getline(arguments, argument, '&');) {
        const std::string name = httplib::detail::decode_url(argument.substr(0, argument.find('=')), true);
        if (name != "username" && name != "api_key" && name != "format") text += " " + argument;
    }
    return text;
}

void log(const std::string& line) {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    std::cout << line << std::endl;
}

void serve(httplib::Server& server, Resources& resources, Troubles& troubles) {
    const auto answer = [&](const httplib::Request& request, httplib::Response& response) {
        const Question question = readQuestion(request);
        const std::optional<Trouble> trouble = troubles.find(question.name);
        const bool isReplaced = trouble && trouble->status != 0;
        Reply reply = !isReplaced || trouble->isOfGateway ? resources.answer(question) : Reply();
        if (isReplaced) reply = {trouble->status, trouble->body};
        log(question.name + describeArguments(request) + " -> " + std::to_string(reply.status));
        if (trouble) troubles.wait(*trouble);
        response.status = reply.status;
        if (!trouble || !trouble->isCutOff) {
            response.set_content(reply.body, "application/json");
            return;
        }
        const auto sendHalf = [body = reply.body](size_t, size_t, httplib::DataSink& sink) {
            sink.write(body.data(), body.size() / 2);
            return false;
        };
        response.set_content_provider(reply.body.size() + 1, "application/json", sendHalf);
    };
    const std::string all = std::string(kBase) + ".*";
    server.Get(all, answer).Post(all, answer).Put(all, answer);
    server.Get("/separations", [&](const httplib::Request&, httplib::Response& response) {
        response.set_content(resources.listSeparations(), "text/plain");
    });
    server.Put("/troubles", [&](const httplib::Request& request, httplib::Response& response) {
        response.status = troubles.set(request.body) ? 200 : 400;
    });
}

int run(int count, char** arguments) {
    Settings settings;
    int port = 0;
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string option = arguments[i];
        const std::string value = arguments[i + 1];
        if (option == "--account")
            settings.accounts[value.substr(0, value.find(':'))] = value.substr(value.find(':') + 1);
        if (option == "--port") port = std::atoi(value.c_str());
        if (option == "--polls") settings.polls = std::max(1, std::atoi(value.c_str()));
        if (option == "--mask") settings.isMaskFull = value == "full";
        if (option == "--warp") settings.warpType = value;
        if (option == "--window") settings.windowLength = std::atoi(value.c_str());
    }
    Resources resources(settings);
    Troubles troubles;
    httplib::Server server;
    server.set_tcp_nodelay(true);
    serve(server, resources, troubles);
    if (port == 0) {
        port = server.bind_to_any_port("127.0.0.1");
    } else if (!server.bind_to_port("127.0.0.1", port)) {
        port = -1;
    }
    if (port < 0) {
        std::cerr << "The port is taken." << std::endl;
        return 1;
    }
    std::thread listener([&] { server.listen_after_bind(); });
    std::cout << "http://127.0.0.1:" << port << kBase << std::endl;
    // Until there is a line or the end of the input.
    std::cin.get();
    // Requests without an answer would hold up an orderly end.
    std::_Exit(0);
}

} // namespace
} // namespace practice

int main(int count, char** arguments) { return practice::run(count, arguments); }
