#include "tests/support/practice-service/Troubles.h"

#include <json/reader.h>

#include <algorithm>
#include <chrono>
#include <memory>

namespace practice {

bool Troubles::set(const std::string& json) {
    Json::Value list;
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    if (!reader->parse(json.data(), json.data() + json.size(), &list, nullptr) || !list.isArray()) return false;
    std::vector<Trouble> troubles;
    for (const Json::Value& entry : list) {
        if (!entry.isObject()) return false;
        troubles.push_back({entry["request"].asString(), entry["status"].asInt(), entry["body"].asString(),
                            entry["delay"].asInt(), entry["cut"].asBool()});
    }
    const std::lock_guard lock(mutex_);
    troubles_ = std::move(troubles);
    ++changes_;
    changed_.notify_all();
    return true;
}

bool Troubles::apply(const std::string& request, Reply* reply) {
    std::unique_lock lock(mutex_);
    const auto found = std::find_if(troubles_.begin(), troubles_.end(), [&](const Trouble& trouble) {
        return trouble.request.empty() || trouble.request == request;
    });
    if (found == troubles_.end()) return false;
    const Trouble trouble = *found;
    const auto isOver = [this, before = changes_] { return changes_ != before; };
    if (trouble.delay < 0) {
        changed_.wait(lock, isOver);
    } else {
        changed_.wait_for(lock, std::chrono::milliseconds(trouble.delay), isOver);
    }
    if (trouble.status != 0) *reply = {trouble.status, trouble.body};
    return trouble.isCutOff;
}

} // namespace practice
