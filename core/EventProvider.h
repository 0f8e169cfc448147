#pragma once

#include "core/Command.h"
#include "core/Listeners.h"

#include <utility>

namespace Brisk::Core {

// A list of listeners. Providers never own them: whoever connects a listener disconnects it before it dies.
class IEventProvider {
public:
    static constexpr const char* InterfaceId = "{BC06277B-720E-490E-A863-C52138618F0B}";

    virtual ~IEventProvider() = default;
    virtual void Connect(ICommand* listener) = 0;
    virtual void Connect(ICommand& listener) = 0;
    // Removes the first connection of the listener. With `destroy` the listener is deleted, connected or not,
    // and the caller's pointer becomes null.
    virtual void Disconnect(ICommand*& listener, bool destroy) = 0;
    // Removes every connection of the listener.
    virtual void DisconnectAll(ICommand* listener) = 0;
};

class INotify {
public:
    virtual ~INotify() = default;
    virtual void Notify() = 0;
};

// Runs its listeners on the notifying thread, in connection order. A listener that is running is not entered
// again; a notification from inside a listener serves all others and ends the outer one. Listeners may
// disconnect themselves or others, or destroy the provider. One thread at a time.
class CEventProvider : public virtual IEventProvider, public virtual INotify {
public:
    CEventProvider() = default;
    CEventProvider(const CEventProvider&) = delete;
    CEventProvider& operator=(const CEventProvider&) = delete;

    void Connect(ICommand* listener) override;
    void Connect(ICommand& listener) override { Connect(&listener); }
    void Disconnect(ICommand*& listener, bool destroy) override;
    void DisconnectAll(ICommand* listener) override;
    void Notify() override;

    // A disabled provider only counts its notifications; they are not made up for.
    void Enable(bool enable);
    bool IsEnabled() const { return enabled_; }
    int GetSuppressedCount() const { return suppressed_; }

private:
    TListeners<ICommand> listeners_;
    int suppressed_ = 0;
    bool enabled_ = true;
};

// The same for listeners that take an argument.
template <class A>
class TIArgEventProvider {
public:
    virtual ~TIArgEventProvider() = default;
    virtual void Connect(TIArgCommand<A>* listener) = 0;
    virtual void Connect(TIArgCommand<A>& listener) = 0;
    // Both remove every connection of the listener.
    virtual void Disconnect(TIArgCommand<A>*& listener, bool destroy) = 0;
    virtual void DisconnectAll(TIArgCommand<A>* listener) = 0;
};

template <class A>
class TIArgNotify {
public:
    virtual ~TIArgNotify() = default;
    virtual void Notify(A argument) = 0;
};

// As CEventProvider, but every notification reaches all listeners that are not running: each has news of its
// own.
template <class A>
class TArgEventProvider : public virtual TIArgEventProvider<A>, public virtual TIArgNotify<A> {
public:
    TArgEventProvider() = default;
    TArgEventProvider(const TArgEventProvider&) = delete;
    TArgEventProvider& operator=(const TArgEventProvider&) = delete;

    void Connect(TIArgCommand<A>* listener) override { listeners_.Add(listener); }
    void Connect(TIArgCommand<A>& listener) override { Connect(&listener); }
    void Disconnect(TIArgCommand<A>*& listener, bool destroy) override {
        DisconnectAll(listener);
        if (destroy) delete std::exchange(listener, nullptr);
    }
    void DisconnectAll(TIArgCommand<A>* listener) override { listeners_.RemoveAll(listener); }
    void Notify(A argument) override {
        listeners_.ForEach([&](TIArgCommand<A>& listener) { listener.Execute(argument); });
    }

private:
    TListeners<TIArgCommand<A>> listeners_;
};

} // namespace Brisk::Core
