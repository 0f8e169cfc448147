#pragma once

#include "datamodel/controls/ParamControl.h"
#include "gui/widgets/Steps.h"

#include <cmath>
#include <limits>

// What all widgets share that change a parameter by drags, the wheel and keys.
namespace Brisk::DataModel::GUIWidgets {

// The integer part, within the range of an int; 0 for what is no number.
inline int32_t Truncate(double v) {
    constexpr double Max = std::numeric_limits<int32_t>::max();
    return std::isnan(v) ? 0 : static_cast<int32_t>(std::fmin(std::fmax(v, -Max), Max));
}

// The integer part of v + 0.5.
inline int32_t Round(double v) { return Truncate(v + 0.5); }

// How much less a drag does while the control is in fine mode.
inline double GetFineFactor(const Controls::IParamControl& control) {
    const int32_t steps = control.GetFineSteps();
    return control.IsFineMode() && steps > 0 ? 1.0 / steps : 1;
}

// A notch of the wheel or a press of a key: from one position to the next, or one pixel of a drag for a
// parameter without positions. The pixel range spans the whole parameter; with 0 there is no step.
inline double GetStep(const Controls::IParamControl& control, double pixelRange) {
    const double positions = control.GetVisiblePositionsCount();
    if (positions > 0) return positions == 1 ? 0 : 1 / (positions - 1);
    return pixelRange == 0 ? 0 : GetFineFactor(control) / pixelRange;
}

// By notches or presses. Without a step the parameter stays as it is: its only position is not its value.
inline void MoveBySteps(Controls::IParamControl& control, double steps, double pixelRange) {
    const double step = GetStep(control, pixelRange);
    if (step != 0) control.SetPosition(control.GetPosition() + steps * step);
}

// A gesture of one change. True when the owner of the control still lives.
template <class Change>
bool ChangeInGesture(Core::CLifetime& owner, Controls::IParamControl& control, Change&& change) {
    return RunSteps(
        owner, [&] { control.BeginCapture(); }, change, [&] { control.EndCapture(); });
}

} // namespace Brisk::DataModel::GUIWidgets
