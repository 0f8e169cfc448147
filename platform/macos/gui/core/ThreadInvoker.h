#pragma once

#include "core/system/ThreadInvoker.h"
#include "platform/macos/gui/core/ObjectiveC.h"

#include <memory>

namespace Brisk::GUI {

// Runs commands on a thread of the system that has a run loop, also while that loop is inside a dialog or a
// menu. Any thread may invoke and post. Without a thread every call fails; a command that was handed over is
// destroyed then, too.
class COSXThreadInvoker : public virtual System::IThreadInvoker {
public:
    COSXThreadInvoker();
    COSXThreadInvoker(const COSXThreadInvoker&) = delete;
    COSXThreadInvoker& operator=(const COSXThreadInvoker&) = delete;
    ~COSXThreadInvoker() override { ClearPending(); }

    // True when the command ran.
    bool Invoke(Core::ICommand* command, bool destroyAfter) override;
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    bool IsInvokerThread() const override;
    uintptr_t GetThreadId() const override;

    // The current NSThread, or null.
    void SetThread(id thread);
    // Drops what has not run yet, and waits for a command that is running on another thread. A command may
    // call it, or destroy the invoker.
    void ClearPending();

private:
    class CQueue;

    std::shared_ptr<CQueue> queue_;
};

} // namespace Brisk::GUI
