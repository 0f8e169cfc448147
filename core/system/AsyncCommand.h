#pragma once

#include "core/Command.h"
#include "core/system/ThreadInvoker.h"

namespace Brisk::System {

// Calls a member function later, on the thread of an invoker. The command and its target must live until the
// invoker has run what was posted.
template <class C>
class TAsyncCommand : public virtual Core::ICommand {
public:
    TAsyncCommand(IThreadInvoker* invoker, C* target, void (C::*method)())
        : invoker_(invoker), command_(target, method) {}
    void Execute() override { invoker_->Post(&command_, false); }

private:
    IThreadInvoker* invoker_;
    Core::TCommand<C> command_;
};

} // namespace Brisk::System
