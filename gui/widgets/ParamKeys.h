#pragma once

#include "gui/core/Events.h"

namespace Brisk::DataModel::GUIWidgets {

// What a key does to the parameters of a widget: the arrows and page keys move by the picture, '+' and '-' by
// the value, which may be shown reversed. 'd' brings back the default, 'e' opens the dialog to type a value.
struct CParamKey {
    enum EAction { None, MoveAcross, MoveUpwards, MoveValue, Reset, Edit };

    EAction action = None;
    // Backwards below 0.
    double steps = 0;
};

// A page key takes as many steps.
CParamKey GetParamKey(const GUI::IKeyEvent& event, double largeStep);

inline bool IsParamKey(const GUI::IKeyEvent& event) {
    return GetParamKey(event, 0).action != CParamKey::None;
}

} // namespace Brisk::DataModel::GUIWidgets
