/*
 * Turns mouse and key events into changes of a parameter control, grouped by captures. A press or
 * a moving key begins a capture; the release or a loss of the focus ends it. Where Shift counts, a
 * handler sets the fine mode first, then changes the parameter, and passes the event to the next
 * target last. These run as steps over lifetime_, because a change may end the widget. Drags count
 * from a saved origin, while the wheel and the keys go by steps.
 */
#include "gui/widgets/KnobControls.h"

#include "gui/widgets/FineEditDialogs.h"
#include "gui/widgets/ParamKeys.h"

#include <utility>

namespace Brisk::DataModel::GUIWidgets {

using GUI::CKeyboardTarget;
using GUI::CMouseTarget;
using GUI::EKeyCode;
using GUI::EModifier;

CParamKnobMouseControl::CParamKnobMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget,
                                               CPushableWidgetState& state, Controls::IParamControl& control)
    : CMouseTarget(next), widget_(widget), control_(control), state_(state) {}

void CParamKnobMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
    RunSteps(
        lifetime_,
        [&] {
            // A reset click leaves dragging_ false, so moving the mouse with the button still held
            // does not change the parameter.
            if (IsResetClick(event))
                ChangeInGesture(lifetime_, control_, [&] { control_.ResetToDefault(); });
            else
                BeginDrag(event.GetPosition());
        },
        [&] { CMouseTarget::OnLeftButtonDown(event); });
}

void CParamKnobMouseControl::BeginDrag(Core::C2DPoint point) {
    dragging_ = true;
    originPosition_ = control_.GetPosition();
    origin_ = lastPoint_ = point;
    wasFine_ = control_.IsFineMode();
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { state_.SetPushed(true); });
}

void CParamKnobMouseControl::EndGesture() {
    // Cleared before EndCapture, so that a drag event or a second EndGesture during that call
    // finds no drag. The capture is ended even without a drag, since a right press holds one and
    // does not set the flag.
    const bool dragged = std::exchange(dragging_, false);
    RunSteps(
        lifetime_, [&] { control_.EndCapture(); },
        [&] {
            if (dragged) state_.SetPushed(false);
        });
}

void CParamKnobMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
    RunSteps(
        lifetime_, [&] { EndGesture(); }, [&] { CMouseTarget::OnLeftButtonUp(event); });
}

void CParamKnobMouseControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_,
        [&] { fineEdit_.Open<CGUISysParamFineEditDialog>(widget_, event.GetPosition(), control_); },
        [&] { CMouseTarget::OnLeftDoubleClick(event); });
}

void CParamKnobMouseControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { control_.ResetToDefault(); },
        [&] { CMouseTarget::OnRightButtonDown(event); });
}

void CParamKnobMouseControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { control_.EndCapture(); }, [&] { CMouseTarget::OnRightButtonUp(event); });
}

void CParamKnobMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    const auto drag = [&] {
        control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
        const Core::C2DPoint point = event.GetPosition();
        // Shift counts from here on, so the value does not jump.
        if (control_.IsFineMode() != wasFine_) {
            // Counts from the last point, not from this one, so the latest movement is kept. If
            // Shift goes down between pixels 30 and 36, the first 30 are already in
            // originPosition_ and the other 6 count finely.
            origin_ = lastPoint_;
            originPosition_ = control_.GetPosition();
        }
        lastPoint_ = point;
        wasFine_ = control_.IsFineMode();
        if (pixelRange_ == 0) return;
        // y grows downwards, so the vertical distance is taken the other way round to make up
        // positive. From position 0.2, 30 of 60 pixels give 0.2 + 0.5 = 0.7 with a fine factor of
        // 1, and 0.25 with 0.1.
        const double distance = horizontal_ ? point.x - origin_.x : origin_.y - point.y;
        control_.SetPosition(GetFineFactor(control_) * distance / pixelRange_ + originPosition_);
    };
    RunSteps(
        lifetime_,
        [&] {
            if (dragging_) drag();
        },
        [&] { CMouseTarget::OnMouseDrag(event); });
}

void CParamKnobMouseControl::OnMouseWheel(const GUI::IMouseWheelEvent& event) {
    control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
    RunSteps(
        lifetime_,
        [&] {
            // No release follows a wheel event, so the change gets a gesture of its own and the
            // fine mode is switched off right after it.
            ChangeInGesture(lifetime_, control_,
                            [&] { MoveBySteps(control_, event.GetDelta(), pixelRange_); });
        },
        [&] { control_.SetFineMode(false); }, [&] { CMouseTarget::OnMouseWheel(event); });
}

CParamKnobKeyboardControl::CParamKnobKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget,
                                                     Controls::IParamControl& control)
    : CKeyboardTarget(next), control_(control), widget_(widget) {}

bool CParamKnobKeyboardControl::WantsKey(const GUI::IKeyEvent& event) {
    return IsParamKey(event) || event.GetKeyCode() == EKeyCode::Shift || CKeyboardTarget::WantsKey(event);
}

void CParamKnobKeyboardControl::Move(double distance) {
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { MoveBySteps(control_, distance, pixelRange_); });
}

void CParamKnobKeyboardControl::OnKeyDown(const GUI::IKeyEvent& event) {
    control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
    RunSteps(
        lifetime_, [&] { HandleKey(event); }, [&] { CKeyboardTarget::OnKeyDown(event); });
}

void CParamKnobKeyboardControl::HandleKey(const GUI::IKeyEvent& event) {
    const auto [action, steps] = GetParamKey(event, control_.GetLargeStepFactor());
    switch (action) {
    case CParamKey::MoveAcross:
    case CParamKey::MoveUpwards:
        return Move(steps);
    case CParamKey::MoveValue:
        // When reversed, a higher value lies at a lower position, so 3 steps up in value become
        // Move(-3).
        return Move(control_.IsReverse() ? -steps : steps);
    case CParamKey::Reset:
        return control_.ResetToDefault();
    case CParamKey::Edit:
        return fineEdit_.Open<CGUISysParamFineEditDialog>(widget_, {}, control_);
    case CParamKey::None:
        return;
    }
}

void CParamKnobKeyboardControl::OnKeyUp(const GUI::IKeyEvent& event) {
    control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
    RunSteps(
        lifetime_,
        [&] {
            if (WantsKey(event)) control_.EndCapture();
        },
        [&] { CKeyboardTarget::OnKeyUp(event); });
}

void CParamKnobKeyboardControl::OnFocusLost(const GUI::IEvent& event) {
    // The release of Shift will go to another widget, so the fine mode would stay on if it were
    // not ended here.
    control_.SetFineMode(false);
    RunSteps(
        lifetime_, [&] { control_.EndCapture(); }, [&] { CKeyboardTarget::OnFocusLost(event); });
}

} // namespace Brisk::DataModel::GUIWidgets
