#pragma once

#include "core/Command.h"
#include "core/Ownership.h"

#include <cstdint>
#include <functional>
#include <memory>

namespace Brisk::System {

// Runs a function on a thread of its own. The object neither stops nor waits for its thread: the owner ends
// the work and calls Wait(-1) before it lets go of what the function uses. It may be started again after
// that.
class CThread {
public:
    // Identifies a thread; 0 stands for none.
    using Id = std::uintptr_t;
    // The result becomes the exit code where the system has one.
    using Function = bool (*)(void* argument);

    CThread(Function function, void* argument, bool startNow);
    virtual ~CThread();
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;

    // False when no thread could be made or the last one still runs.
    virtual bool Start();
    // Cancels the thread wherever it is: nothing that it holds is given back.
    virtual bool Kill();
    // Any thread.
    virtual bool IsCurrentThread() const;
    // With -1 waits until the thread has ended. Other times may return at once. True when no thread runs any
    // more.
    virtual bool Wait(int timeoutMs);
    // 0 while there is no thread to wait for.
    virtual Id GetHandle() const;
    Id GetThreadId() const { return GetHandle(); }

    static Id GetCurrentThreadId();
    static bool IsSameThread(Id a, Id b) { return a == b; }
    // For a thread whose object is gone; otherwise use Wait.
    static void WaitForThreadEnd(Id id);
    // From 0, idle, over 0.5, normal, to 1, time-critical. Only on Windows.
    static bool SetThreadPriority(Id id, double priority);

private:
    struct Native;
    std::shared_ptr<Native> native_;
};

// Runs one command, once for each Start.
class CCommandThread : public CThread {
public:
    // With mode 1 the command belongs to the thread object.
    CCommandThread(Core::ICommand* command, int ownershipMode, bool startNow);

private:
    static bool Run(void* thread);

    Core::TOwnership<Core::ICommand> command_;
};

// Runs a function, which throws nothing, on a thread that nobody waits for. This module stays loaded until
// that thread has ended, also when the host lets go of it before. False when there is no thread to be had;
// the function is destroyed unrun then.
bool RunDetached(std::function<void()> work);

} // namespace Brisk::System
