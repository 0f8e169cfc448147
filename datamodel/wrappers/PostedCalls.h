#pragma once

#include "core/system/ThreadInvoker.h"

#include <memory>
#include <utility>

namespace Brisk::DataModel {

// Any callable as a command.
template <class Call>
class TCall : public virtual Core::ICommand {
public:
    explicit TCall(Call call) : call_(std::move(call)) {}
    void Execute() override { call_(); }

private:
    Call call_;
};

// Posts calls of its owner's members to a thread. What still waits there when this object dies does nothing,
// so the owner, which keeps it as a member, may go at any time on that thread.
template <class Owner>
class TPostedCalls {
public:
    // Without an invoker nothing is posted.
    TPostedCalls(System::IThreadInvoker* invoker, Owner* owner)
        : invoker_(invoker), owner_(std::make_shared<Owner*>(owner)) {}
    TPostedCalls(const TPostedCalls&) = delete;
    TPostedCalls& operator=(const TPostedCalls&) = delete;
    ~TPostedCalls() { *owner_ = nullptr; }

    // Any thread.
    void Post(void (Owner::*method)()) const {
        if (!invoker_) return;
        const auto call = [owner = owner_, method] {
            if (*owner) ((*owner)->*method)();
        };
        invoker_->Post(new TCall(call), true);
    }

private:
    System::IThreadInvoker* invoker_;
    std::shared_ptr<Owner*> owner_;
};

} // namespace Brisk::DataModel
