#pragma once

#include "core/Command.h"

#include <list>

namespace Brisk::Core {

// A list of listeners. Providers never own them: whoever connects a listener disconnects it before it dies.
class IEventProvider {
public:
    virtual ~IEventProvider() = default;
    virtual void Connect(ICommand* listener) = 0;
    virtual void Connect(ICommand& listener) = 0;
    // Removes the first connection of the listener. With `destroy` the listener is deleted, connected or not, and
    // the caller's pointer becomes null.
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
    ~CEventProvider() override;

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
    struct Entry {
        ICommand* listener;
        bool busy;
    };
    using Entries = std::list<Entry>;
    struct Level;

    Entries::iterator Remove(Entries::iterator entry);

    Entries entries_;
    Entries::iterator next_ = entries_.end();
    // The notifications in progress, innermost first.
    Level* level_ = nullptr;
    int suppressed_ = 0;
    bool enabled_ = true;
};

} // namespace Brisk::Core
