#pragma once

#include "separation/client/ServiceAddress.h"

#include <memory>
#include <mutex>

namespace swk::tarn {

// The one separation that the service works on for somebody, from the request that begins it until it is
// cancelled or forgotten. It costs money, so it does not depend on the client that began it: the next client
// can go on with it. Any thread.
class SeparationOrder {
public:
    SeparationOrder() = default;
    SeparationOrder(const SeparationOrder&) = delete;
    SeparationOrder& operator=(const SeparationOrder&) = delete;

    // False until begin is called, and after a cancel.
    bool exists() const { return getBeginning() != nullptr; }
    // Sends the request on a thread of its own and returns: only the answer tells which separation has begun,
    // so nobody may break it off.
    void begin(const ServerInfo& server, int fileId, int configurationId);
    // Waits for that answer until a RequestStop is due. A failure is told once; then there is no order.
    CloudResult await();
    // -1 while it is not known.
    int getId() const;

    // The service has it no more, or nobody needs to ask for it again.
    void forget();
    // Forgets it and returns the id, which the caller tells the service. One that is still to come is
    // cancelled then.
    int abandon();
    // Has the service stop, without waiting for it.
    void cancel();

private:
    struct Beginning;

    std::shared_ptr<Beginning> getBeginning() const;

    mutable std::mutex mutex_;
    std::shared_ptr<Beginning> beginning_;
};

} // namespace swk::tarn
