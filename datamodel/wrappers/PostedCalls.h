#pragma once

#include "core/system/ThreadInvoker.h"

#include <functional>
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

// Posts calls on its owner to a thread. What still waits there when this object dies does nothing, so the
// owner, which keeps it as a member, may go at any time on that thread.
template <class Owner>
class TPostedCalls {
public:
    // Without an invoker nothing is posted.
    TPostedCalls(System::IThreadInvoker* invoker, Owner* owner)
        : invoker_(invoker), owner_(std::make_shared<Owner*>(owner)) {}
    TPostedCalls(const TPostedCalls&) = delete;
    TPostedCalls& operator=(const TPostedCalls&) = delete;
    ~TPostedCalls() { *owner_ = nullptr; }

    // A member function, or whatever else can be called with the owner. Any thread.
    template <class Call>
    void Post(Call call) const {
        if (!invoker_) return;
        auto guarded = [owner = owner_, call = std::move(call)] {
            if (*owner) std::invoke(call, **owner);
        };
        invoker_->Post(new TCall(std::move(guarded)), true);
    }

private:
    System::IThreadInvoker* invoker_;
    std::shared_ptr<Owner*> owner_;
};

} // namespace Brisk::DataModel
