#pragma once

#include "core/CallbackHelper.h"

namespace Brisk::AppEngine {

// Notifies its listeners whenever either of two other providers does. They outlive it.
class CEventProvidersMux : public Core::CEventProvider {
public:
    CEventProvidersMux(Core::IEventProvider& first, Core::IEventProvider& second)
        : first_(&first, &listener_), second_(&second, &listener_) {}

private:
    Core::TCommand<Core::CEventProvider> listener_{this, &Core::CEventProvider::Notify};
    CoreUtilities::CCallbackHelper first_;
    CoreUtilities::CCallbackHelper second_;
};

} // namespace Brisk::AppEngine
