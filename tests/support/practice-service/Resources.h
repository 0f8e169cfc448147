#pragma once

#include <json/value.h>

#include <map>
#include <mutex>
#include <string>

namespace practice {

struct Settings {
    // API keys by user name.
    std::map<std::string, std::string> accounts;
    bool isMaskFull = false;
    // How recordings are to be encoded: "mel", or "none" for full resolution.
    std::string warpType = "mel";
    // In samples; longer windows tell closer notes apart.
    double windowLength = 2048;
    // Questions until an analysis or a separation is done.
    int polls = 3;
};

struct Question {
    // Method and resource with "#" for an id, and the word "file" for an upload: "GET separation/#".
    std::string name;
    int id = 0;
    std::map<std::string, std::string> arguments;
    // JSON, or the uploaded file.
    std::string body;
    // The form field that came with a file.
    std::string group;
};

struct Reply {
    int status = 200;
    std::string body;
};

// What the service keeps for its accounts, and its answers. Any thread.
class Resources {
public:
    explicit Resources(Settings settings) : settings_(std::move(settings)) {}

    Reply answer(const Question& question);
    // A line for each that has begun: its configuration, without the id.
    std::string listSeparations();

private:
    struct Item {
        // "separation", for example.
        std::string resource;
        std::string owner;
        // What the service tells about it.
        Json::Value description;
        // Of uploads and masks.
        std::string content;
        int polls = 0;
    };
    using Handler = Reply (Resources::*)(const Question& question);

    int add(const Question& question, const char* resource, Json::Value description,
            std::string content = {});
    // Null unless it exists and belongs to whoever asks.
    Item* find(const Question& question, const char* resource, int id);
    // The same with the id in an argument.
    Item* find(const Question& question, const char* resource, const char* argument);
    // Percent done, further with each question.
    int advance(Item& item) const;

    Reply showUser(const Question& question);
    Reply showPackage(const Question& question);
    Reply showItem(const Question& question);
    Reply addDocument(const Question& question);
    Reply addFile(const Question& question);
    Reply downloadFile(const Question& question);
    Reply findEncodedFile(const Question& question);
    Reply showParameters(const Question& question);
    Reply startPreanalysis(const Question& question);
    Reply showPreanalysis(const Question& question);
    Reply showAnnotations(const Question& question);
    Reply startSeparation(const Question& question);
    Reply showSeparation(const Question& question);
    Reply cancelSeparation(const Question& question);

    const Settings settings_;
    std::mutex mutex_;
    std::map<int, Item> items_;
    int lastId_ = 0;
    std::string separations_;
};

} // namespace practice
