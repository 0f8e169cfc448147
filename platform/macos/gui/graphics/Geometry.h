#pragma once

#include "core/Geometry.h"

#include <ApplicationServices/ApplicationServices.h>

#include <algorithm>
#include <cmath>

// Between the whole pixels of the framework and the numbers of CoreGraphics.
namespace Brisk::Graphics {

inline CGRect ToRect(const Core::C2DRectangle& r) {
    return CGRectMake(r.origin.x, r.origin.y, r.size.width, r.size.height);
}

// Truncates. The system reports an empty clip at infinity; two of these numbers can be added.
inline int ToInt(double value) {
    constexpr double Limit = (1 << 30) - 1;
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp(value, -Limit, Limit));
}

// To the nearest pixel, also left of and above the origin.
inline int Round(double value) { return ToInt(std::floor(value + 0.5)); }

} // namespace Brisk::Graphics
