#pragma once

#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace practice {

// What goes wrong with a request until further notice.
struct Trouble {
    // As in Question; empty for every request.
    std::string request;
    // What to answer instead of carrying it out; 0 keeps the proper answer.
    int status = 0;
    std::string body;
    // Milliseconds before the answer; below 0 there is none.
    int delay = 0;
    // The connection ends in the middle of the answer.
    bool isCutOff = false;
    // The status is that of a gateway: the service behind it carries the request out.
    bool isOfGateway = false;
    // The list that it is of: it is over with the next one, also before anybody waits.
    int list = 0;
};

// Any thread.
class Troubles {
public:
    // Replaces all by those in a JSON list, such as [{"request": "GET user", "status": 500, "body": "no"}],
    // with the members "delay", "cut" and "gateway" for the rest. False when it is none.
    bool set(const std::string& json);
    std::optional<Trouble> find(const std::string& request);
    // As long as the trouble asks for and lasts.
    void wait(const Trouble& trouble);

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    std::vector<Trouble> troubles_;
    int changes_ = 0;
};

} // namespace practice
