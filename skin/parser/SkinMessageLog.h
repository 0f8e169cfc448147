#pragma once

#include "core/MessageLog.h"

#include <set>
#include <string>
#include <utility>

namespace Brisk::AppEngine {

// Where in a skin something is written. What is not known is empty or 0.
struct CSkinPlace {
    Core::CCharString file;
    int line = 0;
    Core::CCharString element;
    Core::CCharString attribute;
};

// Tells the author of a skin where each error and warning comes from. A skin is read in two passes, and a
// piece of it perhaps many times: the same message from the same place counts once.
class CSkinMessageLog : public CoreUtilities::CMemMessageLog {
public:
    // The place that messages are about from now on. Returns the previous one.
    CSkinPlace SetPlace(CSkinPlace place) { return std::exchange(place_, std::move(place)); }
    const CSkinPlace& GetPlace() const { return place_; }

    void AddMessage(uint32_t type, const char* message, uint32_t level = 0) override;
    void Clear() override;

private:
    CSkinPlace place_;
    std::set<std::string> faults_;
};

// While it lives a log, if it wants to know, has another place.
class CSkinPlaceSwitch {
public:
    CSkinPlaceSwitch(CSkinMessageLog* log, CSkinPlace place) : log_(log) {
        if (log_) outer_ = log_->SetPlace(std::move(place));
    }
    CSkinPlaceSwitch(const CSkinPlaceSwitch&) = delete;
    CSkinPlaceSwitch& operator=(const CSkinPlaceSwitch&) = delete;
    ~CSkinPlaceSwitch() {
        if (log_) log_->SetPlace(std::move(outer_));
    }

private:
    CSkinMessageLog* log_;
    CSkinPlace outer_;
};

} // namespace Brisk::AppEngine
