#include "separation/client/RequestStop.h"

namespace swk::tarn {
namespace {

thread_local RequestStop* current = nullptr;

} // namespace

RequestStop::RequestStop(const StopCounter& stops, Clock::duration patience)
    : stops_(stops), before_(stops.count), patience_(patience), outer_(current) {
    current = this;
}

RequestStop::~RequestStop() { current = outer_; }

bool RequestStop::isDue(Clock::time_point begin) {
    if (!current) return false;
    if (current->stops_.isCancelled) return true;
    if (current->stops_.count == current->before_) return false;
    if (Clock::now() - begin >= current->patience_) current->isGivenUp_ = true;
    return current->isGivenUp_;
}

std::chrono::milliseconds RequestStop::getMaxSilence() {
    return current ? current->stops_.maxSilence.load() : kMaxSilence;
}

} // namespace swk::tarn
