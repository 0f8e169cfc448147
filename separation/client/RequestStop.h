#pragma once

#include <atomic>
#include <chrono>

namespace swk::tarn {

constexpr std::chrono::milliseconds kMaxSilence(30000);

// What ends the requests of one client. Any thread.
struct StopCounter {
    std::atomic<unsigned int> count{0};
    // From then on each request ends at once.
    std::atomic<bool> isCancelled{false};
    // How long a request may go on without a byte in either direction.
    std::atomic<std::chrono::milliseconds> maxSilence{kMaxSilence};
};

// While one exists, a stop also reaches the requests of its thread that the service leaves unanswered: they
// end as stopped instead of waiting on. Requests that are answered promptly are not touched. Scopes may nest;
// the innermost one counts.
class RequestStop {
public:
    using Clock = std::chrono::steady_clock;

    // How long a stopped request may still wait for its answer, from its beginning.
    static constexpr std::chrono::milliseconds kPatience{500};

    // Only stops from now on count.
    explicit RequestStop(const StopCounter& stops, Clock::duration patience = kPatience);
    ~RequestStop();
    RequestStop(const RequestStop&) = delete;
    RequestStop& operator=(const RequestStop&) = delete;

    // Whether the current thread should give up a request that it began at the given time.
    static bool isDue(Clock::time_point begin);
    // That of the current thread's client.
    static std::chrono::milliseconds getMaxSilence();

private:
    const StopCounter& stops_;
    const unsigned int before_;
    const Clock::duration patience_;
    // After one request was given up, the rest of the operation waits for no answer either.
    bool isGivenUp_ = false;
    RequestStop* const outer_;
};

} // namespace swk::tarn
