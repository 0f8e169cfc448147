#pragma once

#include "gui/widgets/ParamGesture.h"

#include <initializer_list>

namespace Brisk::DataModel::GUIWidgets {

// Does the same with several controls, one after the other, as long as their owner lives. True when it still
// does.
template <class Action>
bool ForEachControl(Core::CLifetime& owner, std::initializer_list<Controls::IParamControl*> controls,
                    Action&& action) {
    const Core::CLifetime::CWatch watch(owner);
    for (Controls::IParamControl* control : controls) {
        action(*control);
        if (watch.IsOver()) return false;
    }
    return true;
}

inline void BeginCapture(Controls::IParamControl& control) { control.BeginCapture(); }
inline void EndCapture(Controls::IParamControl& control) { control.EndCapture(); }
inline void ResetToDefault(Controls::IParamControl& control) { control.ResetToDefault(); }

} // namespace Brisk::DataModel::GUIWidgets
