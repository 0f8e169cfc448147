#pragma once

#include "core/system/Thread.h"
#include "separation/client/CloudExtractor.h"

#include <condition_variable>
#include <mutex>

namespace Morra {

// Stops what a client does on some thread. It has a thread of its own for that, since a stop also tells the
// service: neither the user nor the work waits for the network.
class CClientStopper {
public:
    explicit CClientStopper(swk::tarn::CloudExtractor& client) : client_(client) {}
    ~CClientStopper() { Finish(); }
    CClientStopper(const CClientStopper&) = delete;
    CClientStopper& operator=(const CClientStopper&) = delete;

    // Before anything else. False when there is no thread to be had.
    bool Start() { return thread_.Start(); }
    // Any thread. The work ends soon, whatever it is at.
    void Stop();
    // The work has ended: no more stops. Waits for one that is under way, which takes a second or two at
    // most.
    void Finish();

private:
    enum class EState { Working, Stopping, Finished };

    void SetState(EState state);
    void Run();

    swk::tarn::CloudExtractor& client_;
    std::mutex mutex_;
    std::condition_variable changed_;
    EState state_ = EState::Working;
    Brisk::Core::TCommand<CClientStopper> run_{this, &CClientStopper::Run};
    Brisk::System::CCommandThread thread_{&run_, 0, false};
};

} // namespace Morra
