#pragma once

#include "core/EventListener.h"
#include "core/Lifetime.h"
#include "datamodel/controls/ActionControl.h"
#include "datamodel/controls/ParamControl.h"
#include "gui/core/InputTargets.h"
#include "gui/widgets/Interruption.h"
#include "gui/widgets/WidgetState.h"

// How buttons and switches are pressed. The controls are members of their widget; their next targets are
// those of CLightWidget.
namespace Brisk::DataModel::GUIWidgets {

// What all of them share. The widget is held down by the mouse or by a key. Leaving it with the button down
// lets go of it, coming back holds it again. Letting go over the widget completes the press.
class CPushUserControl : public GUI::CMouseTarget, public GUI::CKeyboardTarget {
public:
    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    // A press of its own.
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnMouseEnter(const GUI::IMouseEvent& event) override;
    void OnMouseLeave(const GUI::IEvent& event) override;

    bool WantsKey(const GUI::IKeyEvent& event) override;
    void OnKeyDown(const GUI::IKeyEvent& event) override;
    void OnKeyUp(const GUI::IKeyEvent& event) override;
    // The end of the press will reach another widget, so it ends here, without being completed.
    void OnFocusLost(const GUI::IEvent& event) override;

protected:
    // Return presses, and the arrow and page keys do when `allKeys` is set.
    CPushUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                     GUI::ILightWidget& widget, CPushableWidgetState& state, bool allKeys);

    // Do the work of one press; both may end the widget.
    virtual void BeginPress() = 0;
    virtual void EndPress(bool complete) = 0;

    // A disabled widget can still have the focus, but is not held.
    void Hold();
    void LetGo(bool complete);
    bool IsHeld() const { return held_; }

    CPushableWidgetState& state_;
    Core::CLifetime lifetime_;

private:
    GUI::ILightWidget& widget_;
    const bool allKeys_;
    void OnEnableChanged();
    bool IsPushKey(const GUI::IKeyEvent& event) const;

    bool held_ = false;
    bool wasHeldOnLeave_ = false;
    Core::TEventListener<CPushUserControl> enableListener_{this, &CPushUserControl::OnEnableChanged,
                                                           &widget_.GetEnableChangedEvent()};
};

// Each press moves the parameter on to its next position. A right click, 'd' or a click with the reset key
// brings back the default. The press is one gesture.
class CButtonUserControl : public CPushUserControl {
public:
    CButtonUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                       GUI::ILightWidget& widget, Controls::IParamControl& control,
                       CPushableWidgetState& state);

    // Whether the first position follows the last.
    void SetLoop(bool loop) { loop_ = loop; }
    bool GetLoop() const { return loop_; }
    void SetResetModifierKey(GUI::EModifier key) { resetKey_ = key; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    bool WantsKey(const GUI::IKeyEvent& event) override;
    void OnKeyDown(const GUI::IKeyEvent& event) override;
    void OnFocusLost(const GUI::IEvent& event) override;

private:
    void BeginPress() override;
    void EndPress(bool complete) override;
    void Step();
    static bool IsResetKey(const GUI::IKeyEvent& event) {
        return event.GetKeyCode() == GUI::EKeyCode::Character && event.GetCharacter() == 'd';
    }

    // Of a right click.
    void EndReset() { control_.EndCapture(); }

    Controls::IParamControl& control_;
    bool loop_ = true;
    GUI::EModifier resetKey_ = GUI::EModifier::Alt;
    TInterruption<CButtonUserControl> interruption_;
};

// Each press runs the action, when it ends or when it begins.
class CActionButtonUserControl : public CPushUserControl {
public:
    CActionButtonUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                             GUI::ILightWidget& widget, Controls::CActionControl& control,
                             CPushableWidgetState& state);

    void SetExecuteOnMouseDown(bool onMouseDown) { executeOnMouseDown_ = onMouseDown; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnKeyDown(const GUI::IKeyEvent& event) override;

private:
    void BeginPress() override;
    void EndPress(bool complete) override;
    void Run();

    Controls::CActionControl& control_;
    bool executeOnMouseDown_ = false;
};

// The parameter stands at its upper position for as long as the switch is held, and then returns to the lower
// one. The press is one gesture.
class CToggleSwitchUserControl : public CPushUserControl {
public:
    CToggleSwitchUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                             GUI::ILightWidget& widget, Controls::IParamControl& control,
                             CPushableWidgetState& state);

private:
    void BeginPress() override;
    void EndPress(bool complete) override;

    Controls::IParamControl& control_;
};

} // namespace Brisk::DataModel::GUIWidgets
