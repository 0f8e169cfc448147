/*
 * Draws grid lines across two axes, with main lines, subdivisions between them and a line at each
 * origin. For each Draw, two short-lived CLines objects turn the axis positions from 0 to 1 into
 * pixel distances and draw through the same surface. The order of the calls decides which lines
 * lie on top, and the surface state is saved around them because the pens change it.
 */
#include "gui/widgets/Grid.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/widgets/AxisSteps.h"
#include "gui/widgets/ParamGesture.h"

namespace Brisk::DataModel::GUIWidgets {

// The lines across one axis. Distances are pixels from its low end, for both axes.
class CGridGraphics::CLines {
public:
    // The length is one less than the side, so that position 1 falls on the last pixel: with a
    // width of 101 it is 100, and position 0.5 lies at 50.
    CLines(const CGridGraphics& grid, const CAxis& axis, Graphics::IDrawSurface& surface, Core::C2DSize size)
        : grid_(grid),
          axis_(axis),
          surface_(surface),
          size_(size),
          vertical_(&axis == &grid.x_),
          length_((vertical_ ? size.width : size.height) - 1),
          steps_(axis.config, length_ + 1, length_ + 1) {}

    bool HasOrigin() const { return axis_.shown && length_ > 0 && steps_.GetCount() > 0; }
    bool HasSteps() const { return HasOrigin() && steps_.GetCount() > 1; }

    void DrawOrigin() const {
        Select(grid_.origin_);
        Draw(GetDistance(steps_.GetOrigin()));
    }

    // Subdivisions lie between their main line and the previous one, so there are some beyond the last main
    // line that can be seen.
    void DrawSteps() const {
        // The visitor returns whether to go on. It draws before it tests, so the first main line
        // past the edge still gets its subdivisions, which may lie inside.
        steps_.VisitAbove([&](double position) {
            const int64_t distance = GetDistance(position);
            DrawStep(distance, -1);
            return distance <= length_;
        });
        steps_.VisitBelow([&](double position) {
            const int64_t distance = GetDistance(position);
            DrawStep(distance, 1);
            return distance >= 0;
        });
    }

private:
    int GetDistance(double position) const { return Round(length_ * position); }

    void Select(const CPen& pen) const {
        surface_.SetColor(pen.color);
        surface_.SetPenStyle(pen.style);
    }

    // Distances outside the drawing are dropped here, so callers may pass any. For the y axis the
    // distance is turned round, since rows count from the top: 0 is the bottom line.
    void Draw(int64_t distance) const {
        if (distance < 0 || distance > length_) return;
        const int at = static_cast<int>(distance);
        if (vertical_)
            surface_.DrawLine(Core::C2DPoint(at, 0), Core::C2DPoint(at, size_.height));
        else
            surface_.DrawLine(Core::C2DPoint(0, length_ - at), Core::C2DPoint(size_.width, length_ - at));
    }

    // Spreads the subdivisions evenly from the main line towards the origin. With a step of 0.25,
    // a length of 100 and 4 subdivisions, the main line at 50 gets others at 45, 40, 35 and 30.
    void DrawStep(int64_t distance, int towardsOrigin) const {
        // More than there are pixels look the same.
        const int count = std::min(axis_.subdivisions, Round(2 * steps_.GetStep() * length_) + 1);
        if (count > 0) Select(grid_.subdivision_);
        for (int i = 1; i <= count; ++i)
            Draw(distance + towardsOrigin * Round(i * steps_.GetStep() / (count + 1) * length_));
        // Drawn last, to cover a subdivision rounded to the same pixel.
        Select(grid_.main_);
        Draw(distance);
    }

    const CGridGraphics& grid_;
    const CAxis& axis_;
    Graphics::IDrawSurface& surface_;
    const Core::C2DSize size_;
    // Members are initialised in this order: the length needs the direction, and the steps need
    // the length.
    const bool vertical_;
    const int length_;
    const CAxisSteps steps_;
};

CGridGraphics::CGridGraphics(const Controls::IParamViewerConfig& xAxis,
                             const Controls::IParamViewerConfig& yAxis)
    : CZoomedGraphics(xAxis, yAxis, {&xAxis.GetConfigChangedEvent(), &yAxis.GetConfigChangedEvent()},
                      {&xAxis.GetZoomChangedEvent(), &yAxis.GetZoomChangedEvent()}),
      x_{xAxis},
      y_{yAxis} {}

void CGridGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    if (size.width <= 0 || size.height <= 0) return;
    const CLines x(*this, x_, surface, size);
    const CLines y(*this, y_, surface, size);
    surface.SaveState();
    surface.SetTransparentTextBackground(true);
    if (x.HasSteps()) x.DrawSteps();
    if (y.HasSteps()) {
        y.DrawOrigin();
        y.DrawSteps();
    }
    // Over all others.
    if (x.HasOrigin()) x.DrawOrigin();
    surface.RestoreState();
}

CGUIGrid::CGUIGrid(const Objects::IConstParamInfo& xInfo, const Objects::IConstParamInfo& yInfo)
    : xConfig_(xInfo), yConfig_(yInfo) {
    SetMouseSensitive(false);
    ConnectGraphics();
}

} // namespace Brisk::DataModel::GUIWidgets
