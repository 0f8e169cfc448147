#include "hosting/slot/ParameterListener.h"

#include "datamodel/wrappers/PostedCalls.h"

namespace Brisk::Audio::PluginHost {

void CParameterListener::Post(EEvent event) {
    if (events_.fetch_or(event) != 0) return;
    auto deliver = [weak = weak_from_this()] {
        if (const auto listener = weak.lock()) listener->Deliver();
    };
    invoker_.Post(new DataModel::TCall(std::move(deliver)), true);
}

void CParameterListener::Deliver() {
    const uint32_t events = events_.exchange(0);
    // Each may disconnect this listener.
    if (listeners_ && events & BeginCapture) OnBeginCapture();
    if (listeners_ && events & ValueChanged) OnValueChanged();
    // The next gesture may have begun already; its end is still to come.
    if (listeners_ && events & EndCapture && !param_.IsCaptured()) OnEndCapture();
}

} // namespace Brisk::Audio::PluginHost
