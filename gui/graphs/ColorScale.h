#pragma once

#include "core/EventListener.h"
#include "datamodel/controls/ParamViewerConfig.h"
#include "gui/graphs/ColorCells.h"
#include "gui/widgets/ViewerWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// The legend of the colour maps: a bar with the colour of each value of an axis. Discrete positions are bands
// of equal size.
class CColorScaleGraphics : public Graphics::C2DGraphicsBase {
public:
    // The low end at the left or at the bottom.
    enum EOrientation : uint32_t { Horizontal, Vertical };

    // The axis outlives the drawer.
    explicit CColorScaleGraphics(const Controls::IParamViewerConfig& axis) : axis_(axis) {}

    void SetLowColor(Graphics::CRGBColor color);
    void SetHighColor(Graphics::CRGBColor color);
    void SetOrientation(uint32_t orientation) { SetAndInvalidate(orientation_, orientation); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return true; }
    bool IsTransparent() const override { return false; }

private:
    void FillStrip(const CCellAxis& cells);

    uint32_t orientation_ = Horizontal;
    const Controls::IParamViewerConfig& axis_;
    Graphics::CHSVGradient gradient_;
    // One pixel thick.
    Graphics::CDIBBitmap strip_;
    Core::TEventListener<CColorScaleGraphics> axisListener_{this, &CColorScaleGraphics::Invalidate,
                                                            &axis_.GetConfigChangedEvent()};
};

using CGUIColorScaleViewer = TViewerWidget<Controls::CParamViewerConfig, CColorScaleGraphics>;

} // namespace Brisk::DataModel::GUIWidgets
