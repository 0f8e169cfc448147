#pragma once

#include "core/Enable.h"
#include "core/system/ThreadInvoker.h"

#include <memory>

namespace Brisk::System {

// Collects posted commands and runs them in posting order, all at once, on a timer. Any thread may post; the
// rest belongs on the timer's thread. A command may unregister or destroy the serializer: the others then do
// not run. The owner unregisters it before it dies.
class CThreadInvokerSerializer : public virtual IThreadInvoker,
                                 public virtual Core::ICommand,
                                 public virtual Core::IRefreshTime {
public:
    CThreadInvokerSerializer(IThreadInvoker* target, ITimerProvider* timer, int refreshMs);
    CThreadInvokerSerializer(const CThreadInvokerSerializer&) = delete;
    CThreadInvokerSerializer& operator=(const CThreadInvokerSerializer&) = delete;
    ~CThreadInvokerSerializer() override;

    // Straight to the target, ahead of what was posted.
    bool Invoke(Core::ICommand* command, bool destroyAfter) override;
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    bool IsInvokerThread() const override { return target_ && target_->IsInvokerThread(); }

    void Register();
    void Unregister();
    // Destroys what is queued without running it.
    void DiscardPending();

    // The tick: runs everything posted, also what is posted meanwhile.
    void Execute() override;

    void SetRefreshTime(int ms) override;
    int GetRefreshTime() const override { return refreshMs_; }

private:
    struct Queue;

    // A running batch keeps it alive.
    std::shared_ptr<Queue> queue_;
    IThreadInvoker* target_;
    ITimerProvider* timer_;
    int refreshMs_;
};

} // namespace Brisk::System
