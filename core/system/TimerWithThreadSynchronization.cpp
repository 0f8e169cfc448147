/*
 * Every command gets an adapter that ticks on the provider's thread and posts a CRun, which
 * executes the command on the invoker's thread. Both hold the same Client, so a run can outlive
 * its adapter and still learn that the timer was stopped. The ready flag goes down when a run is
 * posted and up when one begins, which tells the adapter whether the invoker keeps up.
 */
#include "core/system/TimerWithThreadSynchronization.h"

#include <atomic>

namespace Brisk::System {
namespace {

constexpr int maxSkippedTicks = 16;

// What a timer and its pending runs share. `stopped` and `command` belong to the invoker's thread.
struct Client {
    explicit Client(Core::ICommand* clientCommand) : command(clientCommand) {}

    Core::ICommand* const command;
    std::atomic<bool> stopped{false};
    std::atomic<bool> ready{true};
};

class CRun : public virtual Core::ICommand {
public:
    explicit CRun(std::shared_ptr<Client> client) : client_(std::move(client)) {}
    void Execute() override {
        // Must come before any use of the command, which may already be deleted. Stopping happens
        // on this same thread, so it cannot slip in between the check and the call.
        if (client_->stopped) return;
        // Set before the command runs, so a tick during a long run can already post the next one.
        client_->ready = true;
        client_->command->Execute();
    }

private:
    std::shared_ptr<Client> client_;
};

} // namespace

// Runs on the time-keeping provider's thread.
class CTimerWithThreadSynchronization::CThreadSyncCommandAdapter : public virtual Core::ICommand {
public:
    CThreadSyncCommandAdapter(Core::ICommand* command, IThreadInvoker* invoker)
        : client_(std::make_shared<Client>(command)), invoker_(invoker) {}
    // Disarms the runs already posted; they keep the Client alive themselves.
    ~CThreadSyncCommandAdapter() override { client_->stopped = true; }

    void Execute() override {
        // With no run begun, ticks 1 to 16 after a post are skipped and the 17th posts anyway.
        if (!client_->ready && skipped_ < maxSkippedTicks) {
            ++skipped_;
            return;
        }
        client_->ready = false;
        skipped_ = 0;
        invoker_->Post(new CRun(client_), true);
    }

private:
    std::shared_ptr<Client> client_;
    IThreadInvoker* invoker_;
    int skipped_ = 0;
};

CTimerWithThreadSynchronization::CTimerWithThreadSynchronization(ITimerProvider* timerProvider,
                                                                 IThreadInvoker* invoker)
    : timerProvider_(timerProvider), invoker_(invoker) {}

CTimerWithThreadSynchronization::~CTimerWithThreadSynchronization() = default;

bool CTimerWithThreadSynchronization::StartTimer(int periodMs, Core::ICommand* command) {
    if (!command) return false;
    auto& adapter = adapters_[command];
    if (!adapter) adapter = std::make_unique<CThreadSyncCommandAdapter>(command, invoker_);
    return timerProvider_->StartTimer(periodMs, adapter.get());
}

void CTimerWithThreadSynchronization::StopTimer(Core::ICommand* command, bool destroy) {
    const auto found = adapters_.find(command);
    if (found != adapters_.end()) {
        // The provider is told to destroy the adapter, so the map has to give up ownership before
        // the entry is erased.
        Core::ICommand* const adapter = found->second.release();
        adapters_.erase(found);
        timerProvider_->StopTimer(adapter, true);
    }
    // Applies also to a command that has no timer here.
    if (destroy) delete command;
}

} // namespace Brisk::System
