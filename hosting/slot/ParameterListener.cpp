#include "hosting/slot/ParameterListener.h"

#include "datamodel/wrappers/PostedCalls.h"

namespace Brisk::Audio::PluginHost {

void CParameterListener::Post(void (CParameterListener::*handler)()) {
    auto call = [weak = weak_from_this(), handler] {
        const auto listener = weak.lock();
        if (listener && listener->listeners_) (listener.get()->*handler)();
    };
    invoker_.Post(new DataModel::TCall(std::move(call)), true);
}

} // namespace Brisk::Audio::PluginHost
