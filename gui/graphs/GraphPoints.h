#pragma once

#include "gui/graphics/DrawSurface.h"
#include "gui/widgets/ParamGesture.h"

#include <algorithm>
#include <type_traits>
#include <vector>

namespace Brisk::DataModel::GUIWidgets {

// Ends far outside of every drawing are as good as infinite ones, which surfaces cannot take.
inline double LimitPixel(double distance) { return std::clamp(distance, -1e6, 1e6); }

// A distance in pixels as points of that type have it: whole ones, or what it is.
template <class Point>
double SnapPixel(double distance) {
    return std::is_same_v<Point, Core::C2DPoint> ? Round(LimitPixel(distance)) : LimitPixel(distance);
}

// A point that comes from SnapPixel.
template <class Point>
Point MakePoint(double x, double y) {
    using Coordinate = decltype(Point::x);
    return Point(static_cast<Coordinate>(x), static_cast<Coordinate>(y));
}

// Draws the points of a graph, joined by lines or not. Where a function has no value the graph has a gap.
template <class Point>
class CGraphPoints {
public:
    CGraphPoints(Graphics::IDrawSurface& surface, bool joined) : surface_(surface), joined_(joined) {}
    CGraphPoints(const CGraphPoints&) = delete;
    CGraphPoints& operator=(const CGraphPoints&) = delete;
    ~CGraphPoints() { Interrupt(); }

    void Add(Point point) { points_.push_back(point); }
    void Interrupt() {
        const int count = static_cast<int>(points_.size());
        if (joined_)
            surface_.DrawPolyline(points_.data(), count);
        else
            surface_.DrawPoints(points_.data(), count);
        points_.clear();
    }

private:
    Graphics::IDrawSurface& surface_;
    const bool joined_;
    std::vector<Point> points_;
};

} // namespace Brisk::DataModel::GUIWidgets
