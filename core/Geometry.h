#pragma once

#include <algorithm>
#include <cstdint>

// Pixels: x grows to the right, y downwards. Plain values; none of them forces a size to be positive.
namespace Brisk::Core {

struct C2DVector {
    constexpr C2DVector() = default;
    constexpr C2DVector(int32_t dx, int32_t dy) : dx(dx), dy(dy) {}

    constexpr int32_t GetX() const { return dx; }
    constexpr int32_t GetY() const { return dy; }
    constexpr void SetX(int32_t x) { dx = x; }
    constexpr void SetY(int32_t y) { dy = y; }
    constexpr void Negate() {
        dx = -dx;
        dy = -dy;
    }

    int32_t dx = 0;
    int32_t dy = 0;
};

constexpr bool operator==(C2DVector a, C2DVector b) { return a.dx == b.dx && a.dy == b.dy; }
constexpr bool operator!=(C2DVector a, C2DVector b) { return !(a == b); }
constexpr C2DVector operator-(C2DVector v) { return {-v.dx, -v.dy}; }

struct C2DPoint {
    constexpr C2DPoint() = default;
    constexpr C2DPoint(int32_t x, int32_t y) : x(x), y(y) {}

    constexpr int32_t GetX() const { return x; }
    constexpr int32_t GetY() const { return y; }
    constexpr C2DPoint& operator+=(C2DVector v) {
        x += v.dx;
        y += v.dy;
        return *this;
    }

    int32_t x = 0;
    int32_t y = 0;
};

constexpr bool operator==(C2DPoint a, C2DPoint b) { return a.x == b.x && a.y == b.y; }
constexpr bool operator!=(C2DPoint a, C2DPoint b) { return !(a == b); }
constexpr C2DPoint operator+(C2DPoint p, C2DVector v) { return p += v; }
constexpr C2DVector operator-(C2DPoint a, C2DPoint b) { return {a.x - b.x, a.y - b.y}; }

struct C2DFloatPoint {
    constexpr C2DFloatPoint() = default;
    constexpr C2DFloatPoint(float x, float y) : x(x), y(y) {}

    float x = 0;
    float y = 0;
};

constexpr bool operator==(C2DFloatPoint a, C2DFloatPoint b) { return a.x == b.x && a.y == b.y; }
constexpr bool operator!=(C2DFloatPoint a, C2DFloatPoint b) { return !(a == b); }

struct C2DSize {
    constexpr C2DSize() = default;
    constexpr C2DSize(int32_t width, int32_t height) : width(width), height(height) {}

    int32_t width = 0;
    int32_t height = 0;
};

constexpr bool operator==(C2DSize a, C2DSize b) { return a.width == b.width && a.height == b.height; }
constexpr bool operator!=(C2DSize a, C2DSize b) { return !(a == b); }

// Covers the columns from x to x + width - 1 and the rows alike: the far edges lie outside.
struct C2DRectangle {
    constexpr C2DRectangle() = default;
    constexpr C2DRectangle(C2DPoint origin, C2DSize size) : origin(origin), size(size) {}
    constexpr C2DRectangle(int32_t x, int32_t y, int32_t width, int32_t height)
        : origin(x, y), size(width, height) {}

    // Both corners lie inside. A second corner to the left or above gives a negative size; see Normalize.
    static constexpr C2DRectangle FromCorners(C2DPoint a, C2DPoint b) {
        return {a, C2DSize(b.x - a.x + 1, b.y - a.y + 1)};
    }

    constexpr void Set(int32_t x, int32_t y, int32_t width, int32_t height) {
        *this = C2DRectangle(x, y, width, height);
    }
    constexpr void Offset(C2DVector v) { origin += v; }

    // Covers the same pixels with a size that is not negative.
    constexpr void Normalize() {
        NormalizeAxis(origin.x, size.width);
        NormalizeAxis(origin.y, size.height);
    }

    constexpr bool IsEmpty() const { return size.width <= 0 || size.height <= 0; }
    constexpr bool Contains(C2DPoint p) const {
        return p.x >= origin.x && p.x < GetRight() && p.y >= origin.y && p.y < GetBottom();
    }

    // An empty intersection has a width or a height of 0.
    constexpr C2DRectangle Intersection(const C2DRectangle& other) const {
        const int32_t x = std::max(origin.x, other.origin.x);
        const int32_t y = std::max(origin.y, other.origin.y);
        const int64_t width = std::min(GetRight(), other.GetRight()) - x;
        const int64_t height = std::min(GetBottom(), other.GetBottom()) - y;
        return {x, y, static_cast<int32_t>(std::max<int64_t>(width, 0)),
                static_cast<int32_t>(std::max<int64_t>(height, 0))};
    }

    // Cuts off what the other covers, when that is a band from edge to edge that reaches a third edge. Any
    // other overlap cannot be cut off and stay a rectangle: it is left alone.
    constexpr void Subtract(const C2DRectangle& other) {
        if (other.origin.x <= origin.x && other.GetRight() >= GetRight())
            SubtractBand(origin.y, size.height, other.origin.y, other.size.height);
        else if (other.origin.y <= origin.y && other.GetBottom() >= GetBottom())
            SubtractBand(origin.x, size.width, other.origin.x, other.size.width);
        size = {std::max(size.width, 0), std::max(size.height, 0)};
    }

    // The first column and row outside; wide enough for every rectangle.
    constexpr int64_t GetRight() const { return int64_t{origin.x} + size.width; }
    constexpr int64_t GetBottom() const { return int64_t{origin.y} + size.height; }

    C2DPoint origin;
    C2DSize size;

private:
    static constexpr void NormalizeAxis(int32_t& start, int32_t& extent) {
        if (extent >= 0) return;
        start += extent;
        extent = -extent;
    }

    static constexpr void SubtractBand(int32_t& start, int32_t& extent, int32_t bandStart,
                                       int32_t bandExtent) {
        const int64_t end = int64_t{start} + extent;
        const int64_t bandEnd = int64_t{bandStart} + bandExtent;
        if (bandStart <= start) {
            if (bandEnd <= start) return;
            start = static_cast<int32_t>(bandEnd);
            extent = static_cast<int32_t>(end - bandEnd);
        } else if (bandEnd >= end && bandStart < end) {
            extent = bandStart - start;
        }
    }
};

constexpr bool operator==(const C2DRectangle& a, const C2DRectangle& b) {
    return a.origin == b.origin && a.size == b.size;
}
constexpr bool operator!=(const C2DRectangle& a, const C2DRectangle& b) { return !(a == b); }

} // namespace Brisk::Core
