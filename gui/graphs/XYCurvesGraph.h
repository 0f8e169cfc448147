#pragma once

#include "datamodel/controls/GraphViewer.h"
#include "gui/graphics/RGBColor.h"
#include "gui/graphs/ZoomedGraphics.h"
#include "gui/light/LightWidgetBase.h"

namespace Brisk::DataModel::GUIWidgets {

// Draws the path of two curves that are read at the same positions: one gives x, the other y.
class CXYCurvesGraphics : public CZoomedGraphics {
public:
    enum EGraphStyle : int32_t { Dots, Curve };

    // The viewers outlive the drawer.
    CXYCurvesGraphics(const Controls::ICurveViewer& xViewer, const Controls::ICurveViewer& yViewer);

    void SetColor(Graphics::CRGBColor color) { SetAndInvalidate(color_, color); }
    // As of IDrawSurface.
    void SetPenStyle(int style) { SetAndInvalidate(penStyle_, style); }
    // Whatever is not Curve draws dots.
    void SetGraphStyle(EGraphStyle style) { SetAndInvalidate(graphStyle_, style); }
    EGraphStyle GetGraphStyle() const { return graphStyle_; }
    // How many points the path has. Below 2 nothing is drawn.
    void SetPositionsCount(int count) { SetAndInvalidate(positionsCount_, count); }
    int GetPositionsCount() const { return positionsCount_; }
    void SetAntiAlias(bool antiAlias) { SetAndInvalidate(antiAlias_, antiAlias); }
    bool IsAntiAlias() const { return antiAlias_; }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(Core::C2DPoint) const override { return true; }
    bool IsTransparent() const override { return true; }

private:
    template <class Point>
    void DrawPath(Graphics::IDrawSurface& surface) const;

    const Controls::ICurveViewer& xViewer_;
    const Controls::ICurveViewer& yViewer_;
    Graphics::CRGBColor color_;
    int penStyle_ = 0;
    EGraphStyle graphStyle_ = Dots;
    bool antiAlias_ = false;
    int positionsCount_ = 1024;
};

// The curves outlive the widget, or its viewers are connected to others first.
class CXYCurvesViewer : public GUI::CLightWidget {
public:
    CXYCurvesViewer(const Objects::IConstCaptureCurve& xCurve, const Objects::IConstCaptureCurve& yCurve);
    ~CXYCurvesViewer() override { DisconnectGraphics(); }

    Controls::CCurveViewer& GetXViewer() { return xViewer_; }
    Controls::CCurveViewer& GetYViewer() { return yViewer_; }
    using CLightWidget::GetGraphics;
    CXYCurvesGraphics& GetGraphics() override { return graphics_; }

private:
    Controls::CCurveViewer xViewer_;
    Controls::CCurveViewer yViewer_;
    CXYCurvesGraphics graphics_{xViewer_, yViewer_};
};

} // namespace Brisk::DataModel::GUIWidgets
