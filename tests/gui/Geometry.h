/*
 * Lets GoogleTest print a size as 100x80 and a point as (20, -10). The functions must stay in the
 * namespace of the types, where argument-dependent lookup finds them.
 */
#pragma once

#include "core/Geometry.h"

#include <ostream>

// How tests print what differs.
namespace Brisk::Core {

inline void PrintTo(const C2DSize& size, std::ostream* stream) {
    *stream << size.width << "x" << size.height;
}
inline void PrintTo(const C2DPoint& point, std::ostream* stream) {
    *stream << "(" << point.x << ", " << point.y << ")";
}
inline void PrintTo(const C2DRectangle& r, std::ostream* stream) {
    *stream << "(" << r.origin.x << ", " << r.origin.y << ", " << r.size.width << ", " << r.size.height
            << ")";
}

} // namespace Brisk::Core
