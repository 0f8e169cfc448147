#pragma once

#include "core/Geometry.h"

#include <algorithm>
#include <cstdint>

namespace Brisk::Layout {

// A skin may ask for any size and place. Cells add up in 64 bits what they are given, and what comes out ends
// here: far outside of every screen, with room for those who go on calculating with it.
constexpr int32_t Farthest = 1 << 24;

inline int32_t ToPixels(int64_t x) {
    return static_cast<int32_t>(std::clamp<int64_t>(x, -Farthest, Farthest));
}
inline Core::C2DPoint ToPoint(int64_t x, int64_t y) { return {ToPixels(x), ToPixels(y)}; }
inline Core::C2DSize ToSize(int64_t width, int64_t height) { return {ToPixels(width), ToPixels(height)}; }
inline Core::C2DPoint Move(Core::C2DPoint point, Core::C2DVector offset) {
    return ToPoint(int64_t{point.x} + offset.dx, int64_t{point.y} + offset.dy);
}

inline int32_t Truncate(double x) {
    return x != x ? 0 : static_cast<int32_t>(std::clamp<double>(x, -Farthest, Farthest));
}

// Halves away from zero.
inline int32_t Round(double x) { return Truncate(x >= 0 ? x + 0.5 : x - 0.5); }

inline int32_t GetFraction(int32_t extent, float fraction) {
    return Truncate(static_cast<float>(extent) * fraction);
}

// Where something starts that leaves this much room free; for both kinds of alignment.
template <class Align>
int64_t GetAlignedStart(Align align, int64_t room) {
    return align == Align(1) ? room / 2 : align == Align(2) ? room : 0;
}

// Shares out room by weight, in whole pixels that add up to the whole.
class CShares {
public:
    CShares(int64_t room, float weightSum)
        : unit_(weightSum == 0 ? 0 : static_cast<float>(room) / weightSum) {}

    int32_t Take(float weight) {
        rest_ += weight * unit_;
        const int32_t share = Round(rest_);
        rest_ -= static_cast<float>(share);
        return share;
    }

private:
    float unit_;
    float rest_ = 0;
};

} // namespace Brisk::Layout
