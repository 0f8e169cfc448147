#pragma once

#include "gui/core/InputTargets.h"
#include "gui/widgets/FineEdit.h"
#include "gui/widgets/Interruption.h"
#include "gui/widgets/ParamGesture.h"
#include "gui/widgets/WidgetState.h"

// How the mouse and the keyboard change a parameter, for knobs, sliders and texts. Both controls are members
// of their widget; their next targets are those of CLightWidget. What they begin, they end when the widget is
// disabled or loses the focus: the end of a drag or of a key press then reaches another widget.
namespace Brisk::DataModel::GUIWidgets {

// Drags change the parameter relative to where they began, ten times finer with Shift. The wheel takes single
// steps. A right click, or a click with the reset key, brings back the default; a double click opens a dialog
// to type a value in.
class CParamKnobMouseControl : public GUI::CMouseTarget {
public:
    CParamKnobMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget, CPushableWidgetState& state,
                           Controls::IParamControl& control);

    void SetResetModifierKey(GUI::EModifier key) { resetKey_ = key; }
    // The length of a drag through the whole range; with 0 drags do nothing.
    void SetPixelRange(int pixels) { pixelRange_ = pixels; }
    // Up raises the value, or right when horizontal.
    void SetHorizontalDrag(bool horizontal) { horizontal_ = horizontal; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override;

protected:
    bool IsResetClick(const GUI::IMouseEvent& event) const { return event.IsModifierDown(resetKey_); }
    Controls::IParamControl& GetControl() const { return control_; }

    // Every change of the parameter may end the widget.
    Core::CLifetime lifetime_;

private:
    void BeginDrag(Core::C2DPoint point);
    void EndGesture();

    GUI::ILightWidget& widget_;
    Controls::IParamControl& control_;
    CPushableWidgetState& state_;
    bool dragging_ = false;
    bool wasFine_ = false;
    GUI::EModifier resetKey_ = GUI::EModifier::Alt;
    Core::C2DPoint origin_;
    Core::C2DPoint lastPoint_;
    double originPosition_ = 0;
    double pixelRange_ = 60;
    bool horizontal_ = false;
    CFineEdit fineEdit_;
    TInterruption<CParamKnobMouseControl> interruption_{widget_, this, &CParamKnobMouseControl::EndGesture};
};

// Arrows move by a step and the page keys by several; '+' and '-' follow the value when the parameter is
// shown reversed. 'd' brings back the default, 'e' opens the dialog.
class CParamKnobKeyboardControl : public GUI::CKeyboardTarget {
public:
    CParamKnobKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget,
                              Controls::IParamControl& control);

    // Of the widget's drags: a step is one pixel of them when the parameter has no positions.
    void SetPixelRange(int pixels) { pixelRange_ = pixels; }

    void OnKeyDown(const GUI::IKeyEvent& event) override;
    void OnKeyUp(const GUI::IKeyEvent& event) override;
    bool WantsKey(const GUI::IKeyEvent& event) override;
    void OnFocusLost(const GUI::IEvent& event) override;

private:
    void HandleKey(const GUI::IKeyEvent& event);
    // In steps.
    void Move(double distance);

    Controls::IParamControl& control_;
    double pixelRange_ = 60;
    CFineEdit fineEdit_;
    GUI::ILightWidget& widget_;
    Core::CLifetime lifetime_;
};

} // namespace Brisk::DataModel::GUIWidgets
