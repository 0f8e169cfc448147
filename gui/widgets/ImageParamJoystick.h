#pragma once

#include "core/EventListener.h"
#include "gui/graphics/ImageCatalog.h"
#include "gui/light/LightWidgetBase.h"
#include "gui/widgets/ScratchPad.h"
#include "gui/widgets/WidgetState.h"

namespace Brisk::DataModel::GUIWidgets {

// Draws a thumb whose centre stands where two parameters say: x from left to right, y from the bottom up. The
// margins lie around its course; with those of half the thumb's size it never leaves the drawing.
class CImageJoystickGraphics : public Graphics::C2DGraphicsBase {
public:
    CImageJoystickGraphics(const Core::TIConstValue<PushableWidget::EStateValue>& state,
                           const Controls::IParamViewer& x, const Controls::IParamViewer& y)
        : state_(state), x_(x), y_(y) {}

    // The thumb in one state. The drawer takes shares; the mask may be null, the opacity runs from 0 to 255.
    void SetImage(int state, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mouseMask) {
        images_.SetImage(state, image, mouseMask);
    }
    void SetAlphaImage(int state, const Graphics::ISharedImage& image,
                       const Graphics::ISharedBitmap* mouseMask, int opacity) {
        images_.SetAlphaImage(state, image, mouseMask, opacity);
    }

    int GetHMargin() const { return hMargin_; }
    int GetVMargin() const { return vMargin_; }
    void SetHMargin(int margin) { SetMargin(hMargin_, margin); }
    void SetVMargin(int margin) { SetMargin(vMargin_, margin); }
    Core::IEventProvider& GetMarginsChangedEvent() const { return marginsChangedEvent_; }

    // The top left corner of the thumb.
    Core::C2DPoint ComputeThumbPosition() const;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    // Only the thumb is hit.
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override { return true; }

private:
    void SetMargin(int& margin, int value);
    // Of the thumb in the normal state, whatever it shows.
    Core::C2DSize GetThumbSize() const;
    int GetImageIndex() const { return static_cast<int>(state_.GetValue()); }
    void OnPositionChanged();

    Core::C2DPoint thumbPosition_;
    Graphics::CDynamicImageCatalog images_{PushableWidget::StateCount};
    const Core::TIConstValue<PushableWidget::EStateValue>& state_;
    const Controls::IParamViewer& x_;
    const Controls::IParamViewer& y_;
    int hMargin_ = 0;
    int vMargin_ = 0;
    mutable Core::CEventProvider marginsChangedEvent_;
    Core::TEventListener<CImageJoystickGraphics> xListener_{this, &CImageJoystickGraphics::OnPositionChanged,
                                                            &x_.GetPositionChangedEvent()};
    Core::TEventListener<CImageJoystickGraphics> yListener_{this, &CImageJoystickGraphics::OnPositionChanged,
                                                            &y_.GetPositionChangedEvent()};
    Core::TEventListener<CImageJoystickGraphics> sizeListener_{
        this, &CImageJoystickGraphics::OnPositionChanged, &GetSizeChangedEvent()};
    Core::TEventListener<CImageJoystickGraphics> stateListener_{this, &CImageJoystickGraphics::Invalidate,
                                                                &state_.GetValueChangedEvent()};
};

// A thumb on a pad for two parameters, which follows the mouse and stays where it is left. The wheel changes
// a third one. The parameters outlive the joystick, or its controls are connected to others first.
class CGUIImageParamJoystick : public GUI::CLightWidget {
public:
    CGUIImageParamJoystick(Objects::ICaptureParam& x, Objects::ICaptureParam& y, Objects::ICaptureParam& z);
    ~CGUIImageParamJoystick() override { DisconnectGraphics(); }

    // Off when there is no third parameter.
    void SetZEnabled(bool enabled);
    // A click with this key held brings back the defaults.
    void SetResetModifierKey(GUI::EModifier key) { mouseControl_.SetResetModifierKey(key); }

    Controls::CParamControl& GetXControl() { return x_; }
    Controls::CParamControl& GetYControl() { return y_; }
    Controls::CParamControl& GetZControl() { return z_; }
    CPushableWidgetState& GetPushableState() { return state_; }
    using CLightWidget::GetGraphics;
    CImageJoystickGraphics& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseControl_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return keyboardControl_; }

private:
    // Keeps the thumb under the mouse.
    void OnGraphicsChanged();

    Controls::CParamControl x_;
    Controls::CParamControl y_;
    Controls::CParamControl z_;
    CPushableWidgetState state_{*this};
    CImageJoystickGraphics graphics_{state_, x_, y_};
    CScratchPadMouseControl mouseControl_{CLightWidget::GetMouseTarget(), *this, x_, y_, z_};
    CScratchPadKeyboardControl keyboardControl_{CLightWidget::GetKeyboardTarget(), *this, x_, y_, z_};
    Core::TEventListener<CGUIImageParamJoystick> sizeListener_{this,
                                                               &CGUIImageParamJoystick::OnGraphicsChanged};
    Core::TEventListener<CGUIImageParamJoystick> marginsListener_{this,
                                                                  &CGUIImageParamJoystick::OnGraphicsChanged};
};

} // namespace Brisk::DataModel::GUIWidgets
