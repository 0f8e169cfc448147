/*
 * Turns a curve into pixels: a CFrame, made anew for each Draw or HitTest, maps pixels along the X
 * axis to positions and those to points, GetSamples chooses how many X values to ask for and how
 * far apart, and DrawCurve or DrawBars draws them. Both take whole or fractional points, as
 * antiAlias_ decides. A NaN position means that the curve has no value there and leaves a gap.
 */
#include "gui/graphs/CurveGraph.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphs/AxisSteps.h"
#include "gui/graphs/GraphPoints.h"

namespace Brisk::DataModel::GUIWidgets {

// Pixels from the low end of each axis, whichever way the axes run.
struct CCurveGraphics::CFrame {
    // One less than the pixels: 200 of them have distances from 0 to 199, so position 1 falls on
    // the last one.
    CFrame(const Controls::ICurveViewer& viewer, Core::C2DSize size)
        : viewer(viewer),
          vertical(viewer.GetViewFlag()),
          xLength((vertical ? size.height : size.width) - 1),
          yLength((vertical ? size.width : size.height) - 1) {}

    // A graph one pixel wide or high has no positions.
    bool IsEmpty() const { return xLength < 1 || yLength < 1; }
    double GetPosition(double x) const { return viewer.GetCurvePosition(x / xLength, false); }
    double GetBase() const { return GetAxisOrigin(viewer.GetYAxisConfig()); }

    template <class Point>
    Point GetPoint(double x, double yPosition) const {
        const double y = SnapPixel<Point>(yPosition * yLength);
        return vertical ? MakePoint<Point>(y, SnapPixel<Point>(x))
                        : MakePoint<Point>(SnapPixel<Point>(x), yLength - y);
    }

    const Controls::ICurveViewer& viewer;
    // Stays declared before the lengths, whose initialisers read it.
    bool vertical;
    int xLength;
    int yLength;
};

CCurveGraphics::CCurveGraphics(const Controls::ICurveViewer& viewer)
    : CZoomedGraphics(viewer.GetXAxisConfig(), viewer.GetYAxisConfig(), {&viewer.GetUpdateEvent()},
                      {&viewer.GetZoomChangedEvent()}),
      viewer_(viewer) {}

CCurveGraphics::CSamples CCurveGraphics::GetSamples(const CFrame& frame) const {
    // More cannot be seen, and a parameter may have as many positions as there are integers.
    constexpr int MaxCount = 1 << 16;
    const double positions = viewer_.GetXAxisConfig().GetVisiblePositionsCount();
    if (positions == -1) {
        // 200 pixels at a rate of 0.5 give 100 samples, 2 pixels apart. If there would be too
        // many, the code below spreads MaxCount samples over the axis instead.
        const int count = Round(static_cast<float>(frame.xLength + 1) * sampleRate_);
        if (count <= MaxCount) return {count, 1 / sampleRate_};
    }
    const int count = positions == -1 ? MaxCount : std::min(Truncate(positions), MaxCount);
    // Puts the first and the last sample on the ends: 5 positions over a length of 200 are 50
    // pixels apart. A single position divides by 0, which Draw catches by its count.
    return {count, static_cast<double>(frame.xLength) / (count - 1)};
}

template <class Point>
void CCurveGraphics::DrawCurve(Graphics::IDrawSurface& surface, const CFrame& frame,
                               const CSamples& samples) const {
    // Collects points until a gap; its destructor draws the last stretch of the line.
    CGraphPoints<Point> points(surface, true);
    const auto add = [&](double x) {
        const double position = frame.GetPosition(x);
        if (std::isnan(position))
            points.Interrupt();
        else
            points.Add(frame.GetPoint<Point>(x, position));
    };
    double x = 0;
    for (int i = 0; i < samples.count; ++i, x += samples.step)
        add(x);
    // The line always reaches the end of the axis.
    if (x - samples.step < frame.xLength) add(frame.xLength);
}

template <class Point>
void CCurveGraphics::DrawBars(Graphics::IDrawSurface& surface, const CFrame& frame, double step) const {
    const double base = frame.GetBase();
    if (std::isnan(base)) return;
    // The bound lies one pixel past the end, so rounding errors in the sum cannot drop a bar at
    // xLength.
    for (double x = 0; x < frame.xLength + 1; x += step) {
        // A bar shows the value at its own pixels.
        const double column = SnapPixel<Point>(x);
        const double position = frame.GetPosition(column);
        if (std::isnan(position)) continue;
        const Point from = frame.GetPoint<Point>(column, base);
        const Point to = frame.GetPoint<Point>(column, position);
        // A value at the base has no bar.
        if (from != to) surface.DrawLine(from, to);
    }
}

void CCurveGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const CFrame frame(viewer_, GetSize());
    if (frame.IsEmpty()) return;
    const CSamples samples = GetSamples(frame);
    // A sample rate of 0 ends here with a count of 0. The negated comparison refuses a NaN step as
    // well.
    if (samples.count < 2 || !(samples.step > 0)) return;
    surface.SetTransparentTextBackground(true);
    surface.SetColor(color_);
    surface.SetPenStyle(penStyle_);
    // Only the type of the argument matters; it selects the version for whole or for fractional
    // points.
    const auto draw = [&](auto point) {
        using Point = decltype(point);
        if (graphStyle_ == Curve)
            DrawCurve<Point>(surface, frame, samples);
        else
            DrawBars<Point>(surface, frame, samples.step);
    };
    if (antiAlias_)
        draw(Core::C2DFloatPoint());
    else
        draw(Core::C2DPoint());
}

bool CCurveGraphics::HitTest(Core::C2DPoint point) const {
    constexpr int Reach = 2;
    const CFrame frame(viewer_, GetSize());
    if (frame.IsEmpty()) return false;
    const double position = frame.GetPosition(frame.vertical ? point.y : point.x);
    if (std::isnan(position)) return false;
    // From the top or from the left, as the mouse point has it. SnapPixel limits the distance
    // first, so the cast to int cannot overflow for values far outside.
    const auto getPixel = [&](double p) {
        const double y = frame.vertical ? p : 1 - p;
        return static_cast<int>(SnapPixel<Core::C2DPoint>(frame.yLength * y));
    };
    const int at = frame.vertical ? point.x : point.y;
    const int y = getPixel(position);
    if (graphStyle_ == Curve) return at >= y - Reach && at < y + Reach;
    // The side of the base decides which way the bar must reach. With the base at 100 and the
    // value at 40, a point at 60 is on the bar and one at 30 is not; with the value at 150, a
    // point at 120 is.
    return at < getPixel(frame.GetBase()) ? at >= y : at <= y;
}

} // namespace Brisk::DataModel::GUIWidgets
