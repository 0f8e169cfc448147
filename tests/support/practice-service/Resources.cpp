/*
 * Answers the requests to the practice service from memory. `answer` checks the account, picks a
 * handler by the name of the question and runs it under the mutex. Whatever a client uploads or
 * starts becomes an Item in one map, with ids that rise across all resources, and handlers reach
 * the items of an account through `find`. A separation needs an encoded file and a configuration;
 * its mask is made at once, while the progress is merely counted up with each question about it.
 */
#include "tests/support/practice-service/Resources.h"

#include "tests/support/practice-service/Mask.h"

#include <json/reader.h>
#include <json/writer.h>

#include <algorithm>
#include <cstdlib>
#include <exception>
#include <memory>

namespace practice {
namespace {

constexpr const char* kConfiguration = "configuration";
constexpr const char* kAudioFile = "audiofile";
constexpr const char* kEncodedFile = "inputencodedaudiofile";
constexpr const char* kMask = "outputencodedaudiofile";
constexpr const char* kPreanalysis = "preanalysis";
constexpr const char* kSeparation = "separation";

// Without indentation the text stays on one line, which startSeparation needs to keep one line for
// each separation.
Reply reply(const Json::Value& value) {
    Json::StreamWriterBuilder builder;
    builder["indentation"] = "";
    return {200, Json::writeString(builder, value)};
}

// Borrows just the body from `reply`, whose status is 200, and puts the given status with it.
Reply refuse(int status, const char* reason) {
    Json::Value value;
    value["error"] = reason;
    return {status, reply(value).body};
}

Reply refuseUnknown() { return refuse(404, "not found"); }

// A missing argument counts as an empty one. As an id that becomes 0 in `find`, which belongs to
// no item because ids begin at 1.
std::string getArgument(const Question& question, const char* name) {
    const auto argument = question.arguments.find(name);
    return argument == question.arguments.end() ? std::string() : argument->second;
}

// "GET separation/#" is about the resource "separation".
std::string getResource(const Question& question) {
    // In "GET separation/#" the name begins at 4 and the slash is at 14, which leaves the 10
    // letters of "separation". With no slash or space after it, as in "GET separation", the length
    // becomes huge and substr stops at the end of the text.
    const size_t begin = question.name.find(' ') + 1;
    return question.name.substr(begin, question.name.find_first_of("/ ", begin) - begin);
}

Json::Value makeAddress(const std::string& resource, int id) {
    return "/api/v1/" + resource + "/" + std::to_string(id) + "/";
}

} // namespace

Reply Resources::answer(const Question& question) {
    // Built once and constant from then on, so threads can search it before they take the lock.
    static const std::map<std::string, Handler> handlers = {
        {"GET user", &Resources::showUser},
        {"GET package/latest", &Resources::showPackage},
        {"POST configuration", &Resources::addDocument},
        {"GET configuration/#", &Resources::showItem},
        {"POST audiofile", &Resources::addDocument},
        {"POST audiofile file", &Resources::addFile},
        {"GET audiofile/#", &Resources::showItem},
        {"GET audiofile", &Resources::downloadFile},
        {"POST inputencodedaudiofile file", &Resources::addFile},
        {"GET inputencodedaudiofile/#", &Resources::showItem},
        {"GET inputencodedaudiofile", &Resources::findEncodedFile},
        {"GET inputencodedaudiofile/parameters", &Resources::showParameters},
        {"GET outputencodedaudiofile/#", &Resources::showItem},
        {"POST wavaudiofile file", &Resources::addFile},
        {"GET wavaudiofile/#", &Resources::showItem},
        {"POST report_txt file", &Resources::addFile},
        {"GET preanalysis/start", &Resources::startPreanalysis},
        {"GET preanalysis/#", &Resources::showPreanalysis},
        {"GET preanalysis/#/result", &Resources::showAnnotations},
        {"GET separation", &Resources::startSeparation},
        {"GET separation/#", &Resources::showSeparation},
        {"PUT separation/#", &Resources::cancelSeparation},
    };
    const auto account = settings_.accounts.find(getArgument(question, "username"));
    // The account comes before the name of the question, so a stranger gets 401 even for a
    // resource that does not exist.
    if (account == settings_.accounts.end() || account->second != getArgument(question, "api_key")) {
        return refuse(401, "unknown account");
    }
    const auto handler = handlers.find(question.name);
    if (handler == handlers.end()) return refuseUnknown();
    // Held for the whole handler, so handlers can use the items and call one another without
    // locking. None of them may call `answer` or listSeparations, which would lock the same mutex
    // again.
    const std::lock_guard lock(mutex_);
    return (this->*handler->second)(question);
}

std::string Resources::listSeparations() {
    const std::lock_guard lock(mutex_);
    return separations_;
}

// Stores a new item and returns its id. Id, address and validity are written last and so replace
// members of the same name that a client sent. Adding to a std::map moves no other item, so
// pointers from `find` stay good across a call.
int Resources::add(const Question& question, const char* resource, Json::Value description,
                   std::string content) {
    const int id = ++lastId_;
    description["id"] = id;
    description["resource_uri"] = makeAddress(resource, id);
    description["is_valid"] = true;
    items_[id] = {resource, getArgument(question, "username"), std::move(description), std::move(content)};
    return id;
}

Resources::Item* Resources::find(const Question& question, const char* resource, int id) {
    const auto item = items_.find(id);
    // An item of another account or another resource looks just like a missing one, so the answer
    // is 404 and does not tell that the id is taken.
    const bool isTheirs = item != items_.end() && item->second.resource == resource &&
                          item->second.owner == getArgument(question, "username");
    return isTheirs ? &item->second : nullptr;
}

Resources::Item* Resources::find(const Question& question, const char* resource, const char* argument) {
    return find(question, resource, std::atoi(getArgument(question, argument).c_str()));
}

int Resources::advance(Item& item) const {
    // Counts this question, up to the limit: with 3 polls the answers are 33, 66, 100 and then 100
    // again. The limit is also the divisor, so it has to be at least 1.
    item.polls = std::min(item.polls + 1, settings_.polls);
    return 100 * item.polls / settings_.polls;
}

Reply Resources::showUser(const Question& question) {
    Json::Value user;
    user["username"] = getArgument(question, "username");
    user["credit_available"] = true;
    user["expiration_datetime"] = "2099-12-31T23:59:59";
    user["uploaded_file_time_remaining_in_seconds"] = 3600.0;
    return reply(user);
}

Reply Resources::showPackage(const Question&) {
    Json::Value package;
    package["release_version"]["name"] = "1.0";
    package["release_version"]["release_notes"] = "Nothing new";
    package["file"] = "https://localhost/package";
    package["paying_upgrade"] = false;
    return reply(package);
}

Reply Resources::showItem(const Question& question) {
    // The resource comes from the question, so this one handler serves several kinds of item, and
    // an id of one kind is not found under another.
    const Item* const item = find(question, getResource(question).c_str(), question.id);
    return item ? reply(item->description) : refuseUnknown();
}

// A configuration, or the description of a recording.
Reply Resources::addDocument(const Question& question) {
    Json::Value document;
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    const char* const text = question.body.c_str();
    // A list or a plain number is valid JSON too, but the members looked up and set below need an
    // object.
    if (!reader->parse(text, text + question.body.size(), &document, nullptr) || !document.isObject()) {
        return refuse(400, "not a JSON object");
    }
    // Makes floating-point numbers of these, so that 100 and 100.0 are stored and later listed
    // alike.
    for (const char* const measure : {"minimum_frequency", "maximum_frequency", "reverb_time"}) {
        if (document.isMember(measure)) document[measure] = document[measure].asDouble();
    }
    return reply(items_[add(question, getResource(question).c_str(), document)].description);
}

Reply Resources::addFile(const Question& question) {
    const std::string resource = getResource(question);
    Json::Value description;
    // For an encoded file this is the address of its recording, which findEncodedFile compares
    // with "resource_uri".
    if (!question.group.empty()) description["audio_file"] = question.group;
    const int id = add(question, resource.c_str(), description, question.body);
    if (resource == kAudioFile) {
        // The account's newest recording is the one that this short copy belongs to. It tells later whether
        // two recordings are the same.
        const auto isDescription = [&](const auto& entry) {
            return find(question, kAudioFile, entry.first) && entry.second.content.empty();
        };
        // Backwards, since the highest id is the newest. The upload just added is an audio file as
        // well, but its content is not empty, so the search passes over it and reaches the
        // description sent before.
        const auto recording = std::find_if(items_.rbegin(), items_.rend(), isDescription);
        if (recording != items_.rend()) recording->second.content = question.body;
    }
    return reply(items_[id].description);
}

Reply Resources::downloadFile(const Question& question) {
    // The id is the "extracted_file_id" that startSeparation gave out.
    const Item* const mask = find(question, kMask, "pk");
    return mask ? Reply{200, mask->content} : refuseUnknown();
}

Reply Resources::findEncodedFile(const Question& question) {
    const Item* const recording = find(question, kAudioFile, "audio_file_id");
    if (!recording || !find(question, kConfiguration, "config_id")) return refuseUnknown();
    // Looks for an encoded file of this account that was made from the same sound. Its source may
    // be the recording asked about or another with the same short copy: if file 4 belongs to
    // recording 2, and recording 5 has the content of 2, a question about 5 finds file 4 too.
    for (const auto& [id, item] : items_) {
        if (!find(question, kEncodedFile, id)) continue;
        const auto isSource = [&, &item = item](const auto& entry) {
            const Item& other = entry.second;
            // Recordings still without a short copy all have empty content, which must not make
            // them equal.
            const bool isSame =
                &other == recording || (!recording->content.empty() && other.content == recording->content);
            return isSame && other.description["resource_uri"] == item.description["audio_file"];
        };
        if (std::any_of(items_.begin(), items_.end(), isSource)) return reply(item.description);
    }
    return refuseUnknown();
}

Reply Resources::showParameters(const Question& question) {
    if (!find(question, kConfiguration, "config_id")) return refuseUnknown();
    Json::Value parameters;
    parameters["overlapRate"] = 0.75;
    parameters["preemphasis"] = true;
    parameters["FMaxTreatment"] = 8000.0;
    parameters["warpType"] = settings_.warpType;
    parameters["windowType"] = "hamming";
    parameters["alpha"] = 2;
    parameters["windowLengthInSample"] = settings_.windowLength;
    parameters["warpBands"] = 150;
    return reply(parameters);
}

Reply Resources::startPreanalysis(const Question& question) {
    if (!find(question, kAudioFile, "file_id")) return refuseUnknown();
    return reply(items_[add(question, kPreanalysis, {})].description);
}

Reply Resources::showPreanalysis(const Question& question) {
    Item* const preanalysis = find(question, kPreanalysis, question.id);
    if (!preanalysis) return refuseUnknown();
    // The question that reaches the limit already gets true: the third one with 3 polls.
    preanalysis->description["is_finished"] = advance(*preanalysis) == 100;
    return reply(preanalysis->description);
}

Reply Resources::showAnnotations(const Question& question) {
    const Item* const preanalysis = find(question, kPreanalysis, question.id);
    // Reading the result does not count as a poll, so a client has to ask showPreanalysis often
    // enough first.
    if (!preanalysis || preanalysis->polls < settings_.polls) return refuseUnknown();
    // JSON texts in which it found no voice.
    Json::Value annotations;
    annotations["pitch_annotation"] = "[]";
    annotations["consonants_activity"] = "[]";
    return reply(annotations);
}

Reply Resources::startSeparation(const Question& question) {
    const Item* const file = find(question, kEncodedFile, "file_id");
    const Item* const configuration = find(question, kConfiguration, "config_id");
    if (!file || !configuration) return refuseUnknown();
    std::string mask;
    // Broken MessagePack, missing entries and a wrong shape all arrive here as exceptions. Nothing
    // has been stored by then, so a refused separation leaves neither an item nor a line in the
    // list.
    try {
        VoiceRange range;
        // A configuration without a minimum leaves the default of 100 Hz.
        range.lowest = configuration->description.get("minimum_frequency", range.lowest).asDouble();
        mask = makeMask(file->content, range, settings_.isMaskFull);
    } catch (const std::exception&) {
        return refuse(400, "not a spectrogram");
    }
    // A copy, so that the stored configuration keeps its id and address. Without them, equal
    // configurations give equal lines.
    Json::Value options = configuration->description;
    options.removeMember("id");
    options.removeMember("resource_uri");
    separations_ += reply(options).body + '\n';
    Json::Value separation;
    // The mask is an item of its own with its own id, so it outlasts a cancelled separation.
    separation["extracted_file_id"] = add(question, kMask, {}, std::move(mask));
    return reply(items_[add(question, kSeparation, separation)].description);
}

Reply Resources::showSeparation(const Question& question) {
    Item* const separation = find(question, kSeparation, question.id);
    if (!separation) return refuseUnknown();
    separation->description["status"] = advance(*separation);
    return reply(separation->description);
}

Reply Resources::cancelSeparation(const Question& question) {
    // Erases only after `find` has confirmed the owner. A second cancellation finds nothing and
    // gets 404.
    return find(question, kSeparation, question.id) && items_.erase(question.id) ? reply(Json::objectValue)
                                                                                 : refuseUnknown();
}

} // namespace practice
