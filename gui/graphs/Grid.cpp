/*
 * Draws the grid with one CLines for each axis, made anew for each Draw. It walks from the origin
 * to both sides through the positions that CAxisSteps gives, turns them into pixels and leaves out
 * what lies outside the part to be drawn. Later lines cover earlier ones, so the order counts:
 * subdivisions come before their main line, and the origin of the X axis comes last.
 */
#include "gui/graphs/Grid.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphs/AxisSteps.h"

namespace Brisk::DataModel::GUIWidgets {

// The lines across one axis. Distances are pixels from its low end, for both axes.
class CGridGraphics::CLines {
public:
    CLines(const CGridGraphics& grid, const CAxis& axis, Graphics::IDrawSurface& surface, Core::C2DSize size)
        : grid_(grid),
          axis_(axis),
          surface_(surface),
          size_(size),
          vertical_(&axis == &grid.x_),
          length_((vertical_ ? size.width : size.height) - 1),
          pixels_(surface, length_, vertical_),
          steps_(axis.config, length_ + 1, length_ + 1) {
        // Horizontal lines are measured from the bottom, so the visible pixels have to be turned
        // round to match.
        if (!vertical_) pixels_ = pixels_.Reverse(length_);
        if (pixels_.isPart) steps_.ShowOnly(pixels_.first / length_, pixels_.last / length_);
    }

    bool HasOrigin() const { return axis_.shown && length_ > 0 && steps_.GetCount() > 0; }
    bool HasSteps() const { return HasOrigin() && steps_.GetCount() > 1; }

    void DrawOrigin() const {
        Select(grid_.origin_);
        Draw(GetDistance(steps_.GetOrigin()));
    }

    // Subdivisions lie between their main line and the previous one, so there are some beyond the last main
    // line that can be seen.
    void DrawSteps() const {
        // The test follows the drawing, so the first main line out of view still brings the
        // subdivisions before it.
        steps_.VisitAbove([&](double position) {
            const double distance = GetDistance(position);
            DrawStep(distance, -1);
            return distance <= pixels_.last;
        });
        steps_.VisitBelow([&](double position) {
            const double distance = GetDistance(position);
            DrawStep(distance, 1);
            return distance >= pixels_.first;
        });
    }

private:
    // Not as an int, which the next line of a zoomed axis may not fit into.
    double GetDistance(double position) const { return std::trunc(length_ * position + 0.5); }

    void Select(const CPen& pen) const {
        surface_.SetColor(pen.color);
        surface_.SetPenStyle(pen.style);
    }

    void Draw(double distance) const {
        // Must come before the cast, since a distance on a zoomed axis may not fit into an int. In
        // this form it drops NaN too.
        if (!(distance >= 0 && distance <= length_)) return;
        const int at = static_cast<int>(distance);
        if (vertical_)
            surface_.DrawLine(Core::C2DPoint(at, 0), Core::C2DPoint(at, size_.height));
        else
            surface_.DrawLine(Core::C2DPoint(0, length_ - at), Core::C2DPoint(size_.width, length_ - at));
    }

    // Draws a main line and the subdivisions on its side towards the origin, which is -1 for lines
    // above the origin and 1 for those below. With 40 pixels between main lines and 3
    // subdivisions, the line at 120 brings those at 110, 100 and 90.
    void DrawStep(double distance, int towardsOrigin) const {
        const double interval = steps_.GetStep() * length_;
        // More than there are pixels look the same.
        const double count = std::min<double>(axis_.subdivisions, std::floor(2 * interval) + 1);
        const double width = interval / (count + 1);
        // Only those in view, give or take a pixel.
        const double hidden = (towardsOrigin < 0 ? distance - pixels_.last : pixels_.first - distance) - 1;
        const double last = std::min(count, (hidden + pixels_.last - pixels_.first + 2) / width);
        if (last >= 1) Select(grid_.subdivision_);
        // Each distance is computed from its index, so rounding errors do not add up along the
        // way.
        for (double i = std::max(1.0, std::floor(hidden / width)); i <= last; ++i)
            Draw(distance + towardsOrigin * std::trunc(i * steps_.GetStep() / (count + 1) * length_ + 0.5));
        Select(grid_.main_);
        Draw(distance);
    }

    const CGridGraphics& grid_;
    const CAxis& axis_;
    Graphics::IDrawSurface& surface_;
    const Core::C2DSize size_;
    // The order of these members matters: the length reads this one, and the pixels and steps read
    // the length.
    const bool vertical_;
    const int length_;
    CVisiblePixels pixels_;
    CAxisSteps steps_;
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
    // Keeps the pens and the text background set here from reaching whatever is drawn next.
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
    // The drawer's HitTest is true everywhere, so the widget itself has to decline the mouse.
    SetMouseSensitive(false);
    // Not before the body, as the drawer is a member and does not exist while the base class is
    // built.
    ConnectGraphics();
}

} // namespace Brisk::DataModel::GUIWidgets
