/*
 * Keeps the list of troubles that requests run into. `set` replaces it as a whole, `find` hands
 * out a copy, and `wait` delays the caller until the time is up or the next list arrives.
 */
#include "tests/support/practice-service/Troubles.h"

#include <json/reader.h>

#include <chrono>
#include <memory>

namespace practice {

bool Troubles::set(const std::string& json) {
    Json::Value list;
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    if (!reader->parse(json.data(), json.data() + json.size(), &list, nullptr) || !list.isArray())
        return false;
    // Filled before the lock is taken, so a bad entry returns false and leaves the old list in
    // force.
    std::vector<Trouble> troubles;
    for (const Json::Value& entry : list) {
        if (!entry.isObject()) return false;
        troubles.push_back({entry["request"].asString(), entry["status"].asInt(), entry["body"].asString(),
                            entry["delay"].asInt(), entry["cut"].asBool(), entry["gateway"].asBool()});
    }
    const std::lock_guard lock(mutex_);
    troubles_ = std::move(troubles);
    ++changes_;
    for (Trouble& trouble : troubles_)
        trouble.list = changes_;
    changed_.notify_all();
    return true;
}

std::optional<Trouble> Troubles::find(const std::string& request) {
    const std::lock_guard lock(mutex_);
    for (const Trouble& trouble : troubles_) {
        // The first match wins, so an entry without a request hides those after it.
        if (trouble.request.empty() || trouble.request == request) return trouble;
    }
    return std::nullopt;
}

void Troubles::wait(const Trouble& trouble) {
    std::unique_lock lock(mutex_);
    // Comparing numbers also notices a list that was replaced between `find` and `wait`, when the
    // notification had already passed.
    const auto isOver = [&] { return changes_ != trouble.list; };
    if (trouble.delay < 0) {
        changed_.wait(lock, isOver);
    } else {
        changed_.wait_for(lock, std::chrono::milliseconds(trouble.delay), isOver);
    }
}

} // namespace practice
