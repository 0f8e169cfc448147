#pragma once

#include "core/EventProvider.h"
#include "core/system/CriticalSection.h"

namespace Brisk::System {

// An event provider for several threads. The lock is held during the whole notification, so a listener must
// not wait for another thread that needs this provider.
class CMTEventProvider : public Core::CEventProvider {
public:
    using Core::CEventProvider::Connect;
    void Connect(Core::ICommand* listener) override {
        Core::CAutoLock lock(lock_);
        CEventProvider::Connect(listener);
    }
    void Disconnect(Core::ICommand*& listener, bool destroy) override {
        Core::CAutoLock lock(lock_);
        CEventProvider::Disconnect(listener, destroy);
    }
    void DisconnectAll(Core::ICommand* listener) override {
        Core::CAutoLock lock(lock_);
        CEventProvider::DisconnectAll(listener);
    }
    void Notify() override {
        Core::CAutoLock lock(lock_);
        CEventProvider::Notify();
    }
    // Audio thread: instead of waiting for another thread it notifies nothing and answers false.
    bool TryNotify() {
        if (!lock_.TryLock()) return false;
        CEventProvider::Notify();
        lock_.Unlock();
        return true;
    }

private:
    CCriticalSection lock_;
};

} // namespace Brisk::System
