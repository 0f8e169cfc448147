#pragma once

#include "gui/core/InputTargets.h"
#include "gui/graphics/SimpleDrawers.h"
#include "gui/light/LightWidgetBase.h"
#include "gui/widgets/FineEdit.h"
#include "gui/widgets/Interruption.h"
#include "gui/widgets/ParamGesture.h"

// How the mouse and the keyboard change two or three parameters at once, for pads and joysticks. Both
// controls are members of their widget; their next targets are those of CLightWidget. What they begin, they
// end when the widget loses the focus or is disabled.
namespace Brisk::DataModel::GUIWidgets {

// The parameters, and how far a drag through the whole range of each one is. With 0 drags do nothing.
class CScratchPadAxes {
public:
    void SetXPixelRange(int pixels) { x_.pixelRange = pixels; }
    void SetYPixelRange(int pixels) { y_.pixelRange = pixels; }
    void SetZPixelRange(int pixels) { z_.pixelRange = pixels; }
    int GetXPixelRange() const { return x_.pixelRange; }
    int GetYPixelRange() const { return y_.pixelRange; }
    int GetZPixelRange() const { return z_.pixelRange; }
    // Whether there is a dialog to type a value for z.
    void SetZEnabled(bool enabled) { zEnabled_ = enabled; }

protected:
    struct CAxis {
        // Every change may end the widget.
        void Move(Core::CLifetime& owner, double steps) const;

        Controls::IParamControl& control;
        int pixelRange = 40;
    };

    CScratchPadAxes(GUI::ILightWidget& widget, Controls::IParamControl& x, Controls::IParamControl& y,
                    Controls::IParamControl& z)
        : widget_(widget), x_{x}, y_{y}, z_{z} {}

    // One control after the other, as long as the widget lives.
    template <class Action>
    bool ForAll(Action&& action);
    void OpenFineEdit(Core::C2DPoint point);

    GUI::ILightWidget& widget_;
    CAxis x_;
    CAxis y_;
    CAxis z_;
    Core::CLifetime lifetime_;

private:
    bool zEnabled_ = true;
    CFineEdit fineEdit_;
};

// Drags move x and y relative to where they began, ten times finer with Shift. The wheel moves z. A right
// click, or a click with the reset key, brings back all defaults; a double click opens the dialog for z.
class CScratchPadMouseControl : public GUI::CMouseTarget, public CScratchPadAxes {
public:
    CScratchPadMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget, Controls::IParamControl& x,
                            Controls::IParamControl& y, Controls::IParamControl& z);

    void SetResetModifierKey(GUI::EModifier key) { resetKey_ = key; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override;

private:
    // Where a drag counts from.
    void SetOrigin(Core::C2DPoint point);
    // Of x and y. Whether one of them is fine then.
    bool UpdateFineMode(const GUI::IMouseEvent& event);
    void BeginDrag(const GUI::IMouseEvent& event);
    void Drag(const GUI::IMouseEvent& event);
    void EndDrag();
    void EndGesture();

    bool dragging_ = false;
    bool wasFine_ = false;
    GUI::EModifier resetKey_ = GUI::EModifier::Alt;
    Core::C2DPoint origin_;
    Core::C2DPoint lastPoint_;
    double originX_ = 0;
    double originY_ = 0;
    TInterruption<CScratchPadMouseControl> interruption_{widget_, this, &CScratchPadMouseControl::EndGesture};
};

// The arrows move x and y, the page keys y by several steps, '+' and '-' z, by its value when it is shown
// reversed. 'd' brings back all defaults, 'e' opens the dialog for z.
class CScratchPadKeyboardControl : public GUI::CKeyboardTarget, public CScratchPadAxes {
public:
    CScratchPadKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget,
                               Controls::IParamControl& x, Controls::IParamControl& y,
                               Controls::IParamControl& z)
        : CKeyboardTarget(next), CScratchPadAxes(widget, x, y, z) {}

    void OnKeyDown(const GUI::IKeyEvent& event) override;
    void OnKeyUp(const GUI::IKeyEvent& event) override;
    bool WantsKey(const GUI::IKeyEvent& event) override;
    void OnFocusLost(const GUI::IEvent& event) override;

private:
    void HandleKey(const GUI::IKeyEvent& event);
};

// An invisible pad; what the skin places around it shows the parameters. They outlive it, or its controls are
// connected to others first.
class CParamScratchPad : public GUI::CLightWidget {
public:
    CParamScratchPad(Objects::ICaptureParam& x, Objects::ICaptureParam& y, Objects::ICaptureParam& z);
    ~CParamScratchPad() override { DisconnectGraphics(); }

    void SetXPixelRange(int pixels) { SetBoth(&CScratchPadAxes::SetXPixelRange, pixels); }
    void SetYPixelRange(int pixels) { SetBoth(&CScratchPadAxes::SetYPixelRange, pixels); }
    void SetZPixelRange(int pixels) { SetBoth(&CScratchPadAxes::SetZPixelRange, pixels); }
    int GetXPixelRange() const { return mouseControl_.GetXPixelRange(); }
    int GetYPixelRange() const { return mouseControl_.GetYPixelRange(); }
    int GetZPixelRange() const { return mouseControl_.GetZPixelRange(); }
    // Off when there is no third parameter.
    void SetZEnabled(bool enabled) { SetBoth(&CScratchPadAxes::SetZEnabled, enabled); }
    void SetResetModifierKey(GUI::EModifier key) { mouseControl_.SetResetModifierKey(key); }

    Controls::CParamControl& GetXControl() { return x_; }
    Controls::CParamControl& GetYControl() { return y_; }
    Controls::CParamControl& GetZControl() { return z_; }
    using CLightWidget::GetGraphics;
    Graphics::C2DEmptyGraphics& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseControl_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return keyboardControl_; }

private:
    template <class T>
    void SetBoth(void (CScratchPadAxes::*set)(T), T value) {
        (mouseControl_.*set)(value);
        (keyboardControl_.*set)(value);
    }

    Controls::CParamControl x_;
    Controls::CParamControl y_;
    Controls::CParamControl z_;
    Graphics::C2DEmptyGraphics graphics_;
    CScratchPadMouseControl mouseControl_{CLightWidget::GetMouseTarget(), *this, x_, y_, z_};
    CScratchPadKeyboardControl keyboardControl_{CLightWidget::GetKeyboardTarget(), *this, x_, y_, z_};
};

} // namespace Brisk::DataModel::GUIWidgets
