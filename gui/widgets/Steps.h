#pragma once

#include "core/Lifetime.h"

namespace Brisk::DataModel::GUIWidgets {

// Runs one step after the other as long as the object lives. Whatever changes a parameter or runs an action
// may end the widget: a listener closes the editor or loads another skin. True when the object still lives.
template <class... Steps>
bool RunSteps(Core::CLifetime& lifetime, Steps&&... steps) {
    const Core::CLifetime::CWatch watch(lifetime);
    return ((steps(), !watch.IsOver()) && ...);
}

} // namespace Brisk::DataModel::GUIWidgets
