#pragma once

#include "core/EventProvider.h"
#include "core/system/CriticalSection.h"

#include <utility>

namespace Brisk::System {

// An event provider for several threads. The lock is held during the whole notification, so a listener must
// not wait for another thread that needs this provider. A listener may destroy the provider once no other
// thread uses it.
class CMTEventProvider : public Core::CEventProvider {
public:
    ~CMTEventProvider() override {
        for (; hold_; hold_ = hold_->outer)
            hold_->Release();
    }

    using Core::CEventProvider::Connect;
    void Connect(Core::ICommand* listener) override {
        CHold hold(*this);
        CEventProvider::Connect(listener);
    }
    void Disconnect(Core::ICommand*& listener, bool destroy) override {
        CHold hold(*this);
        CEventProvider::Disconnect(listener, destroy);
    }
    void DisconnectAll(Core::ICommand* listener) override {
        CHold hold(*this);
        CEventProvider::DisconnectAll(listener);
    }
    void Notify() override {
        CHold hold(*this);
        CEventProvider::Notify();
    }
    // Audio thread: instead of waiting for another thread it notifies nothing and answers false.
    bool TryNotify() {
        if (!lock_.TryLock()) return false;
        CHold hold(*this, true);
        CEventProvider::Notify();
        return true;
    }

private:
    // Holds the lock for a scope, or until the provider is destroyed in it.
    struct CHold {
        explicit CHold(CMTEventProvider& held, bool isLocked = false) : provider(&held) {
            if (!isLocked) held.lock_.Lock();
            outer = std::exchange(held.hold_, this);
        }
        CHold(const CHold&) = delete;
        CHold& operator=(const CHold&) = delete;
        ~CHold() {
            if (!provider) return;
            provider->hold_ = outer;
            Release();
        }
        void Release() { std::exchange(provider, nullptr)->lock_.Unlock(); }

        CMTEventProvider* provider;
        CHold* outer;
    };

    CCriticalSection lock_;
    // The innermost; guarded by the lock.
    CHold* hold_ = nullptr;
};

} // namespace Brisk::System
