#include "separation/client/SeparationOrder.h"

#include "core/system/Thread.h"
#include "separation/client/Separation.h"

#include <exception>
#include <future>
#include <utility>

namespace swk::tarn {
namespace {

constexpr int kNone = -1;
// How often a wait looks out for a stop.
constexpr std::chrono::milliseconds kStopInterval(20);
// For the service to tell which separation it has begun, when nobody wants that any more.
constexpr std::chrono::seconds kBeginPatience(5);

void tellCancel(const ServerInfo& server, int separationId) {
    try {
        cancelExtraction(server, separationId);
    } catch (const std::exception&) {
        // The service goes on, for nobody.
    }
}

} // namespace

struct SeparationOrder::Beginning {
    explicit Beginning(const ServerInfo& server) : server(server) {
        // To give up the answer only loses the id.
        stops.maxSilence = 10 * RequestStop::getMaxSilence();
    }

    void run(int fileId, int configurationId) {
        CloudResult result{{}, CloudResult::Stopped, 0};
        int id = kNone;
        try {
            const RequestStop requestStop(stops, kBeginPatience);
            // It only hears of stops from now on.
            if (stops.count == 0) result = startExtraction(server, fileId, configurationId, &id);
            // Without an id there would be nothing to wait for.
            if (result.isSuccess() && id == kNone)
                result = {result.message, CloudResult::UnexpectedAnswer, 400};
        } catch (const std::exception&) {
            result.kind = CloudResult::Exception;
        }
        separationId = id;
        promise.set_value(result);
        if (stops.count > 0 && id != kNone) tellCancel(server, id);
    }

    const ServerInfo server;
    // Raised when nobody wants the separation any more.
    StopCounter stops;
    std::atomic<int> separationId{kNone};
    std::promise<CloudResult> promise;
    const std::shared_future<CloudResult> answer{promise.get_future()};
};

std::shared_ptr<SeparationOrder::Beginning> SeparationOrder::getBeginning() const {
    const std::lock_guard lock(mutex_);
    return beginning_;
}

void SeparationOrder::begin(const ServerInfo& server, int fileId, int configurationId) {
    const auto beginning = std::make_shared<Beginning>(server);
    {
        const std::lock_guard lock(mutex_);
        beginning_ = beginning;
    }
    if (!Brisk::System::RunDetached([=] { beginning->run(fileId, configurationId); }))
        beginning->promise.set_value({{}, CloudResult::Exception, 0});
}

CloudResult SeparationOrder::await() {
    const CloudResult stopped{{}, CloudResult::Stopped, 0};
    const std::shared_ptr<Beginning> beginning = getBeginning();
    if (!beginning) return stopped;
    const auto begin = RequestStop::Clock::now();
    while (beginning->answer.wait_for(kStopInterval) != std::future_status::ready)
        if (RequestStop::isDue(begin)) return stopped;
    const CloudResult result = beginning->answer.get();
    if (!result.isSuccess()) forget();
    return result;
}

int SeparationOrder::getId() const {
    const std::shared_ptr<Beginning> beginning = getBeginning();
    return beginning ? beginning->separationId.load() : kNone;
}

void SeparationOrder::forget() {
    const std::lock_guard lock(mutex_);
    beginning_.reset();
}

int SeparationOrder::abandon() {
    const std::shared_ptr<Beginning> beginning = getBeginning();
    forget();
    if (!beginning) return kNone;
    ++beginning->stops.count;
    return beginning->separationId;
}

void SeparationOrder::cancel() {
    const std::shared_ptr<Beginning> beginning = getBeginning();
    const int id = abandon();
    if (id != kNone) Brisk::System::RunDetached([=] { tellCancel(beginning->server, id); });
}

} // namespace swk::tarn
