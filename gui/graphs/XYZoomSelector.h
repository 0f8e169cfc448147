#pragma once

#include "gui/graphs/MouseCoordinates.h"
#include "gui/widgets/Interruption.h"

namespace Brisk::DataModel::GUIWidgets {

class CGUIXYZoomSelector;

// The outline of what is being selected.
class CGUIXYZoomSelectorGraphics : public Graphics::C2DGraphicsBase {
public:
    CGUIXYZoomSelectorGraphics();

    void SetSelection(const Core::C2DRectangle& selection);
    void SetColor(Graphics::CRGBColor color) { outline_.SetColor(color); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return true; }
    bool IsTransparent() const override { return true; }

private:
    void OnOutlineInvalidated(const Core::C2DRectangle& rectangle);

    Graphics::C2DRectangleGraphics outline_;
    Core::TArgCommand<CGUIXYZoomSelectorGraphics, const Core::C2DRectangle&> outlineCommand_{
        this, &CGUIXYZoomSelectorGraphics::OnOutlineInvalidated};
    Core::C2DPoint position_;
};

// A drag selects a rectangle, which then fills the view; a click only moves the view there. The right button,
// or a click with the reset key, shows everything again.
class CGUIXYZoomSelectorMouseControl : public CMouseCoordinatesMouseControl {
public:
    CGUIXYZoomSelectorMouseControl(GUI::IMouseTarget& next, CGUIXYZoomSelector& owner);

    void SetResetModifierKey(GUI::EModifier key) { resetKey_ = key; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;

private:
    class CAxis;

    // With zooms and offsets, as long as the widget lives.
    template <class Action>
    bool ForAll(Action&& action);
    void ShowAll();
    // Without a result.
    void EndGesture();
    Core::C2DRectangle GetSelection(Core::C2DPoint end) const;
    void ZoomTo(Core::C2DPoint end);

    CGUIXYZoomSelector& owner_;
    Core::C2DPoint anchor_;
    bool selecting_ = false;
    GUI::EModifier resetKey_ = GUI::EModifier::Alt;
    TInterruption<CGUIXYZoomSelectorMouseControl> interruption_;
};

// A transparent pad over a graph to zoom into it. Zooms and offsets are parameters, which the skin binds to
// the axes of the graph and to those of the first two controls; these show where the mouse is. The parameters
// outlive the pad, or its controls are connected to others first.
class CGUIXYZoomSelector : public GUI::CLightWidget {
public:
    CGUIXYZoomSelector(Objects::ICaptureParam& x, Objects::ICaptureParam& y, Objects::ICaptureParam& xZoom,
                       Objects::ICaptureParam& xOffset, Objects::ICaptureParam& yZoom,
                       Objects::ICaptureParam& yOffset);
    ~CGUIXYZoomSelector() override { DisconnectGraphics(); }

    void SetResetModifierKey(GUI::EModifier key) { mouseControl_.SetResetModifierKey(key); }

    Controls::CParamControl& GetXControl() { return x_; }
    Controls::CParamControl& GetYControl() { return y_; }
    Controls::CParamControl& GetXZoomControl() { return xZoom_; }
    Controls::CParamControl& GetYZoomControl() { return yZoom_; }
    Controls::CParamControl& GetXOffsetControl() { return xOffset_; }
    Controls::CParamControl& GetYOffsetControl() { return yOffset_; }
    using CLightWidget::GetGraphics;
    CGUIXYZoomSelectorGraphics& GetGraphics() override { return graphics_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseControl_; }

private:
    Controls::CParamControl x_;
    Controls::CParamControl y_;
    Controls::CParamControl xZoom_;
    Controls::CParamControl yZoom_;
    Controls::CParamControl xOffset_;
    Controls::CParamControl yOffset_;
    CGUIXYZoomSelectorGraphics graphics_;
    CGUIXYZoomSelectorMouseControl mouseControl_{CLightWidget::GetMouseTarget(), *this};
};

} // namespace Brisk::DataModel::GUIWidgets
