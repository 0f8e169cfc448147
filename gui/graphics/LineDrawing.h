#pragma once

#include "core/Geometry.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

// Lines and points, pixel by pixel, onto anything that has
//
//   void Set(int x, int y);                   writes the pen colour
//   void Blend(int x, int y, int coverage);   blends it in, coverage 1 to 255
//
// Only pixels inside the bounds are touched.
namespace Brisk::Graphics {

// The outermost pixels that may be touched; empty when right < left or bottom < top.
struct CPixelBounds {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = -1;
    int32_t bottom = -1;

    bool IsEmpty() const { return right < left || bottom < top; }
    bool Contains(int x, int y) const { return x >= left && x <= right && y >= top && y <= bottom; }
};

struct CPixelLine {
    int64_t x0, y0, x1, y1;
};

struct CSmoothLine {
    double x0, y0, x1, y1;
};

// Cut the line to the bounds; false when nothing of it lies inside. Coordinates may be as large as their type
// in Geometry.h allows, moved by an origin.
bool ClipLine(CPixelLine& line, const CPixelBounds& bounds);
bool ClipLine(CSmoothLine& line, const CPixelBounds& bounds);

// Both ends included.
template <class Target>
void DrawPixelLine(Target&& target, CPixelLine line, const CPixelBounds& bounds) {
    if (!ClipLine(line, bounds)) return;
    int x0 = static_cast<int>(line.x0), y0 = static_cast<int>(line.y0);
    int x1 = static_cast<int>(line.x1), y1 = static_cast<int>(line.y1);
    const bool steep = std::abs(y1 - y0) > std::abs(x1 - x0);
    if (steep) {
        std::swap(x0, y0);
        std::swap(x1, y1);
    }
    if (x0 > x1) {
        std::swap(x0, x1);
        std::swap(y0, y1);
    }
    const int dx = x1 - x0;
    const int dy = std::abs(y1 - y0);
    const int step = y0 < y1 ? 1 : -1;
    int error = dx / 2;
    for (int x = x0, y = y0; x <= x1; ++x) {
        if (steep)
            target.Set(y, x);
        else
            target.Set(x, y);
        error -= dy;
        if (error < 0) {
            y += step;
            error += dx;
        }
    }
}

// Xiaolin Wu's line. Its ends fade by how much of their pixels they cover.
template <class Target>
void DrawSmoothLine(Target&& target, CSmoothLine line, const CPixelBounds& bounds) {
    // Differences that no channel can show.
    constexpr double Invisible = 1.0 / 255;
    constexpr double Opaque = 255;

    if (!ClipLine(line, bounds)) return;
    auto [x0, y0, x1, y1] = line;
    const bool steep = std::abs(x1 - x0) < std::abs(y1 - y0);
    if (steep) {
        std::swap(x0, y0);
        std::swap(x1, y1);
    }
    if (x1 < x0) {
        std::swap(x0, x1);
        std::swap(y0, y1);
    }
    const auto blend = [&](int x, int y, double coverage) {
        if (steep) std::swap(x, y);
        const int level = static_cast<int>(coverage);
        if (level > 0 && bounds.Contains(x, y)) target.Blend(x, y, level);
    };
    // Two neighbours across the line share its colour.
    const auto blendPair = [&](int x, double y) {
        const double row = std::floor(y);
        const int far = static_cast<int>(Opaque * (y - row));
        blend(x, static_cast<int>(row) + 1, far);
        blend(x, static_cast<int>(row), Opaque - far);
    };
    const double gradient = x1 > x0 ? (y1 - y0) / (x1 - x0) : 0;
    // The pixel at an end, whose part `gap` the line covers.
    const auto drawEnd = [&](int x, double y, double gap) {
        const double row = std::floor(y);
        blend(x, static_cast<int>(row), (1 - (y - row)) * gap * Opaque);
        blend(x, static_cast<int>(row) + 1, (y - row) * gap * Opaque);
    };

    const int first = static_cast<int>(x0 + 0.5);
    const int last = static_cast<int>(x1 + 0.5);
    double y = y0 + gradient * (first - x0);
    drawEnd(first, y, first - (x0 + 0.5) + 1);
    drawEnd(last, y1 + gradient * (last - x1), x1 + 0.5 - last);

    if (std::abs(y1 - y0) >= Invisible) {
        for (int x = first + 1; x < last; ++x)
            blendPair(x, y += gradient);
        return;
    }
    const int row = static_cast<int>(y0 + 0.5);
    const bool betweenRows = std::abs(y0 - row) >= Invisible;
    for (int x = first + 1; x < last; ++x) {
        if (betweenRows)
            blendPair(x, y0);
        else if (steep)
            target.Set(row, x);
        else
            target.Set(x, row);
    }
}

// Spreads a point over four pixels. At whole coordinates it lights one, on a bitmap the next to the right and
// below. The outermost pixels of the bounds take no part.
template <class Target>
void DrawSmoothPoint(Target&& target, double x, double y, const CPixelBounds& bounds, bool onBitmap = true) {
    const double column = std::floor(x);
    const double row = std::floor(y);
    // Also refuses what is no number.
    if (!(column >= bounds.left && column < bounds.right && row >= bounds.top && row < bounds.bottom)) return;
    const int left = static_cast<int>(column);
    const int top = static_cast<int>(row);
    // The shares of the right and the lower pixels.
    const double fx = onBitmap ? 1 - (x - column) : x - column;
    const double fy = onBitmap ? 1 - (y - row) : y - row;
    const auto blend = [&](int px, int py, double share) {
        const int level = static_cast<int>(255 * share);
        const bool inside = px > bounds.left && px < bounds.right && py > bounds.top && py < bounds.bottom;
        if (level > 0 && inside) target.Blend(px, py, level);
    };
    blend(left, top, (1 - fx) * (1 - fy));
    blend(left + 1, top, fx * (1 - fy));
    blend(left, top + 1, (1 - fx) * fy);
    blend(left + 1, top + 1, fx * fy);
}

} // namespace Brisk::Graphics
