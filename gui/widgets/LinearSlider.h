#pragma once

#include "core/EventListener.h"
#include "gui/light/LightWidgetBase.h"
#include "gui/widgets/KnobControls.h"
#include "gui/widgets/LinearMeterGraphics.h"

namespace Brisk::DataModel::GUIWidgets {

// A press beside the thumb moves it there; what follows is a drag as on a knob.
class CParamSliderMouseTarget : public CParamKnobMouseControl {
public:
    CParamSliderMouseTarget(GUI::IMouseTarget& next, GUI::ILightWidget& widget, CPushableWidgetState& state,
                            Controls::IParamControl& control, CSkinParamLinearSliderGraphics& graphics)
        : CParamKnobMouseControl(next, widget, state, control), graphics_(graphics) {}

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;

private:
    // Of a point on the bar; not limited.
    double GetPosition(Core::C2DPoint point);

    CSkinParamLinearSliderGraphics& graphics_;
};

// A bar with a thumb that follows the mouse. The parameter outlives the slider, or its control is connected
// to another one first.
class CSkinLinearParamSlider : public GUI::CLightWidget {
public:
    explicit CSkinLinearParamSlider(Objects::ICaptureParam& param);
    ~CSkinLinearParamSlider() override { DisconnectGraphics(); }

    void SetHorizontal(bool horizontal);
    // Holds until the size of the bar changes.
    void SetPixelRange(int pixels);
    // A drag along the whole bar goes through the whole range.
    virtual void UpdatePixelRange();
    // A click with this key held brings back the default.
    void SetResetModifierKey(GUI::EModifier key) { mouseControl_.SetResetModifierKey(key); }

    Controls::CParamControl& GetParamControl() { return control_; }
    CPushableWidgetState& GetPushableState() { return state_; }
    using CLightWidget::GetGraphics;
    CSkinParamLinearSliderGraphics& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseControl_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return keyboardControl_; }

private:
    Controls::CParamControl control_;
    CPushableWidgetState state_{*this};
    CSkinParamLinearSliderGraphics graphics_{control_, GetStateValue()};
    CParamSliderMouseTarget mouseControl_{CLightWidget::GetMouseTarget(), *this, state_, control_, graphics_};
    CParamKnobKeyboardControl keyboardControl_{CLightWidget::GetKeyboardTarget(), *this, control_};
    Core::TEventListener<CSkinLinearParamSlider> barSizeListener_{this,
                                                                  &CSkinLinearParamSlider::UpdatePixelRange};
};

} // namespace Brisk::DataModel::GUIWidgets
