#pragma once

#include "tests/support/TemporaryFolder.h"

#include <cstdio>
#include <memory>
#include <string>
#include <vector>

// A practice service on a free port, for the length of a test; it also goes when the test crashes. Its
// account is "me" with the key below.
class PracticeService {
public:
    static constexpr const char* Key = "open-sesame";

    // Further options as on its command line.
    explicit PracticeService(const std::string& options = "");
    ~PracticeService();
    PracticeService(const PracticeService&) = delete;
    PracticeService& operator=(const PracticeService&) = delete;

    // For the client.
    const std::string& getAddress() const { return address_; }
    // The requests so far, each as "GET separation file_id=1 config_id=2 -> 200".
    std::vector<std::string> getLog() const;
    // Those of them that begin so.
    int countRequests(const std::string& begin) const;
    // The configuration of each separation that it has begun, whatever was answered.
    std::vector<std::string> getSeparations() const;
    // A JSON list, as the service takes it; an empty one ends all troubles.
    void setTroubles(const std::string& json) const;

private:
    void end();
    std::string getServer() const { return address_.substr(0, address_.find("/api/")); }

    const TemporaryFolder folder_{"practice"};
    const std::string logPath_ = (folder_.path / "log").string();
    std::FILE* input_ = nullptr;
    std::string address_;
};
