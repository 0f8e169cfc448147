#pragma once

#include "core/Command.h"

#include <cstdint>

namespace Brisk::System {

// Runs commands on its own thread. With `destroyAfter` the command is handed over and destroyed after it ran.
class IThreadInvoker {
public:
    virtual ~IThreadInvoker() = default;
    // Returns after the command ran; called on the invoker's thread it runs at once.
    virtual bool Invoke(Core::ICommand* command, bool destroyAfter) = 0;
    // Queues the command and returns.
    virtual bool Post(Core::ICommand* command, bool destroyAfter) = 0;
    virtual bool IsInvokerThread() const = 0;
    // The last one, as CCallFromOutside tells them apart. 0 before the first, and when nobody knows.
    virtual uintptr_t GetThreadId() const { return 0; }
};

// Runs commands periodically. A command has at most one timer; it stays with the caller.
class ITimerProvider {
public:
    virtual ~ITimerProvider() = default;
    virtual bool StartTimer(int periodMs, Core::ICommand* command) = 0;
    // With `destroy` the command is deleted, whether it had a timer or not.
    virtual void StopTimer(Core::ICommand* command, bool destroy) = 0;
};

} // namespace Brisk::System
