#pragma once

#include "core/EventListener.h"
#include "core/system/AsyncCommand.h"
#include "datamodel/Action.h"

// Actions over the member functions of an owner, which outlives them.
namespace Brisk::DataModel::Objects {

// Runs a member at once. The enabled state is the action's own, or the owner's where members for it are
// given.
template <class Owner>
class TActionWrapper : public CActionBase {
public:
    using ExecuteMethod = void (Owner::*)();
    using IsEnabledMethod = bool (Owner::*)() const;
    using EnableMethod = void (Owner::*)(bool);

    // All but the first two may be null. `enabledEvent` is the owner's event after a change of its enabled
    // state.
    TActionWrapper(Owner* owner, ExecuteMethod execute, IsEnabledMethod isEnabled = nullptr,
                   EnableMethod enable = nullptr, Core::IEventProvider* enabledEvent = nullptr)
        : owner_(owner),
          execute_(execute),
          isEnabled_(isEnabled),
          enable_(enable),
          listener_(&enableChangedEvent_, &Core::CEventProvider::Notify, enabledEvent) {}

    void Execute() override {
        if (IsEnabled()) (owner_->*execute_)();
    }
    bool IsEnabled() const override {
        if (isEnabled_) enabled_ = (owner_->*isEnabled_)();
        return enabled_;
    }
    void Enable(bool enable) override {
        if (IsEnabled() == enable) return;
        enabled_ = enable;
        if (enable_) (owner_->*enable_)(enable);
        // An owner that is told and has an event reports the change itself.
        if (!enable_ || !listener_.IsFollowing()) enableChangedEvent_.Notify();
    }

private:
    Owner* owner_;
    ExecuteMethod execute_;
    IsEnabledMethod isEnabled_;
    EnableMethod enable_;
    Core::TEventListener<Core::CEventProvider> listener_;
};

// Posts a member to a thread and returns. The action must outlive what it posted. Disconnect lets go of the
// owner for good.
template <class Owner>
class TConstAsyncActionWrapper : public virtual IConstAction, public virtual Core::IDisconnect {
public:
    using ExecuteMethod = void (Owner::*)();
    using IsEnabledMethod = bool (Owner::*)() const;

    // Always enabled without `isEnabled`. `enabledEvent` may be null.
    TConstAsyncActionWrapper(Owner* owner, ExecuteMethod execute, System::IThreadInvoker* invoker,
                             IsEnabledMethod isEnabled = nullptr,
                             Core::IEventProvider* enabledEvent = nullptr)
        : owner_(owner),
          command_(invoker, owner, execute),
          isEnabled_(isEnabled),
          listener_(&enableChangedEvent_, &Core::CEventProvider::Notify, enabledEvent) {}

    void Disconnect() override {
        listener_.Stop();
        owner_ = nullptr;
    }

    void Execute() override {
        if (IsEnabled()) command_.Execute();
    }
    bool IsEnabled() const override { return owner_ && (!isEnabled_ || (owner_->*isEnabled_)()); }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }
    const IConstActionInfo& GetInfo() const override { return info_; }
    CActionInfo& GetInfo() { return info_; }

private:
    Owner* owner_;
    System::TAsyncCommand<Owner> command_;
    IsEnabledMethod isEnabled_;
    CActionInfo info_;
    mutable Core::CEventProvider enableChangedEvent_;
    Core::TEventListener<Core::CEventProvider> listener_;
};

} // namespace Brisk::DataModel::Objects
