#include "separation/action/ClientStopper.h"

#include <algorithm>
#include <chrono>
#include <exception>

namespace Morra {
namespace {

// A single stop is lost when it comes between two operations of the client.
constexpr std::chrono::milliseconds RepeatInterval(100);

void StopOnce(swk::tarn::CloudExtractor& client) {
    // Raised from the start, so that a service that does not answer is not waited for.
    swk::tarn::StopCounter stops{0};
    const swk::tarn::RequestStop limit(stops);
    ++stops;
    try {
        client.stop();
    } catch (const std::exception&) {
        // There will be another try.
    }
}

} // namespace

void CClientStopper::Stop() { SetState(EState::Stopping); }

void CClientStopper::Finish() {
    SetState(EState::Finished);
    thread_.Wait(-1);
}

// States only go forward.
void CClientStopper::SetState(EState state) {
    const std::lock_guard lock(mutex_);
    state_ = std::max(state_, state);
    changed_.notify_all();
}

void CClientStopper::Run() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return state_ != EState::Working; });
    while (state_ != EState::Finished) {
        lock.unlock();
        StopOnce(client_);
        lock.lock();
        changed_.wait_for(lock, RepeatInterval, [this] { return state_ == EState::Finished; });
    }
}

} // namespace Morra
