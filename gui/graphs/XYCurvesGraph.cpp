/*
 * Walks two curves in step and joins or dots the points that their values make. Draw sets up
 * colour and pen, then picks the kind of point for DrawPath: fractions of a pixel with
 * anti-aliasing, whole pixels without. The surface's state is saved and restored around this.
 */
#include "gui/graphs/XYCurvesGraph.h"

#include "gui/graphs/GraphPoints.h"

namespace Brisk::DataModel::GUIWidgets {

// The values of both curves are what the graph shows, hence their Y axes.
CXYCurvesGraphics::CXYCurvesGraphics(const Controls::ICurveViewer& xViewer,
                                     const Controls::ICurveViewer& yViewer)
    : CZoomedGraphics(xViewer.GetYAxisConfig(), yViewer.GetYAxisConfig(),
                      {&xViewer.GetUpdateEvent(), &yViewer.GetUpdateEvent()},
                      {&xViewer.GetZoomChangedEvent(), &yViewer.GetZoomChangedEvent()}),
      xViewer_(xViewer),
      yViewer_(yViewer) {}

template <class Point>
void CXYCurvesGraphics::DrawPath(Graphics::IDrawSurface& surface) const {
    const int xLength = GetSize().width - 1;
    // The last pixel, from which the height is subtracted, as curves count from the bottom: on a
    // height of 101, position 0 lies at pixel 100 and position 1 at pixel 0, apart from snapping.
    const int yLength = GetSize().height - 1;
    // More cannot be seen, and a skin may ask for as many as there are integers.
    const int count = std::min(positionsCount_, 1 << 16);
    // Five points give a step of 0.25, from 0 to 1. Draw has already turned away counts below 2,
    // of which 1 would divide by zero.
    const double step = 1.0 / (count - 1);
    CGraphPoints<Point> points(surface, graphStyle_ == Curve);
    double position = 0;
    for (int i = 0; i < count; ++i, position += step) {
        const double x = xViewer_.GetCurvePosition(position, false);
        const double y = yViewer_.GetCurvePosition(position, false);
        // A point needs both values, so a gap in either curve breaks the path.
        if (std::isnan(x) || std::isnan(y))
            points.Interrupt();
        else
            points.Add(
                MakePoint<Point>(SnapPixel<Point>(x * xLength), yLength - SnapPixel<Point>(y * yLength)));
    }
}

void CXYCurvesGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    if (positionsCount_ < 2) return;
    surface.SaveState();
    surface.SetTransparentTextBackground(true);
    surface.SetColor(color_);
    surface.SetPenStyle(penStyle_);
    if (antiAlias_)
        DrawPath<Core::C2DFloatPoint>(surface);
    else
        DrawPath<Core::C2DPoint>(surface);
    surface.RestoreState();
}

CXYCurvesViewer::CXYCurvesViewer(const Objects::IConstCaptureCurve& xCurve,
                                 const Objects::IConstCaptureCurve& yCurve)
    : xViewer_(xCurve), yViewer_(yCurve) {
    SetMouseSensitive(false);
    ConnectGraphics();
}

} // namespace Brisk::DataModel::GUIWidgets
