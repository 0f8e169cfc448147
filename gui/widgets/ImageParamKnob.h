#pragma once

#include "gui/light/LightWidgetBase.h"
#include "gui/widgets/KnobControls.h"
#include "gui/widgets/StateGraphics.h"

namespace Brisk::DataModel::GUIWidgets {

// Shows a parameter as a frame of a film strip, and changes it by drags, the wheel and keys. The parameter
// outlives the knob, or its control is connected to another one first.
class CGUIImageParamKnob : public GUI::CLightWidget {
public:
    explicit CGUIImageParamKnob(Objects::ICaptureParam& param);
    ~CGUIImageParamKnob() override { DisconnectGraphics(); }

    void SetHorizontalDrag(bool horizontal) { mouseControl_.SetHorizontalDrag(horizontal); }
    // How far a drag through the whole range is.
    void SetPixelRange(int pixels);
    // A click with this key held brings back the default.
    void SetResetModifierKey(GUI::EModifier key) { mouseControl_.SetResetModifierKey(key); }

    Controls::CParamControl& GetParamControl() { return control_; }
    CPushableWidgetState& GetPushableState() { return state_; }
    using CLightWidget::GetGraphics;
    CParamKnobGraphics& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseControl_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return keyboardControl_; }

private:
    Controls::CParamControl control_;
    CPushableWidgetState state_{*this};
    CParamKnobGraphics graphics_{control_, state_};
    CParamKnobMouseControl mouseControl_{CLightWidget::GetMouseTarget(), *this, state_, control_};
    CParamKnobKeyboardControl keyboardControl_{CLightWidget::GetKeyboardTarget(), *this, control_};
};

} // namespace Brisk::DataModel::GUIWidgets
