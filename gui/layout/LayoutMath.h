#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Brisk::Layout {

// From factors to whole pixels. What a skin asks for may lie beyond them.

inline int32_t Truncate(double x) {
    if (x != x) return 0;
    return static_cast<int32_t>(
        std::clamp<double>(x, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}

// Halves away from zero.
inline int32_t Round(double x) { return Truncate(x >= 0 ? x + 0.5 : x - 0.5); }

inline int32_t GetFraction(int32_t extent, float fraction) {
    return Truncate(static_cast<float>(extent) * fraction);
}

// Where something starts that leaves this much room free; for both kinds of alignment.
template <class Align>
int32_t GetAlignedStart(Align align, int32_t room) {
    return align == Align(1) ? room / 2 : align == Align(2) ? room : 0;
}

// Shares out room by weight, in whole pixels that add up to the whole.
class CShares {
public:
    CShares(int32_t room, float weightSum)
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
