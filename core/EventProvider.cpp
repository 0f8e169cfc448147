#include "core/EventProvider.h"

namespace Brisk::Core {

void CEventProvider::Connect(ICommand* listener) { listeners_.Add(listener); }

void CEventProvider::Disconnect(ICommand*& listener, bool destroy) {
    if (!listener) return;
    listeners_.RemoveFirst(listener);
    // The pointer first: it may be a member of what the listener's end takes down.
    if (destroy) delete std::exchange(listener, nullptr);
}

void CEventProvider::DisconnectAll(ICommand* listener) { listeners_.RemoveAll(listener); }

void CEventProvider::Notify() {
    if (!enabled_) {
        ++suppressed_;
        return;
    }
    listeners_.EndWalks();
    listeners_.ForEach([](ICommand& listener) { listener.Execute(); });
}

void CEventProvider::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    if (enable) suppressed_ = 0;
}

} // namespace Brisk::Core
