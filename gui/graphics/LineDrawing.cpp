/*
 * Cuts lines to the pixel bounds in place, with one algorithm for whole and for fractional
 * coordinates. Each overload supplies the arithmetic that moves an end along the line. After a
 * result of false the line may already be changed.
 */
#include "gui/graphics/LineDrawing.h"

#include <limits>

namespace Brisk::Graphics {

namespace {

// Cohen and Sutherland's clipper. Each round moves one end onto a side of the bounds, towards the other end.
// Move (from, distance, part, whole) is from + distance * part / whole.
template <class Line, class Move>
bool Clip(Line& line, const CPixelBounds& bounds, Move move) {
    enum { Inside = 0, Below = 1, Above = 2, Right = 4, Left = 8 };
    if (bounds.IsEmpty()) return false;
    const auto locate = [&](auto x, auto y) {
        const int vertical = y > bounds.bottom ? Below : y < bounds.top ? Above : Inside;
        return vertical | (x > bounds.right ? Right : x < bounds.left ? Left : Inside);
    };

    auto& [x0, y0, x1, y1] = line;
    int start = locate(x0, y0);
    int end = locate(x1, y1);
    while (start | end) {
        // A shared bit means that both ends lie beyond the same side. Past this check the divisors
        // below cannot be zero, as the other end lies elsewhere on that axis.
        if (start & end) return false;
        const int out = start ? start : end;
        auto x = x0;
        auto y = y0;
        if (out & (Below | Above)) {
            y = out & Below ? bounds.bottom : bounds.top;
            x = move(x0, x1 - x0, y - y0, y1 - y0);
        } else {
            x = out & Right ? bounds.right : bounds.left;
            y = move(y0, y1 - y0, x - x0, x1 - x0);
        }
        if (start) {
            x0 = x;
            y0 = y;
            start = locate(x, y);
        } else {
            x1 = x;
            y1 = y;
            end = locate(x, y);
        }
    }
    return true;
}

} // namespace

bool ClipLine(CPixelLine& line, const CPixelBounds& bounds) {
    return Clip(line, bounds, [](int64_t from, int64_t distance, int64_t part, int64_t whole) {
        // The product may exceed 64 bits: 2^32 * 2^32 is already 2^64.
        __extension__ using Wide = __int128;
        return from + static_cast<int64_t>(Wide{distance} * part / whole);
    });
}

bool ClipLine(CSmoothLine& line, const CPixelBounds& bounds) {
    constexpr double Limit = std::numeric_limits<float>::max();
    // A coordinate that is no number would fail both comparisons in locate and pass as inside.
    // Finite limits also keep the differences and products finite in double.
    for (double* coordinate : {&line.x0, &line.y0, &line.x1, &line.y1})
        *coordinate = std::isnan(*coordinate) ? Limit : std::clamp(*coordinate, -Limit, Limit);
    return Clip(line, bounds, [](double from, double distance, double part, double whole) {
        return from + distance * part / whole;
    });
}

} // namespace Brisk::Graphics
