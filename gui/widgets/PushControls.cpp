/*
 * Turns mouse, key, focus and enable events into presses that begin and end in pairs. The base
 * class keeps the held flag and calls BeginPress() and EndPress(), in which the derived classes
 * step a parameter, run an action or switch a parameter on and off. Since this work may end the
 * widget, handlers split it into steps bound to the lifetime, and pass the event on to the next
 * target as one of them.
 */
#include "gui/widgets/PushControls.h"

#include "gui/widgets/ParamGesture.h"

#include <cmath>
#include <utility>

namespace Brisk::DataModel::GUIWidgets {

using GUI::CKeyboardTarget;
using GUI::CMouseTarget;
using GUI::EKeyCode;
using GUI::EModifier;

CPushUserControl::CPushUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                                   GUI::ILightWidget& widget, CPushableWidgetState& state, bool allKeys)
    : CMouseTarget(nextMouse),
      CKeyboardTarget(nextKeyboard),
      state_(state),
      widget_(widget),
      allKeys_(allKeys) {}

// The flag is set before BeginPress() runs, so a repeated key or a second way of pressing finds
// the widget held and begins nothing. No member is touched after BeginPress(), which may have
// ended the widget.
void CPushUserControl::Hold() {
    if (widget_.IsEnabled() && !std::exchange(held_, true)) BeginPress();
}

// Without a held press this does nothing, so an EndPress() never comes without its BeginPress().
void CPushUserControl::LetGo(bool complete) {
    // A widget that was disabled meanwhile does nothing more.
    if (std::exchange(held_, false)) EndPress(complete && widget_.IsEnabled());
}

void CPushUserControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { Hold(); }, [&] { CMouseTarget::OnLeftButtonDown(event); });
}

void CPushUserControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    // Cleared before the steps, since the widget may be gone after them. Otherwise the mouse
    // coming back with the button up would begin a press.
    wasHeldOnLeave_ = false;
    RunSteps(
        lifetime_, [&] { LetGo(widget_.IsMouseOver()); }, [&] { CMouseTarget::OnLeftButtonUp(event); });
}

// Goes through the virtual handlers, so modifiers and actions of derived classes apply here too.
// The press is over at once, and a release that follows finds nothing held.
void CPushUserControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { OnLeftButtonDown(event); }, [&] { OnLeftButtonUp(event); },
        [&] { CMouseTarget::OnLeftDoubleClick(event); });
}

// After a press and a leave, held_ is false and wasHeldOnLeave_ true, so entering begins a new
// press, which a release over the widget completes. If nothing was held on leaving, a press still
// held now, such as one by a key, ends uncompleted.
void CPushUserControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            if (wasHeldOnLeave_)
                Hold();
            else
                LetGo(false);
        },
        [&] { CMouseTarget::OnMouseEnter(event); });
}

void CPushUserControl::OnMouseLeave(const GUI::IEvent& event) {
    // Must be read before LetGo() clears it.
    wasHeldOnLeave_ = held_;
    RunSteps(
        lifetime_, [&] { LetGo(false); }, [&] { CMouseTarget::OnMouseLeave(event); });
}

// As if the mouse left the widget, and came back when it is enabled again.
void CPushUserControl::OnEnableChanged() {
    if (!widget_.IsEnabled()) {
        // The earlier value is kept: if the mouse left with the button down before the widget was
        // disabled, held_ is already false.
        wasHeldOnLeave_ = wasHeldOnLeave_ || held_;
        LetGo(false);
    } else if (wasHeldOnLeave_ && widget_.IsMouseOver()) {
        Hold();
    }
}

// The range test relies on the arrow and page keys lying between Up and PageDown in the
// enumeration.
bool CPushUserControl::IsPushKey(const GUI::IKeyEvent& event) const {
    const EKeyCode code = event.GetKeyCode();
    return code == EKeyCode::Return || (allKeys_ && code >= EKeyCode::Up && code <= EKeyCode::PageDown);
}

bool CPushUserControl::WantsKey(const GUI::IKeyEvent& event) {
    return IsPushKey(event) || CKeyboardTarget::WantsKey(event);
}

void CPushUserControl::OnKeyDown(const GUI::IKeyEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            if (IsPushKey(event)) Hold();
        },
        [&] { CKeyboardTarget::OnKeyDown(event); });
}

// A key completes the press wherever the mouse is, unlike the button.
void CPushUserControl::OnKeyUp(const GUI::IKeyEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            if (!IsPushKey(event)) return;
            wasHeldOnLeave_ = false;
            LetGo(true);
        },
        [&] { CKeyboardTarget::OnKeyUp(event); });
}

void CPushUserControl::OnFocusLost(const GUI::IEvent& event) {
    wasHeldOnLeave_ = false;
    RunSteps(
        lifetime_, [&] { LetGo(false); }, [&] { CKeyboardTarget::OnFocusLost(event); });
}

CButtonUserControl::CButtonUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                                       GUI::ILightWidget& widget, Controls::IParamControl& control,
                                       CPushableWidgetState& state)
    : CPushUserControl(nextMouse, nextKeyboard, widget, state, true),
      control_(control),
      interruption_(widget, this, &CButtonUserControl::EndReset) {}

void CButtonUserControl::BeginPress() {
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { state_.SetPushed(true); });
}

// The step falls within the capture that BeginPress() opened. An uncompleted press closes the
// capture without a step.
void CButtonUserControl::EndPress(bool complete) {
    RunSteps(
        lifetime_,
        [&] {
            if (complete) Step();
        },
        [&] { control_.EndCapture(); }, [&] { state_.SetPushed(false); });
}

// With 4 positions last is 3: position 0.4 gives floor(1.7) = 1 and moves on to 2/3, while
// position 1 goes back to 0 if looping and otherwise stays. Fewer than two positions leave nothing
// to step to and would make last 0 or less, so they return first.
void CButtonUserControl::Step() {
    const double last = std::trunc(control_.GetVisiblePositionsCount()) - 1;
    if (!(last > 0)) return;
    const double current = std::floor(last * control_.GetPosition() + 0.5);
    if (current < last)
        control_.SetPosition((current + 1) / last);
    else if (loop_)
        control_.SetPosition(0);
}

void CButtonUserControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
    // A reset click bypasses the base class, so nothing is held and the release that follows makes
    // no step.
    if (!event.IsModifierDown(resetKey_)) return CPushUserControl::OnLeftButtonDown(event);
    RunSteps(
        lifetime_, [&] { ChangeInGesture(lifetime_, control_, [&] { control_.ResetToDefault(); }); },
        [&] { CMouseTarget::OnLeftButtonDown(event); });
}

void CButtonUserControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsModifierDown(EModifier::Shift));
    // The next press may be one of a key, which takes whole steps.
    RunSteps(
        lifetime_, [&] { CPushUserControl::OnLeftButtonUp(event); }, [&] { control_.SetFineMode(false); });
}

// The capture stays open until the right button is released; EndReset() is there to close it when
// the click is interrupted.
void CButtonUserControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { control_.ResetToDefault(); },
        [&] { CMouseTarget::OnRightButtonDown(event); });
}

void CButtonUserControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { control_.EndCapture(); }, [&] { CMouseTarget::OnRightButtonUp(event); });
}

bool CButtonUserControl::WantsKey(const GUI::IKeyEvent& event) {
    return IsResetKey(event) || CPushUserControl::WantsKey(event);
}

void CButtonUserControl::OnKeyDown(const GUI::IKeyEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            if (IsResetKey(event)) control_.ResetToDefault();
        },
        [&] { CPushUserControl::OnKeyDown(event); });
}

void CButtonUserControl::OnFocusLost(const GUI::IEvent& event) {
    // Fine mode ends here as well, as the button's release may not reach this widget any more.
    RunSteps(
        lifetime_, [&] { CPushUserControl::OnFocusLost(event); }, [&] { control_.SetFineMode(false); });
}

CActionButtonUserControl::CActionButtonUserControl(GUI::IMouseTarget& nextMouse,
                                                   GUI::IKeyboardTarget& nextKeyboard,
                                                   GUI::ILightWidget& widget,
                                                   Controls::CActionControl& control,
                                                   CPushableWidgetState& state)
    : CPushUserControl(nextMouse, nextKeyboard, widget, state, false), control_(control) {}

void CActionButtonUserControl::BeginPress() { state_.SetPushed(true); }

// The button is shown released before the action runs, as the action may take long or end the
// widget.
void CActionButtonUserControl::EndPress(bool complete) {
    RunSteps(
        lifetime_, [&] { state_.SetPushed(false); },
        [&] {
            if (complete && !executeOnMouseDown_) Run();
        });
}

void CActionButtonUserControl::Run() {
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { control_.GetAction().Execute(); },
        [&] { control_.EndCapture(); });
}

// The press begins first, so the button already looks pushed while the action runs. EndPress()
// then leaves the action out, and it runs once per press.
void CActionButtonUserControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { CPushUserControl::OnLeftButtonDown(event); },
        [&] {
            if (executeOnMouseDown_) Run();
        });
}

void CActionButtonUserControl::OnKeyDown(const GUI::IKeyEvent& event) {
    // Held keys repeat.
    const bool wasHeld = IsHeld();
    // Held now but not before means that this very event began the press. Repeats, other keys and
    // a disabled widget don't run the action.
    RunSteps(
        lifetime_, [&] { CPushUserControl::OnKeyDown(event); },
        [&] {
            if (executeOnMouseDown_ && IsHeld() && !wasHeld) Run();
        });
}

CToggleSwitchUserControl::CToggleSwitchUserControl(GUI::IMouseTarget& nextMouse,
                                                   GUI::IKeyboardTarget& nextKeyboard,
                                                   GUI::ILightWidget& widget,
                                                   Controls::IParamControl& control,
                                                   CPushableWidgetState& state)
    : CPushUserControl(nextMouse, nextKeyboard, widget, state, true), control_(control) {}

void CToggleSwitchUserControl::BeginPress() {
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { control_.SetPosition(1); },
        [&] { state_.SetPushed(true); });
}

// How the press ended makes no difference: leaving with the button down already sets position 0,
// and coming back sets 1 in a new gesture.
void CToggleSwitchUserControl::EndPress(bool) {
    RunSteps(
        lifetime_, [&] { control_.SetPosition(0); }, [&] { control_.EndCapture(); },
        [&] { state_.SetPushed(false); });
}

} // namespace Brisk::DataModel::GUIWidgets
