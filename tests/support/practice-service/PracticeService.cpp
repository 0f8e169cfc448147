/*
 * Runs the practice service as a child process whose output goes to a log file in a temporary
 * folder. The constructor waits for the first line there, the address; the lines after it are the
 * requests that getLog and countRequests read. Separations and troubles go over HTTP instead. The
 * destructor ends the process.
 */
#include "tests/support/practice-service/PracticeService.h"

#include <httplib.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <thread>

namespace {

constexpr std::chrono::milliseconds kInterval(2);
constexpr std::chrono::seconds kPatience(30);

// Leaves out a last line that has no line break yet, as the service may still be writing it. So
// the constructor does not take half an address.
std::vector<std::string> readLines(std::istream&& text) {
    std::vector<std::string> lines;
    for (std::string line; std::getline(text, line) && !text.eof();) {
        lines.push_back(line);
    }
    return lines;
}

} // namespace

PracticeService::PracticeService(const std::string& options) {
    if (!std::filesystem::exists(PRACTICE_SERVICE))
        throw std::runtime_error("There is no practice service at " PRACTICE_SERVICE ".");
    setenv("no_proxy", "127.0.0.1", 1);
    // In words that the command shells of all systems read alike.
    const std::string command = std::string("cd . && \"") + PRACTICE_SERVICE + "\" --account me:" + Key +
                                " " + options + " >\"" + logPath_ + "\"";
    input_ = popen(command.c_str(), "w");
    const auto latest = std::chrono::steady_clock::now() + kPatience;
    while (input_ && address_.empty() && std::chrono::steady_clock::now() < latest) {
        std::this_thread::sleep_for(kInterval);
        const std::vector<std::string> lines = readLines(std::ifstream(logPath_));
        if (!lines.empty()) address_ = lines.front();
    }
    if (!address_.empty()) return;
    // No destructor runs for an object whose constructor throws, so the process has to be ended
    // here.
    end();
    throw std::runtime_error("The practice service does not start.");
}

PracticeService::~PracticeService() { end(); }

void PracticeService::end() {
    // The end of its input also ends the service, but other programs may have inherited that.
    if (!input_) return;
    std::fputc('\n', input_);
    // Waits for the process to exit, so the line break that stops it has to be written before.
    pclose(input_);
}

std::vector<std::string> PracticeService::getLog() const {
    std::vector<std::string> lines = readLines(std::ifstream(logPath_));
    // The first line is the address and no request. The constructor has seen it, so there is a
    // line to erase.
    lines.erase(lines.begin());
    return lines;
}

int PracticeService::countRequests(const std::string& begin) const {
    int count = 0;
    for (const std::string& line : getLog())
        count += line.rfind(begin, 0) == 0;
    return count;
}

std::vector<std::string> PracticeService::getSeparations() const {
    const httplib::Result result = httplib::Client(getServer()).Get("/separations");
    if (!result) throw std::runtime_error("The practice service does not answer.");
    return readLines(std::istringstream(result->body));
}

void PracticeService::setTroubles(const std::string& json) const {
    httplib::Client client(getServer());
    const httplib::Result result = client.Put("/troubles", json, "application/json");
    if (!result || result->status != 200) throw std::runtime_error("no such troubles: " + json);
}
