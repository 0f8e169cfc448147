#pragma once

#include "datamodel/controls/GraphViewer.h"
#include "gui/graphics/RGBColor.h"
#include "gui/graphs/ZoomedGraphics.h"
#include "gui/widgets/ViewerWidget.h"

namespace Brisk::DataModel::GUIWidgets {

// Draws the lines behind a graph: one at the default value of each axis, the origin, main lines at every
// position on both sides of it, and subdivisions between them. A continuous axis has a position for each
// pixel.
class CGridGraphics : public CZoomedGraphics {
public:
    // The axes outlive the drawer.
    CGridGraphics(const Controls::IParamViewerConfig& xAxis, const Controls::IParamViewerConfig& yAxis);
    explicit CGridGraphics(const Controls::IGraphViewer& viewer)
        : CGridGraphics(viewer.GetXAxisConfig(), viewer.GetYAxisConfig()) {}

    // The vertical lines, which mark the X axis, and the horizontal ones.
    void SetShowXLines(bool show) { SetAndInvalidate(x_.shown, show); }
    void SetShowYLines(bool show) { SetAndInvalidate(y_.shown, show); }
    // How many lines lie between two main lines.
    void SetXSubdivCount(int count) { SetAndInvalidate(x_.subdivisions, count); }
    void SetYSubdivCount(int count) { SetAndInvalidate(y_.subdivisions, count); }

    // Of the main lines, then of the others. Pen styles are those of IDrawSurface.
    void SetColor(Graphics::CRGBColor color) { SetAndInvalidate(main_.color, color); }
    void SetPenStyle(int style) { SetAndInvalidate(main_.style, style); }
    void SetOriginColor(Graphics::CRGBColor color) { SetAndInvalidate(origin_.color, color); }
    void SetOriginPenStyle(int style) { SetAndInvalidate(origin_.style, style); }
    void SetSubdivColor(Graphics::CRGBColor color) { SetAndInvalidate(subdivision_.color, color); }
    void SetSubdivPenStyle(int style) { SetAndInvalidate(subdivision_.style, style); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return true; }
    bool IsTransparent() const override { return true; }

private:
    struct CPen {
        Graphics::CRGBColor color;
        int style = 0;
    };
    struct CAxis {
        const Controls::IParamViewerConfig& config;
        bool shown = true;
        int subdivisions = 0;
    };
    class CLines;

    CAxis x_;
    CAxis y_;
    CPen main_;
    CPen origin_;
    CPen subdivision_;
};

// The grid of a curve's axes, behind a CGUICurveViewer.
using CGUICurveGridViewer = TViewerWidget<Controls::CCurveViewer, CGridGraphics>;

// A grid for any two ranges, which outlive it.
class CGUIGrid : public GUI::CLightWidget {
public:
    CGUIGrid(const Objects::IConstParamInfo& xInfo, const Objects::IConstParamInfo& yInfo);
    ~CGUIGrid() override { DisconnectGraphics(); }

    Controls::CParamViewerConfig& GetXConfig() { return xConfig_; }
    Controls::CParamViewerConfig& GetYConfig() { return yConfig_; }
    using CLightWidget::GetGraphics;
    CGridGraphics& GetGraphics() override { return graphics_; }

private:
    Controls::CParamViewerConfig xConfig_;
    Controls::CParamViewerConfig yConfig_;
    CGridGraphics graphics_{xConfig_, yConfig_};
};

} // namespace Brisk::DataModel::GUIWidgets
