#pragma once

#include "datamodel/controls/GraphViewer.h"
#include "gui/graphics/RGBColor.h"
#include "gui/graphs/ZoomedGraphics.h"
#include "gui/widgets/ViewerWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// Draws a curve as a line or as bars that rise from the default value of the Y axis. A vertical viewer has
// the X axis run from the top down and the values from left to right. An axis with positions gets one sample
// for each.
class CCurveGraphics : public CZoomedGraphics {
public:
    enum EGraphStyle { Curve, Bars };

    // The viewer outlives the drawer.
    explicit CCurveGraphics(const Controls::ICurveViewer& viewer);

    void SetColor(Graphics::CRGBColor color) { SetAndInvalidate(color_, color); }
    // As of IDrawSurface.
    void SetPenStyle(int style) { SetAndInvalidate(penStyle_, style); }
    // Whatever is not Curve draws bars.
    void SetGraphStyle(int style) { SetAndInvalidate(graphStyle_, style); }
    // Samples for each pixel of an axis without positions. With 0 nothing is drawn.
    void SetSampleRate(float rate) { SetAndInvalidate(sampleRate_, rate); }
    void SetAntiAlias(bool antiAlias) { SetAndInvalidate(antiAlias_, antiAlias); }
    bool IsAntiAlias() const { return antiAlias_; }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    // On the bars, or near the line.
    bool HitTest(Core::C2DPoint point) const override;
    bool IsTransparent() const override { return true; }

private:
    struct CFrame;
    struct CSamples {
        int count;
        double step;
    };

    CSamples GetSamples(const CFrame& frame) const;
    template <class Point>
    void DrawCurve(Graphics::IDrawSurface& surface, const CFrame& frame, const CSamples& samples) const;
    template <class Point>
    void DrawBars(Graphics::IDrawSurface& surface, const CFrame& frame, double step) const;

    const Controls::ICurveViewer& viewer_;
    Graphics::CRGBColor color_;
    int penStyle_ = 0;
    int graphStyle_ = Curve;
    float sampleRate_ = 1;
    bool antiAlias_ = false;
};

using CGUICurveViewer = TViewerWidget<Controls::CCurveViewer, CCurveGraphics>;

} // namespace Brisk::DataModel::GUIWidgets
