/*
 * Turns mouse and keyboard input into position changes of three parameter controls: drags move x
 * and y, the wheel moves z, and keys reach all of them. A gesture begins a capture, changes the
 * position and ends the capture, often in a later handler, so a press and its release belong
 * together. Because a change may end the widget, the handlers run their work through RunSteps or
 * ForAll on the shared lifetime_. The event goes to the next target as the last step, and only
 * while the widget still lives.
 */
#include "gui/widgets/ScratchPad.h"

#include "gui/widgets/FineEditDialogs.h"
#include "gui/widgets/ParamGroup.h"
#include "gui/widgets/ParamKeys.h"

#include <utility>

namespace Brisk::DataModel::GUIWidgets {

using GUI::CKeyboardTarget;
using GUI::CMouseTarget;
using GUI::EModifier;

// Includes z even when SetZEnabled(false) was called, as that switch guards only the dialog. The
// result allows chains with &&, where a round starts only if the widget outlived the one before.
template <class Action>
bool CScratchPadAxes::ForAll(Action&& action) {
    return ForEachControl(lifetime_, {&x_.control, &y_.control, &z_.control}, action);
}

// Leaves the capture open. The wheel handler ends it in the same event, the keyboard when the key
// is released or the focus is lost.
void CScratchPadAxes::CAxis::Move(Core::CLifetime& owner, double steps) const {
    RunSteps(
        owner, [&] { control.BeginCapture(); }, [&] { MoveBySteps(control, steps, pixelRange); });
}

void CScratchPadAxes::OpenFineEdit(Core::C2DPoint point) {
    if (zEnabled_) fineEdit_.Open<CGUISysParamFineEditDialog>(widget_, point, z_.control);
}

CScratchPadMouseControl::CScratchPadMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget,
                                                 Controls::IParamControl& x, Controls::IParamControl& y,
                                                 Controls::IParamControl& z)
    : CMouseTarget(next), CScratchPadAxes(widget, x, y, z) {}

// The result is read back from the controls rather than from Shift, so Drag counts finely only if
// at least one of them took the mode.
bool CScratchPadMouseControl::UpdateFineMode(const GUI::IMouseEvent& event) {
    const bool fine = event.IsModifierDown(EModifier::Shift);
    x_.control.SetFineMode(fine);
    y_.control.SetFineMode(fine);
    return x_.control.IsFineMode() || y_.control.IsFineMode();
}

// Point and positions must be taken together: Drag adds the whole distance from this point to
// these positions instead of summing up small moves.
void CScratchPadMouseControl::SetOrigin(Core::C2DPoint point) {
    origin_ = point;
    originX_ = x_.control.GetPosition();
    originY_ = y_.control.GetPosition();
}

void CScratchPadMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            // A reset click is complete at the press. It leaves dragging_ false, so the release
            // ends no capture.
            if (event.IsModifierDown(resetKey_))
                ForAll(BeginCapture) && ForAll(ResetToDefault) && ForAll(EndCapture);
            else
                BeginDrag(event);
        },
        [&] { CMouseTarget::OnLeftButtonDown(event); });
}

// The captures begin last, since a listener may end the widget then and the drag state has to be
// complete before that.
void CScratchPadMouseControl::BeginDrag(const GUI::IMouseEvent& event) {
    dragging_ = true;
    lastPoint_ = event.GetPosition();
    SetOrigin(lastPoint_);
    wasFine_ = UpdateFineMode(event);
    ForEachControl(lifetime_, {&x_.control, &y_.control}, BeginCapture);
}

void CScratchPadMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { EndDrag(); }, [&] { UpdateFineMode(event); },
        [&] { CMouseTarget::OnLeftButtonUp(event); });
}

void CScratchPadMouseControl::EndDrag() {
    // A release without a drag, as after a reset click, ends nothing here.
    if (std::exchange(dragging_, false)) ForEachControl(lifetime_, {&x_.control, &y_.control}, EndCapture);
}

// Covers z too, because a right click holds captures on all three controls. Clearing dragging_
// keeps a later release of the left button from ending the captures again.
void CScratchPadMouseControl::EndGesture() {
    dragging_ = false;
    ForAll(EndCapture);
}

void CScratchPadMouseControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { OpenFineEdit(event.GetPosition()); },
        [&] { CMouseTarget::OnLeftDoubleClick(event); });
}

void CScratchPadMouseControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            // Unlike the reset click, this leaves the captures open until OnRightButtonUp.
            ForAll([&](Controls::IParamControl& control) {
                RunSteps(
                    lifetime_, [&] { control.BeginCapture(); }, [&] { control.ResetToDefault(); });
            });
        },
        [&] { CMouseTarget::OnRightButtonDown(event); });
}

void CScratchPadMouseControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { ForAll(EndCapture); }, [&] { CMouseTarget::OnRightButtonUp(event); });
}

void CScratchPadMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            if (dragging_) Drag(event);
        },
        [&] { CMouseTarget::OnMouseDrag(event); });
}

void CScratchPadMouseControl::Drag(const GUI::IMouseEvent& event) {
    const bool fine = UpdateFineMode(event);
    // Shift counts from here on, so the values do not jump.
    if (fine != wasFine_) SetOrigin(lastPoint_);
    // Has to follow SetOrigin, which needs the previous point: the distance from there to here
    // already counts in the new mode.
    lastPoint_ = event.GetPosition();
    wasFine_ = fine;
    // With a pixelRange of 40, a distance of 10 adds 10 / 40 = 0.25 to the origin; with 10 fine
    // steps it is 1 / 40 = 0.025. Both checks keep a zero from becoming the divisor.
    const auto move = [fine](const CAxis& axis, double distance, double origin) {
        const int32_t fineSteps = fine ? axis.control.GetFineSteps() : 1;
        if (fineSteps > 0) distance /= fineSteps;
        if (axis.pixelRange != 0) axis.control.SetPosition(distance / axis.pixelRange + origin);
    };
    // The y distance is taken the other way round, so a smaller y than at the origin gives a
    // higher position.
    RunSteps(
        lifetime_, [&] { move(x_, lastPoint_.x - origin_.x, originX_); },
        [&] { move(y_, origin_.y - lastPoint_.y, originY_); });
}

void CScratchPadMouseControl::OnMouseWheel(const GUI::IMouseWheelEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            // The wheel has no release, so one event is a whole gesture: fine mode is set before
            // the move, then taken back, and the capture ends here.
            z_.control.SetFineMode(event.IsModifierDown(EModifier::Shift));
            z_.Move(lifetime_, event.GetDelta());
        },
        [&] { z_.control.SetFineMode(false); }, [&] { z_.control.EndCapture(); },
        [&] { CMouseTarget::OnMouseWheel(event); });
}

bool CScratchPadKeyboardControl::WantsKey(const GUI::IKeyEvent& event) {
    return IsParamKey(event) || CKeyboardTarget::WantsKey(event);
}

void CScratchPadKeyboardControl::OnKeyDown(const GUI::IKeyEvent& event) {
    const bool fine = event.IsModifierDown(EModifier::Shift);
    // Fine mode comes first, so that the steps in HandleKey are made with it.
    RunSteps(
        lifetime_, [&] { ForAll([=](auto& control) { control.SetFineMode(fine); }); },
        [&] { HandleKey(event); }, [&] { CKeyboardTarget::OnKeyDown(event); });
}

void CScratchPadKeyboardControl::HandleKey(const GUI::IKeyEvent& event) {
    const auto [action, steps] = GetParamKey(event, y_.control.GetLargeStepFactor());
    switch (action) {
    case CParamKey::MoveAcross:
        return x_.Move(lifetime_, steps);
    case CParamKey::MoveUpwards:
        return y_.Move(lifetime_, steps);
    case CParamKey::MoveValue:
        // For a reversed z the sign turns: 1 step from the key becomes -1 step of the position.
        return z_.Move(lifetime_, z_.control.IsReverse() ? -steps : steps);
    case CParamKey::Reset:
        ForAll(ResetToDefault);
        return;
    case CParamKey::Edit:
        return OpenFineEdit({widget_.GetSize().width / 2, widget_.GetSize().height / 2});
    case CParamKey::None:
        return;
    }
}

void CScratchPadKeyboardControl::OnKeyUp(const GUI::IKeyEvent& event) {
    const bool fine = event.IsModifierDown(EModifier::Shift);
    RunSteps(
        lifetime_,
        [&] {
            // The release of a key that WantsKey rejects leaves a running gesture open.
            if (WantsKey(event)) ForAll(EndCapture);
        },
        [&] { ForAll([=](auto& control) { control.SetFineMode(fine); }); },
        [&] { CKeyboardTarget::OnKeyUp(event); });
}

void CScratchPadKeyboardControl::OnFocusLost(const GUI::IEvent& event) {
    // Ends here what a key press began, without waiting for the key's release.
    RunSteps(
        lifetime_, [&] { ForAll([](auto& control) { control.SetFineMode(false); }); },
        [&] { ForAll(EndCapture); }, [&] { CKeyboardTarget::OnFocusLost(event); });
}

CParamScratchPad::CParamScratchPad(Objects::ICaptureParam& x, Objects::ICaptureParam& y,
                                   Objects::ICaptureParam& z)
    : x_(x), y_(y), z_(z) {
    SetFocusOnMouseOver(true);
}

} // namespace Brisk::DataModel::GUIWidgets
