#pragma once

#include "core/Lock.h"

#include <utility>

namespace Brisk::Core {

// One user's share in the only instance of C in this module. The first user creates the instance and the last
// one destroys it, both under one lock of type L.
template <class C, class L>
class TSingletonInstance {
public:
    // Touches the shared part, so that it outlives every user, static ones included.
    TSingletonInstance() { GetShared(); }
    TSingletonInstance(const TSingletonInstance&) = delete;
    TSingletonInstance& operator=(const TSingletonInstance&) = delete;
    ~TSingletonInstance() {
        Shared& shared = GetShared();
        CAutoLock lock(shared.lock);
        if (acquired_ && --shared.users == 0) delete std::exchange(shared.instance, nullptr);
    }

    // The first call takes the share.
    C& Get() {
        Shared& shared = GetShared();
        CAutoLock lock(shared.lock);
        if (!std::exchange(acquired_, true) && shared.users++ == 0) shared.instance = new C;
        return *shared.instance;
    }

private:
    struct Shared {
        L lock;
        unsigned users = 0;
        C* instance = nullptr;
    };

    static Shared& GetShared() {
        static Shared shared;
        return shared;
    }

    bool acquired_ = false;
};

} // namespace Brisk::Core
