#pragma once

#include "core/EventProvider.h"

namespace Brisk::CoreUtilities {

// Connects a listener for as long as it lives itself. Owns neither side.
class CCallbackHelper {
public:
    CCallbackHelper(Core::IEventProvider* provider, Core::ICommand* listener)
        : provider_(provider), listener_(listener) {
        provider_->Connect(listener_);
    }
    CCallbackHelper(const CCallbackHelper&) = delete;
    CCallbackHelper& operator=(const CCallbackHelper&) = delete;
    virtual ~CCallbackHelper() { provider_->DisconnectAll(listener_); }

private:
    Core::IEventProvider* provider_;
    Core::ICommand* listener_;
};

} // namespace Brisk::CoreUtilities
